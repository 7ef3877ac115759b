/*
 * Reads the tables of an ODS content.xml into sparse rows of cells, each with its shown text and,
 * where there is one, its stored number. prefilterSigefTables works on the raw text, so it has to
 * run before parseOdsContentXml; listOdsSheets then walks the parsed tables down to their cells.
 * Repeat counts are checked against limits before they are expanded, so a few bytes of XML can't
 * turn into millions of rows. Blank rows and cells still move the position on, which keeps indexes
 * equal to those of the sheet.
 */
import { listOdsCells, listOdsRows, odsNamespaces } from '../../core/files/odsElements';
import { sigefIdentificationSheet } from '../../core/files/sigefSheet';
import { removeAccents } from '../../core/texts';
import { parseLocaleNumber } from '../rawPoints';
import { ImportParseError } from '../results';

/**
 * The first two limits bound positions, blank ones included; the next two bound filled content,
 * which takes memory. Going over any of these throws, while cells beyond keptColumns are dropped
 * silently.
 */
const maxRows = 1_048_576;
const maxColumns = 16_384;
const maxFilledRows = 10_000;
const maxFilledCellRepeat = 128;
const keptColumns = 128;

export interface OdsCell {
  /** The cell's paragraphs, one a line. */
  text: string;
  /** The number behind the text, as the file writes it. */
  officeValue?: string;
  number?: number;
}

export interface OdsRow {
  /** 0-based sheet row. */
  index: number;
  /** By 0-based column; columns without a value are holes. */
  cells: (OdsCell | undefined)[];
}

export interface OdsSheet {
  name: string;
  /** Filled rows only. */
  rows: OdsRow[];
}

/** Labels are compared without accents, case, spacing and a colon or point at their end. */
export function normalizeOdsLabel(text: string): string {
  // Trimming comes before the last step, or a blank after the colon would hide it from the
  // pattern: " Município: " gives "MUNICIPIO".
  return removeAccents(text).toUpperCase().replace(/\s+/g, ' ').trim().replace(/[:.]$/, '');
}

export const odsCellText = (cell: OdsCell | undefined) => cell?.text || cell?.officeValue || '';

/**
 * The stored number goes first because the text may be rounded: a cell showing "612,35" with the
 * value 612.3512 gives 612.3512.
 */
export const odsCellNumber = (cell: OdsCell | undefined) =>
  cell?.number ?? parseLocaleNumber(odsCellText(cell));

export const isPerimeterSheetName = (name: string) => /^perimetro_\d+$/i.test(name);

export const isIdentificationSheetName = (name: string) =>
  normalizeOdsLabel(name) === normalizeOdsLabel(sigefIdentificationSheet);

/**
 * A SIGEF spreadsheet carries many sheets of lists and formulas besides the two kinds that are read: they are
 * cut out as text, so that the XML parser never sees them.
 */
