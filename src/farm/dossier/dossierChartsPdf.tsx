/*
 * Draws the rain bars, the soil ring and the fire gauge as SVG, with their figures laid over them
 * as absolutely placed text. The functions keep no state: what a chart shows follows from its
 * props and the fixed measures here. Shares become heights for the bars and angles for the two
 * round charts, whose curves come from arcPath. Days must come in order of date, since the first
 * and the last are printed as the ends of the axis.
 */
import { Line, Path, Rect, Svg, Text, View } from '@react-pdf/renderer';
import { arcPath, boldFace, formatFixed, pulsePalette, sized } from '../../print/pulseKit';
import type { ClimateDay } from '../sources/climate';

const c = pulsePalette;

/**
 * y grows downwards: bars stand on 64 and reach up to 64 - 56 = 8, and the dates go into the 10
 * units below.
 */
const chart = { width: 306, height: 74, base: 64, tallest: 56 } as const;
/**
 * The peak's label starts at 306 - 34 = 272 at the furthest; a peak in the last days would
 * otherwise push it over the right edge.
 */
const labelRoom = 34;

const dayAndMonth = (date: string) => `${date.slice(8, 10)}/${date.slice(5, 7)}`;

/** Daily rain; the highest day is named. */
export function RainBarsChart({ days }: { days: readonly ClimateDay[] }) {
  // A day without a measurement is drawn like a dry one.
  const bars = days.map(({ date, chuvaMm }) => ({ date, value: chuvaMm ?? 0 }));
  const values = bars.map(({ value }) => value);
  // The 0 keeps an empty list from giving -Infinity. Past the check below, the peak is above 0 and
  // can be divided by.
  const peak = Math.max(0, ...values);
  const [first, last] = [days[0], days.at(-1)];
  if (!first || !last || peak === 0) {
    return (
      <Text style={{ ...sized(8), color: c.muted, marginVertical: 20 }}>
        Sem chuva registrada no período.
      </Text>
    );
  }
  // 34 days give slots of 9 units: a bar takes 0.62 of its slot, 5.58, and 0.19 stays free on
  // either side.
  const slot = chart.width / days.length;
  // Of equal peaks the first one gets the colour and the label.
  const peakDay = values.indexOf(peak);
  const label = { position: 'absolute', ...sized(5.5, 1) } as const;
  const edge = { ...label, top: chart.base + 2, color: c.faint };
  const colorOf = (value: number, day: number) => {
    if (day === peakDay) return c.rainPeak;
    return value > 0 ? c.rain : c.hairline;
  };
  return (
    <View style={{ height: chart.height }}>
      <Svg viewBox={`0 0 ${chart.width} ${chart.height}`} style={{ width: '100%', height: chart.height }}>
        {[0.25, 0.5, 0.75, 0].map((share) => (
          <Line
            key={share}
            x1={0}
            x2={chart.width}
            y1={chart.base - chart.tallest * share}
            y2={chart.base - chart.tallest * share}
            stroke={c.hairline}
            strokeWidth={share === 0 ? 0.8 : 0.5}
          />
        ))}
        {bars.map(({ date, value }, day) => {
          // 10 mm beside a peak of 40 stand 14 units high. The floor of 1.5 keeps drizzle visible
          // and gives dry days a stub.
          const height = value > 0 ? Math.max(1.5, (chart.tallest * value) / peak) : 1.5;
          return (
            <Rect
              key={date}
              x={slot * (day + 0.19)}
              y={chart.base - height}
              width={slot * 0.62}
              height={height}
              rx={1.5}
              fill={colorOf(value, day)}
            />
          );
        })}
      </Svg>
      <Text
        style={{
          ...label,
          ...boldFace,
          top: 0,
          left: Math.min(Math.max(peakDay * slot - 14, 0), chart.width - labelRoom),
          color: c.rainPeak,
        }}
      >
        {`${formatFixed(peak, 0)} mm`}
      </Text>
      <Text style={{ ...edge, left: 0 }}>{dayAndMonth(first.date)}</Text>
      <Text style={{ ...edge, right: 0 }}>{dayAndMonth(last.date)}</Text>
    </View>
  );
}

/** Degrees left free on either side of a share. */
const arcGap = 2;

export function SoilTextureDonut({ clay, silt, sand }: { clay: number; silt: number; sand: number }) {
  const sum = clay + silt + sand;
  // Parts of the actual sum, not of 100, so percentages that add up to 99.8 still close the ring;
  // a sum of 0 draws no arcs.
  const share = (amount: number) => (sum > 0 ? amount / sum : 0);
  // A part starts where those before it end: 26 clay, 27 silt and 47 sand start at 0, 93.6 and
  // 190.8 degrees.
  const parts = [
    { amount: clay, start: 0, color: c.soilClay },
    { amount: silt, start: share(clay), color: c.soilSilt },
    { amount: sand, start: share(clay + silt), color: c.soilSand },
  ];
  return (
    <View style={{ width: 82, height: 82 }}>
      <Svg viewBox="0 0 82 82" style={{ width: 82, height: 82 }}>
        {parts.map(({ amount, start, color }) => {
          const from = start * 360;
          // Pure clay is held to 359, so its arc runs from 2 to 357 degrees.
          const sweep = Math.min(share(amount) * 360, 359);
          if (sweep < 1) return null;
          const path = arcPath(41, 41, 32, from + arcGap, from + sweep - arcGap);
          return <Path key={color} d={path} fill="none" stroke={color} strokeWidth={11} />;
        })}
      </Svg>
      <View style={{ position: 'absolute', top: 30, left: 0, width: 82, alignItems: 'center' }}>
        <Text
          style={{ ...boldFace, ...sized(13, 1), color: c.ink }}
        >{`${formatFixed(share(clay) * 100, 0)}%`}</Text>
        <Text style={{ ...boldFace, ...sized(5.5), letterSpacing: 0.8, color: c.muted, marginTop: 1 }}>
          ARGILA
        </Text>
      </View>
    </View>
  );
}

const fullGauge = 10;

export function FireFociGauge({ count }: { count: number }) {
  const color = count === 0 ? c.ok : count <= 3 ? '#D97706' : c.danger;
  // The arc opens from -90 to 90 degrees: 3 fires end at -36, 5 at 0, and 10 or more at 90. No
  // fire fills it too, in the calm colour, instead of leaving it bare.
  const end = count === 0 ? 90 : -90 + (180 * Math.min(count, fullGauge)) / fullGauge;
  const stroke = { fill: 'none', strokeWidth: 9, strokeLinecap: 'round' } as const;
  return (
    <View style={{ alignItems: 'center' }}>
      <View style={{ width: 96, height: 58 }}>
        <Svg viewBox="0 0 96 58" style={{ width: 96, height: 58 }}>
          <Path d={arcPath(48, 48, 36, -90, 90)} stroke={c.hairline} {...stroke} />
          <Path d={arcPath(48, 48, 36, -90, end)} stroke={color} {...stroke} />
        </Svg>
        <View style={{ position: 'absolute', top: 22, left: 0, width: 96, alignItems: 'center' }}>
          <Text style={{ ...boldFace, ...sized(16, 1), color: count === 0 ? c.ink : color }}>
            {String(count)}
          </Text>
          <Text style={{ ...boldFace, ...sized(5.5), letterSpacing: 0.8, color: c.muted, marginTop: 1 }}>
            FOCOS 48H
          </Text>
        </View>
      </View>
    </View>
  );
}
