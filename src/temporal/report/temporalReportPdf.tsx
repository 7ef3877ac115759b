/*
 * Lays out the whole report as a PDF document: a cover, then one page element for each chapter, in
 * the order of chapterOrder. The input is turned into facts once, and the cover, the chips and the
 * sections read that same object, so the pages agree with each other. A table pairs each chapter's
 * name with its title, chip and section, and the loop in buildTemporalReportDocument knows nothing
 * else about a chapter. The sections declared here hold layout and wording, and choose a sentence
 * or a dash where there is nothing to draw.
 */
import { Document, Page, Text, View } from '@react-pdf/renderer';
import type { ComponentType } from 'react';
import { coverHectares, formatAreaOrDash, formatReportHa, shortHectares } from '../../core/format';
import { boldFace, type ChipTone, pulsePalette, pulseStyles, sized, ToneChip } from '../../print/pulseKit';
import {
  KeyFigure,
  Overline,
  ReportCard,
  type ReportColumn,
  ReportFooter,
  ReportTable,
  reportCardWidth,
  reportContentWidth,
  reportStyles,
  SectionHeader,
} from '../reportParts/reportBlocksPdf';
import { mainMapHeight, ShareCurve, TypeBars, YearChips } from '../reportParts/reportChartsPdf';
import { PropertyMapFigure } from '../reportParts/reportMapPdf';
import { YearBarsChart } from '../reportParts/yearBarsPdf';
import { AreaFigures, Note, Paragraph, type SectionProps } from './temporalCardsPdf';
import { chapterOrder, numberOfChapter, type TemporalChapter } from './temporalChapters';
import { DetailSection, OfficialSection, ResponsibilitySection } from './temporalClosingPdf';
import { TemporalCover } from './temporalCoverPdf';
import { ObservationCard, PicturePictogram } from './temporalEvidencePdf';
import { describeTemporalReport, describeWindow, type TemporalReportFacts } from './temporalReportFacts';
import type { TemporalReportInput } from './temporalReportInput';

const c = pulsePalette;

/**
 * The address isn't part of the review, so the caller adds it. In this module only the footers of
 * the chapters read it.
 */
interface TemporalReportDocumentInput extends TemporalReportInput {
  /** The program's own web address. */
  appAddress: string;
}

/**
 * What the loop needs to print one chapter. A section gets nothing but the report, so whatever it
 * shows has to be among the facts.
 */
interface Chapter {
  title: string;
  /** Stands beside the title, in the colour of what it says. */
  chip: (report: TemporalReportFacts) => [ChipTone, string];
  /**
   * Capitalised because the loop uses it as a JSX tag under this name, and JSX takes a lower-case
   * tag for a built-in element.
   */
  Section: ComponentType<SectionProps>;
}

/**
 * The Record type makes the compiler demand an entry for every TemporalChapter. The order of the
 * entries has no effect on the pages; chapterOrder decides that. The table is built while the
 * module loads and names sections that stand further down, which works because function
 * declarations are hoisted. As const arrow functions they would not be initialised yet, and
 * loading would throw.
 */
