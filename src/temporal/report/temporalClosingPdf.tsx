/*
 * Draws the closing chapters from a single TemporalReportFacts: the table by year with method and
 * provenance, the official sources with the limits of the report, and the conclusion with
 * signatures and origins. Areas are not measured here; the values arrive computed and are sorted,
 * formatted and worked into sentences. Three facts steer the wording: whether there is positive
 * area, whether any year has a confirmed review, and whether the report is a laudo. References to
 * other chapters ask numberOfChapter for the number, so they are not written into the texts.
 */
import { Text, View } from '@react-pdf/renderer';
import { countOf, formatReportHa } from '../../core/format';
import { boldFace, formatFixed, pulsePalette, pulseStyles, sized } from '../../print/pulseKit';
import { describeMeasuredArea } from '../deforestation/describeProdesReport';
import type { YearAreaRow } from '../reportParts/areaRows';
import { breakLongWords } from '../reportParts/breakLongWords';
import {
  Divider,
  Overline,
  ReportCard,
  type ReportColumn,
  ReportTable,
  reportCardWidth,
  Swatch,
} from '../reportParts/reportBlocksPdf';
import { leastPolygonM2 } from '../review/surveyModel';
import { nameMethod } from '../review/surveyTexts';
import {
  AreaFigures,
  FactGrid,
  Note,
  OfficialCheckCard,
  Paragraph,
  type SectionProps,
} from './temporalCardsPdf';
import { numberOfChapter } from './temporalChapters';
import type { TemporalReportFacts } from './temporalReportFacts';

const c = pulsePalette;

/** The last chapters: the method and its figures, the official sources, and who is responsible for the report. */

const yearColumns: readonly ReportColumn<YearAreaRow>[] = [
  {
    title: 'ANO',
    width: 12,
    // The swatch repeats the colour that the row carries for its year, so the row decides the
    // colour and the table does not work it out again.
    content: ({ year, color }) => (
      <>
        <Swatch color={color} size={7} />
        <Text style={{ ...boldFace, ...sized(8), marginLeft: 4 }}>{year}</Text>
      </>
    ),
  },
  { title: 'POLÍG.', width: 10, isRight: true, text: ({ count }) => String(count) },
  {
    title: 'BRUTA (ha)',
    width: 17,
    isRight: true,
    isBold: true,
    // A year with no area stays in the table but is muted; only an area above zero gets the
    // warning colour.
    color: ({ areaHa }) => (areaHa > 0 ? c.warn : c.muted),
    text: ({ areaHa }) => formatReportHa(areaHa),
  },
  {
    title: '% IMÓVEL',
    width: 15,
    isRight: true,
    text: ({ pctOfProperty }) => formatFixed(pctOfProperty),
  },
  { width: 3 },
  {
    title: 'CLASSES INTERPRETATIVAS',
    width: 43,
    // Joining an empty list gives an empty string, which is falsy and lets the fallback text
    // through. With this column the widths are 12 + 10 + 17 + 15 + 3 + 43 = 100, so widening one
    // column means narrowing another.
    text: ({ classes }) => classes.join(', ') || 'Sem polígono positivo registrado',
  },
];

/**
 * Prints the table by year, then the method, then provenance and quality control. The note about a
 * survey without years stands below the table, which is still drawn with its columns and no rows.
 */
