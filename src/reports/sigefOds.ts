/*
 * Checks whether a survey and the user's answers suffice for the SIGEF spreadsheet, and fills the
 * ODS template with them. `buildSigefOds` runs the check first and raises an error that carries
 * its result, so no template is loaded for a survey that isn't ready. After that the template is
 * unzipped, its content parsed into one XML document that both fill functions change in place, and
 * the whole zipped again. The check and the filling must get the same options, or the sheet would
 * hold types that were never checked.
 */
import type { DocumentContext } from '../core/documentContext';
import { analyzeDocumentReadiness } from '../core/documentFields';
import { trimOrEmpty } from '../core/format';
import { emptySigefData, type SigefData } from '../core/records';
import {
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
} from '../core/sigefSheet';
import { buildTechnicalLibraryUrl, findTechnicalLibraryEntry } from '../core/technicalLibrary';
import {
  findDatumIssues,
  type RequirementIssue,
  type SigefRequirementsResult,
} from '../documents/memorialSigefReadiness';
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
import { type CellValue, describeSigefRows, resolveSigefCodes } from './sigefRows';

export interface SigefOdsOptions {
  /** Boundary-type codes by side; each wins over what the survey says of its side. */
  tipoLimitePorSegmento?: readonly string[];
  /** A template to fill instead of the one shipped with the program. */
  templateBytes?: Uint8Array;
  /**
   * Asked only where `templateBytes` is absent.
   */
  loadTemplate?: () => Promise<Uint8Array>;
}

const documentId = 'planilha-sigef-ods';
const templateId = 'sigef-ods-base';
/**
 * In degrees, to either side of Greenwich.
 */
const highestLongitude = 180;

/** The codes that most surveyors need, as a hint names them: INCRA's list has no words beside its codes. */
export const rtkMethods = 'PG6 para RTK com base própria, PG7 para RTK em rede';

/** Raised instead of a spreadsheet with holes; screens list what `requirements` says is missing. */
export class SigefOdsPendingError extends Error {
  /**
   * Kept whole, so that whoever catches the error can list the gaps without running the check
   * again.
   */
  readonly requirements: SigefRequirementsResult;

  constructor(requirements: SigefRequirementsResult) {
    super('Planilha SIGEF: há campos obrigatórios pendentes — geração bloqueada.');
    this.name = 'SigefOdsPendingError';
    this.requirements = requirements;
  }
}

/**
 * Joins the general readiness analysis with the rules that are particular to this sheet; either
 * can hold it back. Context and answers may both be absent, so a screen can ask before a survey is
 * loaded.
 */
export function checkSigefOdsRequirements(
  context?: DocumentContext,
  provided?: SigefData,
  options?: SigefOdsOptions,
): SigefRequirementsResult {
  const codes = resolveSigefCodes(context, provided, options?.tipoLimitePorSegmento);
  // Lets the analysis see a field as filled when nothing was chosen for all but every vertex or
  // side has its own code. PG1, PG1, PG6 gives PG1, and one empty entry gives `undefined`, as does
  // an empty list. The value serves the analysis alone and is not what the rows are filled with.
  const firstOfAll = (values: readonly string[]) => (values.every(Boolean) ? values[0] : undefined);
  const analysis = analyzeDocumentReadiness({
    documentId,
    context,
    provided: {
      ...provided,
      metodoPosicionamento: codes.givenMethod || firstOfAll(codes.methods),
      tipoLimite: codes.givenType || firstOfAll(codes.types),
    },
  });
  // Here a vertex without a label is called by its position, counted from 1, whereas the brackets
  // in a field's name count from 0.
  const issues = [
    ...findMethodIssues(codes, (i) => context?.vertices[i]?.label ?? `P${i + 1}`),
    ...findTypeIssues(codes, options?.tipoLimitePorSegmento ?? []),
    ...findVertexIssues(context),
    ...findDatumIssues(context),
  ];
  return {
    pronto: analysis.pronto && issues.length === 0,
    analysis,
    faltando: analysis.faltando,
    issues,
  };
}

type Codes = ReturnType<typeof resolveSigefCodes>;

/**
 * Empty values are passed over: a missing code is a matter for the callers, not an invalid one.
 * The position in `values` reaches `nameOf`, so callers must not filter the list beforehand.
 */
function findInvalidCodes(
  values: readonly string[],
  validCodes: readonly string[],
  nameOf: (index: number) => string,
): RequirementIssue[] {
  return values.flatMap((value, i) =>
    value && !validCodes.includes(value)
      ? [{ campo: nameOf(i), motivo: `código SIGEF inválido: "${value}"` }]
      : [],
  );
}

