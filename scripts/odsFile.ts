/*
 * Builds an OpenDocument spreadsheet in memory as a zip of XML parts. buildOds hands the
 * description to contentXml, which writes the styles, then the value lists, then the sheets; a
 * sheet is put together from rows and a row from cells, all as plain strings. Cells refer to
 * styles and lists by name, so what a cell names must be a key of cellStyles or of the file's
 * lists. Rows and columns count from zero, and addressOf turns them into names such as "B7". The
 * mimetype entry stands first and uncompressed in the zip, as the OpenDocument package format
 * asks.
 */
import { strToU8, zipSync } from 'fflate';
import { odsMediaType } from '../src/core/files/odsElements.ts';
import type { SheetCell } from '../src/core/files/sigefSheet.ts';
import { escapeXml } from '../src/core/format/escapeText.ts';

/** An OpenDocument spreadsheet with headings, fields to fill in and lists to choose from. */
export interface OdsFile {
  title: string;
  sheets: OdsSheet[];
  /** By the names that cells call them by. */
  lists: Record<string, ValueList>;
}

export interface OdsSheet {
  name: string;
  /**
   * One entry for each column from the left, so the position in the array is the column's number.
   */
  widths: (keyof typeof columnStyles)[];
  cells: OdsCell[];
  /** How many times the last row is there. */
  lastRowRepeat?: number;
}

/**
 * Cells may come in any order, since sheetXml sorts the rows and rowXml places the columns. Where
 * two share a row and a column, the first in the array is written.
 */
export interface OdsCell extends SheetCell {
  style: keyof typeof cellStyles;
  text?: string;
  /**
   * A key of the file's lists, by which the cell finds its validation.
   */
  list?: string;
  /**
   * Goes into the file with nothing but XML escaping, so the caller writes it in OpenDocument's
   * own syntax, prefix included.
   */
  formula?: string;
}

/** The values that some cells may have, and the first of these cells. */
interface ValueList {
  values: readonly string[];
  sheet: string;
  cell: SheetCell;
}

const columnStyles = { wide: '8cm', narrow: '3.8cm' };

const border = 'fo:border="0.5pt solid #94a3b8"';
/**
 * The keys become the style names in the file, and "satisfies" keeps them as literal types, so
 * that a cell can't name a style that isn't here. What stands under "number" must be one of the
 * number styles that contentXml writes: metres, precision or position.
 */
const cellStyles = {
  title: { text: 'fo:font-weight="bold" fo:font-size="14pt"' },
  heading: { text: 'fo:font-weight="bold"', cell: `${border} fo:background-color="#dbeafe"` },
  label: { text: 'fo:font-weight="bold"' },
  value: { cell: border },
  coordinate: { cell: border, number: 'position' },
  sigma: { cell: border, number: 'precision' },
  height: { cell: border, number: 'metres' },
} satisfies Record<string, CellLook>;

interface CellLook {
  text?: string;
  cell?: string;
  number?: string;
}

/** A to Z, then AA. */
const nameColumn = (column: number): string =>
  (column < 26 ? '' : nameColumn(Math.floor(column / 26) - 1)) + String.fromCharCode(65 + (column % 26));

/** As formulas name a cell: "B7". */
export const addressOf = ({ row, column }: SheetCell) => `${nameColumn(column)}${row + 1}`;

/**
 * The values "a" and "b" give the condition of:cell-content-is-in-list("a";"b"). It is escaped as
 * a whole because its quotes stand inside a quoted attribute. Cells point to the validation by the
 * same name.
 */
function listXml([name, { values, sheet, cell }]: [string, ValueList]) {
  const condition = `of:cell-content-is-in-list(${values.map((value) => `"${value}"`).join(';')})`;
  return `<table:content-validation table:name="${name}" table:condition="${escapeXml(condition)}"
    table:allow-empty-cell="true" table:display-list="unsorted"
    table:base-cell-address="${sheet}.${addressOf(cell)}">
    <table:error-message table:message-type="stop" table:display="true" table:title="Valor inválido">
    <text:p>Escolha um valor da lista.</text:p></table:error-message></table:content-validation>`;
}

function cellXml(cell: OdsCell | undefined) {
  if (!cell) return '<table:table-cell/>';
  const { text, style, list, formula } = cell;
  // Parts that are left out come to undefined or false, and the filter below drops them. Text is
  // compared with undefined, so an empty text still makes a string cell with an empty paragraph.
  const attributes = [
    ` table:style-name="${style}"`,
    list && ` table:content-validation-name="${list}"`,
    formula && ` table:formula="${escapeXml(formula)}"`,
    text !== undefined && ' office:value-type="string"',
  ];
  const content = text === undefined ? '' : `<text:p>${escapeXml(text)}</text:p>`;
  return `<table:table-cell${attributes.filter(Boolean).join('')}>${content}</table:table-cell>`;
}

function rowXml(cells: OdsCell[], repeat = 1) {
  // Up to the rightmost cell, and at least 1, so that a row without cells still holds one empty
  // cell. Cells in columns 0 and 3 give a width of 4, with two empty ones between them.
  const width = Math.max(1, ...cells.map(({ column }) => column + 1));
  // XML cells have no column number of their own: their place in the row decides, so gaps must be
  // filled with empty cells.
  const inOrder = Array.from({ length: width }, (_, column) => cells.find((cell) => cell.column === column));
  const repeated = repeat > 1 ? ` table:number-rows-repeated="${repeat}"` : '';
  return `<table:table-row${repeated}>${inOrder.map(cellXml).join('')}</table:table-row>`;
}

