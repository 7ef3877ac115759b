import { Text, View } from '@react-pdf/renderer';
import { formatReportHa } from '../../../core/format/formatHectares';
import { cutWords } from '../../../print/measureText';
import { boldFace, pulsePalette, pulseStyles, sized } from '../../../print/pulseKit';
import type { TypeAreaRow } from '../areaRows';
import { EmptyFigure, Swatch } from '../reportBlocksPdf';

const c = pulsePalette;

/** The shortest piece of a bar that can be seen, in points. */
export const shortestBar = 3;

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
  const labelWidth = Math.round(labelShare * width);
  const valueWidth = Math.round(valueShare * width);
  const barWidth = width - labelWidth - valueWidth;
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
