import { cleanText } from '../core/cleanText';
import { isFiniteNumber } from '../core/isFiniteNumber';
import { isRecord } from '../core/isRecord';
import { isVertexSource } from '../core/isVertexSource';
import { emptyPropertyInfo } from '../core/propertyInfo';
import {
  type CompanyInfo,
  emptyCompanyInfo,
  emptySigefData,
  type ImportedBoundary,
  type ParsedData,
  type PropertyInfo,
  type SurveyInfo,
  type SurveyPoint,
} from '../core/records';
import type { ProjectSnapshot, SavedProject } from './savedProject';

/**
 * Projects come from other devices and other versions of the program. Screens and documents rely on texts being
 * texts and numbers being numbers, so a record is put right where it comes in and where it is opened. Fields that
 * this version doesn't know stay, for the version that wrote them.
 */

type Loose = Record<string, unknown>;

function toText(value: unknown): string {
  if (typeof value === 'string') return cleanText(value);
  return isFiniteNumber(value) ? String(value) : '';
}

const toNumber = (value: unknown) => (isFiniteNumber(value) ? value : 0);

/** The fields of the record that the pattern has, each made a text; an absent one takes the pattern's. */
function layOver<Pattern extends object>(pattern: Pattern, value: unknown): Pattern {
  const given: Loose = isRecord(value) ? value : {};
  const repaired: Loose = { ...given };
  for (const [name, empty] of Object.entries(pattern)) {
    const own = given[name];
    if (own === undefined || own === null) repaired[name] = empty;
    else repaired[name] = typeof empty === 'boolean' ? own === true : toText(own);
  }
  return repaired as Pattern;
}

/** The optional fields of one kind. A record, so that the compiler asks for each. */
type OptionalFields<Whole, Kind> = {
  [Name in keyof Whole as undefined extends Whole[Name]
    ? Kind extends Whole[Name]
      ? Name
      : never
    : never]-?: true;
};

const optionalPointNumbers: OptionalFields<SurveyPoint, number> = {
  sigmaE: true,
  sigmaN: true,
  sigmaH: true,
  ellipsoidalH: true,
};
const optionalPointTexts: OptionalFields<SurveyPoint, string> = {
  date: true,
  time: true,
  base: true,
  positioningMethod: true,
  fieldName: true,
};
const optionalSurveyTexts: OptionalFields<SurveyInfo, string> = { version: true, operator: true };
const optionalBoundaryTexts: OptionalFields<ImportedBoundary, string> = {
  confrontante: true,
  boundaryType: true,
  neighborCns: true,
  neighborMatricula: true,
};
const optionalPropertyTexts: OptionalFields<PropertyInfo, string> = {
  codigoIncra: true,
  tituloTecnico: true,
  numeroDocumento: true,
};
const optionalCompanyTexts: OptionalFields<CompanyInfo, string> = {
  assinaturaDataUrl: true,
  carimboDataUrl: true,
  timbreA4DataUrl: true,
  primaryColor: true,
  secondaryColor: true,
  creaEmpresa: true,
  cnpj: true,
  endereco: true,
  telefone: true,
  lastTecnico: true,
  lastCrea: true,
};

/** Optional texts: whatever is no text is as good as absent. */
function keepTexts<Kept extends object>(record: Kept, fields: object): Kept {
  const repaired = { ...record } as Loose;
  for (const name of Object.keys(fields)) {
    if (repaired[name] !== undefined && typeof repaired[name] !== 'string') {
      repaired[name] = toText(repaired[name]) || undefined;
    }
  }
  return repaired as Kept;
}

const pointTexts = ['id', 'name', 'solution'] as const;
const pointNumbers = ['h', 'pdop', 'hrms', 'vrms'] as const;

const isAbsentOr = (isSound: (value: unknown) => boolean, record: Loose, fields: object) =>
  Object.keys(fields).every((name) => record[name] === undefined || isSound(record[name]));