export function DetailSection({ report }: SectionProps) {
  const { input, analysis, property } = report;
  // The table sorts years with toSorted, newest first, which returns a new array; an in-place sort
  // would reorder the analysis that the other chapters read too. The three counts of excluded
  // geometries are added to decide whether the control line appears at all, so one duplicate is
  // enough and the line then shows the zeros of the others as well.
  const { years, reviewedYears, discardedOutside, invalidVectors, duplicateVectors } = analysis;
  // Long words are broken at size 8.4, the size that Paragraph uses without small. The text is
  // then made to end like a sentence, since more sentences follow it: "Visual" becomes "Visual.",
  // while "Visual." and "Visual?" stay as they are. An empty method matches nothing, remains empty
  // and is replaced by the general description. The text of describeMeasuredArea is attached
  // directly after a full stop, so it has to bring its own leading space.
  const method = breakLongWords(nameMethod(input.interpretationMethod).trim(), reportCardWidth, {
    size: 8.4,
  });
  return (
    <>
      <ReportCard>
        <ReportTable columns={yearColumns} rows={years.toSorted((a, b) => b.year - a.year)} padding={3} />
        {years.length === 0 && <Note>Nenhum ano foi representado neste levantamento.</Note>}
      </ReportCard>
      <ReportCard style={{ marginTop: 10 }}>
        <Overline below={6}>MÉTODO DECLARADO</Overline>
        <Paragraph>
          {`${method.replace(/([^.!?])$/, '$1.') || 'Polígonos vetorizados ou importados pelo usuário, associados a observações anuais e classes interpretativas.'} Cada geometria foi recortada pelo perímetro do imóvel e medida em projeção métrica local. Contatos residuais inferiores a ${leastPolygonM2} m² foram excluídos. A ordem temporal é usada para distinguir área nova de área recorrente quando essas métricas estão disponíveis.${describeMeasuredArea(analysis)} Os valores são arredondados: uma soma pode diferir no último algarismo.`}
        </Paragraph>
        <Note>
          Aquisição da cena, detecção/interpretação e emissão documental são eventos distintos. O ano
          associado ao polígono não comprova a data exata de início, duração ou término da alteração.
        </Note>
      </ReportCard>
      <ReportCard isWhole style={{ marginTop: 10 }}>
        <Overline below={8}>PROVENIÊNCIA E CONTROLE DE QUALIDADE</Overline>
        <FactGrid
          facts={[
            ['Código do imóvel', property.code || 'Não informado'],
            ['Campanha', report.campaignName],
            ['Status da campanha', report.campaignStatus],
            ['Revisor da campanha', report.campaignReviewer],
            ['Perímetro', property.sourceLabel || 'Fonte não informada'],
            ['Série declarada', report.imageryText || 'Fonte não informada'],
            ['Cenas anexadas', String(report.attachedScenes)],
            ['Fontes das evidências', report.evidenceSources.join(', ') || 'Não informadas'],
            ['Revisões confirmadas', String(reviewedYears.length)],
            ['Emissão', report.issueDate],
          ]}
        />
        {discardedOutside + invalidVectors + duplicateVectors > 0 && (
          <Text style={{ ...sized(7.6, 1.4), color: c.warn }}>
            {`Controle: ${discardedOutside} externo(s), ${invalidVectors} inválido(s) e ${duplicateVectors} duplicado(s) foram excluídos dos cálculos.`}
          </Text>
        )}
      </ReportCard>
    </>
  );
}

/**
 * The numbers 1 to 5 come from the position in this list, so reordering renumbers them. Each text
 * is also its own React key and must be unique.
 */
const limits = [
  'A classificação depende da resolução, sazonalidade, cobertura de nuvens e qualidade das cenas efetivamente anexadas.',
  'O ano da observação não comprova a data exata da ocorrência, sua causa, autoria, duração ou regularidade.',
  'Ausência de polígono ou de interseção em consulta oficial não equivale a certidão negativa.',
  'Fotointerpretação não substitui vistoria, inventário florestal, autorização, licenciamento, perícia ou manifestação do órgão competente.',
  'O marco de 22/07/2008 não é aplicado automaticamente à exploração seletiva ou degradação neste documento.',
];

/**
 * Shows the three source cards in a fixed order, whether or not a source was consulted, then the
 * warning about manual interpretation and the list of limits.
 */
