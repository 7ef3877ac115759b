/*
 * Draws three chapters of the deforestation report as PDF elements: the legal split at the 2008
 * date, the clearing by type, and the table of years. Each exported section takes a chapter number
 * and the finished report, and prints figures that the analysis already holds, without measuring
 * again. Small local functions pick wording and colours from those figures, mostly by whether a
 * count or area is above zero. Nothing is shared between the sections except the report, so they
 * don't depend on being drawn in a certain order.
 */
import { Text, View } from '@react-pdf/renderer';
import { formatReportHa } from '../../core/format';
import { boldFace, formatFixed, pulsePalette, pulseStyles, sized, ToneChip } from '../../print/pulseKit';
import type { YearAreaRow } from '../reportParts/areaRows';
import {
  Divider,
  Overline,
  ReportCard,
  type ReportColumn,
  ReportTable,
  reportCardWidth,
  SectionHeader,
  Swatch,
} from '../reportParts/reportBlocksPdf';
import { AnalysisTypeBars, ClassDonut, ConsolidationBar } from '../reportParts/reportChartsPdf';
import { describeAlertedClearing, describeMeasuredArea, describeReach } from './describeProdesReport';
import { leastClippedM2, type ProdesAnalysis } from './prodesAnalysis';
import { heading, note, type SectionProps, SmallMap, TintedBox, UndatedNote } from './prodesPartsPdf';
import { hasLateMapped, leastPrintedHa, prodesSummarySentence } from './prodesVerdict';

/** The chapters on the forest code, the types of clearing, and the years one by one. */

const c = pulsePalette;

/**
 * LegalSection looks the chip's text up by `classification.level`, so a new level needs an entry
 * here too. The text for `limpo` speaks only of a missing record, in line with that level's own
 * advice that a missing record doesn't replace a certificate.
 */
const levelLabels = {
  critico: 'CRÍTICO',
  atencao: 'ATENÇÃO',
  consolidado: 'CONSOLIDADO',
  limpo: 'SEM REGISTRO',
};

/** What was cleared up to the date of the forest code, and what after it. */
function describeSides({
  consolidatedHa,
  postCutoffHa,
  consolidatedPolygons,
  postCutoffPolygons,
}: ProdesAnalysis) {
  // Both sides are returned even when one is empty, since SideBox then prints its `none` text.
  // Their order is the order of the boxes in the row, and the titles have to differ because
  // LegalSection uses them as React keys.
  return [
    {
      title: 'ÁREA RURAL CONSOLIDADA (ATÉ 2008)',
      areaHa: consolidatedHa,
      polygons: consolidatedPolygons,
      none: 'Sem registro datado de até 2008 na base consultada.',
      text: 'Uso anterior ao marco do art. 61-A da Lei 12.651/2012 — tende a ser tratado como consolidado, conforme análise do órgão ambiental.',
      colors: { surface: c.okBg, edge: c.okBorder, text: c.ok },
    },
    {
      title: 'DESMATAMENTO POSTERIOR A 2008',
      areaHa: postCutoffHa,
      polygons: postCutoffPolygons,
      none: 'Sem registro datado de 2009 em diante na base consultada.',
      text: 'Sujeito a regularização: ASV, adesão ao PRA ou recuperação via PRAD, conforme exigência do órgão competente.',
      colors: { surface: c.dangerBg, edge: c.dangerBorder, text: c.danger },
    },
  ];
}

/** A side without clearings is grey: red or green would be a judgement. */
const emptySide = { surface: c.insetBg, edge: c.hairline, text: c.muted };

function SideBox({ title, areaHa, polygons, none, text, colors }: ReturnType<typeof describeSides>[number]) {
  // The number of polygons decides, not the area. One polygon of 0.003 ha is printed as 0,00 ha
  // but still gets the side's colour and legal text, whereas no polygons at all gives grey and the
  // `none` text.
  const { surface, edge, text: color } = polygons > 0 ? colors : emptySide;
  return (
    <TintedBox surface={surface} edge={edge}>
      <Text style={{ ...heading, color }}>{title}</Text>
      <Text style={{ ...boldFace, ...sized(19, 1.2), color, marginVertical: 3 }}>
        {formatReportHa(areaHa)}
        <Text style={{ fontSize: 8.5, fontWeight: 400, color: c.muted }}>
          {` ha · ${polygons} polígono(s)`}
        </Text>
      </Text>
      <Text style={note(7.4, c.body)}>{polygons > 0 ? text : none}</Text>
    </TintedBox>
  );
}

