import { Text, View } from '@react-pdf/renderer';
import { Fragment, type ReactNode } from 'react';
import { formatShortDate, pulsePalette, pulseStyles, sized } from '../../print/pulseKit';
import { isYoungerThan } from '../dossierCache';
import type { FarmDossierInput } from './farmDossier';

const c = pulsePalette;
export const contentWidth = 515;
/** Inside a card's edge and padding. */
export const cardRoom = 26;
const tableWidth = contentWidth - cardRoom;
/** A full table of mining processes leaves no more between the cards of the first page. */
export const firstPageGap = 7;

export interface CardProps<Name extends keyof FarmDossierInput> {
  block: FarmDossierInput[Name];
  /** Stands where there is no answer. */
  missing: string;
}

const dayMs = 86_400_000;

/** The day of an answer that is not of today: what it says of a daily source may have changed since. */
export const oldAnswerDay = (fetchedAt: number): string | undefined =>
  isYoungerThan(dayMs, fetchedAt) ? undefined : formatShortDate(fetchedAt);

export const Unavailable = ({ children }: { children: string }) => (
  <Text style={{ ...sized(8), color: c.faint }}>{children}</Text>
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

interface BarProps {
  width: number;
  height: number;
  share: number;
  color: string;
}

export const Bar = ({ width, height, share, color }: BarProps) => (
  <View style={{ width, height, marginTop: 1.5, borderRadius: height / 2, backgroundColor: c.hairline }}>
    <View
      style={{ width: width * Math.min(share, 1), height, borderRadius: height / 2, backgroundColor: color }}
    />
  </View>
);

/** Where a cell stands: the style's width, and the same in points to cut a text to. */
interface CellPlace {
  width: string;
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

export function DossierTable<Row>({ columns, rows }: DossierTableProps<Row>) {
  return (
    <>
      <View
        style={{ ...pulseStyles.row, borderBottomWidth: 1, borderBottomColor: c.hairline, paddingBottom: 3 }}
      >
        {columns.map(({ label, percent, isRight }) => (
          <Text
            key={label}
            style={{ ...pulseStyles.overline, width: `${percent}%`, textAlign: isRight ? 'right' : 'left' }}
          >
            {label}
          </Text>
        ))}
      </View>
      {rows.map((row, index) => (
        <View
          key={index}
          wrap={false}
          style={{
            ...pulseStyles.row,
            alignItems: 'center',
            paddingVertical: 4.5,
            backgroundColor: index % 2 ? c.insetBg : c.card,
          }}
        >
          {columns.map(({ label, percent, cell }) => (
            <Fragment key={label}>
              {cell(row, { width: `${percent}%`, roomPt: (tableWidth * percent) / 100 })}
            </Fragment>
          ))}
        </View>
      ))}
    </>
  );
}
