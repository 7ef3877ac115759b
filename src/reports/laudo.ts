/*
 * Builds the pdfmake definition of a Portuguese technical report on a surveyed perimeter, and
 * exports the pieces that judge its GNSS quality. The main builder resolves theme, company, images
 * and date once and hands a report kit down to the section builders, which return content blocks
 * and draw nothing themselves. Two questions steer the wording throughout: whether the GNSS
 * summary holds data, and whether the vertices allow one to speak of a survey at all. The sections
 * have to agree on both, so that no paragraph claims a precision that another one denies.
 */
import type { Content, TableCell, TDocumentDefinitions } from 'pdfmake/interfaces';
import type { DocumentContext, GnssQualitySummary } from '../core/documentContext';
import {
  formatAreaBothUnits,
  formatCreaNumber,
  formatDecimal,
  formatDistance,
  formatFusoSystemOrDash,
  formatPlace,
  formatTextOrDash,
  formatTextOrNotInformed,
  isNonBlank,
  joinPlace,
  laudoNonBreakingHyphen,
  type MinAvgMax,
  missingMark,
  signingPlace,
  trimOrEmpty,
} from '../core/format';
import { isBaseStation } from '../core/gnssSolution';
import {
  describeVertexSources,
  isWhollyMeasured,
  maySpeakOfSurvey,
  tellTerrainHeights,
} from '../core/vertexSources';
import { codeRuns, fitColumn, labelledValues, wrapLongWords } from '../print/blocks';
import { isImageDataUrl, technicalSupportNotice } from '../print/companyIdentity';
import { buildBackground, leaveLetterheadRoom } from '../print/pageUtils';
import { type PlanThemeKey, resolvePlanTheme } from '../print/planThemes';
import {
  type DocumentRenderOptions,
  dateDocument,
  describeProjection,
  nameCompany,
  pickReportImages,
} from '../print/reportFacts';
import { countUnmeasured, gnssStatusLabels } from '../quality/gnssQuality';
import { createReportKit, type ReportKit } from './laudoLook';

/**
 * The spread has to come first, so that the report's own wording for "attention" replaces the
 * shared one. The Record type makes a new status fail to compile until it has a label.
 */
export const laudoGnssStatusLabels: Record<GnssQualitySummary['status'], string> = {
  ...gnssStatusLabels,
  attention: 'Requer atenção',
};

/**
 * Shared by the cover and the header band, so that both print the same words.
 */
const title = 'LAUDO TÉCNICO';

/**
 * Closing paragraphs of section 4, of which exactly one is printed. The keys "attention" and
 * "critical" must stay spelled like the statuses of the summary, because
 * buildLaudoConsiderationsText uses the status itself as the key.
 */
const considerations = {
  unmeasured:
    'Como o conjunto de dados analisado não apresenta metadados de qualidade posicional GNSS, não é possível emitir juízo sobre a precisão do posicionamento a partir destas informações. Recomenda-se que o responsável técnico confirme os parâmetros de qualidade junto ao relatório de processamento original do levantamento antes de utilizar este material para fins que exijam precisão declarada.',
  unsurveyed:
    'As coordenadas analisadas não provêm de um levantamento com precisão conhecida. Antes de utilizar este material para fins que exijam precisão declarada, é necessário levantar o perímetro em campo.',
  usual:
    'Os indicadores de qualidade posicional apurados situam-se, no geral, em faixas usualmente aceitas para levantamentos georreferenciados. Os valores aqui apresentados constituem apoio à conferência e não dispensam a análise do relatório de processamento original pelo responsável técnico.',
  untold:
    'O arquivo de origem não informa o tipo de solução GNSS de todos os vértices; os valores de PDOP e HRMS que ele traz não ultrapassam os limites de alerta. Sugere-se a conferência junto ao processamento original antes da utilização do material.',
  attention:
    'Parte dos vértices apresenta indicadores de qualidade posicional que recomendam verificação — soluções não fixas, PDOP elevado ou desvios acima das faixas usuais. Sugere-se a conferência dos pontos assinalados junto ao processamento original antes da utilização do material.',
  critical:
    'Foram identificados, em número significativo de vértices, indicadores de qualidade posicional abaixo do usualmente recomendado para levantamentos georreferenciados. Recomenda-se a revisão do levantamento e/ou a reocupação dos pontos afetados pelo responsável técnico antes de qualquer utilização.',
};

