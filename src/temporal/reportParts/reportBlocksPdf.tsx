import { StyleSheet, Text, View } from '@react-pdf/renderer';
import type { Style } from '@react-pdf/types';
import type { ReactNode } from 'react';
import { measureText, type TextFont } from '../../print/measureText';
import { a4PortraitSize } from '../../print/paper';
import { boldFace, pulsePalette, pulseStyles, sized } from '../../print/pulseKit';

/** The page and the blocks that the deforestation report and the temporal report share. */

const c = pulsePalette;

const pageMargin = 40;
const cardPadding = 14;
/** The widths inside a page and inside a card, in points. */
export const reportContentWidth = Math.floor(a4PortraitSize.W) - 2 * pageMargin;
export const reportCardWidth = reportContentWidth - 2 * cardPadding;

export const reportCoverColors = {
  page: '#F1F5F9',
  gold: '#F5C542',
  white: '#FFFFFF',
  muted: '#9FB2D1',
} as const;

/** The colour of thin lines in tables and over the footer. */
export const tableRule = '#D7DFEA';

export const reportStyles = StyleSheet.create({
  page: {
    backgroundColor: reportCoverColors.page,
    paddingTop: 40,
    paddingBottom: 54,
    paddingHorizontal: pageMargin,
    fontFamily: 'Arial',
    ...sized(9, 1.5),
    color: c.body,
  },
  caption: { ...boldFace, ...sized(6.6), letterSpacing: 0.9, marginBottom: 4 },
});

interface SectionHeaderProps {
  /** Two digits. */
  num: string;
  title: string;
  chip?: ReactNode;
  /** The free room over the header, after another section. */
  above?: number;
  /** At least this height of the section must fit on the same page, or both begin on the next one. */
  presence?: number;
}

export function SectionHeader({ num, title, chip, above = 0, presence = 60 }: SectionHeaderProps) {
  return (
    <View style={{ marginTop: above, marginBottom: 10 }} minPresenceAhead={presence}>
      <View style={pulseStyles.rowBetween}>
        <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 8 }}>
          <View
            style={{
              width: 22,
              height: 22,
              borderRadius: 6,
              backgroundColor: c.brand,
              alignItems: 'center',
              justifyContent: 'center',
            }}
          >
            <Text style={{ ...boldFace, ...sized(9.5, 1), color: '#FFFFFF' }}>{num}</Text>
          </View>
          <Text style={{ ...boldFace, ...sized(14), letterSpacing: 0.2, color: c.ink }}>{title}</Text>
        </View>
        {chip}
      </View>
      <View style={{ height: 1, backgroundColor: '#DBE3EE', marginTop: 8 }} />
    </View>
  );
}

interface KeyFigureProps {
  label: string;
  value: string;
  unit?: string;
  foot?: string;
  color?: string;
}

/** A figure under its name. Several in a row have the same width. */
export function KeyFigure({ label, value, unit, foot, color = c.ink }: KeyFigureProps) {
  return (
    <View style={{ flex: 1 }}>
      <Text style={{ ...boldFace, ...sized(6.6), letterSpacing: 1, color: c.muted, marginBottom: 3 }}>
        {label}
      </Text>
      <Text style={{ ...boldFace, ...sized(21, 1), color }}>
        {value}
        {unit && <Text style={{ fontSize: 9, fontWeight: 400, color: c.muted }}> {unit}</Text>}
      </Text>
      {foot && <Text style={{ ...sized(6.8), color: c.faint, marginTop: 2.5 }}>{foot}</Text>}
    </View>
  );
}

interface ReportCardProps {
  style?: Style;
  /** The card is never split over two pages. */
  isWhole?: boolean;
  children: ReactNode;
}

/** A white card, which may go on on the next page. */
export function ReportCard({ style = {}, isWhole = false, children }: ReportCardProps) {
  return (
    <View
      wrap={!isWhole}
      style={{
        backgroundColor: '#FFFFFF',
        borderWidth: 1,
        borderColor: '#E2E8F0',
        borderRadius: 10,
        padding: cardPadding,
        ...style,
      }}
    >
      {children}
    </View>
  );
}

export function Overline({ children, below = 0 }: { children: string; below?: number }) {
  return <Text style={{ ...pulseStyles.overline, marginBottom: below }}>{children}</Text>;
}

export const Divider = () => <View style={pulseStyles.divider} />;

/** A small coloured square, as in a legend. */
export const Swatch = ({ color, size }: { color: string; size: number }) => (
  <View style={{ width: size, height: size, backgroundColor: color, borderRadius: 1.5 }} />
);

interface PageFooterProps {
  address: string;
  /** The kind of report with its number. */
  name: string;
  closing: string;
}

/** The footer of every page, with its number and the number of all pages. */
export function ReportFooter({ address, name, closing }: PageFooterProps) {
  return (
    <View
      fixed
      style={{
        // Spread by flexbox: the renderer drops centred texts beside one with a `render` function.
        ...pulseStyles.row,
        justifyContent: 'space-between',
        position: 'absolute',
        top: 806,
        left: pageMargin,
        right: pageMargin,
        borderTopWidth: 0.75,
        borderTopColor: tableRule,
        paddingTop: 6,
      }}
    >
      <Text style={{ ...boldFace, ...sized(7), color: c.muted }}>{`Velunor · ${address}`}</Text>
      <Text style={{ ...sized(6.5), color: c.faint }}>{`${name} · ${closing}`}</Text>
      <Text
        style={{ ...sized(7), color: c.muted }}
        render={({ pageNumber, totalPages }) => `${pageNumber} / ${totalPages ?? ''}`}
      />
    </View>
  );
}

/** Breaks words that are wider than the given width, since the renderer breaks lines only between words. */
export function breakLongWords(text: string, width: number, font: TextFont): string {
  return text.replace(/\S+/g, (word) => {
    if (measureText(word, font) <= width) return word;
    const lines: string[] = [''];
    for (const character of word) {
      const line = `${lines.at(-1)}${character}`;
      if (measureText(line, font) <= width) lines[lines.length - 1] = line;
      else lines.push(character);
    }
    return lines.join('\n');
  });
}

export interface KeyFact {
  label: string;
  value: string;
  /** Explains the value. */
  foot?: string;
  color: string;
  /** The value is words rather than a figure, and is set smaller. */
  isText?: boolean;
}

/** Keeps the line under a value without an explanation, so that neighbouring cards are as high. */
const noFoot = ' ';

/** A row of cards with a fact each. */
export const FactCards = ({ facts }: { facts: readonly KeyFact[] }) => (
  <View wrap={false} style={{ ...pulseStyles.row, gap: 10, marginTop: 10 }}>
    {facts.map(({ label, value, foot = noFoot, color, isText = false }) => (
      <ReportCard key={label} style={{ flex: 1, paddingVertical: 10 }}>
        <Text style={{ ...boldFace, ...sized(6), letterSpacing: 0.6, color: c.muted, marginBottom: 5 }}>
          {label}
        </Text>
        <Text
          style={{
            ...boldFace,
            ...sized(isText ? 9 : 17, 1.2),
            color,
            maxLines: 2,
            textOverflow: 'ellipsis',
          }}
        >
          {value}
        </Text>
        <Text style={{ ...sized(7), color: c.faint, marginTop: 4 }}>{foot}</Text>
      </ReportCard>
    ))}
  </View>
);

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
