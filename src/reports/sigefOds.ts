import type { DocumentContext, DocumentSegment, DocumentVertex } from '../core/documentContext';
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
import { isHeightKnown, type VertexSource, vertexSourceOf } from '../core/vertexSources';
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

export interface SigefOdsOptions {
  /** Boundary-type codes by side; each wins over what the survey says of its side. */
  tipoLimitePorSegmento?: readonly string[];
  /** A template to fill instead of the one shipped with the program. */
  templateBytes?: Uint8Array;
  loadTemplate?: () => Promise<Uint8Array>;
}

const documentId = 'planilha-sigef-ods';
const templateId = 'sigef-ods-base';
const highestLongitude = 180;

/** Raised instead of a spreadsheet with holes; screens list what `requirements` says is missing. */
export class SigefOdsPendingError extends Error {
  readonly requirements: SigefRequirementsResult;

  constructor(requirements: SigefRequirementsResult) {
    super('Planilha SIGEF: há campos obrigatórios pendentes — geração bloqueada.');
    this.name = 'SigefOdsPendingError';
    this.requirements = requirements;
  }
}

/** INCRA's codes for vertices that nobody measured: read from a satellite picture, or where a division's lines cross. */
export const officeMethods: { [source in VertexSource]?: string } = { traced: 'PS4', divided: 'PA2' };

/** One choice holds for the whole perimeter, but GNSS and total stations measured nothing of what the office made. */
function methodOf(vertex: DocumentVertex, givenMethod: string): string {
  const isMeasurement = /^P[GT]/.test(givenMethod);
  return (
    trimOrEmpty(vertex.positioningMethod) ||
    (isMeasurement && officeMethods[vertexSourceOf(vertex)]) ||
    givenMethod
  );
}

/** What each vertex and side ends up with: its own code, else the one given for the whole perimeter. */
function resolveCodes(
  context: DocumentContext | undefined,
  provided: SigefData | undefined,
  options: SigefOdsOptions | undefined,
) {
  const givenMethod = trimOrEmpty(provided?.metodoPosicionamento);
  const givenType = trimOrEmpty(provided?.tipoLimite);
  const vertices = context?.vertices ?? [];
  const optionTypes = vertices.map((_, i) => trimOrEmpty(options?.tipoLimitePorSegmento?.[i]));
  const sideTypes = vertices.map((_, i) => trimOrEmpty(context?.segments[i]?.boundaryType));
  const ownMethods = vertices.map(({ positioningMethod }) => trimOrEmpty(positioningMethod));
  return {
    givenMethod,
    givenType,
    ownMethods,
    optionTypes,
    sideTypes,
    methods: vertices.map((vertex) => methodOf(vertex, givenMethod)),
    types: optionTypes.map((option, i) => option || sideTypes[i] || givenType),
  };
}

