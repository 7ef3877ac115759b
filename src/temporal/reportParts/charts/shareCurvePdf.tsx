import { Circle, Defs, Line, LinearGradient, Path, Stop, Svg, Text, View } from '@react-pdf/renderer';
import { prodesYearColor } from '../../../core/prodesYears';
import { boldFace, formatFixed, pulsePalette, sized } from '../../../print/pulseKit';
import type { CumulativeRow } from '../areaRows';
import { baseLineColor, EmptyFigure, overlay, type SizedProps } from '../reportBlocksPdf';

const c = pulsePalette;

/** A curve of how much of the property was cleared up to each year. */
export function CumulativeCurve({
  analysis: { cumulative },
  ...figure
}: SizedProps & { analysis: { cumulative: readonly CumulativeRow[] } }) {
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

type YearShare = Pick<CumulativeRow, 'year' | 'cumulativePct'>;

interface ShareCurveProps extends SizedProps {
  /** In the order of their years. They are drawn at equal distances, also if years between them are missing. */
  points: readonly YearShare[];
  color: string;
  /** The text after the last value. */
  unit: string;
  /** The text shown instead of a curve when there are fewer than two points. */
  tooShort: string;
}

/** Sizes are in points: the free room above the curve and beside it, and the height of the years under it. */
const topMargin = 14;
const sideMargin = 6;
const yearsHeight = 18;

/** A curve of a share that grows from year to year. */
export function ShareCurve({ points: shares, color, unit, tooShort, width, height }: ShareCurveProps) {
  const baseline = height - yearsHeight;
  const places = placeShares(shares, width, baseline);
  const [first, ...later] = places;
  const last = later.at(-1);
  if (!first || !last) {
    return (
      <EmptyFigure size={8.5} room={20}>
        {tooShort}
      </EmptyFigure>
    );
  }
  const curve = places.map(({ x, y }) => `${x.toFixed(2)} ${y.toFixed(2)}`).join(' L ');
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
            y1={topMargin}
            y2={baseline}
          >
            <Stop offset={0} stopColor={color} stopOpacity={0.28} />
            <Stop offset={1} stopColor={color} stopOpacity={0.02} />
          </LinearGradient>
        </Defs>
        <Line x1={0} x2={width} y1={topMargin} y2={topMargin} stroke={c.hairline} strokeWidth={0.6} />
        <Line x1={0} x2={width} y1={baseline} y2={baseline} stroke={baseLineColor} strokeWidth={1} />
        <Path
          d={`M ${curve} L ${last.x.toFixed(2)} ${baseline} L ${first.x.toFixed(2)} ${baseline} Z`}
          fill="url(#cumulative-fill)"
        />
        <Path d={`M ${curve}`} fill="none" stroke={color} strokeWidth={1.8} strokeLinejoin="round" />
        {places.map(({ year, x, y }) => (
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
          color,
        }}
      >
        {`${formatFixed(last.cumulativePct, 1)}${unit}`}
      </Text>
      <Text style={{ ...yearLabel, left: sideMargin }}>{first.year}</Text>
      <Text style={{ ...yearLabel, right: sideMargin }}>{last.year}</Text>
    </View>
  );
}

/** The years at equal distances, each as high as its share of the largest one. */
function placeShares(shares: readonly YearShare[], width: number, baseline: number) {
  const plotHeight = baseline - topMargin;
  const largest = Math.max(1, ...shares.map(({ cumulativePct }) => cumulativePct));
  return shares.map(({ year, cumulativePct }, i) => ({
    year,
    cumulativePct,
    x: sideMargin + (i / (shares.length - 1)) * (width - 2 * sideMargin),
    y: baseline - (cumulativePct / largest) * plotHeight,
  }));
}
