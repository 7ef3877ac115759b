/*
 * Draws the blocks of a card report: section icons, cards, card headers and tiles for headline
 * figures. A card and a tile are built alike, from an outer view that supplies the shadow and an
 * inner view that supplies the white surface. The tile also measures its texts before it is laid
 * out, because its font size has to be known when the styles are made. Colours, faces and line
 * heights come from the shared kit, so a change there reaches these blocks too.
 */
import { Circle, Path, Rect, Svg, Text, View } from '@react-pdf/renderer';
import type { Style } from '@react-pdf/types';
import type { ReactNode } from 'react';
import { measureText } from './measureText';
import { boldFace, Dot, oneLine, pulsePalette as palette, pulseStyles, sized } from './pulseKit';

/** The cards and headline figures of a report, with the icons of their sections. */

type SectionIconKind = 'clima' | 'solo' | 'mina' | 'apto' | 'fogo' | 'armazem' | 'certidao' | 'fontes';

/** Outlines in a box of 8 by 8. */
const iconPaths: Partial<Record<SectionIconKind, readonly string[]>> = {
  clima: ['M2.4 6.4 A1.5 1.5 0 0 1 2 3.5 A2.1 2.1 0 0 1 5.9 3 A1.75 1.75 0 0 1 6 6.4 Z'],
  mina: ['M4 0.8 L7.2 4 L4 7.2 L0.8 4 Z'],
  apto: [
    'M4 7 L4 3.4',
    'M4 4.2 C4 2.2 5.2 1.2 7 1.2 C7 3.2 5.9 4.2 4 4.2',
    'M4 5.4 C4 4 3 3.1 1.4 3.1 C1.4 4.6 2.4 5.4 4 5.4',
  ],
  fogo: ['M4 0.9 C5.2 2.4 6.6 3.3 6.6 4.8 A2.6 2.6 0 0 1 1.4 4.8 C1.4 3.3 2.8 2.4 4 0.9 Z'],
  armazem: ['M0.9 7 L0.9 3 L4 1 L7.1 3 L7.1 7 Z', 'M2.4 7 L2.4 4.6 L5.6 4.6 L5.6 7'],
  certidao: ['M1.2 0.8 L5.4 0.8 L6.8 2.2 L6.8 7.2 L1.2 7.2 Z', 'M5.4 0.8 L5.4 2.2 L6.8 2.2'],
};

/**
 * Each bar is 1.4 high and starts 2.3 below the one before, which leaves gaps of 0.9 and ends the
 * last at 7 in the box of 8. `y` is also the React key, so no two may be equal.
 */
const soilLayers = [
  { y: 1, opacity: 1 },
  { y: 3.3, opacity: 0.55 },
  { y: 5.6, opacity: 0.3 },
];

/**
 * The table of outlines is partial: 'solo' and 'fontes' are drawn by their own branches instead. A
 * new kind with neither an entry nor a branch still compiles, but draws an empty box.
 */
export function SectionIcon({ kind }: { kind: SectionIconKind }) {
  const line = { fill: 'none', stroke: palette.brand, strokeLinecap: 'round' } as const;
  return (
    <Svg viewBox="0 0 8 8" style={{ width: 8, height: 8 }}>
      {iconPaths[kind]?.map((path) => (
        <Path key={path} d={path} {...line} strokeWidth={1.2} />
      ))}
      {kind === 'solo' &&
        soilLayers.map(({ y, opacity }) => (
          <Rect
            key={y}
            x={0.6}
            y={y}
            width={6.8}
            height={1.4}
            rx={0.5}
            fill={palette.brand}
            fillOpacity={opacity}
          />
        ))}
      {kind === 'fontes' && (
        <>
          <Circle cx={4} cy={4} r={3.2} {...line} strokeWidth={1.2} />
          <Path
            d="M0.8 4 L7.2 4 M4 0.8 C2.4 2.6 2.4 5.4 4 7.2 C5.6 5.4 5.6 2.6 4 0.8"
            {...line}
            strokeWidth={0.9}
          />
        </>
      )}
    </Svg>
  );
}

/** A white card on a shadow; it moves whole to the next page where there is no room for it. */
export function ShadowCard({ style = {}, children }: { style?: Style; children: ReactNode }) {
  // The caller's style is spread last and reaches only the outer view, so it can set a width or
  // flex but not the inner padding. `flexGrow` lets the white surface fill a card that its row has
  // stretched; without it the shadow colour would show below.
  return (
    <View wrap={false} style={{ ...cardShadow, ...style }}>
      <View style={{ ...cardSurface, flexGrow: 1, padding: 12 }}>{children}</View>
    </View>
  );
}

/**
 * The shadow is no effect of the renderer: the bottom padding leaves a strip of 2.5 points of this
 * colour uncovered.
 */
const cardShadow = { backgroundColor: palette.shadow, borderRadius: 10, paddingBottom: 2.5 };
const cardSurface = {
  backgroundColor: palette.card,
  borderRadius: 9,
  borderWidth: 1,
  borderColor: palette.cardBorder,
} as const;

interface CardHeaderProps {
  icon: SectionIconKind;
  title: string;
  chip?: ReactNode;
}

/**
 * The chip is the second child of a row that spreads its children, which puts it at the right
 * edge.
 */
export function CardHeader({ icon, title, chip }: CardHeaderProps) {
  return (
    <View style={{ ...pulseStyles.rowBetween, marginBottom: 8 }}>
      <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 5 }}>
        <SectionIcon kind={icon} />
        <Text style={pulseStyles.cardTitle}>{title}</Text>
      </View>
      {chip}
    </View>
  );
}

interface KpiTileProps {
  label: string;
  value: string;
  unit?: string;
  /**
   * Colours the foot text as well as the dot.
   */
  dotColor: string;
  foot: string;
  valueColor?: string;
}

/** The inner width of the narrowest tile, when four stand in a row. */
const tileRoom = 98;

/** A headline figure; it takes an equal share of its row. One too long for its place gets smaller. */
export function KpiTile({ label, value, unit, dotColor, foot, valueColor = palette.ink }: KpiTileProps) {
  // The 9 and the 3 repeat the unit's font size and left margin below and must change with them. A
  // unit 15 points wide leaves 98 - 18 = 80 for the figure.
  const room = tileRoom - (unit ? measureText(unit, { size: 9 }) + 3 : 0);
  const size = Math.min(24, Math.floor((24 * room) / measureText(value, { size: 24, bold: true })));
  return (
    <View wrap={false} style={{ ...cardShadow, flex: 1 }}>
      <View style={{ ...cardSurface, padding: 10 }}>
        <Text style={{ ...pulseStyles.overline, ...oneLine, marginBottom: 4 }}>{label}</Text>
        <View style={{ ...pulseStyles.row, alignItems: 'flex-end' }}>
          <Text style={{ ...boldFace, ...sized(size, 24 / size), color: valueColor }}>{value}</Text>
          {unit && (
            <Text style={{ ...sized(9, 1), color: palette.muted, marginLeft: 3, marginBottom: 3 }}>
              {unit}
            </Text>
          )}
        </View>
        <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 4, marginTop: 6 }}>
          <Dot color={dotColor} />
          <Text style={{ ...sized(6.5), ...oneLine, color: dotColor, flex: 1 }}>{foot}</Text>
        </View>
      </View>
    </View>
  );
}
