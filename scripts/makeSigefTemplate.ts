/**
 * Writes the stand-in for the official SIGEF spreadsheet: the same sheets and cells, without INCRA's own lists and
 * macros. Run it by hand only (`node --import @oxc-node/core/register scripts/makeSigefTemplate.ts`); with the
 * official file in its place it is no longer needed.
 */

import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import {
  type SheetCell,
  sigefFirstVertexRow,
  sigefGeographicType,
  sigefHemisphereLabels,
  sigefIdentificationAnchors,
  sigefIdentificationCells,
  sigefIdentificationSheet,
  sigefMaxVertices,
  sigefPerimeterAnchors,
  sigefPerimeterColumns,
  sigefPerimeterHeaderCells,
  sigefPerimeterSheet,
  sigefUtmType,
} from '../src/core/files/sigefSheet.ts';
import { sigefBoundaryTypeCodes, sigefPositioningMethodCodes } from '../src/core/survey/incraCodes.ts';
import { projectFolder } from './ensure.mjs';
import { addressOf, buildOds, type OdsCell, type OdsSheet } from './odsFile.ts';

/**
 * Whatever lies here is overwritten without a question, so a run after the official file has taken
 * its place would replace that one.
 */
const target = join(projectFolder, 'public/document-models/technical-library/SIGEF_PLANILHA_MODELO.ODS');

const { tipoCoordenada, meridianoCentral, hemisferio } = sigefPerimeterHeaderCells;
const columns = sigefPerimeterColumns;
const vertexRow = sigefFirstVertexRow;

/**
 * Ties the values to choose from to one cell of the perimeter sheet; for the lists of the vertex
 * table that is the cell in the first vertex row.
 */
const listFrom = (cell: SheetCell, values: readonly string[]) => ({
  values,
  sheet: sigefPerimeterSheet,
  cell,
});
/**
 * Cells refer to these keys by their `list`, as `metodo` does in the vertex columns, so a key that
 * is renamed here has to change there too.
 */
const lists = {
  coordenada: listFrom(tipoCoordenada, [sigefUtmType, sigefGeographicType]),
  hemisferio: listFrom(hemisferio, Object.values(sigefHemisphereLabels)),
  metodo: listFrom({ row: vertexRow, column: columns.metodo }, sigefPositioningMethodCodes),
  limite: listFrom({ row: vertexRow, column: columns.tipoLimite }, sigefBoundaryTypeCodes),
};

const label = (row: number, column: number, text: string): OdsCell => ({ row, column, text, style: 'label' });
/**
 * The label goes into the cell to the left: a value in column 1 gets its label in column 0. A
 * value in column 0 would have no room for one.
 */
const labelBefore = ({ row, column }: SheetCell, text: string) => label(row, column - 1, text);
const title = (text: string): OdsCell => ({ row: 0, column: 0, text, style: 'title' });
/**
 * Such a cell has a style but no text, which leaves it blank for whoever fills in the sheet.
 */
const toFill = (cell: SheetCell): OdsCell => ({ ...cell, style: 'value' });

/**
 * The headings with empty text carry the heading's style on across the second column. Labels come
 * partly from the shared anchors and partly from here, and the cells to fill are taken from the
 * same shared positions, so a cell that moves there takes its label along.
 */
const identification: OdsSheet = {
  name: sigefIdentificationSheet,
  widths: ['wide', 'wide'],
  cells: [
    title('Identificação do imóvel e do detentor'),
    { row: 4, column: 0, text: 'Detentor', style: 'heading' },
    { row: 4, column: 1, text: '', style: 'heading' },
    { row: 8, column: 0, text: 'Imóvel', style: 'heading' },
    { row: 8, column: 1, text: '', style: 'heading' },
    ...sigefIdentificationAnchors.map((anchor) => ({ ...anchor, style: 'label' as const })),
    labelBefore(sigefIdentificationCells.cpfCnpj, 'CPF/CNPJ:'),
    labelBefore(sigefIdentificationCells.sncr, 'Código do imóvel (SNCR/INCRA):'),
    ...Object.values(sigefIdentificationCells).map(toFill),
  ],
};

/** Each vertex has a row of such cells. Headings that are missing here are the sheet's anchors. */
const vertexColumns: (Omit<OdsCell, 'row' | 'text'> & { heading?: string })[] = [
  { column: columns.vertice, style: 'value' },
  { column: columns.eLong, style: 'coordinate' },
  { column: columns.sigmaLong, style: 'sigma', heading: 'Sigma Long' },
  { column: columns.nLat, style: 'coordinate', heading: 'N/Lat' },
  { column: columns.sigmaLat, style: 'sigma', heading: 'Sigma Lat' },
  { column: columns.h, style: 'height', heading: 'h' },
  { column: columns.sigmaH, style: 'sigma', heading: 'Sigma h' },
  { column: columns.metodo, style: 'value', list: 'metodo' },
  { column: columns.tipoLimite, style: 'value', list: 'limite' },
  { column: columns.cnsConfrontante, style: 'value', heading: 'CNS' },
  { column: columns.matriculaConfrontante, style: 'value', heading: 'Matrícula' },
  { column: columns.descritivo, style: 'value' },
];
const firstVertex = { row: vertexRow, column: columns.vertice };
/**
 * The first vertex counts too, hence the minus one: if the table began at row 10 and held 5
 * vertices, the last would stand in row 14.
 */
const lastVertex = { ...firstVertex, row: vertexRow + sigefMaxVertices - 1 };

/**
 * Only one vertex row is described, and `lastRowRepeat` asks for as many as there may be vertices,
 * the same number that the counting formula spans. No cell may therefore be placed below the
 * vertex row, or that would be the last one. Headings stand one row above it, some from the shared
 * anchors and the others from `vertexColumns`, whose `heading` is taken out before the rest
 * becomes a cell.
 */
const perimeter: OdsSheet = {
  name: sigefPerimeterSheet,
  widths: vertexColumns.map(({ column }) => (column === columns.descritivo ? 'wide' : 'narrow')),
  cells: [
    title('Perímetro 1'),
    label(6, 0, 'Número de vértices:'),
    // Without a stored result, so that every program counts the vertices when it opens the file.
    {
      ...toFill({ row: 6, column: 1 }),
      formula: `of:=COUNTA([.${addressOf(firstVertex)}:.${addressOf(lastVertex)}])`,
    },
    labelBefore(tipoCoordenada, 'Tipo de coordenada:'),
    { ...toFill(tipoCoordenada), list: 'coordenada' },
    labelBefore(meridianoCentral, 'Meridiano central:'),
    toFill(meridianoCentral),
    labelBefore(hemisferio, 'Hemisfério:'),
    { ...toFill(hemisferio), list: 'hemisferio' },
    ...sigefPerimeterAnchors.map((anchor) => ({ ...anchor, style: 'heading' as const })),
    ...vertexColumns.flatMap(({ column, heading }) =>
      heading ? { row: vertexRow - 1, column, text: heading, style: 'heading' as const } : [],
    ),
    ...vertexColumns.map(({ heading: _, ...cell }) => ({ ...cell, row: vertexRow })),
  ],
  lastRowRepeat: sigefMaxVertices,
};

// The folder may be missing or there already; `recursive` accepts both.
mkdirSync(dirname(target), { recursive: true });
const file = { title: 'Planilha SIGEF', sheets: [identification, perimeter], lists };
// The date is fixed instead of taken from the clock, so the moment of the run doesn't get into the
// file.
writeFileSync(target, buildOds(file, new Date(2027, 0, 1)));
