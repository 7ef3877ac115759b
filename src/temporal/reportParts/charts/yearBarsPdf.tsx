import { Line, Rect, Svg, Text, View } from '@react-pdf/renderer';
import { shortHectares } from '../../../core/format/formatHectares';
import { clampValue } from '../../../core/numbers';
import { prodesYearStrokeColor } from '../../../core/prodesYears';
import { boldFace, pulsePalette, sized } from '../../../print/pulseKit';
import type { YearAreaRow } from '../areaRows';
import { baseLineColor, EmptyFigure, overlay, type SizedProps } from '../reportBlocksPdf';

const c = pulsePalette;

/** The place of a label on a chart, centred on x. */
const centered = (x: number, top: number, width: number) =>
  ({ position: 'absolute', left: x - width / 2, top, width, textAlign: 'center' }) as const;

/** Above these numbers of years the labels would touch: years are shortened, values left out, years left out. */
const mostWholeYears = 10;
const mostValues = 13;
const mostYearLabels = 16;

/** What stands under the bars and above them, in points. */
const yearsHeight = 24;
const labelsHeight = 30;

const cutoffLabelWidth = 76;
/** The label of the date begins this much before the line that it belongs to. */
const cutoffLabelOverhang = 30;
/** What the largest area takes, which is written beside the chart's highest line. */
const largestAreaWidth = 40;
const labelGap = 6;

interface YearBar extends YearAreaRow {
  /** The bar's middle and its height on the chart. */
  middle: number;
  barHeight: number;
}

interface BarsPlot {
  width: number;
  height: number;
  /** The line on which the bars stand, and how far the highest one reaches above it. */
  baseline: number;
  plotHeight: number;
  /** The width that each year has, with the gap beside its bar. */
  slot: number;
  bars: readonly YearBar[];
  largestHa: number;
  /** Where the years after the date of the forest code begin; undefined without any. */
  cutoffX: number | undefined;
}

interface YearBarsChartProps extends SizedProps {
  years: readonly YearAreaRow[];
  /** The text shown instead of a chart without years. */
  empty: string;
}

/** A bar for each year, as high as its area, with the date of the forest code between them. */
export function YearBarsChart({ years, empty, width, height }: YearBarsChartProps) {
  if (years.length === 0) {
    return (
      <EmptyFigure size={9} room={26}>
        {empty}
      </EmptyFigure>
    );
  }
  const plot = plotYears(years, width, height);
  const { cutoffX } = plot;
  const cutoffLabelLeft =
    cutoffX === undefined
      ? undefined
      : clampValue(cutoffX - cutoffLabelOverhang, 0, width - cutoffLabelWidth);
  return (
    <View wrap={false} style={{ width, height }}>
      <YearBars {...plot} />
      <Text
        style={{
          position: 'absolute',
          left: placeLargestArea(cutoffLabelLeft),
          top: 4,
          ...boldFace,
          ...sized(7, 1.1),
          color: c.muted,
        }}
      >
        {`${shortHectares(plot.largestHa, 10)} ha`}
      </Text>
      {cutoffLabelLeft !== undefined && <CutoffLabel left={cutoffLabelLeft} />}
      <YearBarLabels {...plot} />
    </View>
  );
}

function plotYears(years: readonly YearAreaRow[], width: number, height: number): BarsPlot {
  const baseline = height - yearsHeight;
  const plotHeight = baseline - labelsHeight;
  const slot = width / years.length;
  const largestHa = Math.max(...years.map(({ areaHa }) => areaHa));
  const bars = years.map((row, i) => ({
    ...row,
    middle: (i + 0.5) * slot,
    barHeight: Math.max(2, largestHa > 0 ? (row.areaHa / largestHa) * plotHeight : 0),
  }));
  const firstAfter = years.findIndex(({ consolidated }) => !consolidated);
  const cutoffX = firstAfter < 0 ? undefined : firstAfter * slot;
  return { width, height, baseline, plotHeight, slot, bars, largestHa, cutoffX };
}

/** At the left edge, or beside the label of the date if that reaches into the same room. */
const placeLargestArea = (cutoffLabelLeft: number | undefined) =>
  cutoffLabelLeft !== undefined && cutoffLabelLeft < largestAreaWidth
    ? cutoffLabelLeft + cutoffLabelWidth + labelGap
    : 0;

function YearBars({ width, height, baseline, plotHeight, slot, bars, cutoffX }: BarsPlot) {
  const barWidth = clampValue(0.64 * slot, 3, 34);
  return (
    <Svg viewBox={`0 0 ${width} ${height}`} style={{ ...overlay, width, height }}>
      {[0.25, 0.5, 0.75, 1].map((share) => (
        <Line
          key={share}
          x1={0}
          x2={width}
          y1={baseline - share * plotHeight}
          y2={baseline - share * plotHeight}
          stroke={c.hairline}
          strokeWidth={0.6}
        />
      ))}
      <Line x1={0} x2={width} y1={baseline} y2={baseline} stroke={baseLineColor} strokeWidth={1} />
      {bars.map(({ year, color, middle, barHeight }) => (
        <Rect
          key={year}
          x={middle - barWidth / 2}
          y={baseline - barHeight}
          width={barWidth}
          height={barHeight}
          rx={2}
          fill={color}
          stroke={prodesYearStrokeColor(year)}
          strokeWidth={0.5}
        />
      ))}
      {/* Without years before the date nothing is to be separated: its label stands alone, at the left edge. */}
      {cutoffX !== undefined && cutoffX > 0 && (
        <Line
          x1={cutoffX}
          x2={cutoffX}
          y1={14}
          y2={baseline + 4}
          stroke={c.danger}
          strokeWidth={1.2}
          strokeDasharray="4 2.5"
        />
      )}
    </Svg>
  );
}

/** Stands over the line that separates the years before the date of the forest code from those after it. */
function CutoffLabel({ left }: { left: number }) {
  return (
    <View
      style={{
        position: 'absolute',
        top: 0,
        left,
        paddingHorizontal: 5,
        paddingVertical: 2,
        backgroundColor: c.dangerBg,
        borderWidth: 1,
        borderColor: c.dangerBorder,
        borderRadius: 5,
      }}
    >
      <Text style={{ ...boldFace, ...sized(6.4, 1.1), color: c.danger }}>marco 22/07/2008</Text>
    </View>
  );
}

/** The areas above the bars and the years under them, as many as have room. */
function YearBarLabels({ baseline, slot, bars }: BarsPlot) {
  const labelEvery = Math.ceil(bars.length / mostYearLabels);
  return (
    <>
      {bars.length <= mostValues &&
        bars.map(({ year, areaHa, middle, barHeight }) => (
          <Text
            key={year}
            style={{
              ...centered(middle, baseline - barHeight - 11, slot),
              ...boldFace,
              ...sized(6.4, 1.1),
              color: c.ink,
            }}
          >
            {shortHectares(areaHa)}
          </Text>
        ))}
      {bars.map(({ year, middle }, i) =>
        i % labelEvery === 0 ? (
          <Text
            key={year}
            style={{ ...centered(middle, baseline + 5, Math.max(slot, 24)), ...boldFace, ...sized(7, 1.1) }}
          >
            {bars.length > mostWholeYears ? `\u2019${String(year).slice(-2)}` : String(year)}
          </Text>
        ) : null,
      )}
    </>
  );
}