export function OfficialSection({ report: { crosscheck } }: SectionProps) {
  // Without a crosscheck all four values are undefined: the cards fall back to their not_consulted
  // state and the extra note is left out.
  const { prodes, deter, ibama, note } = crosscheck ?? {};
  // Keeps only the checks that exist, so that a source which was never asked does not count as one
  // that failed to answer. The length is tested before every, because every is true for an empty
  // list and would claim that no source responded. With PRODES and DETER both unavailable and
  // IBAMA undefined, the text says that none responded; a single check with another status gives
  // the sentence on overlapping stretches.
  const checks = [prodes, deter, ibama].filter((check) => check !== undefined);
  // Returns undefined for a missing or empty list, so the card draws no detail line instead of a
  // label with nothing after it. The years 2019 and 2021 become the label followed by "2019,
  // 2021".
  const list = (label: string, values: readonly (string | number)[] = []) =>
    values.length > 0 ? `${label}: ${values.join(', ')}` : undefined;
  return (
    <>
      <OfficialCheckCard
        name="PRODES / INPE"
        check={prodes}
        detail={list('Anos com incidência oficial informada no imóvel', prodes?.years)}
      />
      <OfficialCheckCard
        name="DETER / INPE"
        check={deter}
        detail={list('Categorias informadas', deter?.categories)}
      />
      <OfficialCheckCard name="Áreas Embargadas / IBAMA" check={ibama} />
      <ReportCard
        isWhole
        style={{ backgroundColor: c.infoBg, borderColor: c.infoBorder, paddingVertical: 12 }}
      >
        <Text style={{ ...boldFace, ...sized(8.4), color: c.info, marginBottom: 4 }}>
          INTERPRETAÇÃO MANUAL NÃO É DADO OFICIAL
        </Text>
        <Paragraph small>
          Os polígonos deste levantamento foram informados pelo usuário. PRODES, DETER e IBAMA possuem
          objetos, escalas, datas e metodologias próprias. Coincidências são apresentadas separadamente e não
          transformam a interpretação manual em registro oficial, nem devem ser somadas entre si como se
          fossem uma única base.
        </Paragraph>
        {note?.trim() && <Paragraph small>{note.trim()}</Paragraph>}
        <Paragraph small>
          {checks.length > 0 && checks.every(({ status }) => status === 'unavailable')
            ? 'Nenhuma destas fontes respondeu nesta emissão: nada se afirma sobre elas.'
            : 'Na área oficial, trechos sobrepostos de uma mesma base contam uma única vez.'}
        </Paragraph>
      </ReportCard>
      <ReportCard isWhole style={{ marginTop: 8, paddingVertical: 12 }}>
        <Overline below={6}>LIMITAÇÕES ESSENCIAIS</Overline>
        {limits.map((text, index) => (
          <View key={text} style={{ ...pulseStyles.row, marginBottom: 2 }}>
            <Text
              style={{ ...boldFace, ...sized(7.6, 1.4), color: c.brand, width: 14 }}
            >{`${index + 1}.`}</Text>
            <Text style={{ ...sized(7.6, 1.4), flex: 1 }}>{text}</Text>
          </View>
        ))}
        <Note>
          O enquadramento técnico e jurídico definitivo depende dos fatos, documentos, método, validação de
          campo e normas aplicáveis. Este capítulo apenas documenta o resultado das consultas fornecidas à
          emissão.
        </Note>
      </ReportCard>
    </>
  );
}

/**
 * Picks one of three conclusions, and the order of the tests matters: positive area comes first,
 * then reviewed years without it, then no usable survey. The last two must stay apart, because a
 * reviewed year without polygons is a result, while a missing survey is not.
 */
function concludeReport({
  analysis,
  hasPositiveArea,
  classSummary,
  yearSummary,
  outsideNote,
  partNote,
}: TemporalReportFacts): string {
  const { totalVectors, yearsWithIntervention, reviewedYears } = analysis;
  if (hasPositiveArea) {
    // outsideNote and partNote follow the full stop with no space between, so each has to be empty
    // or start with a space of its own. The participle is chosen here because countOf inflects
    // only the noun it is given: 1 takes "classificado", 2 takes "classificados".
    return `O conjunto contém ${countOf(totalVectors, 'polígono válido', 'polígonos válidos')} em ${countOf(yearsWithIntervention, 'ano')}, ${totalVectors === 1 ? 'classificado' : 'classificados'} interpretativamente como ${classSummary}. Por ano: ${yearSummary}.${outsideNote}${partNote} Esses resultados descrevem as observações informadas e não constituem diagnóstico ambiental ou conclusão jurídica.`;
  }
  // A single reviewed year is named without its number, "no ano"; from two on the count is written
  // out, as in "nos 3 anos".
  if (reviewedYears.length > 0) {
    return `Não foram registrados polígonos positivos ${reviewedYears.length === 1 ? 'no ano' : `nos ${reviewedYears.length} anos`} com revisão confirmada.${outsideNote}${partNote} Esse resultado descreve apenas o conjunto informado e não comprova ausência de alteração, dano ou obrigação ambiental.`;
  }
  // Zeros in the figures above this text could be read as a finding, so it says that they come
  // from the lack of a survey.
  return 'Não foram fornecidos pares históricos nem polígonos manuais auditáveis. As métricas temporais permanecem zeradas por falta de levantamento, não por comprovação de ausência de alteração, dano ou obrigação ambiental.';
}

