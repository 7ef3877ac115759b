import { removeAccents } from '../texts';
import { joinBytes, littleInts, littleShorts } from './packBytes';

/** dBase III tables, as they stand beside the shapes of a Shapefile. */

export interface DbfField {
  name: string;
  /** Text or number. */
  type: 'C' | 'N';
  /** Bytes. */
  length: number;
  decimals?: number;
}

export type DbfValue = string | number | null | undefined;

/** Where the tables of the program's files differ: each kind stays as the files that users already have. */
interface DbfStyle {
  longestName: 10 | 11;
  /** 3 for code page 1252. */
  languageDriver: 0 | 3;
  /** Stands for a character outside printable ASCII. */
  unknownCharacter: ' ' | '?';
  /** Whether a number that is null is written as 0; otherwise it stays blank. */
  writesNullAsZero: boolean;
}

/** Areas and features taken along from the map. */
export const areaDbfStyle: DbfStyle = {
  longestName: 11,
  languageDriver: 0,
  unknownCharacter: ' ',
  writesNullAsZero: false,
};
/** Recorded tracks and their marks. */
export const trackDbfStyle: DbfStyle = {
  longestName: 10,
  languageDriver: 3,
  unknownCharacter: '?',
  writesNullAsZero: true,
};

/** Printable ASCII: letters lose their accents, "nº" becomes "no", other characters become the one given. */
export function foldToAscii(text: string, unknownCharacter = ' '): string {
  return removeAccents(text.normalize('NFKC')).replace(/[^\x20-\x7e]/g, unknownCharacter);
}

const versionWithoutMemos = 3;
/** A field's description has as many bytes as the beginning of the file. */
const descriptionBytes = 32;
const headerEnd = '\r';
const fileEnd = '\x1a';
const notDeleted = ' ';

/** A table with one row a record, its values in the order of the fields. */
export function writeDbfTable(
  fields: readonly DbfField[],
  rows: readonly (readonly DbfValue[])[],
  style: DbfStyle,
): Uint8Array {
  const headerBytes = descriptionBytes * (1 + fields.length) + headerEnd.length;
  const recordBytes = notDeleted.length + fields.reduce((sum, { length }) => sum + length, 0);
  const today = new Date();
  const records = rows.map(
    (row) => notDeleted + fields.map((field, i) => formatDbfValue(field, row[i], style)).join(''),
  );
  return joinBytes([
    Uint8Array.of(versionWithoutMemos, today.getFullYear() - 1900, today.getMonth() + 1, today.getDate()),
    littleInts([rows.length]),
    littleShorts([headerBytes, recordBytes]),
    new Uint8Array(17),
    Uint8Array.of(style.languageDriver, 0, 0),
    ...fields.map((field) => describeField(field, style)),
    encodeAscii(headerEnd),
    encodeAscii(records.join('') + fileEnd),
  ]);
}

function describeField(
  { name, type, length, decimals = 0 }: DbfField,
  { longestName }: DbfStyle,
): Uint8Array {
  return joinBytes([
    encodeAscii(name.toUpperCase().slice(0, longestName).padEnd(11, '\0') + type),
    new Uint8Array(4),
    Uint8Array.of(length, decimals),
    new Uint8Array(14),
  ]);
}

const encodeAscii = (text: string) =>
  Uint8Array.from({ length: text.length }, (_, i) => text.charCodeAt(i) & 0x7f);

/** Exactly as long as the field: numbers stand on the right, texts on the left. */
function formatDbfValue({ type, length, decimals = 0 }: DbfField, value: DbfValue, style: DbfStyle): string {
  if (type === 'C') {
    return foldToAscii(String(value ?? ''), style.unknownCharacter)
      .slice(0, length)
      .padEnd(length);
  }
  const number =
    value === null && style.writesNullAsZero
      ? 0
      : Number.parseFloat(value === undefined ? '' : String(value));
  const text = Number.isFinite(number) ? number.toFixed(decimals) : '';
  // Without its last decimals a number stays about the same; without its last digits it would be another one.
  const fits = text.split('.')[0]!.length <= length;
  return (fits ? text.slice(0, length) : '').padStart(length);
}
