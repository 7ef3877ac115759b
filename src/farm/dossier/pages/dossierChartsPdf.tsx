import { Text, View } from '@react-pdf/renderer';
import { boldFace, pulsePalette as palette, sized } from '../../../print/pulseKit';

interface ChartFigureProps {
  value: string;
  size: number;
  color: string;
  caption: string;
  /** From the top of the chart, in whose middle the figure stands. */
  top: number;
}

/** The number that a round chart is about. */
export function ChartFigure({ value, size, color, caption, top }: ChartFigureProps) {
  return (
    <View style={{ position: 'absolute', top, left: 0, right: 0, alignItems: 'center' }}>
      <Text style={{ ...boldFace, ...sized(size, 1), color }}>{value}</Text>
      <Text style={{ ...boldFace, ...sized(5.5), letterSpacing: 0.8, color: palette.muted, marginTop: 1 }}>
        {caption}
      </Text>
    </View>
  );
}

interface BarProps {
  width: number;
  height: number;
  share: number;
  color: string;
}

/** A share of a whole; more than all of it fills the bar. */
export function Bar({ width, height, share, color }: BarProps) {
  const borderRadius = height / 2;
  return (
    <View style={{ width, height, marginTop: 1.5, borderRadius, backgroundColor: palette.hairline }}>
      <View style={{ width: width * Math.min(share, 1), height, borderRadius, backgroundColor: color }} />
    </View>
  );
}
