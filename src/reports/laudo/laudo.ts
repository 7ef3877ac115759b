/*
 * Assembles the whole A4 technical report as one pdfmake definition from a document context, a
 * theme key and render options. The theme and the company's colours first become a report kit, and
 * the section builders draw their styled blocks from it. The body runs from cover and
 * identification through five numbered sections to the signature, while background and header
 * depend on whether there is a letterhead. The projection facts are worked out once and handed to
 * both the method paragraph and the parameter table, so the two agree. Wording about a survey is
 * chosen from the sources of the vertices.
 */
import type { Content, TDocumentDefinitions } from 'pdfmake/interfaces';
import { formatAreaBothUnits, formatDistance } from '../../core/format/format';
import {
  formatFusoSystemOrDash,
  formatPlace,
  formatTextOrDash,
  formatTextOrNotInformed,
  joinPlace,
  laudoNonBreakingHyphen,
  missingMark,
  signingPlace,
} from '../../core/format/formatText';
import { spacedRegistrationLabels } from '../../core/format/registrationLabels';
import type { DocumentContext, DocumentVertex } from '../../core/memorial/documentContext';
import { isBaseStation } from '../../core/survey/gnssSolution';
import { tellTerrainHeights } from '../../core/survey/vertexHeights';
import { isWhollyMeasured, maySpeakOfSurvey } from '../../core/survey/vertexSources';
import { isNonBlank, trimOrEmpty } from '../../core/texts';
import { labelledValues } from '../../print/blocks';
import { codeRuns, wrapLongWords } from '../../print/measureText';
import { buildBackground, leaveLetterheadRoom } from '../../print/pageFurniture';
import { type PlanThemeKey, resolvePlanTheme } from '../../print/planThemes';
import {
  type DocumentRenderOptions,
  dateDocument,
  describeCoordinateSources,
  describeProjection,
  listCompanyNumbers,
  nameCompany,
  type ProjectionFacts,
  pickReportImages,
  type SignatureImages,
  technicalSupportNotice,
} from '../../print/reportFacts';
import { buildLaudoConsiderationsText, buildLaudoGnssSection } from './laudoGnss';
import { createReportKit, type ReportKit } from './laudoKit';

/**
 * Printed on the cover and in the running header. The PDF's own title and the footer spell it out
 * separately, in mixed case.
 */
const title = 'LAUDO TÉCNICO';

/** In points. */
const logoFit: [width: number, height: number] = [132, 60];
/**
 * In points as well. The column that stands in for a missing logo; being fixed, it leaves the rest
 * of the width to the titles beside it.
 */
const companyWidth = 160;
/** Each takes the longest label of its table in one line. */
const labelWidths = { identification: 106, parameters: 134 };

/** The technical report on the survey; its wording follows whether the vertices were measured by satellite. */
export function buildLaudoDocDefinition(
  context: DocumentContext,
  themeKey: PlanThemeKey,
  options: DocumentRenderOptions = {},
): TDocumentDefinitions {
  const { imovel, empresa, gnss } = context;
  // Comes before the definition because margins, styles and the section builders draw on it.
  const kit = createReportKit(resolvePlanTheme(themeKey, empresa.primaryColor, empresa.secondaryColor));
  const company = nameCompany(empresa);
  const images = pickReportImages(empresa, options);
  // A letterhead takes the place of the kit's page furniture: it becomes the background, and the
  // header band is dropped, since its light text needs the coloured bands behind it. The footer is
  // printed in both cases.
  const { letterhead } = images;
  const propertyName = formatTextOrDash(imovel.nomeImovel);
  const date = dateDocument(context);
  const projection = describeProjection(context);
  // The closing bypasses buildSection because its heading, last paragraph and signature block must
  // all share a page, while buildSection ties just the first block to the heading. The parameter
  // table stands between sections 2 and 3 without a number of its own.
  return {
    pageSize: 'A4',
    pageMargins: leaveLetterheadRoom(kit.pageMargins, letterhead),
    language: 'pt-BR',
    info: { title: `Laudo Técnico — ${propertyName}`, author: company },
    defaultStyle: kit.defaultStyle,
    styles: kit.styles,
    background: letterhead ? () => buildBackground(letterhead, []) : kit.background(),
    header: letterhead ? undefined : kit.headerBand(company, title),
    footer: kit.footer(`Laudo Técnico · ${propertyName}`, date),
    content: [
      buildCover(context, company, images.logo, kit),
      buildIdentification(context, kit),
      buildSection('1', 'Objeto', [buildSubject(context, kit)], kit),
      buildSection(
        '2',
        'Metodologia e Sistema de Referência',
        [{ style: 'para', text: codeRuns(describeMethod(context, projection)) }],
        kit,
      ),
      buildParameters(context, projection, kit),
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
          ...buildClosing(context, images, kit),
        ],
      },
    ],
  };
}

