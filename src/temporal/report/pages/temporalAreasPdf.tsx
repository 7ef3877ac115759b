/*
 * Builds the chapter on areas from two sources: the metrics of the report, which hold the gross,
 * unique, new and recurrent figures in total and by year, and the classes of the analysis. The
 * totals come first, followed by fixed definitions, bars by class and a table by year. A single
 * test, whether the three physical areas are finite numbers, decides on the warning under the
 * totals and on the wording used when there are no yearly rows. Missing figures are thus declared
 * as missing and not passed off as zero.
 */
import { Text, View } from '@react-pdf/renderer';
import { formatAreaOrDash } from '../../../core/format/formatHectares';
import { boldFace, pulsePalette, pulseStyles, sized } from '../../../print/pulseKit';
import { TypeBars } from '../../reportParts/charts/typeBarsPdf';
import { Overline, ReportCard, reportCardWidth } from '../../reportParts/reportBlocksPdf';
import { type ReportColumn, ReportTable } from '../../reportParts/reportTablePdf';
import type { AreaMetrics, YearMetrics } from '../temporalReportInput';
import { AreaFigures, Note, Paragraph, type SectionProps, Warning } from './temporalPartsPdf';

const c = pulsePalette;

/**
 * The titles also serve as React keys for the cards, so no two may be the same. The cards share
 * one row equally, which means a further entry makes each of them narrower.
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
 * The widths add up to 100: 16 for the year and 4 × 21 for the areas. Keep that sum when a column
 * is added or resized.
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
    // The green of this column is a fixed colour, not a function of the row, so it applies to a
    // zero as well.
    text: ({ newHa }) => formatAreaOrDash(newHa),
  },
  {
    title: 'RECORR. (ha)',
    width: 21,
    isRight: true,
    color: c.warn,
    // Amber whatever the value, like the green of the column before it. The gross column in
    // temporalDetailsPdf differs: there the colour depends on the area of the row.
    text: ({ recurrentHa }) => formatAreaOrDash(recurrentHa),
  },
];

/** Whether the analysis tells new ground from ground that was marked before. */
export const arePhysicalAreasKnown = ({ uniqueHa, newHa, recurrentHa }: AreaMetrics) =>
  [uniqueHa, newHa, recurrentHa].every(Number.isFinite);

/** The chapter that explains and compares the four areas: gross, unique, new and recurrent. */
export function AreaSection({ report }: SectionProps) {
  const { classes } = report.input.analysis;
  // A missing list is treated like an empty one. Both end in the text below the table's heading
  // instead of a table without rows.
  const { byYear = [] } = report.reportMetrics;
  // One figure that isn't finite is enough to make this false. Zero is finite and counts as known:
  // 12, 12 and 0 pass, whereas 12, 12 and undefined bring up the warning.
  const areKnown = arePhysicalAreasKnown(report.reportMetrics);
  // The bars expect the field 'category', so 'classe' is renamed and the rest of each row is
  // passed on as it is. The yearly rows are sorted from the oldest year with toSorted, which
  // returns a copy and leaves the report's own list in its order. If there are none, areKnown
  // tells two cases apart: no year was represented, or the yearly split isn't available for this
  // survey.
  return (
    <>
      <ReportCard>
        <AreaFigures report={report} hasFeet />
        {!areKnown && (
          <Warning>
            O arquivo legado contém apenas a soma bruta. Área física única, nova e recorrente não foram
            inferidas nem substituídas por zero; gere novamente após a análise geométrica atualizada.
          </Warning>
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
        {classes.length > 0 ? (
          <TypeBars
            width={reportCardWidth}
            types={classes.map(({ classe, ...row }) => ({ ...row, category: classe }))}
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
        {byYear.length > 0 ? (
          <ReportTable columns={yearColumns} rows={byYear.toSorted((a, b) => a.year - b.year)} padding={3} />
        ) : (
          <Paragraph color={c.muted}>
            {areKnown
              ? 'Nenhum ano foi representado.'
              : 'A decomposição anual não está disponível nesta versão do levantamento.'}
          </Paragraph>
        )}
      </ReportCard>
    </>
  );
}