/**
 * Picks the paragraph by elimination, and the order matters. Without GNSS data the status is not
 * looked at, only the origin of the vertices. With data, unknown solutions come before the status:
 * 3 unknown ones and no alert give "untold" even if the status is "excellent", while a single
 * alert point hands the choice back to the status.
 */
export function buildLaudoConsiderationsText(
  gnss: GnssQualitySummary | null | undefined,
  vertices: DocumentContext['vertices'] = [],
): string {
  if (!gnss?.hasGnssData) return considerations[maySpeakOfSurvey(vertices) ? 'unmeasured' : 'unsurveyed'];
  // SIGEF's spreadsheets tell how precise each vertex is, and never its solution: that is no measurement to repeat.
  if (gnss.unknownCount > 0 && gnss.alertPoints.length === 0) return considerations.untold;
  // "excellent" and "good" have no paragraph of their own and share "usual", as would any status
  // added later.
  return considerations[gnss.status === 'attention' || gnss.status === 'critical' ? gnss.status : 'usual'];
}

/** The technical report on the survey; its wording follows whether the vertices were measured by satellite. */
export function buildLaudoDocDefinition(
  context: DocumentContext,
  themeKey: PlanThemeKey,
  options: DocumentRenderOptions = {},
): TDocumentDefinitions {
  // Everything that more than one block prints is worked out here once. The date, for one, stands
  // both in the footer and on the signature line, and the two must not differ.
  const { imovel, empresa, gnss } = context;
  const kit = createReportKit(resolvePlanTheme(themeKey, empresa.primaryColor, empresa.secondaryColor));
  const company = nameCompany(empresa);
  const images = pickReportImages(empresa, options);
  const { letterhead } = images;
  // One test decides on both background and header: a letterhead that is an image data URL takes
  // the place of the kit's background and of its header band, so that the band is not printed over
  // the company's own paper.
  const hasLetterhead = isImageDataUrl(letterhead);
  const propertyName = formatTextOrDash(imovel.nomeImovel);
  const date = dateDocument(context);
  // The section numbers are literals, and 1 and 2 are set inside buildDescription, so a section
  // put in between means renumbering by hand. The base stations are counted from the vertices,
  // because the GNSS summary does not include them. The closing section is unbreakable as a whole:
  // its heading, the declaration and the signature stay on one page.
  return {
    pageSize: 'A4',
    pageMargins: leaveLetterheadRoom(kit.pageMargins, letterhead),
    language: 'pt-BR',
    info: { title: `Laudo Técnico — ${propertyName}`, author: company },
    defaultStyle: kit.defaultStyle,
    styles: kit.styles,
    background: hasLetterhead ? () => buildBackground(letterhead, []) : kit.background(),
    header: hasLetterhead ? undefined : kit.headerBand(company, title),
    footer: kit.footer(`Laudo Técnico · ${propertyName}`, date),
    content: [
      buildCover(context, company, images.logo, kit),
      buildIdentification(context, kit),
      ...buildDescription(context, kit),
      buildSection(
        '3',
        'Análise da Qualidade Posicional (GNSS)',
        buildLaudoGnssSection(gnss, kit, context.vertices.filter(isBaseStation).length),
        kit,
      ),
      buildSection(
        '4',
        'Considerações Técnicas',
        [{ text: buildLaudoConsiderationsText(gnss, context.vertices), style: 'para' }],
        kit,
      ),
      {
        unbreakable: true,
        stack: [
          kit.sectionHeader('5', 'Encerramento e Responsabilidade Técnica'),
          {
            text: `Diante do exposto, encerra${laudoNonBreakingHyphen}se o presente laudo técnico, cujo conteúdo constitui apoio à conferência pelo responsável técnico, na forma da declaração a seguir.`,
            style: 'para',
            margin: [0, 0, 0, 4],
          },
          kit.signatureBlock({
            declaration: `${technicalSupportNotice} Não constitui certificação do INCRA nem substitui a análise e a responsabilidade do responsável técnico.`,
            dateLine: `${signingPlace(imovel)}, ${date}`,
            empresa: company,
            tecnico: imovel.tecnico,
            tituloTecnico: imovel.tituloTecnico,
            crea: imovel.crea,
            art: imovel.art,
            assinaturaDataUrl: images.signature,
            carimboDataUrl: images.stamp,
            signedAt: options.signedAt,
          }),
        ],
      },
    ],
  };
}

