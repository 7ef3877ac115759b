/*
 * Draws one horizontal bar split between two areas, with a legend below that gives each in
 * hectares. Both the bar and the legend are made from the same list of parts, so their order and
 * colours agree. An area of zero gets no stretch of the bar but keeps its legend.
 */
import { Text, View } from '@react-pdf/renderer';
import { formatReportHa } from '../../../core/formatHectares';
import { pulsePalette, pulseStyles, sized } from '../../../print/pulseKit';
import { shortestBar } from '../../reportParts/charts/typeBarsPdf';
import { Swatch } from '../../reportParts/reportBlocksPdf';

const c = pulsePalette;

interface ConsolidationBarProps {
  consolidatedHa: number;
  postCutoffHa: number;
  width: number;
}

/** A bar with the areas cleared before and after the date of the forest code. */
export function ConsolidationBar({ consolidatedHa, postCutoffHa, width }: ConsolidationBarProps) {
  const total = consolidatedHa + postCutoffHa;
  // Testing for an area above zero also avoids dividing by a total of zero. With 30 and 10 ha on a
  // width of 400 the parts take 300 and 100. A tiny area is raised to shortestBar to stay visible,
  // so the two can add up to more than the width; the track hides what sticks out.
  const lengthOf = (areaHa: number) => (areaHa > 0 ? Math.max(shortestBar, (areaHa / total) * width) : 0);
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