function sheetXml({ name, widths, cells, lastRowRepeat = 1 }: OdsSheet) {
  const columnsXml = widths.map((width) => `<table:table-column table:style-name="${width}"/>`);
  // The set leaves each row number once. The comparison is needed because sort() would otherwise
  // order numbers as text, with 10 before 2.
  const rows = [...new Set(cells.map(({ row }) => row))].sort((a, b) => a - b);
  const rowsXml = rows.map((row, index) => {
    // How many empty rows stand before this one. The first row is measured from -1: rows 2 and 6
    // have gaps of 2 and 3. A gap is written as one empty row with a repeat count.
    const gap = row - (rows[index - 1] ?? -1) - 1;
    // The last row that has cells is the one repeated, so its styles, lists and formulas hold for
    // all the copies.
    const isLast = index === rows.length - 1;
    const own = cells.filter((cell) => cell.row === row);
    return (gap > 0 ? rowXml([], gap) : '') + rowXml(own, isLast ? lastRowRepeat : 1);
  });
  return `<table:table table:name="${escapeXml(name)}">${columnsXml.join('')}${rowsXml.join('')}</table:table>`;
}

/**
 * Without a number style the attribute is left out altogether, so that the cell doesn't refer to a
 * style with no name.
 */
const cellStyleXml = ([name, { text = '', cell = '', number }]: [string, CellLook]) =>
  `<style:style style:name="${name}" style:family="table-cell"${number ? ` style:data-style-name="${number}"` : ''}>
   <style:table-cell-properties ${cell}/><style:text-properties ${text}/></style:style>`;
const columnStyleXml = ([name, width]: [string, string]) =>
  `<style:style style:name="${name}" style:family="table-column">
   <style:table-column-properties style:column-width="${width}"/></style:style>`;
/**
 * With one count the decimals are fixed: metres show 3. With two they may vary: position shows at
 * least 3 and at most 9.
 */
const numberStyle = (name: string, most: number, least = most) =>
  `<number:number-style style:name="${name}"><number:number number:decimal-places="${most}"
   number:min-decimal-places="${least}" number:min-integer-digits="1"/></number:number-style>`;

/**
 * Shared by the root elements of the content, styles and meta parts. The office:version attribute
 * comes along because each of these roots carries it.
 */
const namespaces = ['office', 'table', 'text', 'style']
  .map((name) => `xmlns:${name}="urn:oasis:names:tc:opendocument:xmlns:${name}:1.0"`)
  .concat(
    'xmlns:fo="urn:oasis:names:tc:opendocument:xmlns:xsl-fo-compatible:1.0"',
    'xmlns:number="urn:oasis:names:tc:opendocument:xmlns:datastyle:1.0"',
    'xmlns:meta="urn:oasis:names:tc:opendocument:xmlns:meta:1.0"',
    'xmlns:dc="http://purl.org/dc/elements/1.1/"',
    'xmlns:of="urn:oasis:names:tc:opendocument:xmlns:of:1.2"',
    'office:version="1.3"',
  )
  .join(' ');

/**
 * The line breaks here are mere layout: buildOds turns them into single spaces and drops those
 * between two tags. The list names are written before the sheets whose cells use them.
 */
const contentXml = ({ sheets, lists }: OdsFile) => `<?xml version="1.0" encoding="UTF-8"?>
<office:document-content ${namespaces}><office:automatic-styles>
${numberStyle('metres', 3)}${numberStyle('precision', 4)}${numberStyle('position', 9, 3)}
${Object.entries(columnStyles).map(columnStyleXml).join('\n')}
${Object.entries(cellStyles).map(cellStyleXml).join('\n')}
</office:automatic-styles><office:body><office:spreadsheet>
<table:content-validations>${Object.entries(lists).map(listXml).join('')}</table:content-validations>
${sheets.map(sheetXml).join('\n')}
</office:spreadsheet></office:body></office:document-content>
`;

const stylesXml = `<?xml version="1.0" encoding="UTF-8"?>
<office:document-styles ${namespaces}><office:styles>
<style:default-style style:family="table-cell"><style:text-properties fo:font-size="10pt" fo:language="pt" fo:country="BR"/></style:default-style>
</office:styles></office:document-styles>
`;
const metaXml = ({ title }: OdsFile) => `<?xml version="1.0" encoding="UTF-8"?>
<office:document-meta ${namespaces}><office:meta><dc:title>${escapeXml(title)}</dc:title></office:meta></office:document-meta>
`;
/**
 * Names the parts of the package, with "/" for the document as a whole. A part added to the zip in
 * buildOds needs its entry here too.
 */
const manifestXml = `<?xml version="1.0" encoding="UTF-8"?>
<manifest:manifest xmlns:manifest="urn:oasis:names:tc:opendocument:xmlns:manifest:1.0" manifest:version="1.3">
<manifest:file-entry manifest:full-path="/" manifest:version="1.3" manifest:media-type="${odsMediaType}"/>
${['content.xml', 'styles.xml', 'meta.xml'].map((path) => `<manifest:file-entry manifest:full-path="${path}" manifest:media-type="text/xml"/>`).join('\n')}
</manifest:manifest>
`;

/** The time is written into the file: with the same one it has the same bytes. */
export const buildOds = (file: OdsFile, time: Date): Uint8Array =>
  zipSync(
    {
      mimetype: [strToU8(odsMediaType), { level: 0 }],
      'content.xml': strToU8(
        contentXml(file)
          .replaceAll(/\s*\n\s*/g, ' ')
          .replaceAll('> <', '><'),
      ),
      'styles.xml': strToU8(stylesXml),
      'meta.xml': strToU8(metaXml(file)),
      'META-INF/manifest.xml': strToU8(manifestXml),
    },
    { mtime: time, level: 9 },
  );
