/*
 * Checks that cells of an ODS sheet can be read and rewritten without disturbing what surrounds
 * them. Small sheets are parsed from XML strings, changed through the row and cell getters and the
 * setters, and then examined both as DOM elements and through the text reader. The later tests
 * cover templates and archives that must be refused, and the byte layout of the packed file. Every
 * test builds its own document or archive, so none depends on another. The code under test needs
 * `DOMParser` and `XMLSerializer`, hence a real DOM.
 */
import { strToU8, zipSync } from 'fflate';
import { describe, expect, test } from 'vitest';
import { odsMediaType, odsNamespaces } from '../../core/files/odsElements';
import {
  checkSigefTemplateAnchors,
  findOdsSheet,
  getOdsCell,
  getOdsRow,
  parseOdsXml,
  readOdsCellText,
  readOdsContentXml,
  serializeOdsXml,
  setOdsFloatCell,
  setOdsStringCell,
  unzipOds,
  zipOds,
} from './odsCells';

const { office, table, text } = odsNamespaces;

/**
 * Wraps the rows in the least document that parses: each prefix used in them has to be declared
 * here, or the parser reports an error. The document is returned too, because the setters create
 * their paragraphs with it.
 */
function parseSheet(rows: string) {
  const document = parseOdsXml(
    `<office:document-content xmlns:office="${office}" xmlns:table="${table}" xmlns:text="${text}"
      xmlns:calcext="urn:org:documentfoundation:names:experimental:calc:xmlns:calcext:1.0">
      <table:table table:name="Pontos">${rows}</table:table></office:document-content>`,
  );
  return { document, sheet: findOdsSheet(document, 'Pontos') };
}

/**
 * An element without the attribute counts as '1', which is how a cell or row split off from its
 * run looks.
 */
const repeats = (elements: Iterable<Element>, kind: 'rows' | 'columns') =>
  [...elements].map((element) => element.getAttributeNS(table, `number-${kind}-repeated`) ?? '1');

const columnsTo = (last: number) =>
  `<table:table-cell table:style-name="azul" table:number-columns-repeated="${last}"/>`;

describe('a cell inside runs of repeated rows and cells', () => {
  test('stands alone after it was written, its neighbours stay runs', () => {
    // Header rows count towards the index: row 20 lies 8 into the second run, as 12 rows come
    // before it. Splitting 988 there leaves 8 before, the row itself and 979 after.
    const { document, sheet } = parseSheet(
      `<table:table-header-rows><table:table-row table:number-rows-repeated="12">${columnsTo(2)}</table:table-row>
       </table:table-header-rows>
       <table:table-row table:number-rows-repeated="988">${columnsTo(10)}</table:table-row>`,
    );
    const row = getOdsRow(sheet, 20);
    setOdsStringCell(document, getOdsCell(row, 3), 'aqui');
    expect(repeats(sheet.getElementsByTagNameNS(table, 'table-row'), 'rows')).toEqual([
      '12',
      '8',
      '1',
      '979',
    ]);
    // Column 3 of a run of ten: three cells before it, six after it.
    expect(repeats(row.children, 'columns')).toEqual(['3', '1', '6']);
    expect(row.children[1]!.getAttributeNS(table, 'style-name')).toBe('azul');
    // The neighbours were cloned before the text was written, so they stay empty.
    expect([
      readOdsCellText(sheet, 20, 3),
      readOdsCellText(sheet, 19, 3),
      readOdsCellText(sheet, 21, 3),
    ]).toEqual(['aqui', '', '']);
  });

  test('is refused past the end; reading there gives nothing and changes nothing', () => {
    // A repeat count that is no positive number is read as 1, so this sheet has just rows 0 and 1,
    // with columns 0 to 3.
    const { sheet } = parseSheet(
      `<table:table-row table:number-rows-repeated="abc">${columnsTo(4)}</table:table-row>
       <table:table-row table:number-rows-repeated="0">${columnsTo(4)}</table:table-row>`,
    );
    expect(() => getOdsRow(sheet, 2)).toThrow('linha 2 fora do intervalo da aba');
    expect(() => getOdsCell(getOdsRow(sheet, 1), 4)).toThrow('coluna 4 fora do intervalo da linha');
    expect(readOdsCellText(sheet, 2, 0) + readOdsCellText(sheet, 1, 4)).toBe('');
    // Still one element for each row's four cells: neither the refused calls nor the reads split a
    // run.
    expect(sheet.getElementsByTagNameNS(table, 'table-cell')).toHaveLength(2);
  });
});

