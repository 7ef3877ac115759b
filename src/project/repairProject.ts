import { isRecord, isVertexSource } from '../core/checks';
import { emptyPropertyInfo } from '../core/memorial/propertyInfo';
import { isFiniteNumber } from '../core/numbers';
import type {
  CompanyInfo,
  ImportedBoundary,
  ParsedData,
  PropertyInfo,
  SigefData,
  SurveyInfo,
  SurveyPoint,
} from '../core/records';
import { cleanText } from '../core/texts';
import type { ProjectSnapshot, SavedProject } from './savedProject';

/**
 * Projects come from other devices and other versions of the program. Screens and documents rely on texts being
 * texts and numbers being numbers, so a record is put right where it comes in and where it is opened. Fields that
 * this version doesn't know stay, for the version that wrote them.
 */

export function repairProject(project: SavedProject): SavedProject {
  return {
    ...project,
    ...repairTimes(project),
    name: toText(project.name),
    pointCount: toNumber(project.pointCount),
    snapshot: repairSnapshot(project.snapshot),
  };
}

/** The times by which lists sort and label projects. */
export function repairTimes({ createdAt, updatedAt }: Pick<SavedProject, 'createdAt' | 'updatedAt'>) {
  const known = [updatedAt, createdAt].find(isTime) ?? 0;
  return {
    createdAt: isTime(createdAt) ? createdAt : known,
    updatedAt: isTime(updatedAt) ? updatedAt : known,
  };
}

const isTime = (value: unknown): value is number =>
  isFiniteNumber(value) && !Number.isNaN(new Date(value).getTime());

export function repairSnapshot(snapshot: ProjectSnapshot): ProjectSnapshot {
  const { confrontantes, sigefProvided, temporalSurveys } = snapshot;
  const vertices = snapshot.orderedVertices.map(repairPoint);
  const isLost = (index: number) => index < vertices.length && !vertices[index];
  return {
    ...snapshot,
    parsedData: repairParsedData(snapshot.parsedData),
    propertyInfo: repairPropertyInfo(snapshot.propertyInfo),
    companyInfo: repairFields(snapshot.companyInfo, companyRepairs),
    // The neighbour of a side goes with the vertex that begins it.
    confrontantes: confrontantes.filter((_, side) => !isLost(side)).map(toText),
    selectedIds: snapshot.selectedIds.map(toId).filter((id) => id !== ''),
    orderedVertices: vertices.filter((vertex) => vertex !== undefined),
    sigefProvided: sigefProvided && repairFields(sigefProvided, sigefRepairs),
    temporalSurveys: isRecord(temporalSurveys) ? temporalSurveys : undefined,
  };
}

export const repairPropertyInfo = (info: unknown) => repairFields(info, propertyRepairs);

function repairParsedData(parsedData: ParsedData): ParsedData {
  const { info, points, boundaries } = parsedData;
  return {
    ...parsedData,
    info: repairFields(info, surveyRepairs),
    points: points.map(repairPoint).filter((point) => point !== undefined),
    boundaries: Array.isArray(boundaries) ? repairBoundaries(boundaries) : undefined,
  };
}

const repairBoundaries = (sides: readonly unknown[]) =>
  sides
    .map((side) => repairFields(side, boundaryRepairs))
    .filter(({ fromPointId, toPointId }) => fromPointId && toPointId);

/** A point without a position is none. */
function repairPoint(value: unknown): SurveyPoint | undefined {
  if (!isRecord(value) || !isFiniteNumber(value.e) || !isFiniteNumber(value.n)) return undefined;
  // A lost height is no height of 0.
  const point = isFiniteNumber(value.h) ? value : { ...value, lacksHeight: true };
  return repairFields(point, pointRepairs);
}

/** The record with each of these fields put right; a sound one as it stands. */
function repairFields<Whole extends object>(value: unknown, repairs: Repairs<Whole>): Whole {
  const given = isRecord(value) ? value : {};
  let repaired = given;
  for (const name in repairs) {
    const field = repairs[name](given[name]);
    if (field === given[name]) continue;
    if (repaired === given) repaired = { ...given };
    repaired[name] = field;
  }
  return repaired as Whole;
}

