/*
 * Fills the SIGEF spreadsheet template with a survey and returns the new file as bytes.
 * buildSigefOds leads: it checks the requirements, loads and unpacks the template, has the two
 * fill functions change the parsed XML document in place, and packs it again. Values pass through
 * writeCells or writeRow to writeCell, which picks between a text and a number cell. Positions
 * come from the tables in sigefSheet, so those tables and the template have to agree.
 */
import {
  sigefFirstVertexRow,
  sigefGeographicType,
  sigefHemisphereLabels,
  sigefIdentificationAnchors,
  sigefIdentificationCells,
  sigefIdentificationSheet,
  sigefPerimeterAnchors,
  sigefPerimeterColumns,
  sigefPerimeterHeaderCells,
  sigefPerimeterSheet,
  sigefUtmType,
} from '../../core/files/sigefSheet';
import { buildTechnicalLibraryUrl, findTechnicalLibraryEntry } from '../../core/files/technicalLibrary';
import type { DocumentContext } from '../../core/memorial/documentContext';
import { emptySigefData, type SigefData } from '../../core/records';
import { trimOrEmpty } from '../../core/texts';
import type { SigefRequirementsResult } from '../../documents/memorials/sigef/memorialSigefReadiness';
import {
  checkSigefTemplateAnchors,
  findOdsSheet,
  getOdsCell,
  getOdsRow,
  parseOdsXml,
  readOdsContentXml,
  serializeOdsXml,
  setOdsFloatCell,
  setOdsStringCell,
  unzipOds,
  writeOdsContentXml,
  zipOds,
} from './odsCells';
import { checkSigefOdsRequirements, type SideTypes } from './sigefRequirements';
import { type CellValue, describeSigefRows } from './sigefRows';

/**
 * One object serves both the check and the filling, so that the side types that were checked are
 * also the ones written.
 */
export interface SigefOdsOptions extends SideTypes {
  /** A template to fill instead of the one shipped with the program. */
  templateBytes?: Uint8Array;
  /**
   * Asked only when there are no templateBytes; its result is taken as it is, without the HTTP
   * checks of the usual download.
   */
  loadTemplate?: () => Promise<Uint8Array>;
}

const templateId = 'sigef-ods-base';

/** Raised instead of a spreadsheet with holes; screens list what `requirements` says is missing. */
export class SigefOdsPendingError extends Error {
  /**
   * The full result of the check, kept so that a caller can list the gaps without checking again.
   */
  readonly requirements: SigefRequirementsResult;

  constructor(requirements: SigefRequirementsResult) {
    super('Planilha SIGEF: há campos obrigatórios pendentes — geração bloqueada.');
    this.name = 'SigefOdsPendingError';
    this.requirements = requirements;
  }
}

/**
 * Sources are tried in order: given bytes, then the given loader, then the library entry over
 * HTTP.
 */
export async function loadSigefOdsTemplate(options?: SigefOdsOptions): Promise<Uint8Array> {
  if (options?.templateBytes) return options.templateBytes;
  if (options?.loadTemplate) return options.loadTemplate();
  const entry = findTechnicalLibraryEntry(templateId);
  if (!entry) throw new Error(`Modelo SIGEF não encontrado na Biblioteca: ${templateId}`);
  // A failed connection becomes undefined, so the next test covers it together with a bad status:
  // the message ends in "HTTP 404" or in "sem conexão".
  const reply = await fetch(buildTechnicalLibraryUrl(entry)).catch(() => undefined);
  if (!reply?.ok) {
    throw new Error(`Falha ao carregar template SIGEF (${reply ? `HTTP ${reply.status}` : 'sem conexão'})`);
  }
  return new Uint8Array(await reply.arrayBuffer());
}

/**
 * Changes the document in place. The anchors are checked before the first write, because the cells
 * are found by fixed positions.
 */
export function fillSigefIdentification(
  document: Document,
  context: DocumentContext,
  provided: SigefData,
): void {
  const sheet = findOdsSheet(document, sigefIdentificationSheet);
  checkSigefTemplateAnchors(sheet, sigefIdentificationSheet, sigefIdentificationAnchors);
  const { imovel } = context;
  // Municipality and state are joined only where present: "Sant'Ana" and "GO" give "Sant'Ana-GO",
  // one alone gives no hyphen, none gives an empty text.
  writeCells(document, sheet, sigefIdentificationCells, {
    nome: trimOrEmpty(imovel.proprietario),
    cpfCnpj: trimOrEmpty(imovel.cpfCnpj),
    denominacao: trimOrEmpty(imovel.nomeImovel),
    sncr: trimOrEmpty(provided.sncr),
    cns: trimOrEmpty(provided.cns),
    matricula: trimOrEmpty(imovel.matricula),
    municipio: [imovel.municipio, imovel.uf].map(trimOrEmpty).filter(Boolean).join('-'),
  });
}