test('a new value leaves nothing of the old one behind', () => {
  const { document, sheet } = parseSheet(
    `<table:table-row><table:table-cell table:style-name="azul" table:formula="of:=1+1" office:value-type="string"
      office:string-value="velho" calcext:value-type="string"><text:p>velho</text:p><text:p>texto</text:p>
      </table:table-cell></table:table-row>`,
  );
  const cell = getOdsCell(getOdsRow(sheet, 0), 0);
  setOdsFloatCell(document, cell, 7456123.4567, '7456123.457');
  // The style is all that survives of the old attributes. The value keeps its full precision while
  // the paragraph shows the rounded text.
  expect([...cell.attributes].map(({ name, value }) => `${name}=${value}`).sort()).toEqual([
    'office:value-type=float',
    'office:value=7456123.4567',
    'table:style-name=azul',
  ]);
  expect(cell.children).toHaveLength(1);
  expect(readOdsCellText(sheet, 0, 0)).toBe('7456123.457');

  // XML 1.0 forbids the vertical tab, so parsing the result again would throw if it were kept. It
  // counts as white space, becomes a blank and is trimmed off here.
  setOdsStringCell(document, cell, 'João & <Filhos>\u000b');
  expect(parseOdsXml(serializeOdsXml(document)).documentElement.textContent?.trim()).toBe('João & <Filhos>');
  setOdsStringCell(document, cell, '');
  expect(cell.children).toHaveLength(0);
  expect(cell.getAttributeNS(office, 'value-type')).toBe('string');
});

test('a template is refused with the place that is wrong', () => {
  const { document, sheet } = parseSheet(
    '<table:table-row><table:table-cell><text:p>Nome :</text:p></table:table-cell></table:table-row>',
  );
  expect(() => findOdsSheet(document, 'perimetro_1')).toThrow(
    'Aba não encontrada no template ODS: perimetro_1',
  );
  // Only blanks at the ends are forgiven: the one before the colon makes the label a different
  // one.
  expect(() =>
    checkSigefTemplateAnchors(sheet, 'identificacao', [{ row: 0, column: 0, text: 'Nome:' }]),
  ).toThrow('Template SIGEF inesperado em identificacao (0,0): esperado "Nome:", obtido "Nome :".');
  expect(() => readOdsContentXml({})).toThrow('ODS inválido: content.xml ausente');
  // The parser's own wording differs between browsers, so the pattern asks just for some text
  // after the prefix.
  expect(() => parseOdsXml('<a>')).toThrow(/^content\.xml inválido: ./);
  expect(() => unzipOds(strToU8('<!doctype html>'))).toThrow('ODS inválido: não é um arquivo ODS');
});

test('the packed file begins with its uncompressed media type', () => {
  // The archive passed in has no media type, so the default is added. A zip entry's header takes
  // 30 bytes, followed by its name of 8 characters and then its data, which can be read as plain
  // text here only if it is first and stored uncompressed.
  const bytes = zipOds(unzipOds(zipSync({ 'content.xml': strToU8('<a/>') })));
  const start = new TextDecoder('latin1').decode(bytes.subarray(30, 30 + 8 + odsMediaType.length));
  expect(start).toBe(`mimetype${odsMediaType}`);
  expect(readOdsContentXml(unzipOds(bytes))).toBe('<a/>');
});
