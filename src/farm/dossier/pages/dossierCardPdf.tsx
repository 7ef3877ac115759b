import { Text, View } from '@react-pdf/renderer';
import { type ComponentProps, Fragment, type ReactNode } from 'react';
import { formatShortDate } from '../../../core/dates';
import { cutToWidth, type TextFont } from '../../../print/measureText';
import { CardHeader, ShadowCard } from '../../../print/pulseCards';
import { boldFace, monoFace, pulsePalette as palette, pulseStyles, sized } from '../../../print/pulseKit';
import type { DossierCacheEntry } from '../../dossierCache';
import type { DossierSourceBlock, FarmDossierInput } from '../farmDossier';

/** The cards of the printed dossier. Sizes are points. */

export const contentWidth = 515;
/** What a card's edge and padding take of its width. */
export const cardRoom = 26;
/** Between cards side by side. */
export const cardGap = 10;
/** A full table of mining processes leaves no more between the cards of the first page. */
export const firstPageGap = 7;
/** The narrow card of a row; the other one takes the rest. */
export const sideCardWidth = 175;

/** What the card of a source is given. */
export interface CardProps<Name extends keyof FarmDossierInput> {
  block: FarmDossierInput[Name];
  /** Stands where there is no answer. */
  missing: string;
}

interface DossierCardProps<Data> extends ComponentProps<typeof CardHeader> {
  style?: ComponentProps<typeof ShadowCard>['style'];
  block: DossierSourceBlock<Data>;
  missing: string;
  children: (answer: DossierCacheEntry<Data>) => ReactNode;
}

/** The card of one source: what it answered, or that it gave no answer. */
export function DossierCard<Data>({ style, block, missing, children, ...header }: DossierCardProps<Data>) {
  return (
    <ShadowCard style={style}>
      <CardHeader {...header} />
      {block ? children(block) : <FaintLine>{missing}</FaintLine>}
    </ShadowCard>
  );
}

export const FaintLine = ({ children }: { children: string }) => (
  <Text style={{ ...sized(8), color: palette.faint }}>{children}</Text>
);

export function SourceFootnote({ text, fetchedAt }: { text: string; fetchedAt?: number }) {
  return (
    <View style={{ ...pulseStyles.row, justifyContent: 'space-between', marginTop: 8 }}>
      <Text style={{ ...pulseStyles.footnote, flex: 1, paddingRight: 8 }}>{text}</Text>
      {fetchedAt !== undefined && (
        <Text style={pulseStyles.footnote}>{`Consultado em ${formatShortDate(fetchedAt)}`}</Text>
      )}
    </View>
  );
}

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

const tableWidth = contentWidth - cardRoom;

/** What a cell is told of its column. */
interface CellPlace {
  /** Sets the cell into its column, as the heading is. */
  inColumn: { width: string; textAlign: 'left' | 'right' };
  /** The column's width in points, to cut a text to. */
  roomPt: number;
}

export interface TableColumn<Row> {
  label: string;
  /** Percent of the card's inner width. */
  percent: number;
  isRight?: boolean;
  cell: (row: Row, place: CellPlace) => ReactNode;
}

interface DossierTableProps<Row> {
  columns: readonly TableColumn<Row>[];
  rows: readonly Row[];
}

interface CutTextProps extends CellPlace {
  font: Pick<TextFont, 'size' | 'bold' | 'mono'>;
  /** Left free before the next column. */
  gapPt: number;
  children: string;
}

/** A cell's text on one line: what doesn't fit ends in "…". */
export function CutText({ inColumn, roomPt, font, gapPt, children }: CutTextProps) {
  const face = { ...(font.bold && boldFace), ...(font.mono && monoFace) };
  const color = font.bold ? palette.ink : palette.body;
  return (
    <Text style={{ ...face, ...sized(font.size), color, ...inColumn }}>
      {cutToWidth(children, roomPt - gapPt, font)}
    </Text>
  );
}

const tableStyles = {
  head: {
    ...pulseStyles.row,
    borderBottomWidth: 1,
    borderBottomColor: palette.hairline,
    paddingBottom: 3,
  },
  row: { ...pulseStyles.row, alignItems: 'center', paddingVertical: 4.5 },
} as const;

export function DossierTable<Row>({ columns, rows }: DossierTableProps<Row>) {
  return (
    <>
      <View style={tableStyles.head}>
        {columns.map((column) => (
          <Text key={column.label} style={{ ...pulseStyles.overline, ...placeInColumn(column).inColumn }}>
            {column.label}
          </Text>
        ))}
      </View>
      {rows.map((row, index) => (
        <View
          key={index}
          wrap={false}
          style={{ ...tableStyles.row, backgroundColor: index % 2 ? palette.insetBg : palette.card }}
        >
          {columns.map((column) => (
            <Fragment key={column.label}>{column.cell(row, placeInColumn(column))}</Fragment>
          ))}
        </View>
      ))}
    </>
  );
}

const placeInColumn = ({ percent, isRight }: Pick<TableColumn<never>, 'percent' | 'isRight'>): CellPlace => ({
  inColumn: { width: `${percent}%`, textAlign: isRight ? 'right' : 'left' },
  roomPt: (tableWidth * percent) / 100,
});
