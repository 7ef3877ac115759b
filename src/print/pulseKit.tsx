import { Circle, Path, Rect, StyleSheet, Svg, Text, View } from '@react-pdf/renderer';
import type { Style } from '@react-pdf/types';
import type { ReactNode } from 'react';
import { formatDecimal, formatTodayLong } from '../core/format';
import { measureText, type TextFont } from './measureText';

/**
 * The look and the blocks of the reports made of cards: farm dossier, deforestation report, temporal report. Sizes
 * are points on an upright A4 page. Text is set in the program's own "Arial", which also has the signs that the
 * standard fonts lack.
 */

export const pulsePalette = {
  bgPage: '#EEF2F7',
  card: '#FFFFFF',
  cardBorder: '#E6EBF2',
  shadow: '#D9E1EC',
  insetBg: '#F8FAFC',
  hairline: '#E2E8F0',
  ink: '#0F172A',
  body: '#334155',
  muted: '#64748B',
  faint: '#94A3B8',
  brand: '#2563EB',
  heroA: '#0E1526',
  heroB: '#1C3A63',
  heroMuted: '#8FA3C7',
  heroChipBg: '#22304F',
  heroChipBorder: '#34446B',
  heroChipText: '#BFDBFE',
  ok: '#059669',
  okBg: '#ECFDF5',
  okBorder: '#A7F3D0',
  warn: '#B45309',
  warnBg: '#FFFBEB',
  warnBorder: '#FDE68A',
  danger: '#DC2626',
  dangerBg: '#FEF2F2',
  dangerBorder: '#FECACA',
  info: '#0369A1',
  infoBg: '#F0F9FF',
  infoBorder: '#BAE6FD',
  rain: '#38BDF8',
  rainPeak: '#0284C7',
  soilClay: '#2563EB',
  soilSilt: '#38BDF8',
  soilSand: '#F59E0B',
} as const;

const c = pulsePalette;

export type ChipTone = 'ok' | 'warn' | 'danger' | 'info' | 'neutro';

export const chipToneColors: Record<ChipTone, { surface: string; edge: string; text: string }> = {
  ok: { surface: c.okBg, edge: c.okBorder, text: c.ok },
  warn: { surface: c.warnBg, edge: c.warnBorder, text: c.warn },
  danger: { surface: c.dangerBg, edge: c.dangerBorder, text: c.danger },
  info: { surface: c.infoBg, edge: c.infoBorder, text: c.info },
  neutro: { surface: c.insetBg, edge: c.hairline, text: c.muted },
};

/** Every font size states its own line height: the renderer inherits it in points, not as a factor. */
export const sized = (fontSize: number, lineHeight = 1.25) => ({ fontSize, lineHeight }) as const;
export const boldFace = { fontFamily: 'Arial', fontWeight: 700 } as const;
export const monoFace = { fontFamily: 'Velunor Mono' } as const;

/** One line; what does not fit ends in "…". */
export const oneLine = { maxLines: 1, textOverflow: 'ellipsis' } as const;

const page = {
  backgroundColor: c.bgPage,
  paddingBottom: 58,
  paddingHorizontal: 40,
  fontFamily: 'Arial',
  ...sized(8.5, 1.45),
  color: c.body,
} as const;

export const pulseStyles = StyleSheet.create({
  page1: { ...page, paddingTop: 112 },
  page2: { ...page, paddingTop: 44 },
  overline: { ...boldFace, ...sized(6), letterSpacing: 1.1, color: c.muted, textAlign: 'left' },
  cardTitle: { ...boldFace, ...sized(9), color: c.ink },
  statement: { fontFamily: 'Times-Bold', ...sized(13), color: c.ink },
  footnote: { ...sized(6.5), color: c.faint },
  mono: { ...monoFace, ...sized(7.5) },
  row: { flexDirection: 'row' },
  rowBetween: { flexDirection: 'row', justifyContent: 'space-between', alignItems: 'center' },
  divider: { height: 0.75, backgroundColor: c.hairline, marginVertical: 8 },
  footer: {
    position: 'absolute',
    top: 802,
    left: 40,
    right: 40,
    flexDirection: 'row',
    justifyContent: 'space-between',
    borderTopWidth: 0.75,
    borderTopColor: c.hairline,
    paddingTop: 5,
  },
});

export function formatShortDate(time: number): string {
  return new Date(time).toLocaleDateString('pt-BR', { day: '2-digit', month: '2-digit', year: 'numeric' });
}

export const formatLongToday = formatTodayLong;

