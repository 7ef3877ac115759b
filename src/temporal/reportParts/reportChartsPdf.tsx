/*
 * Turns finished rows of areas and shares into charts for a PDF page, built from flexbox views and
 * SVG shapes. Nothing is kept between calls: each chart works out its positions from its props and
 * then returns the elements. Two thin wrappers pick their rows out of an analysis object and hand
 * them to the general curve and the general bars, which can also be used with other rows. The
 * curve, the type bars and the ring fall back to one shared line of text when their data cannot be
 * drawn.
 */
import { Circle, Defs, Line, LinearGradient, Path, Stop, Svg, Text, View } from '@react-pdf/renderer';
import { formatReportHa, shortHectares } from '../../core/format';
import { prodesYearColor } from '../../core/prodesYears';
import {
  arcPath,
  boldFace,
  cutToWidth,
  cutWords,
  formatFixed,
  pulsePalette,
  pulseStyles,
  sized,
} from '../../print/pulseKit';
import type { ClassAreaRow, CumulativeRow, TypeAreaRow, YearAreaRow } from './areaRows';
import { reportContentWidth, Swatch } from './reportBlocksPdf';
import { overlay } from './reportMapPdf';

/** The charts of the deforestation report and of the temporal one. Sizes are in points. */

const c = pulsePalette;
export const baseLineColor = '#CBD5E1';

/**
 * The length of this list is also the limit of slices in ClassDonut, so a colour added here adds a
 * class to the ring.
 */
export const donutPalette = ['#DC2626', '#EA580C', '#CA8A04', '#65A30D', '#0891B2', '#7C3AED'] as const;

/**
 * The cap holds while there are few years. With 7 years and no notes, two chip rows leave 624 - 44
 * = 580, which is cut to 536; with 25 years and notes of 30, five rows leave 624 - 110 - 30 = 484.
 */
const tallestMap = 536;
/** The height that the map shares with the chips of the years, six in a row, and with notes. */
const mapPageHeight = 624;
const chipRowHeight = 22;
/**
 * YearChips sets its own columns, 5 unless told otherwise, so the chips under a map of this height
 * need 6 passed to it to take up the rows counted here.
 */
const chipsInRow = 6;

/** The height of the main map, which leaves room on its page for what stands under it. */
export const mainMapHeight = (yearCount: number, noteHeight: number) =>
  Math.min(tallestMap, mapPageHeight - chipRowHeight * Math.ceil(yearCount / chipsInRow) - noteHeight);

/** The years with their colours and areas, newest first. */
export function YearChips({ years, columns = 5 }: { years: readonly YearAreaRow[]; columns?: number }) {
  // Without years not even the wrapping view is left, so the block takes no room.
  if (years.length === 0) return null;
  // Rounded down, or the last chip of a full row could fall into the next one.
  const width = `${Math.floor(100_000 / columns) / 1000}%`;
  // The sort works on a copy, as the rows are readonly and belong to the caller. Six columns give
  // a width of 16.666%, so a full row adds up to 99.996%. The year is the key and must not occur
  // twice.
  return (
    <View style={{ ...pulseStyles.row, flexWrap: 'wrap' }}>
      {years
        .toSorted((a, b) => b.year - a.year)
        .map(({ year, areaHa, color }) => (
          <View key={year} style={{ width, paddingRight: 6, paddingBottom: 5 }}>
            <View
              style={{
                ...pulseStyles.row,
                alignItems: 'center',
                gap: 4,
                backgroundColor: '#F8FAFC',
                borderWidth: 1,
                borderColor: c.hairline,
                borderRadius: 6,
                paddingHorizontal: 6,
                paddingVertical: 3.5,
              }}
            >
              <Swatch color={color} size={9} />
              <Text style={{ ...boldFace, ...sized(7.6, 1.1), color: c.ink }}>{year}</Text>
              <Text style={{ ...sized(7, 1.1), color: c.muted }}>{`${shortHectares(areaHa)} ha`}</Text>
            </View>
          </View>
        ))}
    </View>
  );
}

/** Stands where there is nothing to draw. */
export function EmptyFigure({ size, room, children }: { size: number; room: number; children: string }) {
  // The room is a margin both above and below the text.
  return <Text style={{ ...sized(size), color: c.muted, marginVertical: room }}>{children}</Text>;
}

