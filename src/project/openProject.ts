import { emptyPropertyInfo } from '../core/propertyInfo';
import {
  type CompanyInfo,
  type ConfrontanteList,
  emptySigefData,
  type ParsedData,
  type PhotoMap,
  type PropertyInfo,
  type SigefData,
  type SurveyPoint,
} from '../core/records';
import { carryConfrontantes } from '../core/ringGeometry';
import type { SatelliteCapture } from '../platform/satelliteCapture';
import type { ProjectMeta, ProjectOrigin, SavedProject, TemporalSurveyMap } from './records';
import { defaultProjectName, newProjectId, normalizeCompanyInfo } from './store';

/** The project that is being worked on. Its company data live beside it, since they outlast it. */
export interface OpenProject {
  meta: ProjectMeta | null;
  parsedData: ParsedData | null;
  selectedIds: ReadonlySet<string>;
  /** The perimeter in ring order. */
  orderedVertices: SurveyPoint[];
  propertyInfo: PropertyInfo;
  confrontantes: ConfrontanteList;
  /** In memory only. */
  photos: PhotoMap;
  sigefProvided: SigefData;
  temporalSurveys: TemporalSurveyMap;
  /** A ready-made satellite picture; only the example project brings one. */
  presetSat: SatelliteCapture | null;
}

export const noProject: OpenProject = {
  meta: null,
  parsedData: null,
  selectedIds: new Set(),
  orderedVertices: [],
  propertyInfo: emptyPropertyInfo,
  confrontantes: [],
  photos: new Map(),
  sigefProvided: emptySigefData,
  temporalSurveys: {},
  presetSat: null,
};

/**
 * Documents print coordinates to the millimetre, and whoever checks them computes azimuths and areas from those.
 * Converted or drawn positions have more decimals, which would show in the last digits of everything derived.
 */
function roundToMillimetre(point: SurveyPoint): SurveyPoint {
  const e = Number(point.e.toFixed(3));
  const n = Number(point.n.toFixed(3));
  return e === point.e && n === point.n ? point : { ...point, e, n };
}

export function beginProject(
  parsedData: ParsedData,
  origin: ProjectOrigin,
  temporalSurveys: TemporalSurveyMap = {},
): OpenProject {
  return {
    ...noProject,
    meta: { id: newProjectId(), origin, createdAt: Date.now(), autoName: true, name: '' },
    parsedData: { ...parsedData, points: parsedData.points.map(roundToMillimetre) },
    temporalSurveys,
  };
}

/** A project from an imported file starts with what the file says about property and SIGEF codes. */
export function beginImportedProject(parsedData: ParsedData): OpenProject {
  return {
    ...beginProject(parsedData, 'import'),
    propertyInfo: { ...emptyPropertyInfo, ...parsedData.prefilledInfo },
    sigefProvided: { ...emptySigefData, ...parsedData.importedSigef },
  };
}

interface ReopenedProject {
  project: OpenProject;
  companyInfo: CompanyInfo;
}

export function reopenProject(saved: SavedProject): ReopenedProject {
  const { snapshot } = saved;
  const meta: ProjectMeta = {
    id: saved.id,
    origin: saved.origin,
    createdAt: saved.createdAt,
    autoName: saved.autoName,
    name: saved.name,
  };
  if (saved.parentId) meta.parentId = saved.parentId;
  if (saved.parcel) meta.parcel = saved.parcel;
  return {
    companyInfo: normalizeCompanyInfo(snapshot.companyInfo),
    project: {
      ...noProject,
      meta,
      parsedData: snapshot.parsedData,
      selectedIds: new Set(snapshot.selectedIds),
      orderedVertices: snapshot.orderedVertices,
      propertyInfo: snapshot.propertyInfo,
      confrontantes: snapshot.confrontantes,
      sigefProvided: {
        ...emptySigefData,
        ...snapshot.parsedData.importedSigef,
        ...snapshot.sigefProvided,
      },
      temporalSurveys: snapshot.temporalSurveys ?? {},
    },
  };
}

/** The record under which the open project is stored, or null while there is nothing to store. */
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

/** Neighbour texts follow their sides when the perimeter changes. */
export function changeVertexOrder(project: OpenProject, vertices: SurveyPoint[]): OpenProject {
  const { orderedVertices, confrontantes, parsedData } = project;
  return {
    ...project,
    orderedVertices: vertices,
    confrontantes: carryConfrontantes(orderedVertices, vertices, confrontantes, parsedData?.boundaries),
  };
}

/** Vertices already ordered keep their place; newly ticked points join at the end, in survey order. */
export function changePerimeterSelection(project: OpenProject, ids: ReadonlySet<string>): OpenProject {
  if (!project.parsedData) return { ...project, selectedIds: ids };
  const kept = project.orderedVertices.filter((vertex) => ids.has(vertex.id));
  const keptIds = new Set(kept.map((vertex) => vertex.id));
  const added = project.parsedData.points.filter((point) => ids.has(point.id) && !keptIds.has(point.id));
  return { ...changeVertexOrder(project, [...kept, ...added]), selectedIds: ids };
}

/** Renamed points reach the perimeter as well; its other vertices keep the names they were given there. */
export function changePoints(project: OpenProject, points: SurveyPoint[]): OpenProject {
  if (!project.parsedData) return project;
  const before = new Set(project.parsedData.points);
  const changed = new Map(points.filter((point) => !before.has(point)).map((point) => [point.id, point]));
  return {
    ...project,
    parsedData: { ...project.parsedData, points },
    orderedVertices: project.orderedVertices.map((vertex) => changed.get(vertex.id) ?? vertex),
  };
}

/** One neighbour text a side before the neighbours are filled in. */
export function matchConfrontantesToRing(project: OpenProject): OpenProject {
  const sides = project.orderedVertices.length;
  if (project.confrontantes.length === sides) return project;
  return { ...project, confrontantes: Array(sides).fill('') };
}
