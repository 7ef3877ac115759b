import { completeSigefData, emptyPropertyInfo } from '../core/memorial/propertyInfo';
import { roundToMillimetre } from '../core/numbers';
import {
  type CompanyInfo,
  type ConfrontanteList,
  emptySigefData,
  type ImportedBoundary,
  type ParsedData,
  type PropertyInfo,
  type SigefData,
  type SurveyPoint,
  type VertexSource,
} from '../core/records';
import { carryConfrontantes } from '../core/survey/confrontantes';
import type { SatelliteCapture } from '../platform/pictures/satelliteCapture';
import { normalizeCompanyInfo } from './companyProfile';
import { defaultProjectName } from './projectNames';
import { newProjectId } from './projectStore';
import { repairSnapshot } from './repairProject';
import type { ProjectMeta, ProjectOrigin, SavedProject, TemporalSurveyMap } from './savedProject';

interface PastPerimeter {
  /** Ids of all vertices that were ever part of it. */
  order: readonly string[];
  /** Their sides by both vertices' ids, with the neighbours that they had. */
  sides: ReadonlyMap<string, ImportedBoundary>;
}

/** The project that is being worked on. Its company data live beside it, since they outlast it. */
export interface OpenProject {
  meta: ProjectMeta | null;
  parsedData: ParsedData | null;
  selectedIds: ReadonlySet<string>;
  /** The perimeter in ring order. */
  orderedVertices: SurveyPoint[];
  propertyInfo: PropertyInfo;
  confrontantes: ConfrontanteList;
  sigefProvided: SigefData;
  temporalSurveys: TemporalSurveyMap;
  /** A ready-made satellite picture; only the example project brings one. */
  presetSat: SatelliteCapture | null;
  /** Places and neighbours of vertices that left the perimeter, for their return. In memory only. */
  past: PastPerimeter;
}

/** A project that has its survey. */
export interface BegunProject extends OpenProject {
  meta: ProjectMeta;
  parsedData: ParsedData;
}

export const noProject: OpenProject = {
  meta: null,
  parsedData: null,
  selectedIds: new Set(),
  orderedVertices: [],
  propertyInfo: emptyPropertyInfo,
  confrontantes: [],
  sigefProvided: emptySigefData,
  temporalSurveys: {},
  presetSat: null,
  past: { order: [], sides: new Map() },
};

export function beginProject(
  parsedData: ParsedData,
  origin: ProjectOrigin,
  temporalSurveys: TemporalSurveyMap = {},
): BegunProject {
  return {
    ...noProject,
    propertyInfo: { ...emptyPropertyInfo },
    meta: { id: newProjectId(), origin, createdAt: Date.now(), autoName: true, name: '' },
    parsedData: { ...parsedData, points: nameSources(parsedData.points, origin).map(roundToMillimetre) },
    temporalSurveys,
  };
}

const sourceOfOrigin: Record<ProjectOrigin, VertexSource> = {
  import: 'file',
  satellite: 'traced',
  manual: 'typed',
  public: 'registry',
  subdivision: 'divided',
};

/** Each point tells how it came about, for the sentences above a signature; projects of earlier versions don't. */
function nameSources(points: readonly SurveyPoint[], origin: ProjectOrigin): SurveyPoint[] {
  // A newer version of the program may have other origins.
  const source = sourceOfOrigin[origin] ?? 'file';
  return points.map((point) => (point.source ? point : { ...point, source }));
}

/** A project that starts with what its file, or the registry that it comes from, says about property and SIGEF codes. */
export function beginImportedProject(
  parsedData: ParsedData,
  origin: ProjectOrigin = 'import',
  temporalSurveys?: TemporalSurveyMap,
): OpenProject {
  const propertyInfo = { ...emptyPropertyInfo, ...parsedData.prefilledInfo };
  return {
    ...beginProject(parsedData, origin, temporalSurveys),
    propertyInfo,
    sigefProvided: completeSigefData({ ...emptySigefData, ...parsedData.importedSigef }, propertyInfo),
  };
}

/** An INCRA code that is changed or cleared in the answers for SIGEF is so in all documents. */
export function changeSigefData(project: OpenProject, sigefProvided: SigefData): OpenProject {
  const { sncr } = sigefProvided;
  const isSameCode = sncr === project.sigefProvided.sncr;
  const propertyInfo = isSameCode ? project.propertyInfo : { ...project.propertyInfo, codigoIncra: sncr };
  return { ...project, sigefProvided, propertyInfo };
}

interface ReopenedProject {
  project: BegunProject;
  companyInfo: CompanyInfo;
}

export function reopenProject(saved: SavedProject): ReopenedProject {
  const snapshot = repairSnapshot(saved.snapshot);
  const { id, origin, createdAt, autoName, name, parentId, parcel, subdivision } = saved;
  return {
    companyInfo: normalizeCompanyInfo(snapshot.companyInfo),
    project: {
      ...noProject,
      meta: { id, origin, createdAt, autoName, name, parentId, parcel, subdivision },
      parsedData: {
        ...snapshot.parsedData,
        points: nameSources(snapshot.parsedData.points, origin),
      },
      selectedIds: new Set(snapshot.selectedIds),
      orderedVertices: nameSources(snapshot.orderedVertices, origin),
      propertyInfo: snapshot.propertyInfo,
      confrontantes: completeConfrontantes(snapshot),
      sigefProvided: completeSigefData(
        { ...emptySigefData, ...snapshot.parsedData.importedSigef, ...snapshot.sigefProvided },
        snapshot.propertyInfo,
      ),
      temporalSurveys: snapshot.temporalSurveys ?? {},
    },
  };
}

/** A side that never had a text of its own has the file's neighbour; an empty text was emptied. */
function completeConfrontantes({ orderedVertices, confrontantes, parsedData }: SavedProject['snapshot']) {
  return confrontantes.length < orderedVertices.length
    ? carryConfrontantes(orderedVertices, orderedVertices, confrontantes, parsedData.boundaries)
    : confrontantes;
}

/** The record under which the open project is stored, or null while there is nothing to store. */
export function toSavedProject(project: BegunProject, companyInfo: CompanyInfo, step: string): SavedProject;
export function toSavedProject(
  project: OpenProject,
  companyInfo: CompanyInfo,
  step: string,
): SavedProject | null;
export function toSavedProject(
  project: OpenProject,
  companyInfo: CompanyInfo,
  step: string,
): SavedProject | null {
  const { meta, parsedData } = project;
  if (!meta || !parsedData) return null;
  const name = meta.autoName
    ? project.propertyInfo.nomeImovel.trim() || defaultProjectName(meta.origin, meta.createdAt)
    : meta.name;
  return {
    ...meta,
    name,
    updatedAt: Date.now(),
    pointCount: project.orderedVertices.length || parsedData.points.length,
    snapshot: {
      parsedData,
      propertyInfo: project.propertyInfo,
      companyInfo,
      confrontantes: project.confrontantes,
      selectedIds: [...project.selectedIds],
      orderedVertices: project.orderedVertices,
      step,
      sigefProvided: project.sigefProvided,
      temporalSurveys: project.temporalSurveys,
    },
  };
}