export function formatFixed(value: number, decimals = 2): string {
  return formatDecimal(value, decimals);
}

/**
 * Ends a text in "…" where it would leave its place: the renderer's own cut works between words alone, and codes
 * and file names have none. Breaks within it become blanks.
 */
export function cutToWidth(text: string, width: number, font: TextFont): string {
  const line = text.replace(/[\r\n\t]+/g, ' ');
  if (measureText(line, font) <= width) return line;
  const characters = [...line];
  while (characters.length > 1 && measureText(`${characters.join('')}…`, font) > width) characters.pop();
  return `${characters.join('').trimEnd()}…`;
}

/** Shortens each word that is wider than the place, with "…" at its end. The text still breaks between words. */
export function cutWords(text: string, width: number, font: TextFont): string {
  return text.replace(/\S+/g, (word) => cutToWidth(word, width, font));
}

/** A circular arc as path data; angles in degrees, clockwise from twelve o'clock. */
export function arcPath(cx: number, cy: number, r: number, startDeg: number, endDeg: number): string {
  const pointAt = (degrees: number) => {
    const angle = ((degrees - 90) * Math.PI) / 180;
    return [cx + r * Math.cos(angle), cy + r * Math.sin(angle)].map((value) => value.toFixed(3)).join(' ');
  };
  return `M ${pointAt(startDeg)} A ${r} ${r} 0 ${endDeg - startDeg > 180 ? 1 : 0} 1 ${pointAt(endDeg)}`;
}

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

const soilLayers = [
  { y: 1, opacity: 1 },
  { y: 3.3, opacity: 0.55 },
  { y: 5.6, opacity: 0.3 },
];

export function SectionIcon({ kind }: { kind: SectionIconKind }) {
  const line = { fill: 'none', stroke: c.brand, strokeLinecap: 'round' } as const;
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
            fill={c.brand}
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
  return (
    <View wrap={false} style={{ backgroundColor: c.shadow, borderRadius: 10, paddingBottom: 2.5, ...style }}>
      <View style={{ ...cardSurface, flexGrow: 1, padding: 12 }}>{children}</View>
    </View>
  );
}

const cardSurface = {
  backgroundColor: c.card,
  borderRadius: 9,
  borderWidth: 1,
  borderColor: c.cardBorder,
} as const;

interface CardHeaderProps {
  icon: SectionIconKind;
  title: string;
  chip?: ReactNode;
}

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

export function ToneChip({ tone, label }: { tone: ChipTone; label: string }) {
  const { surface, edge, text } = chipToneColors[tone];
  return (
    <View
      style={{
        flexDirection: 'row',
        alignItems: 'center',
        alignSelf: 'flex-start',
        gap: 4,
        paddingHorizontal: 7,
        paddingVertical: 2.5,
        borderRadius: 7,
        borderWidth: 1,
        borderColor: edge,
        backgroundColor: surface,
      }}
    >
      <Dot color={text} />
      <Text style={{ ...boldFace, ...sized(6.5, 1), letterSpacing: 0.8, color: text }}>{label}</Text>
    </View>
  );
}

const Dot = ({ color }: { color: string }) => (
  <View style={{ width: 5, height: 5, borderRadius: 2.5, backgroundColor: color }} />
);

interface KpiTileProps {
  label: string;
  value: string;
  unit?: string;
  dotColor: string;
  foot: string;
  valueColor?: string;
}

/** The inner width of the narrowest tile, when four stand in a row. */
const tileRoom = 98;

/** A headline figure; it takes an equal share of its row. One too long for its place gets smaller. */
export function KpiTile({ label, value, unit, dotColor, foot, valueColor = c.ink }: KpiTileProps) {
  const room = tileRoom - (unit ? measureText(unit, { size: 9 }) + 3 : 0);
  const size = Math.min(24, Math.floor((24 * room) / measureText(value, { size: 24, bold: true })));
  return (
    <View wrap={false} style={{ flex: 1, backgroundColor: c.shadow, borderRadius: 10, paddingBottom: 2.5 }}>
      <View style={{ ...cardSurface, padding: 10 }}>
        <Text style={{ ...pulseStyles.overline, ...oneLine, marginBottom: 4 }}>{label}</Text>
        <View style={{ ...pulseStyles.row, alignItems: 'flex-end' }}>
          <Text style={{ ...boldFace, ...sized(size, 24 / size), color: valueColor }}>{value}</Text>
          {unit && (
            <Text style={{ ...sized(9, 1), color: c.muted, marginLeft: 3, marginBottom: 3 }}>{unit}</Text>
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