/** A section's title and its first block stay on one page. */
function buildSection(number: string, heading: string, [first, ...more]: Content[], kit: ReportKit): Content {
  // Only the heading and the first block are tied together; the later blocks may run on to the
  // next page. The list must hold at least one block, since the "!" merely silences the compiler
  // and an empty list would put undefined into the stack.
  return { stack: [{ unbreakable: true, stack: [kit.sectionHeader(number, heading), first!] }, ...more] };
}

function buildCover(
  { imovel, empresa }: DocumentContext,
  company: string,
  logo: string | undefined,
  kit: ReportKit,
): Content {
  const { ink, muted } = kit.colors;
  const district = trimOrEmpty(imovel.comarca);
  // A blank number makes its entry false, and the filter then drops it, so the cover shows no
  // empty line and no "CNPJ" without digits.
  const registrations = [
    isNonBlank(empresa.creaEmpresa) && formatCreaNumber(empresa.creaEmpresa.trim()),
    isNonBlank(empresa.cnpj) && `CNPJ ${empresa.cnpj.trim()}`,
  ].filter((text) => text !== false);
  // The brackets around the district in the caption are needed: + binds tighter than &&, and
  // without them the place would be lost whenever there is a district. The company's name and
  // registrations are set as text only when there is no logo, in the same right-hand corner.
  return kit.premiumCoverHeader({
    eyebrow: 'DOCUMENTO TÉCNICO',
    title,
    subtitle: formatTextOrDash(imovel.nomeImovel),
    caption: formatPlace(imovel) + (district && `  ·  Comarca de ${district}`),
    right: logo
      ? { width: 132, image: logo, fit: [132, 60], alignment: 'right' }
      : {
          width: 160,
          alignment: 'right',
          stack: [
            { text: wrapLongWords(company), color: ink, bold: true, fontSize: 11 },
            ...registrations.map((text) => ({ text, color: muted, fontSize: 8 })),
          ],
        },
  });
}

/**
 * Most values go to labelledValues as they were entered. The technician is the exception: a
 * missing one is put into words here, because the report has to say openly that nobody was named.
 */
function buildIdentification({ imovel }: DocumentContext, kit: ReportKit): Content {
  const items = labelledValues([
    ['Imóvel', imovel.nomeImovel],
    ['Proprietário', imovel.proprietario],
    ['CPF/CNPJ', imovel.cpfCnpj],
    ['Matrícula', imovel.matricula],
    ['Município/UF', formatPlace(imovel)],
    ['Comarca', imovel.comarca],
    ['Código INCRA', imovel.codigoIncra],
    ['Tipo de serviço', imovel.tipoServico],
    ['Nº do documento', imovel.numeroDocumento],
    ['Responsável técnico', formatTextOrNotInformed(imovel.tecnico)],
    ['CREA / CFT', imovel.crea],
    ['ART / TRT', imovel.art],
  ]);
  return {
    margin: [0, 0, 0, 2],
    stack: [
      kit.bandTitle('IDENTIFICAÇÃO DO IMÓVEL E RESPONSÁVEL TÉCNICO'),
      kit.infoTable(items, { labelWidth: 106 }),
    ],
  };
}

