import { sidesOf } from '../core/geometry/ring';
import { emptyPropertyInfo } from '../core/propertyInfo';
import {
  type CompanyInfo,
  type ConfrontanteList,
  emptySigefData,
  type ImportedBoundary,
  type ParsedData,
  type PropertyInfo,
  type SigefData,
  type SurveyPoint,
} from '../core/records';
import { carryConfrontantes } from '../core/ringGeometry';
import { roundToMillimetre } from '../core/roundToMillimetre';
import type { VertexSource } from '../core/vertexSources';
import type { SatelliteCapture } from '../platform/satelliteCapture';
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

const sourceOfOrigin: Record<ProjectOrigin, VertexSource> = {
  import: 'file',
  satellite: 'traced',
  manual: 'typed',
  public: 'registry',
  subdivision: 'divided',
};

/** Each point tells how it came about, for the sentences above a signature; projects of earlier versions don't. */
function nameSources(points: readonly SurveyPoint[], origin: ProjectOrigin): SurveyPoint[] {
  const source = sourceOfOrigin[origin] ?? 'file';
  return points.map((point) => (point.source ? point : { ...point, source }));
}

export function beginProject(
  parsedData: ParsedData,
  origin: ProjectOrigin,
  temporalSurveys: TemporalSurveyMap = {},
): OpenProject {
  return {
    ...noProject,
    propertyInfo: { ...emptyPropertyInfo },
    meta: { id: newProjectId(), origin, createdAt: Date.now(), autoName: true, name: '' },
    parsedData: { ...parsedData, points: nameSources(parsedData.points, origin).map(roundToMillimetre) },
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

export interface ReopenedProject {
  project: OpenProject;
  companyInfo: CompanyInfo;
}

export function reopenProject(saved: SavedProject): ReopenedProject {
  const snapshot = repairSnapshot(saved.snapshot);
  const meta: ProjectMeta = {
    id: saved.id,
    origin: saved.origin,
    createdAt: saved.createdAt,
    autoName: saved.autoName,
    name: saved.name,
  };
  if (saved.parentId) meta.parentId = saved.parentId;
  if (saved.parcel) meta.parcel = saved.parcel;
  if (saved.subdivision) meta.subdivision = saved.subdivision;
  return {
    companyInfo: normalizeCompanyInfo(snapshot.companyInfo),
    project: {
      ...noProject,
      meta,
      parsedData: {
        ...snapshot.parsedData,
        points: nameSources(snapshot.parsedData.points, saved.origin),
      },
      selectedIds: new Set(snapshot.selectedIds),
      orderedVertices: nameSources(snapshot.orderedVertices, saved.origin),
      propertyInfo: snapshot.propertyInfo,
      confrontantes: completeConfrontantes(snapshot),
      sigefProvided: {
        ...emptySigefData,
        ...snapshot.parsedData.importedSigef,
        ...snapshot.sigefProvided,
      },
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

/** Neighbour texts follow their sides when the perimeter changes; those of a side that returns come back with it. */
export function changeVertexOrder(project: OpenProject, vertices: SurveyPoint[]): OpenProject {
  const { orderedVertices, confrontantes, parsedData } = project;
  const sides = rememberSides(project);
  const known = [...(parsedData?.boundaries ?? []), ...sides.values()];
  const left = project.past.order.length > 0 ? project.past.order : orderedVertices.map(({ id }) => id);
  const present = new Set(vertices.map(({ id }) => id));
  return {
    ...project,
    orderedVertices: vertices,
    confrontantes: carryConfrontantes(orderedVertices, vertices, confrontantes, known),
    past: {
      sides,
      order: insertAsBefore(
        vertices.map(({ id }) => id),
        left,
        (id) => !present.has(id),
      ),
    },
  };
}

function rememberSides({ orderedVertices, confrontantes, past }: OpenProject): Map<string, ImportedBoundary> {
  const sides = new Map(past.sides);
  sidesOf(orderedVertices).forEach(([{ id: fromPointId }, { id: toPointId }], index) => {
    const key = JSON.stringify([fromPointId, toPointId].sort());
    const confrontante = confrontantes[index];
    // An empty text is noted too, or the file's neighbour would come back with its side.
    if (confrontante !== undefined) sides.set(key, { fromPointId, toPointId, confrontante });
  });
  return sides;
}

/** The ring with returning vertices where they stood: behind the nearest one before them that is still there. */
function insertAsBefore(
  ring: readonly string[],
  past: readonly string[],
  isReturning: (id: string) => boolean,
): string[] {
  const place = new Map(past.map((id, index) => [id, index]));
  const places = ring.flatMap((id) => place.get(id) ?? []);
  const forward = sidesOf(places).filter(([position, next]) => next > position).length;
  const isTurned = forward < places.length / 2;
  const here = new Set(ring);
  const behind = new Map<string | undefined, string[]>();
  let anchor: string | undefined;
  for (const id of isTurned ? past.toReversed() : past) {
    if (here.has(id)) anchor = id;
    else if (isReturning(id)) behind.set(anchor, [...(behind.get(anchor) ?? []), id]);
  }
  return [...(behind.get(undefined) ?? []), ...ring.flatMap((id) => [id, ...(behind.get(id) ?? [])])];
}

/**
 * Points ticked one by one follow in the order of the taps. Several that were chosen together, such as those that a
 * search shows, find their places between the others while these still stand as they were surveyed.
 */
function joinPoints(
  ring: readonly string[],
  added: readonly string[],
  surveyed: readonly string[],
): string[] {
  const place = new Map(surveyed.map((id, index) => [id, index]));
  const places = ring.map((id) => place.get(id) ?? -1);
  const isAsSurveyed = places.every((position, index) => position > (places[index - 1] ?? -1));
  if (added.length < 2 || !isAsSurveyed) return [...ring, ...added];
  const all = new Set([...ring, ...added]);
  return surveyed.filter((id) => all.has(id));
}

/** Vertices already ordered keep their order, and those that come back take the place they had. */
export function changePerimeterSelection(project: OpenProject, ids: ReadonlySet<string>): OpenProject {
  if (!project.parsedData) return { ...project, selectedIds: ids };
  const { points } = project.parsedData;
  const vertexById = new Map([...points, ...project.orderedVertices].map((vertex) => [vertex.id, vertex]));
  const kept = project.orderedVertices.flatMap(({ id }) => (ids.has(id) ? id : []));
  const ring = insertAsBefore(kept, project.past.order, (id) => ids.has(id) && vertexById.has(id));
  const placed = new Set(ring);
  const added = points.flatMap(({ id }) => (ids.has(id) && !placed.has(id) ? id : []));
  const surveyed = points.map(({ id }) => id);
  const vertices = joinPoints(ring, added, surveyed).map((id) => vertexById.get(id)!);
  return { ...changeVertexOrder(project, vertices), selectedIds: ids };
}

/**
 * Takes the vertex that repeats the start of this side out of the perimeter. The side goes with it, and the others keep
 * their neighbours.
 */
export function dropRepeatedVertex(project: OpenProject, side: number): OpenProject {
  const { orderedVertices, confrontantes, selectedIds } = project;
  const repeated = orderedVertices[side + 1] ?? orderedVertices[side]!;
  const ids = new Set(selectedIds);
  ids.delete(repeated.id);
  return { ...changePerimeterSelection(project, ids), confrontantes: confrontantes.toSpliced(side, 1) };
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

/** The points keep their numbers: only what these mean was a guess. */
export function nameSystem(project: OpenProject, coordinateSystem: string): OpenProject {
  if (!project.parsedData) return project;
  const { isZoneGuessed: _, ...info } = project.parsedData.info;
  return { ...project, parsedData: { ...project.parsedData, info: { ...info, coordinateSystem } } };
}

/** One neighbour text a side before the neighbours are filled in. */
export function matchConfrontantesToRing(project: OpenProject): OpenProject {
  const sides = project.orderedVertices.length;
  if (project.confrontantes.length === sides) return project;
  return { ...project, confrontantes: Array(sides).fill('') };
}