/** A point without a position is none. A sound one is given back as it stands. */
function repairPoint(value: unknown): SurveyPoint | undefined {
  if (!isRecord(value) || !isFiniteNumber(value.e) || !isFiniteNumber(value.n)) return undefined;
  const isSound =
    pointTexts.every((name) => typeof value[name] === 'string') &&
    pointNumbers.every((name) => isFiniteNumber(value[name])) &&
    isAbsentOr((text) => typeof text === 'string', value, optionalPointTexts) &&
    isAbsentOr(isFiniteNumber, value, optionalPointNumbers) &&
    (value.source === undefined || isVertexSource(value.source));
  if (isSound) return value as unknown as SurveyPoint;
  const point: Loose = keepTexts(value, optionalPointTexts);
  for (const name of pointTexts) point[name] = toText(value[name]);
  for (const name of pointNumbers) point[name] = toNumber(value[name]);
  for (const name of Object.keys(optionalPointNumbers)) if (!isFiniteNumber(point[name])) delete point[name];
  // Documents have no words for a source that only a newer version knows; that of the project's origin takes its place.
  if (!isVertexSource(point.source)) delete point.source;
  return point as unknown as SurveyPoint;
}

const repairPoints = (values: readonly unknown[]) => values.flatMap((value) => repairPoint(value) ?? []);

function repairBoundaries(value: unknown): ImportedBoundary[] | undefined {
  if (!Array.isArray(value)) return undefined;
  return value.flatMap((side) =>
    isRecord(side) && typeof side.fromPointId === 'string' && typeof side.toPointId === 'string'
      ? [keepTexts(side as unknown as ImportedBoundary, optionalBoundaryTexts)]
      : [],
  );
}

const emptySurveyInfo = { name: '', coordinateSystem: '', distanceUnit: 'm' };

function repairParsedData(parsedData: ParsedData): ParsedData {
  const { info, points, boundaries } = parsedData;
  return {
    ...parsedData,
    info: keepTexts(layOver(emptySurveyInfo, info), optionalSurveyTexts),
    points: repairPoints(points),
    ...(boundaries !== undefined && { boundaries: repairBoundaries(boundaries) }),
  };
}

export const repairPropertyInfo = (info: unknown) =>
  keepTexts(layOver(emptyPropertyInfo, info), optionalPropertyTexts);

const repairCompany = (info: unknown): CompanyInfo =>
  keepTexts(layOver(emptyCompanyInfo, info), optionalCompanyTexts);

export function repairSnapshot(snapshot: ProjectSnapshot): ProjectSnapshot {
  const { orderedVertices, confrontantes } = snapshot;
  const isLost = (vertex: unknown) => vertex !== undefined && !repairPoint(vertex);
  return {
    ...snapshot,
    parsedData: repairParsedData(snapshot.parsedData),
    propertyInfo: repairPropertyInfo(snapshot.propertyInfo),
    companyInfo: repairCompany(snapshot.companyInfo),
    // The neighbour of a side goes with the vertex that begins it.
    confrontantes: confrontantes.filter((_, side) => !isLost(orderedVertices[side])).map(toText),
    selectedIds: snapshot.selectedIds.filter((id) => typeof id === 'string'),
    orderedVertices: repairPoints(orderedVertices),
    ...(snapshot.sigefProvided !== undefined && {
      sigefProvided: layOver(emptySigefData, snapshot.sigefProvided),
    }),
    ...(snapshot.temporalSurveys !== undefined && {
      temporalSurveys: isRecord(snapshot.temporalSurveys) ? snapshot.temporalSurveys : {},
    }),
  };
}

const isTime = (value: unknown): value is number =>
  isFiniteNumber(value) && !Number.isNaN(new Date(value).getTime());

/** The times by which lists sort and label projects. */
export function repairTimes({ createdAt, updatedAt }: Pick<SavedProject, 'createdAt' | 'updatedAt'>) {
  const known = [updatedAt, createdAt].find(isTime) ?? 0;
  return {
    createdAt: isTime(createdAt) ? createdAt : known,
    updatedAt: isTime(updatedAt) ? updatedAt : known,
  };
}

export function repairProject(project: SavedProject): SavedProject {
  return {
    ...project,
    ...repairTimes(project),
    name: toText(project.name),
    pointCount: toNumber(project.pointCount),
    snapshot: repairSnapshot(project.snapshot),
  };
}