/** Sentences that follow another one; a total station's own grid has no system, and only a UTM zone distorts. */
function describeReference(context: DocumentContext): string {
  // Each part is either empty or a full sentence with a leading space, so the caller can append
  // the result straight after a full stop. Datum and projection are clauses of the system sentence
  // and vanish with it when the raw system is blank. The sentence on reductions depends on the UTM
  // zone alone.
  const { coordSystem, vertices } = context;
  const { utm, scaleFactor, convergence } = describeProjection(context);
  const datum = isNonBlank(coordSystem.datum) ? ` (datum ${coordSystem.datum})` : '';
  const projection = utm ? `, projeção UTM, fuso ${utm.zone}, meridiano central ${utm.meridian}°` : '';
  // Vertices that do not come from a survey, such as traced ones, have no processing report, so
  // the clause that refers to one is left out.
  const processing = maySpeakOfSurvey(vertices)
    ? ', que não substituem o relatório de processamento do levantamento'
    : '';
  const system = isNonBlank(coordSystem.raw)
    ? ` Estão expressas no sistema de referência ${formatFusoSystemOrDash(coordSystem.raw)}${datum}${projection}.`
    : '';
  const reductions = utm
    ? ` No centroide do imóvel, o fator de escala (k) e a convergência meridiana (γ) calculados são, respectivamente, ${scaleFactor} e ${convergence} — valores de apoio à conferência das reduções${processing}.`
    : '';
  return system + reductions;
}

/** What was surveyed, and in which reference system. */
function buildDescription(context: DocumentContext, kit: ReportKit): Content[] {
  const { imovel, coordSystem, vertices } = context;
  // describeReference asks describeProjection with the same context, so the scale factor and
  // convergence in the text match those in the parameter table.
  const { utm, scaleFactor, convergence } = describeProjection(context);
  // One name per vertex in the same order, as describeVertexSources receives the two lists side by
  // side.
  const names = vertices.map(({ label }) => label);
  const area = formatAreaBothUnits(context.area);
  const perimeter = formatDistance(context.perimeter);
  const system = formatFusoSystemOrDash(coordSystem.raw);
  // Three grades of claim, strongest first: "georreferenciado" needs every vertex measured, a
  // plain "levantamento" only needs vertices that may be called surveyed, and the rest is a mere
  // description. Swapping the tests would hide the first wording behind the second for a wholly
  // measured perimeter.
  const survey = isWhollyMeasured(vertices)
    ? 'o levantamento georreferenciado do perímetro'
    : maySpeakOfSurvey(vertices)
      ? 'o levantamento do perímetro'
      : 'a descrição do perímetro';
  // The clause brings its own comma, so a property without a registration leaves no gap in the
  // sentence.
  const registration = isNonBlank(imovel.matricula) ? `, matrícula ${imovel.matricula.trim()}` : '';
  // Sections 1 and 2, then the parameter table, which is a separate unbreakable block without a
  // number. In its projection row a UTM zone wins, then a projection of "GEO" is named as
  // geographic, and whatever else is left shows the missing mark.
  return [
    buildSection(
      '1',
      'Objeto',
      [
        {
          style: 'para',
          text: [
            `O presente laudo técnico tem por objeto ${survey} do imóvel denominado `,
            { text: `"${formatTextOrDash(imovel.nomeImovel)}"`, bold: true, color: kit.colors.primary },
            `, situado no município de ${formatTextOrDash(joinPlace(imovel))}${registration}, com área de ${area} e perímetro de ${perimeter}, delimitado por ${vertices.length} vértices. ${isNonBlank(coordSystem.raw) ? `As coordenadas dos vértices estão referenciadas ao sistema ${system}.` : 'O sistema de referência das coordenadas não foi informado.'}`,
          ],
        },
      ],
      kit,
    ),
    buildSection(
      '2',
      'Metodologia e Sistema de Referência',
      [
        {
          style: 'para',
          text: codeRuns(
            `As coordenadas dos vértices foram ${describeVertexSources(vertices, names)}.${describeReference(context)}${tellTerrainHeights(vertices)}`,
          ),
        },
      ],
      kit,
    ),
    {
      unbreakable: true,
      margin: [0, 6, 0, 0],
      stack: [
        kit.bandTitle('PARÂMETROS TÉCNICOS'),
        kit.infoTable(
          labelledValues([
            ['Sistema', system],
            ['Datum', coordSystem.datum],
            [
              'Projeção / Fuso',
              utm
                ? `UTM fuso ${utm.zone} · MC ${utm.meridian}°`
                : coordSystem.projection === 'GEO'
                  ? 'Geográfica (lat/long)'
                  : missingMark,
            ],
            ['Fator de escala (k)', scaleFactor],
            ['Convergência meridiana (γ)', convergence],
            ['Nº de vértices', String(vertices.length)],
            ['Área', area],
            ['Perímetro', perimeter],
          ]),
          { labelWidth: 134 },
        ),
      ],
    },
  ];
}