const chapters: Record<TemporalChapter, Chapter> = {
  map: {
    title: 'Mapa temporal de referência espacial',
    chip: () => ['info', 'LEVANTAMENTO TEMPORAL'],
    Section: MapSection,
  },
  evidence: {
    title: 'Evidências históricas - antes e depois',
    // Counts pictures, not observations: two observations with a picture before and after each
    // give 4. With 0 the chip turns to the warning tone.
    chip: ({ attachedScenes }) => [
      attachedScenes > 0 ? 'info' : 'warn',
      `${attachedScenes} CENA(S) ANEXADA(S)`,
    ],
    Section: EvidenceSection,
  },
  chronology: {
    title: 'Cronologia das áreas-observação',
    // The same figure as ANOS INFORMADOS on the map's page.
    chip: ({ analysis }) => ['info', `${analysis.distinctYears} ANO(S) REPRESENTADO(S)`],
    Section: ChronologySection,
  },
  areas: {
    title: 'Área física, áreas novas e recorrência',
    // Hangs on the same flag as the warning text in AreaSection, so chip and text change together.
    chip: ({ physicalMetricsKnown }) =>
      physicalMetricsKnown
        ? ['info', 'UNIÃO GEOMÉTRICA CALCULADA']
        : ['warn', 'MÉTRICAS FÍSICAS INDISPONÍVEIS'],
    Section: AreaSection,
  },
  details: {
    title: 'Detalhamento anual, método e proveniência',
    // The same total as POLÍGONOS VÁLIDOS on the map's page.
    chip: ({ analysis }) => ['info', `${analysis.totalVectors} POLÍGONO(S) VÁLIDO(S)`],
    Section: DetailSection,
  },
  official: {
    title: 'Cruzamento opcional com bases oficiais',
    chip({ crosscheck, anyOfficial }) {
      // Asked first, so a partial crosscheck warns even if anyOfficial is true. Without a
      // crosscheck the condition is undefined and the next line decides.
      if (crosscheck?.partial) return ['warn', 'CONSULTA PARCIAL'];
      // The chapter is optional, so a report without any official source gets the neutral tone,
      // not a warning.
      return anyOfficial ? ['info', 'CONSULTAS INFORMADAS'] : ['neutro', 'NÃO CONSULTADO'];
    },
    Section: OfficialSection,
  },
  responsibility: {
    title: 'Responsabilidade técnica, fontes e assinatura',
    // Both cases keep the same tone: a preliminary report is a kind of its own, not an error.
    chip: ({ isLaudo }) => ['info', isLaudo ? 'RESPONSABILIDADE INFORMADA' : 'RELATÓRIO PRELIMINAR'],
    Section: ResponsibilitySection,
  },
};

/** The report on what an expert found on a property through the years, with the pictures that show it. */
export function buildTemporalReportDocument(input: TemporalReportDocumentInput) {
  // Called once for the whole document. If the input has no issuedAt, the current moment is taken,
  // and the date and a number that isn't given depend on it, so a second call could print others.
  const report = describeTemporalReport(input);
  const { reportTitle, propertyName, issuerName, reportKind, printedNumber } = report;
  return (
    <Document
      title={`${reportTitle} — ${propertyName}`}
      author={issuerName || undefined}
      creator="Velunor Lumbrava"
      subject="Fotointerpretação temporal de indícios de exploração seletiva, degradação e outras intervenções declaradas pelo usuário"
      language="pt-BR"
    >
      <TemporalCover report={report} />
      {chapterOrder.map((name) => {
        const { title, chip, Section } = chapters[name];
        // The pair is built here from the finished facts; the table holds only the function.
        const [tone, label] = chip(report);
        // A chapter has its own Page and so begins on a new sheet. Content that doesn't fit runs
        // on to further sheets, as react-pdf wraps a Page by default.
        return (
          <Page key={name} size="A4" style={reportStyles.page}>
            <ReportFooter
              address={input.appAddress}
              name={`${reportKind} ${printedNumber}`}
              closing="fotointerpretação · não substitui certidão oficial"
            />
            <SectionHeader
              num={numberOfChapter(name)}
              title={title}
              chip={<ToneChip tone={tone} label={label} />}
            />
            <Section report={report} />
          </Page>
        );
      })}
    </Document>
  );
}

/**
 * The map's height is worked out from the number of years, because the chips below it share the
 * sheet: at 6 columns, a seventh year needs a second row. Without years a sentence takes the place
 * of the chips, while the card of key figures is printed in either case.
 */
function MapSection({ report }: SectionProps) {
  const { input, analysis, mapOverlays, basemapText, reportMetrics } = report;
  // Read from reportMetrics and not from the analysis, since areas given with the input take
  // precedence over those of the analysis. A sum above 0 is printed in the warning colour, 0 in
  // the colour for fine.
  const { grossHa } = reportMetrics;
  return (
    <>
      <PropertyMapFigure
        propertyGeometry={input.propertyGeometry}
        satellite={input.satellite}
        features={mapOverlays}
        mapId="thero"
        width={reportContentWidth}
        height={mainMapHeight(analysis.years.length, 32)}
        imageryAttribution={basemapText}
      />
      <View style={{ marginTop: 8 }}>
        {analysis.years.length > 0 ? (
          <YearChips years={analysis.years} columns={6} />
        ) : (
          <Paragraph color={c.muted}>Nenhum ano foi representado neste levantamento.</Paragraph>
        )}
      </View>
      <ReportCard isWhole style={{ marginTop: 4, paddingVertical: 9 }}>
        <View wrap={false} style={{ ...pulseStyles.row, gap: 8 }}>
          <KeyFigure label="POLÍGONOS VÁLIDOS" value={String(analysis.totalVectors)} />
          <KeyFigure label="ANOS INFORMADOS" value={String(analysis.distinctYears)} />
          <KeyFigure
            label="SOMA BRUTA DAS ÁREAS-OBS."
            value={coverHectares(grossHa)}
            unit="ha"
            color={grossHa > 0 ? c.warn : c.ok}
          />
          <KeyFigure label="ANOS COM ÁREA POSITIVA" value={String(analysis.yearsWithIntervention)} />
        </View>
      </ReportCard>
      <Note>
        {`O mosaico de fundo serve apenas para localização. As evidências históricas efetivamente anexadas são apresentadas no capítulo ${numberOfChapter('evidence')} e não são substituídas por este basemap.`}
      </Note>
    </>
  );
}