const isAbsent = (value: unknown) => value === undefined || value === null;

/** Names a point in other records too, also in photos: not a letter of it may change. */
function toId(value: unknown): string {
  if (typeof value === 'string') return value;
  return isFiniteNumber(value) ? String(value) : '';
}

const toText = (value: unknown) => cleanText(toId(value));
const toOptionalText = (value: unknown) => (isAbsent(value) ? undefined : toText(value));
const toNumber = (value: unknown) => (isFiniteNumber(value) ? value : 0);
const toOptionalNumber = (value: unknown) => (isFiniteNumber(value) ? value : undefined);
const toFlag = (value: unknown) => value === true;
const toMark = (value: unknown) => value === true || undefined;

/** What makes of each field what it has to be. A record, so that the compiler asks for every field. */
type Repairs<Whole> = { [Name in keyof Whole]-?: (value: unknown) => Whole[Name] };

const surveyRepairs: Repairs<SurveyInfo> = {
  name: toText,
  coordinateSystem: toText,
  isZoneGuessed: toMark,
  distanceUnit: (value) => (isAbsent(value) ? 'm' : toText(value)),
  version: toOptionalText,
  operator: toOptionalText,
};

const pointRepairs: Repairs<SurveyPoint> = {
  id: toId,
  name: toText,
  e: toNumber,
  n: toNumber,
  h: toNumber,
  lacksHeight: toMark,
  ellipsoidalH: toOptionalNumber,
  isOrthometric: toMark,
  isEllipsoidal: toMark,
  solution: toText,
  pdop: toNumber,
  hrms: toNumber,
  vrms: toNumber,
  date: toOptionalText,
  time: toOptionalText,
  base: toOptionalText,
  sigmaE: toOptionalNumber,
  sigmaN: toOptionalNumber,
  sigmaH: toOptionalNumber,
  positioningMethod: toOptionalText,
  methodWord: toOptionalText,
  fieldName: toOptionalText,
  // Documents have no words for a source that only a newer version knows; that of the project's origin takes its place.
  source: (value) => (isVertexSource(value) ? value : undefined),
};

const boundaryRepairs: Repairs<ImportedBoundary> = {
  fromPointId: toId,
  toPointId: toId,
  confrontante: toOptionalText,
  boundaryType: toOptionalText,
  neighborCns: toOptionalText,
  neighborMatricula: toOptionalText,
  isLot: toMark,
};

const propertyRepairs: Repairs<PropertyInfo> = {
  nomeImovel: toText,
  proprietario: toText,
  cpfCnpj: toText,
  matricula: toText,
  municipio: toText,
  uf: toText,
  comarca: toText,
  areaDeclared: toText,
  tipoServico: toText,
  tecnico: toText,
  crea: toText,
  art: toText,
  dataLaudo: (value) => (isAbsent(value) ? emptyPropertyInfo.dataLaudo : toText(value)),
  localLaudo: toText,
  codigoIncra: toOptionalText,
  tituloTecnico: toOptionalText,
  numeroDocumento: toOptionalText,
};

const companyRepairs: Repairs<CompanyInfo> = {
  nomeEmpresa: toText,
  logoDataUrl: toText,
  usarLogoNosDocumentos: toFlag,
  mostrarNomeComLogo: toFlag,
  assinaturaDataUrl: toOptionalText,
  carimboDataUrl: toOptionalText,
  timbreA4DataUrl: toOptionalText,
  primaryColor: toOptionalText,
  secondaryColor: toOptionalText,
  creaEmpresa: toOptionalText,
  cnpj: toOptionalText,
  endereco: toOptionalText,
  telefone: toOptionalText,
  lastTecnico: toOptionalText,
  lastCrea: toOptionalText,
};

const sigefRepairs: Repairs<SigefData> = {
  cns: toText,
  metodoPosicionamento: toText,
  tipoLimite: toText,
  sncr: toText,
};
