/** Spreadsheets of OpenDocument (.ods), as SIGEF takes and gives them. */

export const odsNamespaces = {
  office: 'urn:oasis:names:tc:opendocument:xmlns:office:1.0',
  table: 'urn:oasis:names:tc:opendocument:xmlns:table:1.0',
  text: 'urn:oasis:names:tc:opendocument:xmlns:text:1.0',
} as const;

export const odsMediaType = 'application/vnd.oasis.opendocument.spreadsheet';

const isTableElement = (element: Element, ...names: string[]) =>
  element.namespaceURI === odsNamespaces.table && names.includes(element.localName);

/** A sheet's own rows, also inside header rows and row groups, without those of tables in its cells. */
export function* listOdsRows(parent: Element): Generator<Element> {
  for (const child of parent.children) {
    if (isTableElement(child, 'table-row')) yield child;
    else if (!isTableElement(child, 'table')) yield* listOdsRows(child);
  }
}

export function listOdsCells(row: Element): Element[] {
  return [...row.children].filter((child) => isTableElement(child, 'table-cell', 'covered-table-cell'));
}