/**
 * Puts the conclusion under the same four area figures that AreaFigures draws elsewhere, here
 * without their explanations, and keeps acquisition, interpretation and issue apart as three
 * separate events.
 */
export function ResponsibilitySection({ report }: SectionProps) {
  const { observations, attachedScenes, issueDate } = report;
  const hasObservations = observations.length > 0;
  // One observation with a date that is not blank is enough; a date made of spaces counts as
  // missing.
  const areDetectionsDated = observations.some(({ detectedAt }) => detectedAt?.trim());
  // Each tile is a title, a value and a foot, and the titles double as keys. The first tile
  // depends on there being observations at all, not on the number of attached scenes: with
  // observations but no picture it reads "0 cena(s)" and still points to the evidence chapter.
  const tiles = [
    [
      'AQUISIÇÃO',
      hasObservations ? `${attachedScenes} cena(s) com imagem anexada` : 'Nenhuma evidência anexada',
      hasObservations
        ? `Datas constam junto a cada cena no capítulo ${numberOfChapter('evidence')}.`
        : 'Nenhuma data de aquisição foi registrada.',
    ],
    [
      'DETECÇÃO / INTERPRETAÇÃO',
      areDetectionsDated ? 'Datas registradas por observação' : 'Data não informada',
      'Ato analítico; não é a data comprovada da ocorrência.',
    ],
    ['EMISSÃO', issueDate, `${report.reportKind} ${report.printedNumber}`],
  ] as const;
  return (
    <>
      <ReportCard>
        <Overline below={8}>SÍNTESE CONCLUSIVA DO CONJUNTO INFORMADO</Overline>
        <AreaFigures report={report} />
        <Divider />
        <Paragraph>{concludeReport(report)}</Paragraph>
      </ReportCard>
      <ReportCard style={{ marginTop: 8 }}>
        <Overline below={6}>LINHA DE RESPONSABILIDADE DOCUMENTAL</Overline>
        <View wrap={false} style={{ ...pulseStyles.row, gap: 8 }}>
          {tiles.map(([title, value, foot]) => (
            <View key={title} style={{ flex: 1, backgroundColor: c.insetBg, borderRadius: 6, padding: 8 }}>
              <Text style={{ ...boldFace, ...sized(6.4), letterSpacing: 0.6, color: c.brand }}>{title}</Text>
              <Text style={{ ...boldFace, ...sized(8.4), color: c.ink, marginVertical: 3 }}>{value}</Text>
              <Text style={{ ...sized(6.8), color: c.muted }}>{foot}</Text>
            </View>
          ))}
        </View>
      </ReportCard>
      <SignatureCard report={report} />
      <OriginCard report={report} />
    </>
  );
}

/** Where everything in the report comes from, and what it is no proof of. */
function OriginCard({ report }: SectionProps) {
  const { analysis, property, evidenceSources } = report;
  // Pairs of a source and what it contributed. The parentheses around the evidence entry let one
  // fallback serve both branches: three sources give "3 fontes" with a chapter reference, two are
  // written out, and none joins to an empty string and gives the text for no image. The first item
  // of each pair is the key, and for the perimeter that is the label of its source.
  const origins = [
    [
      'Levantamento temporal',
      analysis.totalVectors > 0
        ? 'Polígonos vetorizados ou importados pelo usuário'
        : 'Nenhum polígono manual incorporado à emissão',
    ],
    [
      'Evidências históricas anexadas',
      // The chapter of details prints a longer list.
      (evidenceSources.length > 2
        ? `${evidenceSources.length} fontes, listadas no capítulo ${numberOfChapter('details')}`
        : evidenceSources.join(', ')) || 'Nenhuma imagem incorporada à emissão',
    ],
    [property.sourceLabel || 'Perímetro do imóvel', 'Limite utilizado no recorte das áreas'],
    [
      'Bases oficiais',
      report.anyOfficial
        ? `Resultados resumidos no capítulo ${numberOfChapter('official')}`
        : 'Não consultadas nesta emissão',
    ],
    ['Base cartográfica do mapa', `${report.basemapText} (somente localização; não é evidência histórica)`],
  ] as const;
  return (
    <ReportCard isWhole style={{ marginTop: 8 }}>
      <Overline below={6}>ORIGEM DOS DADOS</Overline>
      <View style={{ ...pulseStyles.row, flexWrap: 'wrap' }}>
        {origins.map(([name, text]) => (
          <View key={name} wrap={false} style={{ width: '50%', paddingRight: 10, marginBottom: 5 }}>
            <Text style={{ ...boldFace, ...sized(7.6), color: c.ink }}>{name}</Text>
            <Text style={{ ...sized(7), color: c.faint }}>{text}</Text>
          </View>
        ))}
      </View>
      <Divider />
      <Text style={{ ...sized(6.6, 1.4), fontStyle: 'italic', color: c.faint }}>
        Documento produzido no Velunor a partir do conjunto fornecido pelo usuário. A fotointerpretação não
        comprova data exata, causa, autoria, legalidade, infração, passivo ambiental ou obrigação de
        recuperar; a ausência de polígonos não é certidão negativa. Não constitui licença, manifestação de
        órgão ambiental ou laudo pericial judicial e não substitui vistoria de campo, georreferenciamento,
        bases oficiais ou análise jurídica. O mosaico de fundo é apenas referência de localização. A
        interpretação manual não é atribuída ao INPE, ao MapBiomas, ao IBAMA ou a qualquer outra base ou
        instituição oficial.
      </Text>
    </ReportCard>
  );
}