/**
 * The chip shows the classification of the whole report, while the sentence, bar and boxes below
 * it use only the yearly map's analysis. With an embargo the chip can therefore say CRÍTICO above
 * a bar without any later clearing.
 */
export function LegalSection({ num, report }: SectionProps) {
  const { analysis, classification, layers, deter } = report;
  const { consolidatedHa, postCutoffHa } = analysis;
  // The sentence on alerts follows the summary only if the yearly map has no area after the date,
  // because the summary alone could then read as if nothing had been cleared lately.
  // `filter(Boolean)` drops `false` and an empty text, so no stray space is joined on. The two
  // maps come as a pair: one layer with features is enough to show both, which keeps the row's two
  // halves comparable.
  return (
    <>
      <SectionHeader
        num={num}
        title="Enquadramento legal — marco de 22/07/2008"
        chip={<ToneChip tone={classification.tone} label={levelLabels[classification.level]} />}
      />
      <ReportCard>
        <Text style={{ ...boldFace, ...sized(11.5, 1.4), color: c.ink, marginBottom: 12 }}>
          {[prodesSummarySentence(analysis), postCutoffHa <= 0 && describeAlertedClearing(deter)]
            .filter(Boolean)
            .join(' ')}
        </Text>
        <ConsolidationBar
          consolidatedHa={consolidatedHa}
          postCutoffHa={postCutoffHa}
          width={reportCardWidth}
        />
        <View wrap={false} style={{ ...pulseStyles.row, gap: 10, marginTop: 14 }}>
          {describeSides(analysis).map((side) => (
            <SideBox key={side.title} {...side} />
          ))}
        </View>
        {layers.before.length + layers.after.length > 0 && (
          <View wrap={false} style={{ ...pulseStyles.row, gap: 10, marginTop: 12 }}>
            <SmallMap
              report={report}
              caption="ATÉ 2008 — CONSOLIDADO"
              color={c.ok}
              mapId="leg-pre"
              features={layers.before}
            />
            <SmallMap
              report={report}
              caption="APÓS 2008 — PASSIVO"
              color={c.danger}
              mapId="leg-pos"
              features={layers.after}
            />
          </View>
        )}
        {hasLateMapped(analysis) && (
          <Text style={{ ...note(7.6, c.warn), marginTop: 10 }}>
            Há polígonos da classe resíduo: desmatamento de anos anteriores, mapeado mais tarde. O ano deles é
            o do mapeamento; a supressão pode ser anterior ao marco, o que precisa ser verificado.
          </Text>
        )}
        <Text style={{ ...note(7, c.faint), marginTop: 10 }}>
          O ano PRODES compreende agosto do ano anterior a julho do ano de referência: o de 2008, que vai até
          31/07/2008, é tratado como anterior ao marco de 22/07/2008; registros de 2009 em diante são
          posteriores.
        </Text>
      </ReportCard>
    </>
  );
}

export function TypeSection({ num, report: { analysis } }: SectionProps) {
  // `wrap={false}` keeps the heading and its card on one page. The warning appears if either the
  // burnt area or the reservoir is above zero, as these are shown here but left out of the total.
  // The donut needs at least two classes, since a single one would just fill the ring.
  return (
    <View wrap={false} style={{ marginTop: 16 }}>
      <SectionHeader num={num} title="O que incide no imóvel, por tipo" />
      <ReportCard>
        <AnalysisTypeBars analysis={analysis} width={reportCardWidth} />
        {(analysis.queimadaHa > 0 || analysis.reservatorioHa > 0) && (
          <Text style={{ ...note(7.2, c.warn), marginTop: 6 }}>
            Reservatório e cicatriz de queimada NÃO entram no total de desmatamento nem no dimensionamento do
            PRAD — são exibidos à parte para não inflar o passivo.
          </Text>
        )}
        {analysis.classes.length > 1 && (
          <View>
            <Divider />
            <Overline below={8}>COMPOSIÇÃO DA SUPRESSÃO POR CLASSE PRODES</Overline>
            <ClassDonut analysis={analysis} size={96} />
          </View>
        )}
      </ReportCard>
    </View>
  );
}

/** An overlap of up to this share of the cleared area comes from outlines that were drawn by hand. */
const drawnOverlapShare = 0.01;

