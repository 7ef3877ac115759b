/**
 * Layout of the official SIGEF spreadsheet, shared by the import that reads it and the export that fills it.
 * Rows and columns count from 0: row 5, column 1 is the spreadsheet's B6.
 */

export const odsNamespaces = {
  office: 'urn:oasis:names:tc:opendocument:xmlns:office:1.0',
  table: 'urn:oasis:names:tc:opendocument:xmlns:table:1.0',
  text: 'urn:oasis:names:tc:opendocument:xmlns:text:1.0',
} as const;

export const odsMediaType = 'application/vnd.oasis.opendocument.spreadsheet';

export interface SheetCell {
  row: number;
  column: number;
}

/** A text that must stand in a cell of the template. */
export interface SheetAnchor extends SheetCell {
  text: string;
}

export const sigefIdentificationSheet = 'identificacao';
export const sigefPerimeterSheet = 'perimetro_1';

export const sigefIdentificationCells = {
  nome: { row: 5, column: 1 },
  cpfCnpj: { row: 6, column: 1 },
  denominacao: { row: 9, column: 1 },
  sncr: { row: 12, column: 1 },
  cns: { row: 13, column: 1 },
  matricula: { row: 14, column: 1 },
  municipio: { row: 16, column: 0 },
} as const satisfies Record<string, SheetCell>;

export const sigefIdentificationAnchors: readonly SheetAnchor[] = [
  { row: 5, column: 0, text: 'Nome:' },
  { row: 9, column: 0, text: 'Denominação:' },
  { row: 13, column: 0, text: 'Código do cartório (CNS):' },
  { row: 14, column: 0, text: 'Matrícula:' },
  { row: 15, column: 0, text: 'Município(s):' },
];

export const sigefPerimeterHeaderCells = {
  tipoCoordenada: { row: 8, column: 1 },
  meridianoCentral: { row: 8, column: 3 },
  hemisferio: { row: 8, column: 5 },
} as const satisfies Record<string, SheetCell>;

export const sigefPerimeterAnchors: readonly SheetAnchor[] = [
  { row: 10, column: 0, text: 'Vértice' },
  { row: 10, column: 1, text: 'E/Long' },
  { row: 10, column: 7, text: 'Método Posicionamento' },
  { row: 10, column: 8, text: 'Tipo Limite' },
  { row: 10, column: 11, text: 'Descritivo' },
];

/** Columns of a vertex row; vertex k stands in row `sigefFirstVertexRow` + k. */
export const sigefPerimeterColumns = {
  vertice: 0,
  eLong: 1,
  sigmaLong: 2,
  nLat: 3,
  sigmaLat: 4,
  h: 5,
  sigmaH: 6,
  metodo: 7,
  tipoLimite: 8,
  cnsConfrontante: 9,
  matriculaConfrontante: 10,
  descritivo: 11,
} as const;

export const sigefFirstVertexRow = 11;

/** Vertex rows the template holds. */
export const sigefMaxVertices = 189;

export const sigefGeographicType = 'Geográfica';
export const sigefUtmType = 'UTM';

export const sigefHemisphereLabels = { N: 'Norte', S: 'Sul' } as const;

function numberedCodes(prefix: string, count: number): string[] {
  return Array.from({ length: count }, (_, i) => `${prefix}${i + 1}`);
}

export const sigefPositioningMethodCodes: readonly string[] = [
  ...numberedCodes('PG', 9),
  ...numberedCodes('PT', 9),
  ...numberedCodes('PA', 3),
  ...numberedCodes('PS', 4),
  ...numberedCodes('PB', 2),
];

export const sigefBoundaryTypeCodes: readonly string[] = [
  ...numberedCodes('LA', 7),
  ...numberedCodes('LN', 6),
];

/** Sheets that were filled by hand say "la1" for LA1. What is no code stays as it was written, to be named to the user. */
export function readSigefCode(written: string | undefined, codes: readonly string[]): string | undefined {
  const text = written?.trim() || undefined;
  const code = text?.toUpperCase();
  return code && codes.includes(code) ? code : text;
}

/** Who or what found a vertex's position. */
type Positioning = 'receiver' | 'total station' | 'office';

/** By the second letter of the method's code. What was computed, or read from pictures and maps, nobody measured. */
const positionings: Record<string, Positioning> = {
  G: 'receiver',
  T: 'total station',
  A: 'office',
  B: 'office',
  S: 'office',
};

/** What a code such as "PG6" says of a vertex; undefined for a text that is no code. */
export function readPositioning(code: string | undefined): Positioning | undefined {
  const letter = code && /^\s*P([GTABS])\d/i.exec(code)?.[1];
  return letter ? positionings[letter.toUpperCase()] : undefined;
}
