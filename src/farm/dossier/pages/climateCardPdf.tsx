/*
 * Draws the climate card: a bar chart of daily rain, then the highest and lowest temperature and
 * the rain peak, then the source. Chart and peak figure both start from `listFigureDays`, so they
 * speak of the same days. The chart is plain SVG with its labels laid over it as absolutely placed
 * text, which is why the bars and the labels share the constants for the baseline and the width.
 */
import { Line, Rect, Svg, Text, View } from '@react-pdf/renderer';
import { formatReading } from '../../../core/format/format';
import { missingMark } from '../../../core/format/formatText';
import {
  boldFace,
  formatFixed,
  pulsePalette as palette,
  pulseStyles,
  sized,
  ToneChip,
} from '../../../print/pulseKit';
import {
  type ClimateDay,
  climateFigureDays,
  findPeakRainMm,
  findRainScaleMm,
  listFigureDays,
  rainyDayMm,
} from '../../sources/climate';
import { endOfOldClimate } from '../oldAnswers';
import { type CardProps, DossierCard, SourceFootnote } from './dossierCardPdf';

/**
 * Only `null` counts as missing; a reading of 0 is a real temperature and is printed.
 */
const formatDegrees = (value: number | null) =>
  value === null ? missingMark : `${formatReading(value, 1)} °C`;
const formatRain = (mm: number) => `${formatFixed(mm, 0)} mm`;

export function ClimateCard({ block, missing }: CardProps<'clima'>) {
  // Set only for an old answer that has days. The title then names the last day with figures
  // instead of speaking of the latest days.
  const end = block && endOfOldClimate(block);
  return (
    <DossierCard
      icon="clima"
      title={
        end ? `CLIMA — ${climateFigureDays} DIAS ATÉ ${end}` : `CLIMA — ÚLTIMOS ${climateFigureDays} DIAS`
      }
      chip={<ToneChip tone="info" label="NASA POWER" />}
      style={{ flex: 1 }}
      block={block}
      missing={missing}
    >
      {({ data, fetchedAt }) => (
        <>
          <RainBarsChart days={listFigureDays(data)} />
          <View style={pulseStyles.divider} />
          <View style={{ ...pulseStyles.row, gap: 18 }}>
            <Figure label="T. MÁXIMA" value={formatDegrees(data.tMaxAbs)} />
            <Figure label="T. MÍNIMA" value={formatDegrees(data.tMinAbs)} />
            <Figure label="PICO DE CHUVA" value={formatRain(findPeakRainMm(listFigureDays(data)))} />
          </View>
          <SourceFootnote
            text="Célula de reanálise ~50 km (MERRA-2). Série diária completa em CSV pelo app."
            fetchedAt={fetchedAt}
          />
        </>
      )}
    </DossierCard>
  );
}

const Figure = ({ label, value }: { label: string; value: string }) => (
  <View>
    <Text style={pulseStyles.overline}>{label}</Text>
    <Text style={{ ...boldFace, ...sized(11), color: palette.ink, marginTop: 2 }}>{value}</Text>
  </View>
);

/**
 * Bars are placed in these units inside the view box, while the labels over them are placed in
 * points. The two line up when the chart is laid out about 306 points wide.
 */
const chart = { width: 306, height: 74 };
/** Where the bars stand, and how high the highest can be. */
const [baseY, tallestBar] = [64, 56];
/** A dry day, or one that nobody knows, still has its mark. */
const leastBar = 1.5;
/** Of the room of a day. */
const barShare = 0.62;
/**
 * A share is a part of the tallest bar, measured up from the baseline, so 0 is the baseline
 * itself, drawn stronger. Shares also serve as React keys and must differ.
 */
const gridLines = [
  { share: 0.25, strokeWidth: 0.5 },
  { share: 0.5, strokeWidth: 0.5 },
  { share: 0.75, strokeWidth: 0.5 },
  { share: 0, strokeWidth: 0.8 },
];
/** The label of the highest bar begins so far left of it, and needs so much room. */
const peakLabel = { reach: 14, width: 34 };