/** What is said of ground that counts more than once: under the table if it is much, else among the notes. */
function tellOverlap({ repeatedHa, totalDeforestedHa, hasAreaInconsistency }: ProdesAnalysis): {
  warning?: string;
  note?: string;
} {
  // This case goes first because its warning already explains the overlap; the tests below would
  // only add a second, weaker statement about the same ground.
  if (hasAreaInconsistency) {
    return {
      warning:
        'Atenção: a soma das áreas recortadas supera a área do imóvel — indício de polígonos sobrepostos na base de origem (emenda entre biomas do PRODES). O percentual foi limitado a 100%; confira na fonte oficial.',
    };
  }
  const area = `${formatReportHa(repeatedHa)} ha`;
  // With 200 ha cleared the limit is 2 ha: an overlap of 2.5 ha becomes a warning under the table,
  // while exactly 2 ha goes on to the quieter note.
  if (repeatedHa > totalDeforestedHa * drawnOverlapShare) {
    return {
      warning: `Há polígonos sobrepostos na base de origem: ${area} contam mais de uma vez no total.`,
    };
  }
  // An overlap this small would be printed as 0,00 ha, so neither text is returned and the caller
  // shows nothing.
  if (repeatedHa < leastPrintedHa) return {};
  // The leading space matters, because YearTableSection joins its notes without a separator.
  return { note: ` Polígonos vizinhos se sobrepõem em ${area}, que contam mais de uma vez no total.` };
}

export function YearTableSection({ num, report: { analysis, context } }: SectionProps) {
  const { supressaoPolygons, satellites, totalPolygons } = analysis;
  const reach = describeReach(context.collection);
  const overlap = tellOverlap(analysis);
  // These are appended to one paragraph by `join('')`, so a note written here must bring its own
  // leading space. An empty reach and a missing overlap note are filtered out; the remark on
  // rounding is there in every report.
  const notes = [
    reach && ` A base tem ${reach}.`,
    overlap.note,
    describeMeasuredArea(analysis),
    ' Os valores são arredondados: uma soma pode diferir no último algarismo.',
  ].filter(Boolean);
  // Without known satellites this is empty, so the paragraph doesn't print a pair of brackets
  // around nothing.
  const sensors = satellites.length > 0 ? ` (sensores: ${satellites.join(', ')})` : '';
  return (
    <>
      <SectionHeader num={num} title="Detalhamento ano a ano" />
      <ReportCard>
        <YearTable analysis={analysis} />
        <UndatedNote analysis={analysis}>entram no total, sem linha própria</UndatedNote>
        {supressaoPolygons === 0 && (
          <Text style={{ ...sized(9, 1.45), color: c.muted, marginTop: 8 }}>
            Nenhum polígono de supressão do PRODES incide sobre o imóvel no período mapeado.
          </Text>
        )}
        {overlap.warning && <Text style={{ ...note(7.2, c.warn), marginTop: 8 }}>{overlap.warning}</Text>}
      </ReportCard>
      <ReportCard isWhole style={{ marginTop: 10 }}>
        <Overline below={5}>COMO OS NÚMEROS FORAM APURADOS</Overline>
        <Text style={sized(8, 1.55)}>
          {`Cada polígono das bases oficiais foi recortado pelo perímetro do imóvel; a área informada corresponde exclusivamente à porção interna, calculada em projeção métrica local. Foram avaliados ${totalPolygons} polígono(s) incidente(s) do PRODES${sensors}. Polígonos que apenas tangenciam a divisa (área interna inferior a ${leastClippedM2} m²) são descartados como ruído de digitalização.${notes.join('')}`}
        </Text>
      </ReportCard>
    </>
  );
}

function YearTable({ analysis }: { analysis: ProdesAnalysis }) {
  const { years, supressaoPolygons, totalDeforestedHa, pctDeforested } = analysis;
  // The widths add up to 100 (12 + 10 + 16 + 13 + 4 + 24 + 21), so widening one column means
  // narrowing another. Totals come from the analysis rather than from adding the rows: clearings
  // without a year count in the total but have no row, and the rows may thus come to less.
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
      // Red marks years after the forest code's date, as in the last column; both colours and the
      // label there hang on the same `consolidated` flag and must stay in step.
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
  // `toReversed` returns a copy, which leaves `analysis.years` in its order for other readers such
  // as `estimatePrad`; reversing in place would flip it again at each drawing. The total row is
  // left out when there are no clearings, where YearTableSection prints a sentence instead.
  return (
    <ReportTable columns={columns} rows={years.toReversed()} padding={4.5} hasTotal={supressaoPolygons > 0} />
  );
}