/**
 * Vertices are written in the order of describeSigefRows, one row each from sigefFirstVertexRow
 * down. Their number is not checked here; buildSigefOds has the requirements checked first.
 */
export function fillSigefPerimeter(
  document: Document,
  context: DocumentContext,
  provided: SigefData,
  options?: SigefOdsOptions,
): void {
  const sheet = findOdsSheet(document, sigefPerimeterSheet);
  checkSigefTemplateAnchors(sheet, sigefPerimeterSheet, sigefPerimeterAnchors);
  writeCells(document, sheet, sigefPerimeterHeaderCells, describeGrid(context.coordSystem));
  describeSigefRows(context, provided, options?.tipoLimitePorSegmento).forEach((values, i) => {
    writeRow(document, getOdsRow(sheet, sigefFirstVertexRow + i), sigefPerimeterColumns, values);
  });
}

function describeGrid({
  projection,
  meridianoCentral,
  hemisphere = 'S',
}: DocumentContext['coordSystem']): Record<keyof typeof sigefPerimeterHeaderCells, CellValue> {
  const tipoCoordenada = projection === 'GEO' ? sigefGeographicType : sigefUtmType;
  // Without a known meridian the hemisphere is blank too, so the default "S" is never written for
  // a survey whose zone is unknown.
  if (projection === 'GEO' || meridianoCentral === undefined) {
    return { tipoCoordenada, meridianoCentral: '', hemisferio: '' };
  }
  return {
    tipoCoordenada,
    meridianoCentral: { value: meridianoCentral, decimals: 0 },
    hemisferio: sigefHemisphereLabels[hemisphere] ?? '',
  };
}

function writeCells<Field extends string>(
  document: Document,
  sheet: Element,
  places: Record<Field, { row: number; column: number }>,
  values: Record<Field, CellValue>,
): void {
  // The table of places decides what is written; the shared Field type makes the compiler demand a
  // value for each place.
  for (const field in places) {
    const { row, column } = places[field];
    writeCell(document, getOdsCell(getOdsRow(sheet, row), column), values[field]);
  }
}

function writeRow<Field extends string>(
  document: Document,
  row: Element,
  columns: Record<Field, number>,
  values: Record<Field, CellValue>,
): void {
  for (const field in columns) writeCell(document, getOdsCell(row, columns[field]), values[field]);
}

/**
 * An empty text is written too, not skipped. A number that is NaN or infinite becomes an empty
 * text, as toFixed would show "NaN" in the cell. Other numbers go in twice, in full and as rounded
 * text: 12.34567 with 3 decimals reads "12.346".
 */
function writeCell(document: Document, cell: Element, content: CellValue): void {
  if (typeof content === 'string') setOdsStringCell(document, cell, content);
  else if (!Number.isFinite(content.value)) setOdsStringCell(document, cell, '');
  else setOdsFloatCell(document, cell, content.value, content.value.toFixed(content.decimals));
}

/** The official spreadsheet filled with the survey. Raises `SigefOdsPendingError` while required facts are missing. */
export async function buildSigefOds(
  context: DocumentContext,
  provided: SigefData = emptySigefData,
  options?: SigefOdsOptions,
): Promise<Uint8Array<ArrayBuffer>> {
  // The check comes before the template is loaded, so an incomplete survey costs no download and
  // fails with its list of gaps even when offline.
  const requirements = checkSigefOdsRequirements(context, provided, options);
  if (!requirements.pronto) throw new SigefOdsPendingError(requirements);
  const entries = unzipOds(await loadSigefOdsTemplate(options));
  const document = parseOdsXml(readOdsContentXml(entries));
  fillSigefIdentification(document, context, provided);
  fillSigefPerimeter(document, context, provided, options);
  // The unpacked entries are packed again with the new content.xml, which keeps the template's
  // other parts.
  return zipOds(writeOdsContentXml(entries, serializeOdsXml(document)));
}
