/*
 * Draws the table of years and, in a second card, the text on how its figures were measured. Both
 * read the same analysis, and the finding on overlapping polygons is made once for the two. The
 * totals are those of the analysis, not sums of the rows, because cleared areas without a year
 * count in them but have no row; the note under the table says so.
 */
import { Text } from '@react-pdf/renderer';
import { formatReportHa } from '../../../core/format/formatHectares';
import { boldFace, formatFixed, pulsePalette, sized } from '../../../print/pulseKit';
import type { YearAreaRow } from '../../reportParts/areaRows';
import { Overline, ReportCard, SectionHeader, Swatch } from '../../reportParts/reportBlocksPdf';
import { describeMeasuredArea } from '../../reportParts/reportProperty';
import { type ReportColumn, ReportTable } from '../../reportParts/reportTablePdf';
import type { ProdesReportDocument } from '../describeProdesReport';
import type { ProdesAnalysis } from '../prodesAnalysis';
import { leastClippedM2 } from '../prodesPolygons';
import { describeReach } from '../reportSources';
import { note, type SectionProps, UndatedNote } from './prodesPartsPdf';
import { describeRepeatedGround, type RepeatedGround } from './repeatedGround';

const c = pulsePalette;

/** The chapter with a table of the years, and how its figures were measured. */
export function YearTableSection({ num, report }: SectionProps) {
  const { analysis } = report;
  // Shown in one place at most: a large overlap as a warning under the table, a small one as a
  // sentence in the card on measuring, and undefined in neither.
  const overlap = describeRepeatedGround(analysis);
  return (
    <>
      <SectionHeader num={num} title="Detalhamento ano a ano" />
      <ReportCard>
        <YearTable analysis={analysis} />
        <UndatedNote analysis={analysis}>entram no total, sem linha própria</UndatedNote>
        {analysis.supressaoPolygons === 0 && (
          <Text style={{ ...sized(9, 1.45), color: c.muted, marginTop: 8 }}>
            Nenhum polígono de supressão do PRODES incide sobre o imóvel no período mapeado.
          </Text>
        )}
        {overlap?.isLarge && <Text style={{ ...note(7.2, c.warn), marginTop: 8 }}>{overlap.text}</Text>}
      </ReportCard>
      <ReportCard isWhole style={{ marginTop: 10 }}>
        <Overline below={5}>COMO OS NÚMEROS FORAM APURADOS</Overline>
        <Text style={sized(8, 1.55)}>{describeMeasuring(report, overlap)}</Text>
      </ReportCard>
    </>
  );
}

function YearTable({ analysis }: { analysis: ProdesAnalysis }) {
  const { years, supressaoPolygons, totalDeforestedHa, pctDeforested } = analysis;
  // Built inside the component because the last row needs the totals of this analysis. The widths
  // add up to 100, so widening one column means narrowing another.
  const columns: readonly ReportColumn<YearAreaRow>[] = [
    {
      title: 'ANO',
      width: 12,
      content: ({ year, color }) => (
        <>
          <Swatch color={color} size={8} />
          <Text style={{ ...boldFace, ...sized(8.5, 1.1), color: c.ink, marginLeft: 5 }}>{year}</Text>
        </>
      ),
      total: { text: 'TOTAL' },
    },
    {
      title: 'POLÍG.',
      width: 10,
      isRight: true,
      text: ({ count }) => String(count),
      total: { text: String(supressaoPolygons) },
    },
    {
      title: 'ÁREA (ha)',
      width: 16,
      isRight: true,
      isBold: true,
      // The same flag picks the colour here and both colour and wording in the last column, so a
      // row cannot contradict itself.
      color: ({ consolidated }) => (consolidated ? c.ink : c.danger),
      text: ({ areaHa }) => formatReportHa(areaHa),
      total: { text: formatReportHa(totalDeforestedHa), color: c.danger },
    },
    {
      title: '% IMÓVEL',
      width: 13,
      isRight: true,
      text: ({ pctOfProperty }) => formatFixed(pctOfProperty),
      total: { text: formatFixed(pctDeforested) },
    },
    { width: 4, total: { text: '' } },
    { title: 'CLASSE', width: 24, text: ({ classes }) => classes.join(', ') },
    {
      title: 'ENQUADRAMENTO',
      width: 21,
      isRight: true,
      isBold: true,
      color: ({ consolidated }) => (consolidated ? c.ok : c.danger),
      text: ({ consolidated }) => (consolidated ? 'Consolidada' : 'Pós-2008'),
    },
  ];
  // toReversed makes a copy; reversing in place would turn the list around for everything else
  // that reads this analysis. The total hangs on the polygons, not on the rows: with undated
  // clearings alone there are no years, but still a total to print.
  return (
    <ReportTable columns={columns} rows={years.toReversed()} padding={4.5} hasTotal={supressaoPolygons > 0} />
  );
}

/**
 * Takes the overlap from the caller, so that the table and this text cannot judge it differently.
 */
function describeMeasuring({ analysis, collection }: ProdesReportDocument, overlap?: RepeatedGround): string {
  const { satellites, totalPolygons } = analysis;
  // The leading space belongs to the optional part: without satellites the full stop follows
  // PRODES directly.
  const sensors = satellites.length > 0 ? ` (sensores: ${satellites.join(', ')})` : '';
  const reach = describeReach(collection);
  // Sentences that do not apply are left in the list as falsy values and filtered out before
  // joining, so no double spaces arise.
  return [
    'Cada polígono das bases oficiais foi recortado pelo perímetro do imóvel; a área informada corresponde exclusivamente à porção interna, calculada em projeção métrica local.',
    `Foram avaliados ${totalPolygons} polígono(s) incidente(s) do PRODES${sensors}.`,
    `Polígonos que apenas tangenciam a divisa (área interna inferior a ${leastClippedM2} m²) são descartados como ruído de digitalização.`,
    reach && `A base tem ${reach}.`,
    overlap && !overlap.isLarge && overlap.text,
    describeMeasuredArea(analysis),
    'Os valores são arredondados: uma soma pode diferir no último algarismo.',
  ]
    .filter(Boolean)
    .join(' ');
}
