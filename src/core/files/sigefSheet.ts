/**
 * Layout of the official SIGEF spreadsheet, shared by the import that reads it and the export that fills it.
 * Rows and columns count from 0: row 5, column 1 is the spreadsheet's B6.
 */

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