/** Explains the dates that are printed beside the pictures. */
function DatesCard({ report: { observations, issueDate, reviewedWithoutPositive } }: SectionProps) {
  // The paragraph on the yellow line explains pictures, so it is left out when there are no
  // observations. The other two are printed in both cases.
  return (
    <ReportCard isWhole style={{ paddingVertical: 9, marginTop: 10 }}>
      <Paragraph small>
        {`Aquisição é a data da cena; detecção/interpretação é a data em que o analista registrou o indício; emissão é a data deste documento (${issueDate}). Essas datas têm significados distintos e não comprovam, isoladamente, a data de início da alteração.`}
      </Paragraph>
      {observations.length > 0 && (
        <Paragraph small>
          Nas imagens capturadas pelo Velunor a linha amarela é o limite do imóvel, e a linha na cor do ano, o
          contorno vetorizado. Uma imagem anexada como arquivo é mostrada como foi recebida, sem contornos.
        </Paragraph>
      )}
      <Paragraph small>{`Anos revisados sem polígono positivo: ${reviewedWithoutPositive}.`}</Paragraph>
    </ReportCard>
  );
}

/**
 * Prints either a card for each observation or a single placeholder, never both. The card on dates
 * follows the placeholder only; if there are observations, ChronologySection prints it, so it
 * appears once in the report. Change both conditions together, or it is printed twice or not at
 * all.
 */
function EvidenceSection({ report }: SectionProps) {
  // Picks the placeholder's first sentence: polygons without pictures, or neither of them.
  const { observations, hasPositiveArea } = report;
  const count = observations.length;
  // The first observation stays below the chapter's header, and the break comes before each later
  // one: three observations have two breaks and fill at least three sheets. The index serves as
  // key where an observation has no id.
  return (
    <>
      {count > 0 ? (
        observations.map((evidence, index) => (
          // Each observation begins a new page, which its pictures fill.
          <View key={evidence.id ?? index} break={index > 0}>
            <ObservationCard evidence={evidence} property={report.input.propertyGeometry} />
          </View>
        ))
      ) : (
        <ReportCard style={{ height: 404, alignItems: 'center', justifyContent: 'center', marginBottom: 10 }}>
          <PicturePictogram width={72} />
          <Text style={{ ...boldFace, ...sized(13), color: c.ink, marginTop: 14, marginBottom: 6 }}>
            Evidência histórica não anexada
          </Text>
          <Text style={{ ...sized(8.6, 1.5), color: c.muted, width: 360, textAlign: 'center' }}>
            {hasPositiveArea
              ? 'O levantamento contém polígonos e referências temporais, mas nenhuma imagem histórica foi incorporada a esta emissão.'
              : 'Nenhuma imagem histórica foi incorporada a esta emissão e nenhum polígono manual auditável foi registrado.'}{' '}
            O basemap atual não foi reutilizado como prova de anos anteriores.
          </Text>
        </ReportCard>
      )}
      {count === 0 && <DatesCard report={report} />}
    </>
  );
}

/**
 * Shows the yearly sums as bars, their running total as a curve and three facts in a row. The bars
 * need at least one year and the curve two; below that a sentence is printed instead.
 */