export function checkSigefOdsRequirements(
  context?: DocumentContext,
  provided?: SigefData,
  options?: SigefOdsOptions,
): SigefRequirementsResult {
  const codes = resolveCodes(context, provided, options);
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

type Codes = ReturnType<typeof resolveCodes>;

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

function findMethodIssues(
  { givenMethod, ownMethods, methods }: Codes,
  nameVertex: (index: number) => string,
): RequirementIssue[] {
  const campo = 'metodoPosicionamento';
  const missing = methods.flatMap((method, i) => (method ? [] : [i]));
  const isMissingEverywhere = missing.length === methods.length && !givenMethod;
  return [
    ...findInvalidCodes([givenMethod], sigefPositioningMethodCodes, () => campo),
    ...findInvalidCodes(ownMethods, sigefPositioningMethodCodes, (i) => `${campo}[${i}]`),
    ...(isMissingEverywhere
      ? [{ campo, motivo: 'obrigatório (código SIGEF, ex.: PG3)' }]
      : missing.map((i) => ({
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
  const usedSideTypes = sideTypes.map((type, i) => (optionTypes[i] ? '' : type));
  return [
    ...findInvalidCodes([givenType], sigefBoundaryTypeCodes, () => campo),
    ...findInvalidCodes(typeOptions.map(trimOrEmpty), sigefBoundaryTypeCodes, (i) => `${campo}[${i}]`),
    ...findInvalidCodes(usedSideTypes, sigefBoundaryTypeCodes, (i) => `${campo}[${i}]`),
  ];
}

function findVertexIssues(context: DocumentContext | undefined): RequirementIssue[] {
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
    issues.push({
      campo: 'coordSystem',
      motivo: 'o levantamento está em metros, mas o sistema informado é geográfico',
    });
  }
  return issues;
}

export async function loadSigefOdsTemplate(options?: SigefOdsOptions): Promise<Uint8Array> {
  if (options?.templateBytes) return options.templateBytes;
  if (options?.loadTemplate) return options.loadTemplate();
  const entry = findTechnicalLibraryEntry(templateId);
  if (!entry) throw new Error(`Modelo SIGEF não encontrado na Biblioteca: ${templateId}`);
  const reply = await fetch(buildTechnicalLibraryUrl(entry)).catch(() => undefined);
  if (!reply?.ok) {
    throw new Error(`Falha ao carregar template SIGEF (${reply ? `HTTP ${reply.status}` : 'sem conexão'})`);
  }
  return new Uint8Array(await reply.arrayBuffer());
}

export function fillSigefIdentification(
  document: Document,
  context: DocumentContext,
  provided: SigefData,
): void {
  const sheet = findOdsSheet(document, sigefIdentificationSheet);
  checkSigefTemplateAnchors(sheet, sigefIdentificationSheet, sigefIdentificationAnchors);
  const { imovel } = context;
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

  const { methods, types } = resolveCodes(context, provided, options);
  context.vertices.forEach((vertex, i) => {
    const row = getOdsRow(sheet, sigefFirstVertexRow + i);
    const values = {
      ...describeVertex(vertex, i, isGeographic),
      metodo: methods[i]!,
      tipoLimite: types[i]!,
      ...describeSide(context.segments[i]),
    };
    for (const [field, column] of Object.entries(sigefPerimeterColumns)) {
      writeCell(document, getOdsCell(row, column), values[field as keyof typeof values]);
    }
  });
}

/** A text, or a number with the decimals it is shown with. */
type CellValue = string | { value: number; decimals: number };
type PerimeterField = keyof typeof sigefPerimeterColumns;

function describeVertex(vertex: DocumentVertex, index: number, isGeographic: boolean) {
  const { label, name, e, n, h, lon, lat, hrms, vrms, sigmaE, sigmaN, sigmaH } = vertex;
  const precision = (value: number) => (value > 0 ? { value, decimals: 4 } : '');
  const decimals = isGeographic ? 9 : 3;
  return {
    vertice: trimOrEmpty(label) || trimOrEmpty(name) || `P${index + 1}`,
    eLong: { value: isGeographic ? (lon ?? e) : e, decimals },
    sigmaLong: precision(sigmaE ?? hrms),
    nLat: { value: isGeographic ? (lat ?? n) : n, decimals },
    sigmaLat: precision(sigmaN ?? hrms),
    h: isHeightKnown(vertex) ? { value: h, decimals: 3 } : '',
    sigmaH: precision(sigmaH ?? vrms),
  } satisfies Partial<Record<PerimeterField, CellValue>>;
}

function describeSide(side: DocumentSegment | undefined) {
  return {
    cnsConfrontante: trimOrEmpty(side?.neighborCns),
    matriculaConfrontante: trimOrEmpty(side?.neighborMatricula),
    descritivo: trimOrEmpty(side?.confrontante),
  } satisfies Partial<Record<PerimeterField, CellValue>>;
}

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
  return zipOds(writeOdsContentXml(entries, serializeOdsXml(document)));
}

/** What a package carries instead of the spreadsheet. */
export function buildSigefPendingText(items: readonly string[], error?: string): string {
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