/**
 * Only the two statuses that ask for action leave the theme's primary colour; "good" and
 * "excellent" look alike in the badge.
 */
export function pickGnssStatusColor(status: GnssQualitySummary['status'], { colors }: ReportKit): string {
  if (status === 'critical') return colors.danger;
  return status === 'attention' ? colors.warn : colors.primary;
}

export function buildLaudoGnssSection(
  gnss: GnssQualitySummary | null | undefined,
  kit: ReportKit,
  /** Vertices of the perimeter that the summary leaves out. */
  baseCount = 0,
): Content[] {
  // Without data the note is the whole section. Going on would print a table of missing marks and
  // a score for something that was never measured.
  if (!gnss?.hasGnssData) {
    return [
      kit.noteBox(
        'As coordenadas analisadas não acompanham metadados de qualidade posicional GNSS (tipo de solução, PDOP, HRMS e VRMS) — situação típica de coordenadas inseridas manualmente ou importadas de fontes que não registram esses parâmetros. Desse modo, a aferição da precisão do posicionamento não se aplica a este conjunto de dados.',
      ),
    ];
  }
  const { totalPoints } = gnss;
  // The summary's total includes vertices without GNSS data, so these are taken off: 6 points of
  // which 2 are unmeasured read "4 dos 6 vértices". With none to take off, the text may say that
  // the survey as a whole was done by satellite.
  const measuredCount = totalPoints - countUnmeasured(gnss);
  const isWhole = measuredCount === totalPoints;
  const measured = isWhole
    ? 'O levantamento foi executado por posicionamento por satélite (GNSS).'
    : `Dados de posicionamento por satélite (GNSS) acompanham ${measuredCount} dos ${totalPoints} vértices.`;
  // The opening sentence, the counts line and the badge all come from the same summary. The table
  // with its three indicators is kept whole on a page, while the list of alerts may run over
  // several.
  return [
    {
      style: 'para',
      text: `${measured} A tabela a seguir consolida os indicadores de qualidade posicional dos vértices${isWhole ? '' : ' com esses dados'}, ${describeUsualSolution(gnss)}.`,
    },
    buildCountsLine(gnss, kit, baseCount),
    {
      unbreakable: true,
      stack: [
        kit.dataTable(
          ['Indicador', 'Mínimo', 'Médio', 'Máximo'],
          [
            buildIndicatorRow('PDOP', gnss.pdop, 2),
            buildIndicatorRow('HRMS (m)', gnss.hrms, 3),
            buildIndicatorRow('VRMS (m)', gnss.vrms, 3),
          ],
          ['*', 'auto', 'auto', 'auto'],
        ),
      ],
    },
    kit.badgePanel(
      pickGnssStatusColor(gnss.status, kit),
      `Qualidade posicional: ${laudoGnssStatusLabels[gnss.status]}`,
      `Índice interno de apoio ${gnss.score}/100 — indicador do Velunor, sem valor de certificação.`,
    ),
    { margin: [0, 8, 0, 0], stack: [buildAlerts(gnss, kit)] },
  ];
}

/**
 * The comparison is strict and against the largest single count, not the sum: 3 unknown, 2 fixed
 * and 2 float give the "not informed" wording, while 2 unknown and 2 fixed still name "Fixo".
 */
