import { Text, View } from '@react-pdf/renderer';
import { type ComponentProps, Fragment, type ReactNode } from 'react';
import { dayMs } from '../../core/durations';
import { formatShortDate } from '../../core/formatDate';
import { CardHeader, ShadowCard } from '../../print/pulseCards';
import { boldFace, pulsePalette as palette, pulseStyles, sized } from '../../print/pulseKit';
import { type DossierCacheEntry, isYoungerThan } from '../dossierCache';
import type { DossierSourceBlock, FarmDossierInput } from './farmDossier';

/** What the cards of the printed dossier are made of. Sizes are points. */

export const contentWidth = 515;
/** Inside a card's edge and padding. */
export const cardRoom = 26;
const tableWidth = contentWidth - cardRoom;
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

/** The day of an answer that is not of today: what it says of a daily source may have changed since. */
export const oldAnswerDay = (fetchedAt: number): string | undefined =>
  isYoungerThan(dayMs, fetchedAt) ? undefined : formatShortDate(fetchedAt);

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
  chartWidth: number;
}

/** The number that a round chart is about. */
export function ChartFigure({ value, size, color, caption, top, chartWidth }: ChartFigureProps) {
  return (
    <View style={{ position: 'absolute', top, left: 0, width: chartWidth, alignItems: 'center' }}>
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

export function Bar({ width, height, share, color }: BarProps) {
  const borderRadius = height / 2;
  return (
    <View style={{ width, height, marginTop: 1.5, borderRadius, backgroundColor: palette.hairline }}>
      <View style={{ width: width * Math.min(share, 1), height, borderRadius, backgroundColor: color }} />
    </View>
  );
}

/** Where a cell stands. */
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

const tableStyles = {
  head: {
    ...pulseStyles.row,
    borderBottomWidth: 1,
    borderBottomColor: palette.hairline,
    paddingBottom: 3,
  },
  row: { ...pulseStyles.row, alignItems: 'center', paddingVertical: 4.5 },
} as const;

const placeInColumn = ({ percent, isRight }: Pick<TableColumn<never>, 'percent' | 'isRight'>): CellPlace => ({
  inColumn: { width: `${percent}%`, textAlign: isRight ? 'right' : 'left' },
  roomPt: (tableWidth * percent) / 100,
});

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
