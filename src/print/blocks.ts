import type {
  Content,
  ContentColumns,
  ContentTable,
  CustomTableLayout,
  Margins,
  Style,
  Table,
  TableCell,
} from 'pdfmake/interfaces';
import { splitEvery } from '../core/lists';
import { capitalizeLabel } from '../core/texts';
import { measureText, type TextFont, wrapLongWords } from './measureText';
import { buildCompanyMonogram } from './reportFacts';

/** Content in a box as wide as its place. */
export function box(content: TableCell, insets: Insets, look: CustomTableLayout = {}): ContentTable {
  return { table: { widths: ['*'], body: [[content]] }, layout: tableLook(insets, look) };
}

/** A horizontal line. */
export function rule(width: number, thickness: number, color: string, margin?: Margins): Content {
  return {
    canvas: [{ type: 'line', x1: 0, y1: 0, x2: width, y2: 0, lineWidth: thickness, lineColor: color }],
    margin,
  };
}

/** A negative height moves what follows up. */
export const emptyHeight = (height: number): Content => ({ stack: [], margin: [0, height, 0, 0] });

/** Left, top, right, bottom. */
export type Insets = [number, number, number, number];

/** A table layout without lines, except for what `look` sets. */
export function tableLook(
  [left, top, right, bottom]: Insets,
  look: CustomTableLayout = {},
): CustomTableLayout {
  return {
    hLineWidth: () => 0,
    vLineWidth: () => 0,
    paddingLeft: () => left,
    paddingTop: () => top,
    paddingRight: () => right,
    paddingBottom: () => bottom,
    ...look,
  };
}

/** Around and between all cells. */
export function gridLines(width: number, color: string): CustomTableLayout {
  return { ...rowLines(width, color), vLineWidth: () => width, vLineColor: () => color };
}

/** Above, between and below the rows. */
export function rowLines(width: number, color: string): CustomTableLayout {
  return { hLineWidth: () => width, hLineColor: () => color };
}

export function linesBetweenRows(width: number, color: string): CustomTableLayout {
  return {
    hLineWidth: (line, table) => (line === 0 || line === table.table.body.length ? 0 : width),
    hLineColor: () => color,
  };
}

/** A coloured bar down the left edge. */
export function leftBar(width: number, color: string): CustomTableLayout {
  return { vLineWidth: (line) => (line === 0 ? width : 0), vLineColor: () => color };
}

/** The width of a column in which each of the texts takes one line, as far as `widest` allows. */
export function fitColumn(texts: readonly string[], font: TextFont, widest: number): number {
  const needed = texts.reduce((most, text) => Math.max(most, measureText(text, font)), 0);
  // The engine breaks a word that fills its column to the last fraction of a point.
  return Math.min(widest, needed + 0.5);
}

export interface LabelledValue {
  label: string;
  value: string;
}

export function labelledValues(pairs: [label: string, value: string | undefined][]): LabelledValue[] {
  return pairs.map(([label, value = '']) => ({ label, value }));
}

/** Brings a label onto the line of its larger value. */
const labelDrop = 1.6;

interface PairLook {
  /** In the place of the styles `kvL` and `kvV`, which most documents define. */
  label?: Style;
  value?: Style;
  /** The borders of empty cells. */
  fillerBorder?: [boolean, boolean, boolean, boolean];
}

/** A row of labels with their values. */
export function pairCells(items: readonly LabelledValue[], look: PairLook = {}): TableCell[] {
  return items.flatMap(({ label, value }): TableCell[] => [
    { text: capitalizeLabel(label), margin: [0, labelDrop, 0, 0], ...(look.label ?? { style: 'kvL' }) },
    { text: wrapLongWords(value), ...(look.value ?? { style: 'kvV' }) },
  ]);
}

/** Rows of `perRow` labels with their values; the last one is filled up with empty cells. */
export function pairRows(
  items: readonly LabelledValue[],
  perRow: number,
  look: PairLook = {},
): TableCell[][] {
  return splitEvery(items, perRow).map((pairs) => {
    const row = pairCells(pairs, look);
    while (row.length < 2 * perRow) row.push({ text: '', border: look.fillerBorder });
    return row;
  });
}

interface MonogramLook {
  side: number;
  fontSize: number;
  above: number;
  color: string;
  fillColor: string;
  outline?: { width: number; color: string };
}

/** The company's initials on a square, where there is no logo. */
export function buildMonogramTile(company: string, look: MonogramLook): ContentTable {
  const { side, fontSize, above, color, fillColor, outline } = look;
  const initials: TableCell = {
    text: buildCompanyMonogram(company),
    bold: true,
    alignment: 'center',
    margin: [0, above, 0, 0],
    fontSize,
    color,
  };
  return {
    table: { widths: [side], heights: side, body: [[initials]] },
    layout: tableLook([0, 0, 0, 0], { ...(outline && gridLines(outline.width, outline.color)), fillColor }),
  };
}

/** A table whose head stands again on every page that it reaches, never alone, and whose rows are never split. */
export function headedTable(head: TableCell[], rows: TableCell[][], widths: Table['widths']): Table {
  return { headerRows: 1, keepWithHeaderRows: 1, dontBreakRows: true, widths, body: [head, ...rows] };
}

/** Fills the head with its colour and every other row below it with the second one. */
export const headedStripes = (headColor: string, stripeColor: string) => (row: number) => {
  if (row === 0) return headColor;
  return row % 2 === 0 ? stripeColor : null;
};

interface HeadingLook {
  /** Of the page's content. */
  width: number;
  tileWidth: number;
  above: number;
  below: number;
  /** Brings the title to the height of its number. */
  titleDrop: number;
  ruleDrop: number;
  colors: { tile: string; number: string; rule: string };
}

const gap = 9;

/** The heading of a section: its number on a coloured tile, and its title over a rule. */
export function buildNumberedHeading(
  number: string,
  title: string,
  { width, tileWidth, above, below, titleDrop, ruleDrop, colors }: HeadingLook,
): ContentColumns {
  return {
    unbreakable: true,
    headlineLevel: 1,
    margin: [0, above, 0, below],
    columnGap: gap,
    columns: [
      {
        width: tileWidth,
        ...box(
          { text: number, color: colors.number, bold: true, fontSize: 11, alignment: 'center' },
          [0, 3, 0, 3],
          { fillColor: colors.tile },
        ),
      },
      {
        width: '*',
        margin: [0, titleDrop, 0, 0],
        stack: [
          { text: title, style: 'h2' },
          rule(width - tileWidth - gap, 1, colors.rule, [0, ruleDrop, 0, 0]),
        ],
      },
    ],
  };
}