function describeUsualSolution(gnss: GnssQualitySummary): string {
  const { fixedCount, floatCount, autonomousCount, unknownCount } = gnss;
  return unknownCount > Math.max(fixedCount, floatCount, autonomousCount)
    ? 'sem que o arquivo de origem informe o tipo de solução'
    : `predominando soluções do tipo ${nameUsualSolution(gnss)}`;
}

/**
 * Ties go to the more precise solution, because each >= is tested in the order fixed, float,
 * autonomous: 3 fixed and 3 float give "Fixo".
 */
function nameUsualSolution({ fixedCount, floatCount, autonomousCount }: GnssQualitySummary): string {
  if (fixedCount >= floatCount && fixedCount >= autonomousCount) return 'Fixo';
  return floatCount >= autonomousCount ? 'Float' : 'Autônomo';
}

function buildCountsLine(gnss: GnssQualitySummary, kit: ReportKit, baseCount: number): Content {
  // These four are printed even at zero, so that a reader sees "Autônomo: 0" as a finding. The
  // counts below appear only when there is something to tell.
  const counts: [string, number][] = [
    ['Vértices analisados', gnss.totalPoints],
    ['Fixo', gnss.fixedCount],
    ['Float', gnss.floatCount],
    ['Autônomo', gnss.autonomousCount],
  ];
  // Base stations are not part of totalPoints, which is why the label says that they were not
  // analysed: a perimeter of 5 vertices with one base reads 4 analysed and 1 base.
  if (baseCount > 0) counts.push(['Base, não analisada', baseCount]);
  if (gnss.unknownCount > 0) counts.push(['Solução não informada', gnss.unknownCount]);
  const unmeasuredCount = countUnmeasured(gnss);
  if (unmeasuredCount > 0) counts.push(['Sem dados GNSS', unmeasuredCount]);
  if (gnss.noAltitudeCount > 0) counts.push(['Sem altitude', gnss.noAltitudeCount]);
  // replaceAll applies to the label alone, as the call binds tighter than the +. The separator in
  // front keeps its ordinary spaces, and these are the places where the line may wrap.
  return {
    style: 'para',
    margin: [0, 0, 0, 4],
    text: counts.flatMap(([label, count], i) => [
      {
        // No line ends within a label, or between it and its number.
        text: (i > 0 ? '     ·     ' : '') + `${label}: `.replaceAll(' ', '\u00a0'),
        color: kit.colors.muted,
      },
      { text: String(count), bold: true },
    ]),
  };
}

/**
 * Missing statistics give three missing marks. The test is for undefined and not for falsiness, so
 * that a true 0 is still printed as a number.
 */
function buildIndicatorRow(name: string, stats: MinAvgMax | null | undefined, decimals: number): TableCell[] {
  const values = [stats?.min, stats?.avg, stats?.max];
  return [
    { text: name, style: 'tdC' },
    ...values.map(
      (value): TableCell => ({
        text: value === undefined ? missingMark : formatDecimal(value, decimals),
        style: 'tdNum',
      }),
    ),
  ];
}

function buildAlerts({ alertPoints }: GnssQualitySummary, kit: ReportKit): Content {
  // No alerts is a result worth stating, so a sentence takes the place of an empty table.
  if (alertPoints.length === 0) {
    return {
      text: 'Nenhum vértice apresentou indicadores de qualidade fora das faixas de alerta.',
      style: 'para',
    };
  }
  // Names get their dash before anything else, so that the column width is worked out from the
  // same text that the cells print.
  const alerts = alertPoints.map(({ name, reason }) => ({ name: formatTextOrDash(name), reason }));
  // The heading is measured along with the names, since a column fitted to short names alone could
  // be too narrow for it. The remark takes the width that is left.
  return kit.dataTable(
    ['Vértice', 'Observação'],
    alerts.map(({ name, reason }) => [
      { text: wrapLongWords(name), style: 'tdC' },
      { text: formatTextOrDash(reason), style: 'td' },
    ]),
    [fitColumn(['Vértice', ...alerts.map(({ name }) => name)], { size: kit.type.td, bold: true }, 200), '*'],
  );
}
