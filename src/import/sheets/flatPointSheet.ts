/*
 * Reads a sheet whose points stand in one table with easting and northing columns. The layout
 * finds the columns, `locate` turns each row's cells into coordinates, and the result asks for a
 * coordinate system unless the options bring one.
 */
import type { ImportOptions } from '../results';
import { type OdsSheet, odsCellNumber } from './odsSheets';
import type { PointSheet } from './pointSheets';
import { findPointTable, type OdsLayout, readPointTable, textOfCell } from './sheetVertices';

/**
 * The patterns are case-sensitive and without accents, so headings must reach them in capitals, as
 * in "ESTE=X".
 */
const flatLayout: OdsLayout = {
  name: /^\*?\s*VERTICE$/,
  e: /^ESTE=X$/,
  n: /^NORTE=Y$/,
  h: /^(ALTIT=Z|ALTITUDE)$/,
  sigmaE: /^SIGMA [XE]$/,
  sigmaN: /^SIGMA [YN]$/,
  sigmaH: /^SIGMA [ZH]$/,
  positioningMethod: /^MET POS$|METODO POSICIONAMENTO/,
  boundaryType: /^TIP LIM$|TIPO LIMITE/,
  neighborCns: /^CNS$/,
  neighborMatricula: /^(MATR|MATRICULA)$/,
  confrontante: /^(CONFRONTANTE|DESCRITIVO)$/,
};

/** A table of UTM coordinates that names no system. */
export function readFlatPointSheet(sheet: OdsSheet, options: ImportOptions): PointSheet | undefined {
  const table = findPointTable(sheet, flatLayout);
  if (!table) return undefined;
  const vertices = readPointTable(table, {
    sheetName: sheet.name,
    coordinateKind: 'UTM',
    locate(cells) {
      const [e, n] = [odsCellNumber(cells.e), odsCellNumber(cells.n)];
      // One of name, easting or northing is enough to keep a row. A named row without numbers goes
      // on with coordinates that are not finite.
      if (!textOfCell(cells.name) && !Number.isFinite(e) && !Number.isFinite(n)) return undefined;
      const fields = ['name', 'e', 'n', 'h', 'sigmaE', 'sigmaN', 'sigmaH', 'positioningMethod'] as const;
      // Keeps the cells' text beside the numbers.
      return { e, n, raw: Object.fromEntries(fields.map((field) => [field, textOfCell(cells[field])])) };
    },
  });
  return {
    layout: 'topocad-flat',
    name: sheet.name,
    ...vertices,
    coordinateSystem: options.coordSystem,
    needsCoordinateSystem: options.coordSystem === undefined,
  };
}
