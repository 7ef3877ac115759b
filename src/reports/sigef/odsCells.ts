import { strFromU8, strToU8, unzipSync, type Zippable, zipSync } from 'fflate';
import { listOdsCells, listOdsRows, odsMediaType, odsNamespaces } from '../../core/files/odsElements';
import type { SheetAnchor } from '../../core/files/sigefSheet';
import { escapeXml } from '../../core/format/escapeText';

/** Edits single cells of a spreadsheet in place; all that is not written stays as the file has it. */

type OdsEntries = Record<string, Uint8Array>;
type RepeatAttribute = 'number-rows-repeated' | 'number-columns-repeated';

const { office, table, text } = odsNamespaces;
const contentEntry = 'content.xml';
/** LibreOffice's copy of the value type; it wins over the standard one when a file is opened. */
const extensionNamespace = 'urn:org:documentfoundation:names:experimental:calc:xmlns:calcext:1.0';
const valueAttributes = [
  'value',
  'value-type',
  'string-value',
  'date-value',
  'time-value',
  'boolean-value',
  'currency',
];

export function unzipOds(bytes: Uint8Array): OdsEntries {
  try {
    return unzipSync(bytes);
  } catch {
    throw new Error('ODS inválido: não é um arquivo ODS');
  }
}

export function readOdsContentXml(entries: OdsEntries): string {
  const content = entries[contentEntry];
  if (!content) throw new Error('ODS inválido: content.xml ausente');
  return strFromU8(content);
}

export function parseOdsXml(xml: string): Document {
  const document = new DOMParser().parseFromString(xml, 'application/xml');
  const [failure] = document.getElementsByTagName('parsererror');
  if (failure) throw new Error(`content.xml inválido: ${failure.textContent}`);
  return document;
}

export function serializeOdsXml(document: Document): string {
  const xml = new XMLSerializer().serializeToString(document);
  return xml.startsWith('<?xml') ? xml : `<?xml version="1.0" encoding="UTF-8"?>\n${xml}`;
}

export function writeOdsContentXml(entries: OdsEntries, xml: string): OdsEntries {
  return { ...entries, [contentEntry]: strToU8(xml) };
}

/** Programs know a spreadsheet by its first entry, which must not be compressed. */
export function zipOds(entries: OdsEntries): Uint8Array<ArrayBuffer> {
  const { mimetype = strToU8(odsMediaType), ...others } = entries;
  const files: Zippable = { mimetype: [mimetype, { level: 0 }], ...others };
  return zipSync(files) as Uint8Array<ArrayBuffer>;
}

export function findOdsSheet(document: Document, name: string): Element {
  for (const sheet of document.getElementsByTagNameNS(table, 'table')) {
    if (sheet.getAttributeNS(table, 'name') === name) return sheet;
  }
  throw new Error(`Aba não encontrada no template ODS: ${name}`);
}

interface OdsRun {
  element: Element;
  /** Place of the wanted row or cell within the run. */
  offset: number;
  length: number;
}

export function getOdsRow(sheet: Element, rowIndex: number): Element {
  const run = findRun(listOdsRows(sheet), 'number-rows-repeated', rowIndex);
  if (!run) throw new Error(`linha ${rowIndex} fora do intervalo da aba`);
  return splitRepeatedOdsElement(run, 'number-rows-repeated');
}

function findRun(elements: Iterable<Element>, attribute: RepeatAttribute, index: number): OdsRun | undefined {
  let start = 0;
  for (const element of elements) {
    const length = readRepeat(element, attribute);
    if (index < start + length) return { element, offset: index - start, length };
    start += length;
  }
  return undefined;
}

function readRepeat(element: Element, attribute: RepeatAttribute): number {
  const count = Number.parseInt(element.getAttributeNS(table, attribute) ?? '', 10);
  return count > 0 ? count : 1;
}

/** The run's wanted element, standing alone; the rest of the run stays one element on either side. */
function splitRepeatedOdsElement({ element, offset, length }: OdsRun, attribute: RepeatAttribute): Element {
  if (length === 1) return element;
  if (!element.parentNode) throw new Error('elemento sem pai ao dividir repetição');
  const copyFor = (count: number) => {
    const copy = element.cloneNode(true) as Element;
    copy.removeAttributeNS(table, attribute);
    if (count > 1) copy.setAttributeNS(table, `table:${attribute}`, String(count));
    return copy;
  };
  const target = copyFor(1);
  const after = length - offset - 1;
  element.replaceWith(
    ...(offset > 0 ? [copyFor(offset)] : []),
    target,
    ...(after > 0 ? [copyFor(after)] : []),
  );
  return target;
}

export function getOdsCell(row: Element, columnIndex: number): Element {
  const run = findRun(listOdsCells(row), 'number-columns-repeated', columnIndex);
  if (!run) throw new Error(`coluna ${columnIndex} fora do intervalo da linha`);
  return splitRepeatedOdsElement(run, 'number-columns-repeated');
}

/** The empty text where the sheet has no such cell. */
export function readOdsCellText(sheet: Element, rowIndex: number, columnIndex: number): string {
  const row = findRun(listOdsRows(sheet), 'number-rows-repeated', rowIndex)?.element;
  const cell = row && findRun(listOdsCells(row), 'number-columns-repeated', columnIndex)?.element;
  return cell?.textContent?.trim() ?? '';
}

export function setOdsStringCell(document: Document, cell: Element, content: string): void {
  clearCell(cell);
  cell.setAttributeNS(office, 'office:value-type', 'string');
  // `innerHTML` with escaped text, since text content would keep pasted control characters, which no XML reader
  // accepts. Line breaks become blanks: programs differ in what they mean within a paragraph.
  if (content) addParagraph(document, cell).innerHTML = escapeXml(content.replace(/\s+/g, ' '));
}

function clearCell(cell: Element): void {
  for (const name of valueAttributes) cell.removeAttributeNS(office, name);
  cell.removeAttributeNS(table, 'formula');
  cell.removeAttributeNS(extensionNamespace, 'value-type');
  for (const child of [...cell.children]) {
    if (child.namespaceURI === text && child.localName === 'p') child.remove();
  }
}

function addParagraph(document: Document, cell: Element): Element {
  const paragraph = document.createElementNS(text, 'text:p');
  cell.append(paragraph);
  return paragraph;
}

export function setOdsFloatCell(
  document: Document,
  cell: Element,
  value: number,
  displayText = String(value),
): void {
  clearCell(cell);
  cell.setAttributeNS(office, 'office:value-type', 'float');
  cell.setAttributeNS(office, 'office:value', String(value));
  addParagraph(document, cell).textContent = displayText;
}

/** Refuses a template whose labels moved: the values would land in the wrong cells. */
export function checkSigefTemplateAnchors(
  sheet: Element,
  sheetName: string,
  anchors: readonly SheetAnchor[],
): void {
  for (const { row, column, text: expected } of anchors) {
    const found = readOdsCellText(sheet, row, column);
    if (found === expected) continue;
    throw new Error(
      `Template SIGEF inesperado em ${sheetName} (${row},${column}): esperado "${expected}", obtido "${found}".`,
    );
  }
}
