import { Text, View } from '@react-pdf/renderer';
import { Fragment, type ReactNode } from 'react';
import { cutToWidth, type TextFont } from '../../../print/measureText';
import { boldFace, monoFace, pulsePalette as palette, pulseStyles, sized } from '../../../print/pulseKit';
import { cardRoom, contentWidth } from './dossierCardPdf';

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
