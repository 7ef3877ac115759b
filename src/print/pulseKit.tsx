/*
 * Holds the palette, text styles, page styles and small marks that card reports share. Colours
 * flow from the palette into the chip tones and the style sheet, so a colour is changed in one
 * place. The style fragments are plain objects meant to be spread into a style; a later spread
 * overrides an earlier one.
 */
import { StyleSheet, Text, View } from '@react-pdf/renderer';
import { formatTodayLong } from '../core/dates';
import { formatDecimal } from '../core/format/format';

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

const palette = pulsePalette;

export type ChipTone = 'ok' | 'warn' | 'danger' | 'info' | 'neutro';

/**
 * The record type makes a tone without colours a compile error. 'neutro' borrows the general
 * greys, while the other tones have three colours of their own.
 */
export const chipToneColors: Record<ChipTone, { surface: string; edge: string; text: string }> = {
  ok: { surface: palette.okBg, edge: palette.okBorder, text: palette.ok },
  warn: { surface: palette.warnBg, edge: palette.warnBorder, text: palette.warn },
  danger: { surface: palette.dangerBg, edge: palette.dangerBorder, text: palette.danger },
  info: { surface: palette.infoBg, edge: palette.infoBorder, text: palette.info },
  neutro: { surface: palette.insetBg, edge: palette.hairline, text: palette.muted },
};

/** Every font size states its own line height: the renderer inherits it in points, not as a factor. */
export const sized = (fontSize: number, lineHeight = 1.25) => ({ fontSize, lineHeight }) as const;
/**
 * Neither this family nor the mono one is built into the renderer: both must be registered with it
 * before a document is rendered.
 */
export const boldFace = { fontFamily: 'Arial', fontWeight: 700 } as const;
export const monoFace = { fontFamily: 'Velunor Mono' } as const;

/** One line; what does not fit ends in "…". */
export const oneLine = { maxLines: 1, textOverflow: 'ellipsis' } as const;

/**
 * The base of both page styles. The bottom padding ends the content near 784 of A4's 842 points,
 * which keeps it clear of the footer at 802.
 */
const page = {
  backgroundColor: palette.bgPage,
  paddingBottom: 58,
  paddingHorizontal: 40,
  fontFamily: 'Arial',
  ...sized(8.5, 1.45),
  color: palette.body,
} as const;

/**
 * The first page starts its content 68 points lower than the others do with `page2`. The footer is
 * placed from the top edge, so it suits upright A4 only: a sideways page is just 595 points high.
 * Its 40 at either side repeats the page's horizontal padding, which does not move an absolutely
 * placed view.
 */
export const pulseStyles = StyleSheet.create({
  page1: { ...page, paddingTop: 112 },
  page2: { ...page, paddingTop: 44 },
  overline: { ...boldFace, ...sized(6), letterSpacing: 1.1, color: palette.muted, textAlign: 'left' },
  cardTitle: { ...boldFace, ...sized(9), color: palette.ink },
  statement: { fontFamily: 'Times-Bold', ...sized(13), color: palette.ink },
  footnote: { ...sized(6.5), color: palette.faint },
  mono: { ...monoFace, ...sized(7.5) },
  row: { flexDirection: 'row' },
  rowBetween: { flexDirection: 'row', justifyContent: 'space-between', alignItems: 'center' },
  divider: { height: 0.75, backgroundColor: palette.hairline, marginVertical: 8 },
  footer: {
    position: 'absolute',
    top: 802,
    left: 40,
    right: 40,
    flexDirection: 'row',
    justifyContent: 'space-between',
    borderTopWidth: 0.75,
    borderTopColor: palette.hairline,
    paddingTop: 5,
  },
});

export const formatLongToday = formatTodayLong;

export function formatFixed(value: number, decimals = 2): string {
  return formatDecimal(value, decimals);
}

/**
 * `alignSelf` keeps the chip as narrow as its label in a column, where it would otherwise be
 * stretched. Text, padding and border make it 6.5 + 5 + 2 = 13.5 points high, so a radius of 7
 * rounds its ends fully; a larger font or padding needs a larger radius.
 */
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

/**
 * The radius is half the side, which makes the square a circle.
 */
export const Dot = ({ color }: { color: string }) => (
  <View style={{ width: 5, height: 5, borderRadius: 2.5, backgroundColor: color }} />
);
