/**
 * Writes the stand-in for the official SIGEF spreadsheet: the same sheets and cells, without INCRA's own lists and
 * macros. Run it by hand only (`node --import @oxc-node/core/register scripts/makeSigefTemplate.ts`); with the
 * official file in its place it is no longer needed.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { strToU8, zipSync } from 'fflate';
import { escapeXml } from '../src/core/escapeText.ts';
import {
  odsMediaType,
  type SheetCell,
  sigefBoundaryTypeCodes,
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
  sigefPositioningMethodCodes,
  sigefUtmType,
} from '../src/core/sigefSheet.ts';

const target = join(
  dirname(fileURLToPath(import.meta.url)),
  '../public/document-models/technical-library/SIGEF_PLANILHA_MODELO.ODS',
);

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

const columnStyles = { wide: '8cm', narrow: '3.8cm' };

type CellStyle = 'title' | 'heading' | 'label' | 'value' | 'coordinate' | 'sigma' | 'height';
const border = 'fo:border="0.5pt solid #94a3b8"';
const cellStyles: Record<CellStyle, { text?: string; cell?: string; number?: string }> = {
  title: { text: 'fo:font-weight="bold" fo:font-size="14pt"' },
  heading: { text: 'fo:font-weight="bold"', cell: `${border} fo:background-color="#dbeafe"` },
  label: { text: 'fo:font-weight="bold"' },
  value: { cell: border },
  coordinate: { cell: border, number: 'position' },
  sigma: { cell: border, number: 'precision' },
  height: { cell: border, number: 'metres' },
};

const { tipoCoordenada, meridianoCentral, hemisferio } = sigefPerimeterHeaderCells;
const columns = sigefPerimeterColumns;
const vertexRow = sigefFirstVertexRow;

/** The values that some cells may have, and the first of these cells. */
const lists = {
  coordenada: { values: [sigefUtmType, sigefGeographicType], cell: tipoCoordenada },
  hemisferio: { values: Object.values(sigefHemisphereLabels), cell: hemisferio },
  metodo: { values: sigefPositioningMethodCodes, cell: { row: vertexRow, column: columns.metodo } },
  limite: { values: sigefBoundaryTypeCodes, cell: { row: vertexRow, column: columns.tipoLimite } },
};

const addressOf = ({ row, column }: SheetCell) => `${'ABCDEFGHIJKL'[column]}${row + 1}`;

const validationsXml = Object.entries(lists).map(([name, { values, cell }]) => {
  const condition = `of:cell-content-is-in-list(${values.map((value) => `"${value}"`).join(';')})`;
  return `<table:content-validation table:name="${name}" table:condition="${escapeXml(condition)}"
    table:allow-empty-cell="true" table:display-list="unsorted"
    table:base-cell-address="${sigefPerimeterSheet}.${addressOf(cell)}">
    <table:error-message table:message-type="stop" table:display="true" table:title="Valor inválido">
    <text:p>Escolha um valor da lista.</text:p></table:error-message></table:content-validation>`;
});

interface Cell extends SheetCell {
  style: CellStyle;
  text?: string;
  list?: keyof typeof lists;
  formula?: string;
}

function cellXml(cell: Cell | undefined) {
  if (!cell) return '<table:table-cell/>';
  const { text, style, list, formula } = cell;
  const attributes = [
    ` table:style-name="${style}"`,
    list && ` table:content-validation-name="${list}"`,
    formula && ` table:formula="${escapeXml(formula)}"`,
    text !== undefined && ' office:value-type="string"',
  ];
  const content = text === undefined ? '' : `<text:p>${escapeXml(text)}</text:p>`;
  return `<table:table-cell${attributes.filter(Boolean).join('')}>${content}</table:table-cell>`;
}

function rowXml(cells: Cell[], repeat = 1) {
  const width = Math.max(1, ...cells.map(({ column }) => column + 1));
  const inOrder = Array.from({ length: width }, (_, column) => cells.find((cell) => cell.column === column));
  const repeated = repeat > 1 ? ` table:number-rows-repeated="${repeat}"` : '';
  return `<table:table-row${repeated}>${inOrder.map(cellXml).join('')}</table:table-row>`;
}