export interface SizedProps {
  width?: number;
  height?: number;
}

/** A curve of how much of the property was cleared up to each year. */
export function CumulativeCurve({
  analysis: { cumulative },
  ...figure
}: SizedProps & { analysis: { cumulative: readonly CumulativeRow[] } }) {
  // A width or height that was not given stays undefined on its way through, so the defaults of
  // ShareCurve apply.
  return (
    <ShareCurve
      {...figure}
      points={cumulative}
      color={c.danger}
      unit="% do imóvel"
      tooShort="Série curta demais para curva acumulada."
    />
  );
}

interface ShareCurveProps extends SizedProps {
  /** One for each year, in their order. */
  points: readonly { year: number; cumulativePct: number }[];
  /**
   * Paints the line, the fill under it and the last value; the dots take the colours of their
   * years instead.
   */
  color: string;
  /** The text after the last value. */
  unit: string;
  /** The text shown instead of a curve when there are fewer than two points. */
  tooShort: string;
}

/** A curve of a share that grows from year to year. */
export function ShareCurve({
  points: cumulative,
  color,
  unit,
  tooShort,
  width = reportContentWidth,
  height = 132,
}: ShareCurveProps) {
  // The 18 points under the baseline hold the year labels.
  const baseline = height - 18;
  // The 14 points on top hold the value label when the curve ends at its highest. At the default
  // height of 132 the baseline is at 114 and the plot is 100 high.
  const plotHeight = baseline - 14;
  // The scale ends at the largest share but never below 1, which avoids a division by zero when
  // all shares are 0 and keeps tiny ones low: 0.4% rises to 40 of 100 points.
  const top = Math.max(1, ...cumulative.map(({ cumulativePct }) => cumulativePct));
  // Points are spaced by their place in the list, not by their year, so a missing year leaves no
  // gap. At width 512 three points stand at 6, 256 and 506. A single point divides 0 by 0, but the
  // check below returns before that x is drawn.
  const points = cumulative.map(({ year, cumulativePct }, i) => ({
    year,
    cumulativePct,
    x: 6 + (i / (cumulative.length - 1)) * (width - 12),
    y: baseline - (cumulativePct / top) * plotHeight,
  }));
  // The last point is taken from the rest after the first, so it is undefined for one point as
  // well as for none, and a single check covers both.
  const [first, ...later] = points;
  const last = later.at(-1);
  if (!first || !last) {
    return (
      <EmptyFigure size={8.5} room={20}>
        {tooShort}
      </EmptyFigure>
    );
  }
  // The leading M is left out so that the same text serves the open line and the area, which goes
  // on down to the baseline and closes.
  const curve = points.map(({ x, y }) => `${x.toFixed(2)} ${y.toFixed(2)}`).join(' L ');
  const yearLabel = {
    position: 'absolute',
    top: baseline + 4,
    ...boldFace,
    ...sized(6.8, 1.1),
    color: c.muted,
  } as const;
  return (
    <View wrap={false} style={{ width, height }}>
      <Svg viewBox={`0 0 ${width} ${height}`} style={{ ...overlay, width, height }}>
        <Defs>
          {/* In page units, since the renderer turns a gradient in shares of its box by 90°, and takes 0 for 1. */}
          <LinearGradient
            id="cumulative-fill"
            gradientUnits="userSpaceOnUse"
            x1={width / 2}
            x2={width / 2}
            y1={14}
            y2={baseline}
          >
            <Stop offset={0} stopColor={color} stopOpacity={0.28} />
            <Stop offset={1} stopColor={color} stopOpacity={0.02} />
          </LinearGradient>
        </Defs>
        <Line x1={0} x2={width} y1={14} y2={14} stroke={c.hairline} strokeWidth={0.6} />
        <Line x1={0} x2={width} y1={baseline} y2={baseline} stroke={baseLineColor} strokeWidth={1} />
        <Path
          d={`M ${curve} L ${last.x.toFixed(2)} ${baseline} L ${first.x.toFixed(2)} ${baseline} Z`}
          fill="url(#cumulative-fill)"
        />
        <Path d={`M ${curve}`} fill="none" stroke={color} strokeWidth={1.8} strokeLinejoin="round" />
        {points.map(({ year, x, y }) => (
          <Circle
            key={year}
            cx={x}
            cy={y}
            r={2.1}
            fill={prodesYearColor(year)}
            stroke="#FFFFFF"
            strokeWidth={0.7}
          />
        ))}
      </Svg>
      <Text
        style={{
          position: 'absolute',
          right: 0,
          top: Math.max(0, last.y - 14),
          ...boldFace,
          ...sized(7.5, 1.1),
          color: color,
        }}
      >
        {`${formatFixed(last.cumulativePct, 1)}${unit}`}
      </Text>
      <Text style={{ ...yearLabel, left: 6 }}>{first.year}</Text>
      <Text style={{ ...yearLabel, right: 6 }}>{last.year}</Text>
    </View>
  );
}

