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
  sigefBoundaryTypeCodes,
  sigefGeographicType,
  sigefHemisphereLabels,
  sigefIdentificationSheet,
  sigefMaxVertices,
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

/** The values that a cell may have. */
const lists: Record<string, readonly string[]> = {
  coordenada: [sigefUtmType, sigefGeographicType],
  hemisferio: Object.values(sigefHemisphereLabels),
  metodo: sigefPositioningMethodCodes,
  limite: sigefBoundaryTypeCodes,
};

function validationXml([name, values]: [name: string, values: readonly string[]]) {
  const condition = `of:cell-content-is-in-list(${values.map((value) => `"${value}"`).join(';')})`;
  return `<table:content-validation table:name="${name}" table:condition="${escapeXml(condition)}"
    table:allow-empty-cell="true" table:display-list="unsorted"
    table:base-cell-address="${name === 'coordenada' || name === 'hemisferio' ? 'perimetro_1.B9' : 'perimetro_1.H12'}">
    <table:error-message table:message-type="stop" table:display="true" table:title="Valor inválido">
    <text:p>Escolha um valor da lista.</text:p></table:error-message></table:content-validation>`;
}

interface Cell {
  text?: string;
  style: string;
  /** The name of the list from which its value is chosen. */
  list?: string;
  formula?: string;
}

/** Alone, a text is a label. */
type ShortCell = Cell | string | undefined;

interface Row {
  cells: ShortCell[];
  /** How many of them follow each other. */
  repeat?: number;
}

function cellXml(cell: ShortCell) {
  if (cell === undefined) return '<table:table-cell/>';
  const { text, style, list, formula }: Cell =
    typeof cell === 'string' ? { text: cell, style: 'label' } : cell;
  const attributes = [
    style && ` table:style-name="${style}"`,
    list && ` table:content-validation-name="${list}"`,
    formula && ` table:formula="${escapeXml(formula)}"`,
    text !== undefined && ' office:value-type="string"',
  ];
  const content = text === undefined ? '' : `<text:p>${escapeXml(text)}</text:p>`;
  return `<table:table-cell${attributes.filter(Boolean).join('')}>${content}</table:table-cell>`;
}

const rowXml = (cells: ShortCell[] = [undefined], repeat = 1) =>
  `<table:table-row${repeat > 1 ? ` table:number-rows-repeated="${repeat}"` : ''}>${cells.map(cellXml).join('')}</table:table-row>`;

/** Rows by their spreadsheet number; those between them are empty. */
function sheetXml(name: string, columns: string[], rows: Record<number, Row>) {
  const columnsXml = columns.map((width) => `<table:table-column table:style-name="${width}"/>`).join('');
  let written = 0;
  const rowsXml = Object.entries(rows).map(([number, { cells, repeat = 1 }]) => {
    const gap = Number(number) - 1 - written;
    written = Number(number) - 1 + repeat;
    return (gap > 0 ? rowXml(undefined, gap) : '') + rowXml(cells, repeat);
  });
  return `<table:table table:name="${name}">${columnsXml}${rowsXml.join('')}</table:table>`;
}

const value = { style: 'value' };
const title = (text: string) => ({ text, style: 'title' });
const heading = (text: string) => ({ text, style: 'heading' });
const field = (label: string) => ({ cells: [label, value] });

const identification = sheetXml(sigefIdentificationSheet, ['wide', 'wide'], {
  1: { cells: [title('Identificação do imóvel e do detentor')] },
  5: { cells: [heading('Detentor'), heading('')] },
  6: field('Nome:'),
  7: field('CPF/CNPJ:'),
  9: { cells: [heading('Imóvel'), heading('')] },
  10: field('Denominação:'),
  13: field('Código do imóvel (SNCR/INCRA):'),
  14: field('Código do cartório (CNS):'),
  15: field('Matrícula:'),
  16: { cells: ['Município(s):'] },
  17: { cells: [value] },
});

const coordinate = { style: 'coordinate' };
const sigma = { style: 'sigma' };
const height = { style: 'height' };
const headings = [
  'Vértice',
  'E/Long',
  'Sigma Long',
  'N/Lat',
  'Sigma Lat',
  'h',
  'Sigma h',
  'Método Posicionamento',
  'Tipo Limite',
  'CNS',
  'Matrícula',
  'Descritivo',
];
const perimeter = sheetXml(
  sigefPerimeterSheet,
  headings.map((text) => (text === 'Descritivo' ? 'wide' : 'narrow')),
  {
    1: { cells: [title('Perímetro 1')] },
    7: {
      cells: [
        'Número de vértices:',
        // Without a stored result, so that every program counts the vertices when it opens the file.
        { style: 'value', formula: `of:=COUNTA([.A12:.A${11 + sigefMaxVertices}])` },
      ],
    },
    9: {
      cells: [
        'Tipo de coordenada:',
        { ...value, list: 'coordenada' },
        'Meridiano central:',
        value,
        'Hemisfério:',
        { ...value, list: 'hemisferio' },
      ],
    },
    11: { cells: headings.map(heading) },
    12: {
      repeat: sigefMaxVertices,
      cells: [
        value,
        coordinate,
        sigma,
        coordinate,
        sigma,
        height,
        sigma,
        { ...value, list: 'metodo' },
        { ...value, list: 'limite' },
        value,
        value,
        value,
      ],
    },
  },
);

const cellStyle = (name: string, { text = '', cell = '', number = '' }) =>
  `<style:style style:name="${name}" style:family="table-cell"${number && ` style:data-style-name="${number}"`}>
   <style:table-cell-properties ${cell}/><style:text-properties ${text}/></style:style>`;
const columnStyle = (name: string, width: string) =>
  `<style:style style:name="${name}" style:family="table-column">
   <style:table-column-properties style:column-width="${width}"/></style:style>`;
const numberStyle = (name: string, most: number, least = most) =>
  `<number:number-style style:name="${name}"><number:number number:decimal-places="${most}"
   number:min-decimal-places="${least}" number:min-integer-digits="1"/></number:number-style>`;
const border = 'fo:border="0.5pt solid #94a3b8"';

const content = `<?xml version="1.0" encoding="UTF-8"?>
<office:document-content ${namespaces}><office:automatic-styles>
${numberStyle('metres', 3)}${numberStyle('precision', 4)}${numberStyle('position', 9, 3)}
${columnStyle('wide', '8cm')}${columnStyle('narrow', '3.8cm')}
${cellStyle('title', { text: 'fo:font-weight="bold" fo:font-size="14pt"' })}
${cellStyle('heading', { text: 'fo:font-weight="bold"', cell: `${border} fo:background-color="#dbeafe"` })}
${cellStyle('label', { text: 'fo:font-weight="bold"' })}
${cellStyle('value', { cell: border })}
${cellStyle('coordinate', { cell: border, number: 'position' })}
${cellStyle('sigma', { cell: border, number: 'precision' })}
${cellStyle('height', { cell: border, number: 'metres' })}
</office:automatic-styles><office:body><office:spreadsheet>
<table:content-validations>${Object.entries(lists).map(validationXml).join('')}</table:content-validations>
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