/**
 * Cuts the text of a year-month-day date, so `2027-01-09` gives `09/01`. No `Date` is made, so no
 * time zone can shift the day.
 */
const dayAndMonth = (date: string) => `${date.slice(8, 10)}/${date.slice(5, 7)}`;

/** Daily rain; the highest day is named where it rained. */
export function RainBarsChart({ days }: { days: readonly ClimateDay[] }) {
  // A peak below `rainyDayMm` still colours its bar, but gets no label.
  const peakMm = findPeakRainMm(days);
  const scaleMm = findRainScaleMm(days);
  const [first, last] = [days[0], days.at(-1)];
  // Leaving here for an empty or a dry period protects the steps below, which divide by the number
  // of days and by the scale.
  if (!first || !last || peakMm === 0) {
    return (
      <Text style={{ ...sized(8), color: palette.muted, marginVertical: 20 }}>
        Sem chuva registrada no período.
      </Text>
    );
  }
  const dayWidth = chart.width / days.length;
  // Takes the first of several equally wet days, so just one bar is marked. The comparison is
  // exact and needs the peak to be an unrounded value from `days`.
  const peakDay = days.findIndex(({ chuvaMm }) => chuvaMm === peakMm);
  // Holds the label inside the chart. With 30 days a day is 10.2 wide: a peak on the first day
  // would begin at -14 and is moved to 0, one on the last would begin at 281.8 and is moved back
  // to 272, which leaves the 34 it needs.
  const peakLeft = Math.min(Math.max(peakDay * dayWidth - peakLabel.reach, 0), chart.width - peakLabel.width);
  const label = { position: 'absolute', ...sized(5.5, 1) } as const;
  const dateLabel = { ...label, top: baseY + 2, color: palette.faint };
  return (
    <View style={{ height: chart.height }}>
      <Svg viewBox={`0 0 ${chart.width} ${chart.height}`} style={{ width: '100%', height: chart.height }}>
        {gridLines.map(({ share, strokeWidth }) => {
          // Y grows downwards, so height is subtracted: a share of 0.5 lies at 64 - 28 = 36.
          const y = baseY - tallestBar * share;
          return (
            <Line
              key={share}
              x1={0}
              x2={chart.width}
              y1={y}
              y2={y}
              stroke={palette.hairline}
              strokeWidth={strokeWidth}
            />
          );
        })}
        {days.map(({ date, chuvaMm }, day) => {
          // On a scale of 40 mm, a day with 10 mm gets a bar of 56 * 10 / 40 = 14. An unknown day
          // counts as 0 and gets the least height. The scale must not be below the peak, or the
          // bar would rise above the top grid line's range.
          const height = Math.max(leastBar, (tallestBar * (chuvaMm ?? 0)) / scaleMm);
          return (
            <Rect
              key={date}
              x={dayWidth * (day + (1 - barShare) / 2)}
              y={baseY - height}
              width={dayWidth * barShare}
              height={height}
              rx={1.5}
              fill={pickBarColor(chuvaMm ?? 0, day === peakDay)}
            />
          );
        })}
      </Svg>
      {peakMm >= rainyDayMm && (
        <Text style={{ ...label, ...boldFace, top: 0, left: peakLeft, color: palette.rainPeak }}>
          {formatRain(peakMm)}
        </Text>
      )}
      <Text style={{ ...dateLabel, left: 0 }}>{dayAndMonth(first.date)}</Text>
      <Text style={{ ...dateLabel, right: 0 }}>{dayAndMonth(last.date)}</Text>
    </View>
  );
}

/**
 * The peak is asked first, as it has rain too and would otherwise get the common colour. Dry and
 * unknown days both arrive as 0 and take the pale colour of the grid lines.
 */
function pickBarColor(mm: number, isPeak: boolean): string {
  if (isPeak) return palette.rainPeak;
  return mm > 0 ? palette.rain : palette.hairline;
}