/**
 * Reports wrong codes and missing ones. With 100 vertices, no choice and no methods of their own,
 * the user reads one sentence. If one of them has its own method, the missing ones are named
 * vertex by vertex, and likewise if a choice was made and some are still missing. Without any
 * vertices the choice is still asked for.
 */
function findMethodIssues(
  { givenMethod, ownMethods, methods, missingMethods }: Codes,
  nameVertex: (index: number) => string,
): RequirementIssue[] {
  const campo = 'metodoPosicionamento';
  // One sentence for one choice, unless some vertices have methods of their own.
  const isToChoose =
    !givenMethod && !ownMethods.some(Boolean) && (missingMethods.length > 0 || methods.length === 0);
  return [
    ...findInvalidCodes([givenMethod], sigefPositioningMethodCodes, () => campo),
    ...findInvalidCodes(ownMethods, sigefPositioningMethodCodes, (i) => `${campo}[${i}]`),
    ...(isToChoose
      ? [{ campo, motivo: `obrigatório (código SIGEF, ex.: ${rtkMethods})` }]
      : missingMethods.map((i) => ({
          campo: `${campo}[${i}]`,
          motivo: `obrigatório para o vértice ${nameVertex(i)}`,
        }))),
  ];
}

function findTypeIssues(
  { givenType, optionTypes, sideTypes }: Codes,
  typeOptions: readonly string[],
): RequirementIssue[] {
  const campo = 'tipoLimite';
  // A type from the survey that an option replaces is blanked, so a wrong code that won't be used
  // holds nothing back. Blanking instead of removing keeps the index equal to the side's number.
  const usedSideTypes = sideTypes.map((type, i) => (optionTypes[i] ? '' : type));
  return [
    ...findInvalidCodes([givenType], sigefBoundaryTypeCodes, () => campo),
    ...findInvalidCodes(typeOptions.map(trimOrEmpty), sigefBoundaryTypeCodes, (i) => `${campo}[${i}]`),
    ...findInvalidCodes(usedSideTypes, sigefBoundaryTypeCodes, (i) => `${campo}[${i}]`),
  ];
}

/**
 * Rules on the number of vertices and on their coordinates. Several can apply at once, so they are
 * gathered and not returned at the first.
 */
function findVertexIssues(context: DocumentContext | undefined): RequirementIssue[] {
  // No survey yields no issues here; its absence is left to the analysis.
  if (!context) return [];
  const { vertices, coordSystem } = context;
  const issues: RequirementIssue[] = [];
  if (vertices.length < 3) {
    issues.push({ campo: 'vertices', motivo: 'mínimo de 3 vértices para fechar o perímetro' });
  }
  if (vertices.length > sigefMaxVertices) {
    issues.push({ campo: 'vertices', motivo: `o modelo comporta até ${sigefMaxVertices} vértices` });
  }
  // Metres declared as degrees would be a spreadsheet of places that don't exist.
  if (
    coordSystem.projection === 'GEO' &&
    vertices.some(({ e, lon }) => Math.abs(lon ?? e) > highestLongitude)
  ) {
    // An easting of 650000 in a system declared geographic ends up here, while a longitude of
    // -49.27 passes. One such vertex is enough.
    issues.push({
      campo: 'coordSystem',
      motivo: 'o levantamento está em metros, mas o sistema informado é geográfico',
    });
  }
  return issues;
}

/**
 * Takes the first source there is: the given bytes, then the given loader, then the technical
 * library over the network.
 */
export async function loadSigefOdsTemplate(options?: SigefOdsOptions): Promise<Uint8Array> {
  if (options?.templateBytes) return options.templateBytes;
  if (options?.loadTemplate) return options.loadTemplate();
  const entry = findTechnicalLibraryEntry(templateId);
  if (!entry) throw new Error(`Modelo SIGEF não encontrado na Biblioteca: ${templateId}`);
  // A failed connection becomes `undefined`, so that it and a refused request share the error
  // below, which tells them apart: "sem conexão" or, say, "HTTP 404". `fetch` does not reject on
  // such a status, hence the test of `ok`.
  const reply = await fetch(buildTechnicalLibraryUrl(entry)).catch(() => undefined);
  if (!reply?.ok) {
    throw new Error(`Falha ao carregar template SIGEF (${reply ? `HTTP ${reply.status}` : 'sem conexão'})`);
  }
  return new Uint8Array(await reply.arrayBuffer());
}

/**
 * Writes the owner's and the property's data into the first of the two sheets it fills, changing
 * `document` itself.
 */