function ChronologySection({ report }: SectionProps) {
  const { analysis, hasPositiveArea, imageryText } = report;
  const { years, cumulative, sumExceedsProperty, peakYear, peakYearHa, recentHa, recentFromYear } = analysis;
  // Both conditions count: without a positive area there is no peak to name, even if a year is
  // given. The value is then a dash and the foot a blank.
  const hasPeak = hasPositiveArea && peakYear !== null;
  // A dash for the window means that it has no first year, whereas a window without any area still
  // prints its figure, in plain ink. The text on imagery is what the user typed and may be long,
  // hence size 9 instead of 17; beyond two lines it ends in an ellipsis.
  const facts = [
    {
      label: 'ANO DE MAIOR ÁREA-OBS.',
      value: hasPeak ? String(peakYear) : '—',
      foot: hasPeak ? `${formatReportHa(peakYearHa)} ha observados` : ' ',
      color: hasPositiveArea ? c.warn : c.ink,
      size: 17,
    },
    {
      label: 'JANELA FINAL DE 5 ANOS-CALENDÁRIO',
      value: recentFromYear === null ? '—' : `${shortHectares(recentHa)} ha`,
      foot: describeWindow(analysis),
      color: recentHa > 0 ? c.warn : c.ink,
      size: 17,
    },
    {
      label: 'IMAGENS INFORMADAS',
      value: imageryText || '—',
      foot: 'fonte declarada pelo usuário',
      color: c.ink,
      size: 9,
    },
  ];
  // Overlapping observations are added up in full. On a property of 100 ha, 70 ha in one year and
  // 60 ha in another reach 130%, so the curve's unit and a text below it say that this is no
  // physical area.
  return (
    <>
      <ReportCard>
        <Overline below={8}>SOMA DAS ÁREAS-OBSERVAÇÃO POR ANO INFORMADO</Overline>
        {years.length > 0 ? (
          <YearBarsChart years={years} width={reportCardWidth} height={200} />
        ) : (
          <Paragraph color={c.muted}>Nenhum ano foi representado.</Paragraph>
        )}
      </ReportCard>
      <ReportCard style={{ marginTop: 10 }}>
        <Overline below={8}>ÁREA-OBSERVAÇÃO ACUMULADA</Overline>
        <ShareCurve
          points={cumulative}
          width={reportCardWidth}
          height={126}
          color={c.warn}
          unit={`% de área-equivalente${sumExceedsProperty ? ' (com sobreposição)' : ''}`}
          tooShort="Informe ao menos dois anos representados para formar a curva acumulada."
        />
        {sumExceedsProperty && (
          <Text style={{ ...sized(7.6, 1.4), color: c.warn, marginTop: 8 }}>
            A soma das áreas-observação supera a área do imóvel por sobreposição geométrica entre observações,
            inclusive de anos distintos. O percentual é de área-equivalente e pode superar 100%; não
            representa área física única nem prova repetição de uma ocorrência.
          </Text>
        )}
      </ReportCard>
      <View wrap={false} style={{ ...pulseStyles.row, gap: 10, marginTop: 10 }}>
        {facts.map(({ label, value, foot, color, size }) => (
          <ReportCard key={label} style={{ flex: 1, paddingVertical: 10 }}>
            <Text style={{ ...boldFace, ...sized(6), letterSpacing: 0.6, color: c.muted, marginBottom: 5 }}>
              {label}
            </Text>
            <Text style={{ ...boldFace, ...sized(size, 1.2), color, maxLines: 2, textOverflow: 'ellipsis' }}>
              {value}
            </Text>
            <Text style={{ ...sized(7), color: c.faint, marginTop: 4 }}>{foot}</Text>
          </ReportCard>
        ))}
      </View>
      <Note>
        Os gráficos são comparações descritivas das áreas informadas. Não estimam tendência ambiental:
        sensores, resolução, cobertura de nuvens, datas de captura e esforço de interpretação podem variar
        entre os anos.
      </Note>
      {report.observations.length > 0 && <DatesCard report={report} />}
    </>
  );
}

/**
 * Take 10 ha in 2019 and 10 ha in 2021 that overlap by 4 ha. Gross is 20, unique 16, new 10 and
 * then 6, recurrence 4. The titles also serve as React keys and must differ.
 */
