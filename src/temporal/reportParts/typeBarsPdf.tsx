/*
 * Draws two figures for a PDF report with React PDF: one bar split between two cleared areas, and
 * a list of bars compared by area. Callers give hectares and a width in points, and lengths are
 * worked out here from that width, since nothing is measured after layout. Both figures hold a
 * small area to a shortest length, so the coloured lengths are nearly but not strictly in
 * proportion; the printed hectares carry the exact message.
 */
import { Text, View } from '@react-pdf/renderer';
import { formatReportHa } from '../../core/formatHectares';
import { cutWords } from '../../print/cutToWidth';
import { boldFace, pulsePalette, pulseStyles, sized } from '../../print/pulseKit';
import type { TypeAreaRow } from './areaRows';
import { EmptyFigure } from './figurePartsPdf';
import { Swatch } from './reportBlocksPdf';

/** The reports' bars of areas by kind. Sizes are in points. */

const c = pulsePalette;

/** The shortest piece of a bar that can be seen. */
const shortestBar = 3;

interface ConsolidationBarProps {
  consolidatedHa: number;
  postCutoffHa: number;
  width: number;
}

/** A bar with the areas cleared before and after the date of the forest code. */
export function ConsolidationBar({ consolidatedHa, postCutoffHa, width }: ConsolidationBarProps) {
  // Both areas may be zero, which makes this total zero; the test in `lengthOf` then keeps 0 / 0
  // from giving NaN as a width.
  const total = consolidatedHa + postCutoffHa;
  // At a width of 300, areas of 0.1 and 999.9 ha would take 0.03 and 299.97 points. The first is
  // raised to 3, so the parts add up to 302.97, more than the frame, which hides what overflows.
  // An area of zero gets no length at all.
  const lengthOf = (areaHa: number) => (areaHa > 0 ? Math.max(shortestBar, (areaHa / total) * width) : 0);
  // One list feeds both the bar and its legend, so order and colours agree. A part without area
  // vanishes from the bar but keeps its legend entry.
  const parts = [
    { label: 'Consolidado até 2008 — ', areaHa: consolidatedHa, color: c.ok },
    { label: 'Posterior a 2008 — ', areaHa: postCutoffHa, color: c.danger },
  ];
  const bar = { height: 22 };
  return (
    <View wrap={false} style={{ width }}>
      <View
        style={{
          ...pulseStyles.row,
          ...bar,
          width,
          borderRadius: 5,
          backgroundColor: c.insetBg,
          overflow: 'hidden',
        }}
      >
        {parts.map(({ label, areaHa, color }) => (
          <View key={label} style={{ ...bar, width: lengthOf(areaHa), backgroundColor: color }} />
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

type TypeBar = Pick<TypeAreaRow, 'category' | 'label' | 'color' | 'areaHa'>;

/** Of a row's width, what its label and its value take; the rest is the bar's. */
const labelShare = 0.37;
const valueShare = 0.2;
/** What the coloured mark takes of a label's width, with the gaps beside it. */
const markWidth = 19;

/** A bar for each kind of change, as long as its area. */
export function TypeBars({ types, width }: { types: readonly TypeBar[]; width: number }) {
  if (types.length === 0) {
    return (
      <EmptyFigure size={8.5} room={16}>
        Sem registro para classificar por tipo.
      </EmptyFigure>
    );
  }
  // A width of 500 gives 185 for the label, 100 for the value and 215 for the bar. Taking the bar
  // as the remainder keeps the row exactly as wide as asked despite the rounding. The label is cut
  // to 185 - 19 = 166 points at size 8, the size it is drawn in; change both together.
  const labelWidth = Math.round(labelShare * width);
  const valueWidth = Math.round(valueShare * width);
  const barWidth = width - labelWidth - valueWidth;
  // The longest bar belongs to the largest area, not to the sum: 30 ha beside a largest of 120
  // takes a quarter of the room. The tiny floor avoids dividing by zero when all areas are zero.
  const largestHa = Math.max(1e-6, ...types.map(({ areaHa }) => areaHa));
  const bar = { height: 11, borderRadius: 4 };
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
              {cutWords(label, labelWidth - markWidth, { size: 8 })}
            </Text>
          </View>
          <View style={{ ...bar, width: barWidth, backgroundColor: c.insetBg }}>
            <View
              style={{
                ...bar,
                width: Math.max(shortestBar, (areaHa / largestHa) * barWidth),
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
  width: number;
}) {
  return <TypeBars types={analysis.types} width={width} />;
}
