import { Line, Polygon, Svg, Text, View } from '@react-pdf/renderer';
import type { ReactNode } from 'react';
import type { LonLatBox } from '../../core/records';
import { boldFace, pulsePalette, sized } from '../../print/pulseKit';
import { formatScaleLength, measureScale } from './mapFrame';
import type { SizedProps } from './reportBlocksPdf';

const c = pulsePalette;

/** White lines with a dark edge are seen on any ground. */
export const mapLineColors = { line: '#FFFFFF', edge: '#0B1220' } as const;
const labelColor = '#FFFFFF';

interface FrameProps extends SizedProps {
  frame: LonLatBox;
}

export function ScaleBar({ frame, width, height }: FrameProps) {
  const { length } = measureScale(frame, width);
  const [left, right, y] = [16, 16 + length, height - 18];
  return (
    <>
      <Line
        x1={left}
        x2={right}
        y1={y}
        y2={y}
        stroke={mapLineColors.edge}
        strokeOpacity={0.6}
        strokeWidth={4}
      />
      <Line x1={left} x2={right} y1={y} y2={y} stroke={mapLineColors.line} strokeWidth={2} />
      {[left, right].map((x) => (
        <Line key={x} x1={x} x2={x} y1={y - 4} y2={y + 4} stroke={mapLineColors.line} strokeWidth={2} />
      ))}
    </>
  );
}

const strongLabel = { ...boldFace, color: c.ink } as const;

/** The labels in the corners of a map: its scale, its place on earth, the north and the text given. */
export function MapChips({ frame, width, height, children }: FrameProps & { children: string }) {
  return (
    <>
      <MapChip place={{ left: 14, top: height - 44 }}>
        <Text style={{ ...strongLabel, ...sized(7.5, 1.1) }}>
          {formatScaleLength(measureScale(frame, width).metres)}
        </Text>
      </MapChip>
      <NorthArrow />
      <MapChip place={{ right: 12, bottom: 10 }}>
        <Text style={{ ...sized(5.6, 1.1), color: c.muted }}>{children}</Text>
      </MapChip>
      <MapChip place={{ left: 14, top: 12 }}>
        <Text style={{ ...strongLabel, ...sized(6.4, 1.1) }}>{describeMiddle(frame)}</Text>
      </MapChip>
    </>
  );
}

/** A white label laid over a map. */
export function MapChip({ place, children }: { place: Record<string, number>; children: ReactNode }) {
  return (
    <View
      style={{
        position: 'absolute',
        ...place,
        backgroundColor: labelColor,
        borderRadius: 5,
        paddingHorizontal: 6,
        paddingVertical: 3,
      }}
    >
      {children}
    </View>
  );
}

const NorthArrow = () => (
  <View
    style={{
      position: 'absolute',
      top: 12,
      right: 12,
      width: 30,
      height: 30,
      borderRadius: 15,
      backgroundColor: labelColor,
      alignItems: 'center',
    }}
  >
    <Svg viewBox="0 0 16 16" style={{ width: 16, height: 16, marginTop: 7 }}>
      <Polygon points="8,1.5 11,12 8,9.6 5,12" fill={c.ink} />
    </Svg>
    <Text
      style={{
        ...strongLabel,
        ...sized(5, 1),
        position: 'absolute',
        top: 1.5,
        left: 0,
        right: 0,
        textAlign: 'center',
      }}
    >
      N
    </Text>
  </View>
);

/**
 * The place in the frame's middle, with the letters of the hemispheres in Portuguese. The decimal point is meant: GPS
 * devices and web maps take degrees with it.
 */
function describeMiddle([west, south, east, north]: LonLatBox): string {
  const [lat, lon] = [(south + north) / 2, (west + east) / 2];
  const write = (degrees: number, negative: string, positive: string) =>
    `${Math.abs(degrees).toFixed(4)}° ${degrees < 0 ? negative : positive}`;
  return `${write(lat, 'S', 'N')} · ${write(lon, 'O', 'L')}`;
}
