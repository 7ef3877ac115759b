import { Text, View } from '@react-pdf/renderer';
import type { ReactNode } from 'react';
import { cutToWidth } from '../../print/measureText';
import { boldFace, pulsePalette, pulseStyles, sized } from '../../print/pulseKit';
import { reportCardWidth, tableRule } from './reportBlocksPdf';

const c = pulsePalette;

/** A column of a table, with what stands in each of its rows. One without text and content is a gap. */
export interface ReportColumn<Row> {
  title?: string;
  /** In percent of the table's width. */
  width: number;
  isRight?: boolean;
  isBold?: boolean;
  color?: string | ((row: Row) => string);
  text?: (row: Row) => string;
  /** Stands in place of the text, in a line: a coloured mark and what it means. */
  content?: (row: Row) => ReactNode;
  /** Stands in the row under all others. Columns that have one come before those that don't. */
  total?: { text: string; color?: string };
}

interface ReportTableProps<Row> {
  columns: readonly ReportColumn<Row>[];
  rows: readonly Row[];
  /** Above and below each row's content. */
  padding: number;
  hasTotal?: boolean;
}

const line = { ...pulseStyles.row, alignItems: 'center' } as const;
const rowColors = ['#FFFFFF', '#F8FAFC'] as const;

/** A table with white and grey rows in turn. No row is split, and each page of the table repeats its head. */
export function ReportTable<Row>({ columns, rows, padding, hasTotal }: ReportTableProps<Row>) {
  return (
    <View>
      <View fixed style={{ ...line, paddingVertical: 4, borderBottomWidth: 1, borderBottomColor: tableRule }}>
        {columns.map((column, place) => (
          <TableHeadCell key={place} {...column} />
        ))}
      </View>
      {rows.map((row, i) => (
        <View
          key={i}
          wrap={false}
          style={{ ...line, paddingVertical: padding, backgroundColor: rowColors[i % 2] }}
        >
          {columns.map((column, place) => (
            <RowCell key={place} column={column} row={row} />
          ))}
        </View>
      ))}
      {hasTotal && (
        <View wrap={false} style={{ ...line, paddingTop: 5, borderTopWidth: 1, borderTopColor: tableRule }}>
          {columns.map(
            ({ width, isRight, total }, place) =>
              total && (
                <TableCell key={place} width={width} isRight={isRight} isBold color={total.color}>
                  {total.text}
                </TableCell>
              ),
          )}
        </View>
      )}
    </View>
  );
}

const alignText = (isRight?: boolean) => ({ textAlign: isRight ? 'right' : 'left' }) as const;

export const TableHeadCell = ({
  title,
  width,
  isRight,
}: Pick<ReportColumn<never>, 'title' | 'width' | 'isRight'>) => (
  <Text
    style={{
      width: `${width}%`,
      ...boldFace,
      ...sized(7),
      letterSpacing: 0.6,
      color: c.muted,
      ...alignText(isRight),
    }}
  >
    {title}
  </Text>
);

function RowCell<Row>({ column, row }: { column: ReportColumn<Row>; row: Row }) {
  const { width, isRight, isBold, color, text, content } = column;
  if (content) return <View style={{ ...line, width: `${width}%` }}>{content(row)}</View>;
  const ownColor = typeof color === 'function' ? color(row) : color;
  return (
    <TableCell width={width} isRight={isRight} isBold={isBold} color={ownColor}>
      {text?.(row)}
    </TableCell>
  );
}

interface TableCellProps {
  /** The column's width. */
  width: number;
  isRight?: boolean;
  isBold?: boolean;
  color?: string;
  children?: string;
}

/** The free room between a text and the next column. */
const cellGap = 4;

/** A single line; a longer text ends in "…". */
export function TableCell({ width, isRight, isBold, color = c.body, children = '' }: TableCellProps) {
  const room = (width / 100) * reportCardWidth - cellGap;
  return (
    <Text style={{ width: `${width}%`, ...(isBold && boldFace), ...sized(8), color, ...alignText(isRight) }}>
      {cutToWidth(children, room, { size: 8, bold: isBold })}
    </Text>
  );
}