/**
 * The 26 points above the one-point rule are the room to sign by hand. Taking an equal share of
 * the row lets the same line serve alone or as one of three.
 */
function SignatureLine({ name, text }: { name: string; text: string }) {
  return (
    <View style={{ flex: 1 }}>
      <View style={{ height: 1, backgroundColor: c.ink, marginTop: 26, marginBottom: 5 }} />
      <Text style={{ ...boldFace, ...sized(8), color: c.ink, textAlign: 'center' }}>{name}</Text>
      <Text style={{ ...sized(6.8), color: c.muted, textAlign: 'center' }}>{text}</Text>
    </View>
  );
}

/**
 * Has two forms. Only a laudo prints the issuer's name, registration and document of
 * responsibility, with lines for stamp and owner; otherwise a single line carries the report's
 * title and says that these details were not supplied together.
 */
function SignatureCard({ report }: SectionProps) {
  const { isLaudo, reportTitle, issueDate, issuerName, issuerRegistration, issuerArt, input } = report;
  // Each step may be missing, and a blank company is treated like none. It appears only on the
  // laudo form.
  const company = input.emitente?.empresa?.trim();
  // Returning early keeps issuerName, issuerRegistration and issuerArt out of the form that
  // declares them not informed.
  if (!isLaudo) {
    return (
      <ReportCard isWhole style={{ marginTop: 8 }}>
        <Overline>ASSINATURA / EMISSÃO</Overline>
        <View style={{ ...pulseStyles.row, paddingHorizontal: 40 }}>
          <SignatureLine
            name={reportTitle}
            text={`Nome, Conselho profissional / registro e documento de responsabilidade técnica não foram informados em conjunto. Emitido em ${issueDate}.`}
          />
        </View>
      </ReportCard>
    );
  }
  // The three lines share the width with gaps of 14. The closing text in the warning colour
  // belongs to this form alone, because only here are credentials printed that the user declared.
  return (
    <ReportCard isWhole style={{ marginTop: 8 }}>
      <Overline below={4}>RESPONSABILIDADE TÉCNICA INFORMADA</Overline>
      <Text style={{ ...boldFace, ...sized(8.4), color: c.ink }}>{reportTitle}</Text>
      <View style={{ ...pulseStyles.row, gap: 14 }}>
        <SignatureLine
          name={issuerName}
          text={`Conselho profissional / registro: ${issuerRegistration} · Documento de RT: ${issuerArt}`}
        />
        <SignatureLine name="Data e carimbo" text={`Emitido em ${issueDate}`} />
        <SignatureLine name="Proprietário / consulente" text="Ciência do conteúdo" />
      </View>
      {company && (
        <Text style={{ ...sized(7), color: c.faint, marginTop: 6 }}>{`Empresa informada: ${company}`}</Text>
      )}
      <Text style={{ ...sized(7, 1.4), color: c.warn, marginTop: 6 }}>
        Nome, registro profissional e documento de responsabilidade técnica foram declarados pelo usuário. O
        Velunor não verificou externamente autenticidade, vigência, atribuição ou regularidade desses dados.
      </Text>
    </ReportCard>
  );
}