/** A section's title and its first block stay on one page. */
function buildSection(number: string, heading: string, blocks: Content[], kit: ReportKit): Content {
  // Of three blocks, the first joins the heading in the unbreakable stack and the other two may
  // flow on to the next page. With an empty list the heading stands alone, since slice returns an
  // empty array then.
  const beginning = [kit.sectionHeader(number, heading), ...blocks.slice(0, 1)];
  return { stack: [{ unbreakable: true, stack: beginning }, ...blocks.slice(1)] };
}

/**
 * The right side shows the logo if there is one, or else the company's name with its numbers below
 * it.
 */
function buildCover(
  { imovel, empresa }: DocumentContext,
  company: string,
  logo: string | undefined,
  kit: ReportKit,
): Content {
  const { ink, muted } = kit.colors;
  // Empty for a blank district, and the && below then appends that empty string, so the caption
  // doesn't end in a dangling "Comarca de".
  const district = trimOrEmpty(imovel.comarca);
  // The logo's column is as wide as the box the image is fitted into, 132 points, so a wide logo
  // fills it and a narrow one is pushed to the right edge.
  return kit.premiumCoverHeader({
    eyebrow: 'DOCUMENTO TÉCNICO',
    title,
    subtitle: formatTextOrDash(imovel.nomeImovel),
    caption: formatPlace(imovel) + (district && `  ·  Comarca de ${district}`),
    right: logo
      ? { width: logoFit[0], image: logo, fit: logoFit, alignment: 'right' }
      : {
          width: companyWidth,
          alignment: 'right',
          stack: [
            { text: wrapLongWords(company), color: ink, bold: true, fontSize: 11 },
            ...listCompanyNumbers(empresa).map((text) => ({ text, color: muted, fontSize: 8 })),
          ],
        },
  });
}

function buildIdentification({ imovel }: DocumentContext, kit: ReportKit): Content {
  // Raw fields may be blank, because buildInfoTable puts its own mark for them. The technician is
  // formatted beforehand, so that the table gets the "not informed" wording for a blank name
  // instead of a dash.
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
    [spacedRegistrationLabels.crea, imovel.crea],
    [spacedRegistrationLabels.art, imovel.art],
  ]);
  return {
    margin: [0, 0, 0, 2],
    stack: [
      kit.bandTitle('IDENTIFICAÇÃO DO IMÓVEL E RESPONSÁVEL TÉCNICO'),
      kit.infoTable(items, { labelWidth: labelWidths.identification }),
    ],
  };
}

/**
 * Says what the report is about: one sentence on the property and one on the system of its
 * coordinates.
 */
function buildSubject(
  { imovel, coordSystem, vertices, area, perimeter }: DocumentContext,
  kit: ReportKit,
): Content {
  // Brings its own comma and space: a registration of " 123 " adds ", matrícula 123", and a blank
  // one leaves no stray comma behind.
  const registration = isNonBlank(imovel.matricula) ? `, matrícula ${imovel.matricula.trim()}` : '';
  // A blank system gets a full sentence of its own, as a dash in the middle of running text would
  // say little.
  const system = isNonBlank(coordSystem.raw)
    ? `As coordenadas dos vértices estão referenciadas ao sistema ${formatFusoSystemOrDash(coordSystem.raw)}.`
    : 'O sistema de referência das coordenadas não foi informado.';
  // The property's name is a run of its own to be bold and coloured. pdfmake sets the runs one
  // after another without adding anything, so the strings around it carry the spaces and the
  // comma.
  return {
    style: 'para',
    text: [
      `O presente laudo técnico tem por objeto ${nameSurvey(vertices)} do imóvel denominado `,
      { text: `"${formatTextOrDash(imovel.nomeImovel)}"`, bold: true, color: kit.colors.primary },
      `, situado no município de ${formatTextOrDash(joinPlace(imovel))}${registration}, com área de ${formatAreaBothUnits(area)} e perímetro de ${formatDistance(perimeter)}, delimitado por ${vertices.length} vértices. ${system}`,
    ],
  };
}

function nameSurvey(vertices: readonly DocumentVertex[]): string {
  // The strongest claim is tested first: "georreferenciado" is said just when the vertices are
  // wholly measured. Failing that, the text speaks of a survey where the sources allow it, and
  // otherwise of a mere description.
  if (isWhollyMeasured(vertices)) return 'o levantamento georreferenciado do perímetro';
  return maySpeakOfSurvey(vertices) ? 'o levantamento do perímetro' : 'a descrição do perímetro';
}