const definitions = [
  ['BRUTA', 'Soma as áreas de todos os polígonos/anos e preserva sobreposições.'],
  ['ÚNICA', 'Dissolve todas as geometrias e mede a superfície física uma única vez.'],
  ['NOVA', 'Parcela que aparece pela primeira vez na ordem temporal analisada.'],
  [
    'RECORRÊNCIA',
    'Soma anual da parcela já observada antes; revisitas em anos diferentes podem se acumular.',
  ],
] as const;

/**
 * Taken from the facts, so a change to their rows shows up as a type error in the columns below.
 */
type YearMetrics = TemporalReportFacts['yearMetrics'][number];

/**
 * The widths add up to 100 (16 + 4 × 21); a further column has to take its share from these.
 */
const yearColumns: readonly ReportColumn<YearMetrics>[] = [
  { title: 'ANO', width: 16, isBold: true, text: ({ year }) => String(year) },
  { title: 'BRUTA (ha)', width: 21, isRight: true, text: ({ grossHa }) => formatAreaOrDash(grossHa) },
  { title: 'ÚNICA (ha)', width: 21, isRight: true, text: ({ uniqueHa }) => formatAreaOrDash(uniqueHa) },
  {
    title: 'NOVA (ha)',
    width: 21,
    isRight: true,
    color: c.ok,
    // An unknown area is handed on as it is. A 0 in its place would read as measured and found to
    // be none.
    text: ({ newHa }) => formatAreaOrDash(newHa),
  },
  {
    title: 'RECORR. (ha)',
    width: 21,
    isRight: true,
    color: c.warn,
    // Ground seen in 2019, 2021 and 2023 counts in 2021 and again in 2023, so this column's sum
    // can exceed the surface that recurred.
    text: ({ recurrentHa }) => formatAreaOrDash(recurrentHa),
  },
];

/**
 * Goes from the totals to the classes and then to the single years. The three cards stand on their
 * own: unknown physical areas add a warning to the first, while the other two print a sentence if
 * they have no rows.
 */
function AreaSection({ report }: SectionProps) {
  const { analysis, physicalMetricsKnown, yearMetrics } = report;
  // TypeBars expects the class under the name category, so classe is renamed and the rest of each
  // row is passed on unchanged.
  return (
    <>
      <ReportCard>
        <AreaFigures report={report} hasFeet />
        {!physicalMetricsKnown && (
          <Text style={{ ...sized(7.6, 1.4), color: c.warn, marginTop: 8 }}>
            O arquivo legado contém apenas a soma bruta. Área física única, nova e recorrente não foram
            inferidas nem substituídas por zero; gere novamente após a análise geométrica atualizada.
          </Text>
        )}
      </ReportCard>
      <View wrap={false} style={{ ...pulseStyles.row, gap: 8, marginTop: 10 }}>
        {definitions.map(([title, text]) => (
          <ReportCard key={title} style={{ flex: 1, padding: 9 }}>
            <Text style={{ ...boldFace, ...sized(7), letterSpacing: 0.6, color: c.brand, marginBottom: 3 }}>
              {title}
            </Text>
            <Text style={{ ...sized(6.8, 1.4) }}>{text}</Text>
          </ReportCard>
        ))}
      </View>
      <ReportCard style={{ marginTop: 10 }}>
        <Overline below={8}>SOMA BRUTA POR CLASSE INTERPRETATIVA</Overline>
        {analysis.classes.length > 0 ? (
          <TypeBars
            width={reportCardWidth}
            types={analysis.classes.map(({ classe, ...row }) => ({ ...row, category: classe }))}
          />
        ) : (
          <Paragraph color={c.muted}>Nenhuma classe positiva registrada.</Paragraph>
        )}
        <Note>
          As classes são interpretações do usuário. Não constituem diagnóstico de campo nem classificação
          PRODES, DETER, MapBiomas ou de qualquer outro órgão ou projeto oficial.
        </Note>
      </ReportCard>
      <ReportCard style={{ marginTop: 10 }}>
        <Overline below={8}>DINÂMICA GEOMÉTRICA POR ANO</Overline>
        {yearMetrics.length > 0 ? (
          <ReportTable columns={yearColumns} rows={yearMetrics} padding={3} />
        ) : (
          <Paragraph color={c.muted}>
            A decomposição anual não está disponível nesta versão do levantamento.
          </Paragraph>
        )}
      </ReportCard>
    </>
  );
}