interface ConsolidationBarProps {
  consolidatedHa: number;
  postCutoffHa: number;
  width?: number;
}

/** A bar with the areas cleared before and after the date of the forest code. */
export function ConsolidationBar({
  consolidatedHa,
  postCutoffHa,
  width = reportContentWidth,
}: ConsolidationBarProps) {
  const total = consolidatedHa + postCutoffHa;
  // A cleared area gets at least 3 points, so that it stays visible: 1 ha of 1000 on a width of
  // 500 would be 0.5. An area of 0 gets no length, and this test also keeps a total of 0 from
  // being a divisor.
  const lengthOf = (areaHa: number) => (areaHa > 0 ? Math.max(3, (areaHa / total) * width) : 0);
  const parts = [
    { label: 'Consolidado até 2008 — ', areaHa: consolidatedHa, color: c.ok },
    { label: 'Posterior a 2008 — ', areaHa: postCutoffHa, color: c.danger },
  ];
  // The legend lists both parts even when one has no length in the bar. The hidden overflow cuts
  // the square parts to the bar's round corners.
  return (
    <View wrap={false} style={{ width }}>
      <View
        style={{
          ...pulseStyles.row,
          width,
          height: 22,
          borderRadius: 5,
          backgroundColor: c.insetBg,
          overflow: 'hidden',
        }}
      >
        {parts.map(({ label, areaHa, color }) => (
          <View key={label} style={{ width: lengthOf(areaHa), height: 22, backgroundColor: color }} />
        ))}
      </View>
      <View style={{ ...pulseStyles.rowBetween, marginTop: 5 }}>
        {parts.map(({ label, areaHa, color }) => (
          <View key={label} style={{ ...pulseStyles.row, alignItems: 'center', gap: 4 }}>
            <Swatch color={color} size={7} />
            <Text style={{ ...sized(8) }}>
              {label}
              <Text style={{ fontWeight: 700, color }}>{`${formatReportHa(areaHa)} ha`}</Text>
            </Text>
          </View>
        ))}
      </View>
    </View>
  );
}

/**
 * Bars for areas by type, in the order in which the rows come; nothing is sorted here. The
 * category is the key of a row and must be unique.
 */
export function TypeBars({
  types,
  width = reportContentWidth,
}: {
  types: readonly Pick<TypeAreaRow, 'category' | 'label' | 'color' | 'areaHa'>[];
  width?: number;
}) {
  if (types.length === 0) {
    return (
      <EmptyFigure size={8.5} room={16}>
        Sem registro para classificar por tipo.
      </EmptyFigure>
    );
  }
  // The bar takes what the two rounded columns leave, so the three add up to the width: 500 gives
  // 185, 100 and 215.
  const labelWidth = Math.round(0.37 * width);
  const valueWidth = Math.round(0.2 * width);
  const barWidth = width - labelWidth - valueWidth;
  // Bars are measured against the largest type, not the sum: beside 60 ha, 30 ha fills half of the
  // track. The tiny floor avoids 0 / 0 when all areas are 0; such rows still show a stub of 3
  // points.
  const largest = Math.max(1e-6, ...types.map(({ areaHa }) => areaHa));
  // The label is cut to its column less 19 points: 8 for the swatch, 5 for the gap, 5 for the
  // padding and 1 to spare. The size given to the cut has to match the text's own size of 8.
  return (
    <View style={{ width }}>
      {types.map(({ category, label, color, areaHa }) => (
        <View
          key={category}
          wrap={false}
          style={{ ...pulseStyles.row, alignItems: 'center', marginBottom: 7 }}
        >
          <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 5, width: labelWidth }}>
            <Swatch color={color} size={8} />
            <Text style={{ ...sized(8, 1.1), flex: 1, paddingRight: 5 }}>
              {cutWords(label, labelWidth - 19, { size: 8 })}
            </Text>
          </View>
          <View style={{ width: barWidth, height: 11, borderRadius: 4, backgroundColor: c.insetBg }}>
            <View
              style={{
                width: Math.max(3, (areaHa / largest) * barWidth),
                height: 11,
                borderRadius: 4,
                backgroundColor: color,
              }}
            />
          </View>
          <Text style={{ ...boldFace, ...sized(8), color: c.ink, width: valueWidth, textAlign: 'right' }}>
            {`${formatReportHa(areaHa)} ha`}
          </Text>
        </View>
      ))}
    </View>
  );
}