/** The last row is there `lastRowRepeat` times. */
function sheetXml(name: string, widths: (keyof typeof columnStyles)[], cells: Cell[], lastRowRepeat = 1) {
  const columnsXml = widths.map((width) => `<table:table-column table:style-name="${width}"/>`);
  const rows = [...new Set(cells.map(({ row }) => row))].sort((a, b) => a - b);
  const rowsXml = rows.map((row, index) => {
    const gap = row - (rows[index - 1] ?? -1) - 1;
    const isLast = index === rows.length - 1;
    const own = cells.filter((cell) => cell.row === row);
    return (gap > 0 ? rowXml([], gap) : '') + rowXml(own, isLast ? lastRowRepeat : 1);
  });
  return `<table:table table:name="${name}">${columnsXml.join('')}${rowsXml.join('')}</table:table>`;
}

const label = (row: number, column: number, text: string): Cell => ({ row, column, text, style: 'label' });
const labelBefore = ({ row, column }: SheetCell, text: string) => label(row, column - 1, text);
const title = (text: string): Cell => ({ row: 0, column: 0, text, style: 'title' });
const toFill = (cell: SheetCell): Cell => ({ ...cell, style: 'value' });

const identification = sheetXml(
  sigefIdentificationSheet,
  ['wide', 'wide'],
  [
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
);

/** Each vertex has a row of such cells. Headings that are missing here are the sheet's anchors. */
const vertexColumns: (Omit<Cell, 'row' | 'text'> & { heading?: string })[] = [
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
const lastVertex = { ...firstVertex, row: vertexRow + sigefMaxVertices - 1 };

const perimeter = sheetXml(
  sigefPerimeterSheet,
  vertexColumns.map(({ column }) => (column === columns.descritivo ? 'wide' : 'narrow')),
  [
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
  sigefMaxVertices,
);

const cellStyleXml = ([name, { text = '', cell = '', number }]: [string, (typeof cellStyles)[CellStyle]]) =>
  `<style:style style:name="${name}" style:family="table-cell"${number ? ` style:data-style-name="${number}"` : ''}>
   <style:table-cell-properties ${cell}/><style:text-properties ${text}/></style:style>`;
const columnStyleXml = ([name, width]: [string, string]) =>
  `<style:style style:name="${name}" style:family="table-column">
   <style:table-column-properties style:column-width="${width}"/></style:style>`;
const numberStyle = (name: string, most: number, least = most) =>
  `<number:number-style style:name="${name}"><number:number number:decimal-places="${most}"
   number:min-decimal-places="${least}" number:min-integer-digits="1"/></number:number-style>`;

const content = `<?xml version="1.0" encoding="UTF-8"?>
<office:document-content ${namespaces}><office:automatic-styles>
${numberStyle('metres', 3)}${numberStyle('precision', 4)}${numberStyle('position', 9, 3)}
${Object.entries(columnStyles).map(columnStyleXml).join('\n')}
${Object.entries(cellStyles).map(cellStyleXml).join('\n')}
</office:automatic-styles><office:body><office:spreadsheet>
<table:content-validations>${validationsXml.join('')}</table:content-validations>
${identification}
${perimeter}
</office:spreadsheet></office:body></office:document-content>
`;

const styles = `<?xml version="1.0" encoding="UTF-8"?>
<office:document-styles ${namespaces}><office:styles>
<style:default-style style:family="table-cell"><style:text-properties fo:font-size="10pt" fo:language="pt" fo:country="BR"/></style:default-style>
</office:styles></office:document-styles>
`;
const meta = `<?xml version="1.0" encoding="UTF-8"?>
<office:document-meta ${namespaces}><office:meta><dc:title>Planilha SIGEF</dc:title></office:meta></office:document-meta>
`;
const manifest = `<?xml version="1.0" encoding="UTF-8"?>
<manifest:manifest xmlns:manifest="urn:oasis:names:tc:opendocument:xmlns:manifest:1.0" manifest:version="1.3">
<manifest:file-entry manifest:full-path="/" manifest:version="1.3" manifest:media-type="${odsMediaType}"/>
${['content.xml', 'styles.xml', 'meta.xml'].map((path) => `<manifest:file-entry manifest:full-path="${path}" manifest:media-type="text/xml"/>`).join('\n')}
</manifest:manifest>
`;

mkdirSync(dirname(target), { recursive: true });
writeFileSync(
  target,
  zipSync(
    {
      mimetype: [strToU8(odsMediaType), { level: 0 }],
      'content.xml': strToU8(content.replaceAll(/\s*\n\s*/g, ' ').replaceAll('> <', '><')),
      'styles.xml': strToU8(styles),
      'meta.xml': strToU8(meta),
      'META-INF/manifest.xml': strToU8(manifest),
    },
    { mtime: new Date(2027, 0, 1), level: 9 },
  ),
);