export function fillSigefIdentification(
  document: Document,
  context: DocumentContext,
  provided: SigefData,
): void {
  const sheet = findOdsSheet(document, sigefIdentificationSheet);
  // Comes before any cell is written, because cells are found by fixed row and column and a
  // template laid out differently would get values in the wrong places.
  checkSigefTemplateAnchors(sheet, sigefIdentificationSheet, sigefIdentificationAnchors);
  const { imovel } = context;
  // Keyed by the cell table, so a cell added there needs a text here to compile. Town and state
  // are joined without their gaps: "Belém" and "PA" give "Belém-PA", and a town alone gets no
  // dash.
  const texts: Record<keyof typeof sigefIdentificationCells, string | undefined> = {
    nome: imovel.proprietario,
    cpfCnpj: imovel.cpfCnpj,
    denominacao: imovel.nomeImovel,
    sncr: provided.sncr,
    cns: provided.cns,
    matricula: imovel.matricula,
    municipio: [imovel.municipio, imovel.uf].map(trimOrEmpty).filter(Boolean).join('-'),
  };
  for (const [field, { row, column }] of Object.entries(sigefIdentificationCells)) {
    const cell = getOdsCell(getOdsRow(sheet, row), column);
    setOdsStringCell(document, cell, trimOrEmpty(texts[field as keyof typeof texts]));
  }
}

/**
 * Writes the coordinate system into the header and then one row for each vertex, also in place.
 */
export function fillSigefPerimeter(
  document: Document,
  context: DocumentContext,
  provided: SigefData,
  options?: SigefOdsOptions,
): void {
  const sheet = findOdsSheet(document, sigefPerimeterSheet);
  checkSigefTemplateAnchors(sheet, sigefPerimeterSheet, sigefPerimeterAnchors);
  const { projection, meridianoCentral, hemisphere = 'S' } = context.coordSystem;
  const isGeographic = projection === 'GEO';
  // Meridian and hemisphere are filled together or not at all: geographic coordinates have
  // neither, and without a known zone a hemisphere on its own would say too little.
  const hasMeridian = !isGeographic && meridianoCentral !== undefined;
  const headerValues: Record<keyof typeof sigefPerimeterHeaderCells, CellValue> = {
    tipoCoordenada: isGeographic ? sigefGeographicType : sigefUtmType,
    meridianoCentral: hasMeridian ? { value: meridianoCentral, decimals: 0 } : '',
    hemisferio: hasMeridian ? (sigefHemisphereLabels[hemisphere] ?? '') : '',
  };
  for (const [field, { row, column }] of Object.entries(sigefPerimeterHeaderCells)) {
    const cell = getOdsCell(getOdsRow(sheet, row), column);
    writeCell(document, cell, headerValues[field as keyof typeof headerValues]);
  }

  // Vertices take consecutive rows from the first one on, so the sheet keeps the order of the
  // perimeter.
  describeSigefRows(context, provided, options?.tipoLimitePorSegmento).forEach((values, i) => {
    const row = getOdsRow(sheet, sigefFirstVertexRow + i);
    for (const [field, column] of Object.entries(sigefPerimeterColumns)) {
      writeCell(document, getOdsCell(row, column), values[field as keyof typeof values]);
    }
  });
}

/**
 * The cell gets the number in full beside its rounded text: 0.01234 with 4 decimals is shown as
 * 0.0123 but stored unrounded. NaN and infinity become an empty cell, as neither is a number a
 * spreadsheet can hold.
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
  const requirements = checkSigefOdsRequirements(context, provided, options);
  if (!requirements.pronto) throw new SigefOdsPendingError(requirements);
  const entries = unzipOds(await loadSigefOdsTemplate(options));
  const document = parseOdsXml(readOdsContentXml(entries));
  fillSigefIdentification(document, context, provided);
  fillSigefPerimeter(document, context, provided, options);
  // Only the content is replaced among the template's entries before they are zipped again.
  return zipOds(writeOdsContentXml(entries, serializeOdsXml(document)));
}

/** What a package carries instead of the spreadsheet. */
export function buildSigefPendingText(items: readonly string[], error?: string): string {
  // The error and the list of items each bring their own blank line and are left out when there is
  // nothing to tell, so the closing advice can follow the title directly.
  return [
    'PLANILHA SIGEF — PENDÊNCIAS',
    ...(error ? ['', `Erro ao gerar: ${error}`] : []),
    ...(items.length > 0
      ? ['', 'Campos faltantes ou inválidos:', ...items.map((item) => `  • ${item}`)]
      : []),
    '',
    'Complete os dados na seção "Planilha SIGEF ODS" na tela de Exportação e gere novamente.',
  ].join('\n');
}