export function prefilterSigefTables(text: string): string {
  // Without a perimeter sheet the text is returned whole, so other spreadsheets keep all their
  // tables.
  if (!/<table:table\s[^>]*?table:name=(["'])perimetro_\d+\1/i.test(text)) return text;
  return text.replace(
    /<table:table(?=[\s>])([^>]*)>[\s\S]*?<\/table:table\s*>/g,
    (table, attributes: string) => {
      const name = /table:name=(["'])(.*?)\1/.exec(attributes)?.[2] ?? '';
      return isPerimeterSheetName(name) || isIdentificationSheetName(name) ? table : '';
    },
  );
}

export function parseOdsContentXml(text: string): Document {
  // Refused before parsing, since entities are declared in a DOCTYPE and the parser would expand
  // them.
  if (/<!DOCTYPE/i.test(text)) {
    throw new ImportParseError('CORRUPT_FILE', 'content.xml contém uma declaração não permitida.');
  }
  const document = new DOMParser().parseFromString(text, 'application/xml');
  // DOMParser doesn't throw on malformed XML but returns a document with a parsererror element,
  // whose namespace differs between browsers.
  if (document.getElementsByTagNameNS('*', 'parsererror').length > 0) {
    throw new ImportParseError('CORRUPT_FILE', 'O content.xml da planilha está corrompido.');
  }
  return document;
}

const limitError = (message: string) => new ImportParseError('ODS_LIMIT_EXCEEDED', message);

/**
 * A missing attribute means 1. "2.5" is a corrupt file, while "0" or a count above the limit is a
 * limit error; the limit itself still passes.
 */
export function readOdsRepeat(element: Element, attribute: string, limit: number): number {
  const written = element.getAttributeNS(odsNamespaces.table, attribute);
  if (!written) return 1;
  if (!/^\d+$/.test(written)) {
    throw new ImportParseError('CORRUPT_FILE', `Repetição ODS inválida: ${written}.`);
  }
  const count = Number(written);
  if (!Number.isSafeInteger(count) || count < 1 || count > limit) {
    throw limitError('A planilha ultrapassa os limites seguros de linhas, colunas ou repetições.');
  }
  return count;
}

/**
 * After a blank cell repeated 3 times, the next filled one lands in cells[3] and 0 to 2 stay
 * holes. Long runs of blanks are accepted, as only filled cells are held to maxFilledCellRepeat.
 */
export function readOdsRowCells(row: Element, index: number): OdsRow {
  const cells: OdsRow['cells'] = [];
  let column = 0;
  for (const element of listOdsCells(row)) {
    const repeat = readOdsRepeat(element, 'number-columns-repeated', maxColumns);
    if (column + repeat > maxColumns) throw limitError('A planilha ultrapassa o limite seguro de colunas.');
    const cell = readOdsCell(element);
    if (cell) {
      if (repeat > maxFilledCellRepeat) throw limitError('Uma célula preenchida possui repetição excessiva.');
      // The repeated columns share one cell object. A cell at column 126 repeated 5 times fills
      // only 126 and 127.
      for (let c = column; c < Math.min(column + repeat, keptColumns); c++) cells[c] = cell;
    }
    column += repeat;
  }
  return { index, cells };
}

/**
 * Only paragraphs directly under the cell count, so the text of a comment attached to it, which
 * sits one element deeper, stays out.
 */
function readOdsCell(element: Element): OdsCell | undefined {
  const text = [...element.children]
    .filter((child) => child.namespaceURI === odsNamespaces.text && child.localName === 'p')
    .map((paragraph) => readWrittenText(paragraph).replace(/\s+/g, ' ').trim())
    .filter(Boolean)
    .join('\n');
  const officeValue = element.getAttributeNS(odsNamespaces.office, 'value') ?? undefined;
  if (!text && officeValue === undefined) return undefined;
  // Number('') is 0, so a blank value has to be turned into NaN here or the cell would hold a
  // zero.
  const number = officeValue?.trim() ? Number(officeValue) : Number.NaN;
  return { text, officeValue, number: Number.isFinite(number) ? number : undefined };
}

/** In a paragraph a tab, a line break and every further blank are elements without text. */
const blankElements = ['s', 'tab', 'line-break'];

function readWrittenText(node: Node): string {
  if (!(node instanceof Element)) return node instanceof Text ? node.data : '';
  return blankElements.includes(node.localName) ? ' ' : [...node.childNodes].map(readWrittenText).join('');
}

export function readOdsTableRows(table: Element): OdsRow[] {
  const rows: OdsRow[] = [];
  let index = 0;
  for (const element of listOdsRows(table)) {
    const repeat = readOdsRepeat(element, 'number-rows-repeated', maxRows);
    if (index + repeat > maxRows) throw limitError('A planilha ultrapassa o limite seguro de linhas.');
    const { cells } = readOdsRowCells(element, index);
    if (cells.length > 0) {
      if (rows.length + repeat > maxFilledRows) {
        throw limitError('A planilha possui linhas preenchidas demais para importação segura.');
      }
      // A filled row at index 4 repeated 3 times becomes rows 4, 5 and 6 with the same cells
      // array: changing one would change them all.
      for (let i = 0; i < repeat; i++) rows.push({ index: index + i, cells });
    }
    index += repeat;
  }
  return rows;
}

/** "'file:///base.ods'#$Pontos": what formulas last saw of a sheet in another file. */
const isCopyOfOtherFile = (name: string) => /^'.*'#\$/.test(name);

/**
 * Unnamed tables are numbered before the filter, by their place in the document. Rows are read
 * only for the sheets that pass, so an oversized sheet that isn't wanted throws nothing.
 */
export function listOdsSheets(document: Document, isWanted: (name: string) => boolean): OdsSheet[] {
  return [...document.getElementsByTagNameNS(odsNamespaces.table, 'table')]
    .map((table, i) => ({
      table,
      name: table.getAttributeNS(odsNamespaces.table, 'name')?.trim() || `Planilha ${i + 1}`,
    }))
    .filter(({ name }) => isWanted(name) && !isCopyOfOtherFile(name))
    .map(({ table, name }) => ({ name, rows: readOdsTableRows(table) }));
}

/** The value within three cells to the right of the first cell that holds the label. */
export function findLabelValue(sheet: OdsSheet, label: string): string {
  // The label must already be normalized, as only the cell's side is. Where the three cells after
  // a match are blank, the search goes on to the next match.
  for (const { cells } of sheet.rows) {
    for (const [column, cell] of cells.entries()) {
      if (!cell || !normalizeOdsLabel(cell.text).includes(label)) continue;
      const value = cells
        .slice(column + 1, column + 4)
        .map((next) => odsCellText(next).trim())
        .find(Boolean);
      if (value) return value;
    }
  }
  return '';
}
