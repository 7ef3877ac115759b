import { Text } from '@react-pdf/renderer';
import { pulsePalette, sized } from '../../../print/pulseKit';

/** What the charts and maps of the reports share. */

/** The size of a chart, in points. */
export interface SizedProps {
  width: number;
  height: number;
}

/** The colour of the line on which a chart stands. */
export const baseLineColor = '#CBD5E1';

/** Lays a drawing over the whole of its parent, from the top left corner. */
export const overlay = { position: 'absolute', top: 0, left: 0 } as const;

/** Stands where there is nothing to draw. */
export function EmptyFigure({ size, room, children }: { size: number; room: number; children: string }) {
  return <Text style={{ ...sized(size), color: pulsePalette.muted, marginVertical: room }}>{children}</Text>;
}