/** How the coordinates came about, and what they refer to. */
function describeMethod(context: DocumentContext, projection: ProjectionFacts): string {
  const { coordSystem, vertices } = context;
  const { utm, scaleFactor, convergence } = projection;
  // Datum and zone are printed inside the sentence on the reference system, so both drop out when
  // the system is blank, even if they have a value.
  const datum = isNonBlank(coordSystem.datum) ? ` (datum ${coordSystem.datum})` : '';
  const zone = utm ? `, projeção UTM, fuso ${utm.zone}, meridiano central ${utm.meridian}°` : '';
  // Mentions the survey's processing report, which makes sense just where a survey may be spoken
  // of.
  const processing = maySpeakOfSurvey(vertices)
    ? ', que não substituem o relatório de processamento do levantamento'
    : '';
  // The optional sentences written here begin with their own space and are empty strings when they
  // don't apply, so joining without a separator leaves neither double spaces nor gaps.
  return [
    `As coordenadas dos vértices foram ${describeCoordinateSources(context)}.`,
    // A total station's own grid has no system.
    isNonBlank(coordSystem.raw)
      ? ` Estão expressas no sistema de referência ${formatFusoSystemOrDash(coordSystem.raw)}${datum}${zone}.`
      : '',
    // Only a UTM zone distorts.
    utm
      ? ` No centroide do imóvel, o fator de escala (k) e a convergência meridiana (γ) calculados são, respectivamente, ${scaleFactor} e ${convergence} — valores de apoio à conferência das reduções${processing}.`
      : '',
    tellTerrainHeights(vertices),
  ].join('');
}

function buildParameters(context: DocumentContext, projection: ProjectionFacts, kit: ReportKit): Content {
  const { coordSystem, vertices, area, perimeter } = context;
  // Scale factor and convergence come from the same facts as the method paragraph, and area and
  // perimeter go through the same formatters as the subject, so the table repeats the figures of
  // the text exactly.
  const items = labelledValues([
    ['Sistema', formatFusoSystemOrDash(coordSystem.raw)],
    ['Datum', coordSystem.datum],
    ['Projeção / Fuso', nameProjection(coordSystem, projection)],
    ['Fator de escala (k)', projection.scaleFactor],
    ['Convergência meridiana (γ)', projection.convergence],
    ['Nº de vértices', String(vertices.length)],
    ['Área', formatAreaBothUnits(area)],
    ['Perímetro', formatDistance(perimeter)],
  ]);
  // Unbreakable, so the band title can't be left at the foot of a page with its table on the next.
  return {
    unbreakable: true,
    margin: [0, 6, 0, 0],
    stack: [
      kit.bandTitle('PARÂMETROS TÉCNICOS'),
      kit.infoTable(items, { labelWidth: labelWidths.parameters }),
    ],
  };
}

/**
 * Returns a flat list, which the caller spreads after the heading of section 5 inside one
 * unbreakable stack.
 */
function buildClosing(context: DocumentContext, images: SignatureImages, kit: ReportKit): Content[] {
  const { imovel, empresa } = context;
  // The non-breaking hyphen keeps "encerra-se" from being split at the end of a line. The date
  // line uses the same dateDocument call as the footer, so both show one date.
  return [
    {
      text: `Diante do exposto, encerra${laudoNonBreakingHyphen}se o presente laudo técnico, cujo conteúdo constitui apoio à conferência pelo responsável técnico, na forma da declaração a seguir.`,
      style: 'para',
      margin: [0, 0, 0, 4],
    },
    kit.signatureBlock({
      ...images,
      declaration: `${technicalSupportNotice} Não constitui certificação do INCRA nem substitui a análise e a responsabilidade do responsável técnico.`,
      dateLine: `${signingPlace(imovel)}, ${dateDocument(context)}`,
      empresa: nameCompany(empresa),
      tecnico: imovel.tecnico,
      tituloTecnico: imovel.tituloTecnico,
      crea: imovel.crea,
      art: imovel.art,
    }),
  ];
}

function nameProjection({ projection }: DocumentContext['coordSystem'], { utm }: ProjectionFacts): string {
  // A known UTM zone wins over the declared projection. Without one, just "GEO" is named; other
  // values get the missing mark, not a guess.
  if (utm) return `UTM fuso ${utm.zone} · MC ${utm.meridian}°`;
  return projection === 'GEO' ? 'Geográfica (lat/long)' : missingMark;
}