export function AnalysisTypeBars({
  analysis,
  width,
}: {
  analysis: { types: readonly TypeAreaRow[] };
  width?: number;
}) {
  return <TypeBars types={analysis.types} width={width} />;
}

/** A ring chart of the six largest classes. */
export function ClassDonut({
  analysis,
  size = 104,
}: {
  analysis: { classes: readonly ClassAreaRow[] };
  size?: number;
}) {
  // Takes the first rows as they come, so they must arrive with the largest first. The palette's
  // colour replaces one that the row may bring, and places without a row are dropped.
  const slices = donutPalette.flatMap((color, i) => {
    const row = analysis.classes[i];
    return row ? [{ ...row, color }] : [];
  });
  // The sum of the slices shown, so they fill the whole ring even when further classes exist. The
  // percentages in the list come from the rows and need not add up to 100.
  const total = slices.reduce((sum, { areaHa }) => sum + areaHa, 0);
  if (total <= 0) {
    return (
      <EmptyFigure size={8.5} room={16}>
        Sem classe registrada.
      </EmptyFigure>
    );
  }
  // The angle in degrees where the next slice begins; the map below moves it on, so the slices
  // must be handled in order.
  let start = 0;
  const arcs = slices.map(({ areaHa, color }) => {
    const [from, sweep] = [start, (areaHa / total) * 360];
    start += sweep;
    // Each end is drawn in by 1.5° to part the slices: a quarter from 0° runs from 1.5° to 88.5°.
    // The floor of 2 keeps at least half a degree of a tiny slice. The radius leaves room for the
    // stroke of 13: at size 104 it is 44, and the outer edge reaches 50.5 of 52.
    const path = arcPath(size / 2, size / 2, size / 2 - 8, from + 1.5, from + Math.max(sweep - 1.5, 2));
    return { path, color };
  });
  return (
    <View wrap={false} style={{ ...pulseStyles.row, alignItems: 'center', gap: 14 }}>
      <View style={{ width: size, height: size, alignItems: 'center', justifyContent: 'center' }}>
        <Svg viewBox={`0 0 ${size} ${size}`} style={{ ...overlay, width: size, height: size }}>
          {arcs.map(({ path, color }) => (
            <Path key={path} d={path} fill="none" stroke={color} strokeWidth={13} />
          ))}
        </Svg>
        <Text style={{ ...boldFace, ...sized(12, 1.1), color: c.ink }}>{formatFixed(total, 0)}</Text>
        <Text style={{ ...sized(6, 1.1), color: c.muted }}>ha</Text>
      </View>
      <View style={{ flex: 1, gap: 4.5 }}>
        {slices.map(({ className, pctOfDeforested, color }) => (
          <View key={className} style={pulseStyles.rowBetween}>
            <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 5 }}>
              <Swatch color={color} size={7} />
              <Text style={{ ...sized(8) }}>{cutToWidth(className, 300, { size: 8 })}</Text>
            </View>
            <Text
              style={{ ...boldFace, ...sized(8), color: c.ink }}
            >{`${formatFixed(pctOfDeforested, 1)}%`}</Text>
          </View>
        ))}
      </View>
    </View>
  );
}
