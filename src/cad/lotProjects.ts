/*
 * Turns a divided tract into saved projects, one for each usable lot and one for the whole.
 * buildLotDrafts cleans the outlines and names what lies beyond each side; saveSubdivisionProjects
 * makes records of the drafts, links them both ways by id, and stores them. Lots are built before
 * the tract, because the tract lists their ids, while the tract's own id is made first, because
 * the lots carry it. If one record is refused, those already stored are removed again.
 */
import { buildParsedDataFromLatLon } from '../core/geo';
import { localProjection } from '../core/geometry/localPlane';
import { squaredDistanceToSegment } from '../core/geometry/segment';
import { emptyPropertyInfo } from '../core/propertyInfo';
import type { CompanyInfo, ConfrontanteList, LatLon, ParsedData, PropertyInfo } from '../core/records';
import { logClientError } from '../platform/errorLog';
import { recordToolUsage } from '../platform/usageLog';
import { beginProject, type OpenProject, toSavedProject } from '../project/openProject';
import type { ProjectMeta, SavedProject } from '../project/records';
import { newProjectId, removeProjectLocally, saveProject } from '../project/store';
import { cleanLotRing, isSideParallelToCut } from './lots';
import { type FrontLine, type SubdivisionResult, segmentOnRoad } from './subdivision';

/** A lot ready to become a project. */
export interface LotDraft {
  /**
   * Place in the division's parcels, which may have gaps where a parcel had no outline.
   */
  index: number;
  label: string;
  /**
   * Taken from the division, not measured again on the cleaned outline.
   */
  areaM2: number;
  parsedData: ParsedData;
  propertyInfo: PropertyInfo;
  /**
   * One entry for each side, in order: entry i belongs to the side from corner i to the next.
   */
  confrontantes: ConfrontanteList;
}

/** The lots that have an outline, each with its neighbours as far as the division knows them. */
export function buildLotDrafts(
  division: SubdivisionResult,
  baseInfo: PropertyInfo,
  parentName: string,
  road: FrontLine | undefined,
): LotDraft[] {
  // Outlines that came out too small stay in this list, so that its indexes keep matching the
  // parcels.
  const outlines = division.parcels.map(({ ring }) => cleanLotRing(ring));
  const touchesLot = findTouchingLots(outlines);
  return division.parcels.flatMap(({ areaM2 }, index) => {
    const outline = outlines[index]!;
    // Numbers are not closed up: if the second of three parcels falls away, the others remain
    // "Lote 1" and "Lote 3".
    if (outline.length < 3) return [];
    const label = `Lote ${index + 1}`;
    const nomeImovel = parentName.trim() ? `${parentName.trim()} — ${label}` : label;
    return {
      index,
      label,
      areaM2,
      parsedData: buildParsedDataFromLatLon(outline, undefined, 'divided'),
      propertyInfo: { ...baseInfo, nomeImovel, matricula: '', areaDeclared: '' },
      confrontantes: outline.map((from, i) => {
        const to = outline[(i + 1) % outline.length]!;
        // The road is tested first, so a side on it that also runs like a cut is still named as
        // road.
        if (road && segmentOnRoad(from, to, road)) return 'Estrada / via de acesso';
        // Both tests must hold; otherwise the neighbour stays blank, as the division can't tell
        // who it is.
        return runsAlongCut(from, to, division) && touchesLot(from, to, index)
          ? 'Lote vizinho (subdivisão)'
          : '';
      }),
    };
  });
}

/**
 * A division may have cuts in a second direction, and a side along either one counts.
 */
function runsAlongCut(from: LatLon, to: LatLon, { azimuthDeg, azimuthDeg2 }: SubdivisionResult): boolean {
  return (
    isSideParallelToCut(from, to, azimuthDeg) ||
    (azimuthDeg2 !== undefined && isSideParallelToCut(from, to, azimuthDeg2))
  );
}

/**
 * In metres; compared as a square below, which saves a root for each side.
 */
const touchingM = 0.1;

/**
 * Tells whether a side of a lot is also the side of another: the tract's own boundary often runs like the cuts, and
 * who lives beyond it is no lot.
 */
function findTouchingLots(outlines: readonly (readonly LatLon[])[]) {
  const { lat, lon } = outlines.flat()[0] ?? { lat: 0, lon: 0 };
  // One plane for all lots, so that their corners can be compared directly.
  const plane = localProjection(lon, lat);
  const rings = outlines.map((outline) => outline.map((place) => plane.forward(place.lon, place.lat)));
  return (from: LatLon, to: LatLon, own: number) => {
    // The middle of the side is tested, not its ends: a lot that only meets a 20 m side at its
    // corner lies 10 m from there and doesn't count.
    const { x, y } = plane.forward((from.lon + to.lon) / 2, (from.lat + to.lat) / 2);
    return rings.some(
      (ring, index) =>
        index !== own &&
        ring.some(
          (start, i) => squaredDistanceToSegment(x, y, start, ring[(i + 1) % ring.length]!) < touchingM ** 2,
        ),
    );
  };
}

/** The survey with its whole ring as the perimeter. */
export function beginRingProject(
  parsedData: ParsedData,
  origin: ProjectMeta['origin'],
  propertyInfo: PropertyInfo,
): OpenProject {
  const project = beginProject(parsedData, origin);
  // The selection and the order both come from the project's own points, so their ids match.
  const points = project.parsedData!.points;
  return {
    ...project,
    selectedIds: new Set(points.map(({ id }) => id)),
    orderedVertices: points,
    propertyInfo,
  };
}

interface Subdivision {
  /** The whole tract. */
  ring: readonly LatLon[];
  division: SubdivisionResult;
  road: FrontLine | undefined;
  /** The property's name; blank when it has none. */
  parentName: string;
  companyInfo: CompanyInfo;
}

/**
 * Without a message when fewer than two lots came out; a full device brings one.
 */
export type SavedSubdivision = { ok: true; parentId: string } | { ok: false; message?: string };

const untitledTract = 'Área subdividida';

/** Saves a project for each lot and one for the tract: all of them, or none when the device has no room. */
export function saveSubdivisionProjects(subdivision: Subdivision): SavedSubdivision {
  const { ring, division, road, companyInfo } = subdivision;
  // Logged before the checks, so refused attempts are counted too.
  recordToolUsage('satellite', 'land_division_apply', 'apply', {
    label: 'Aplicar divisao',
    metadata: { parcels: division.parcels.length, front: road !== undefined },
  });
  const parentName = subdivision.parentName.trim();
  const drafts = buildLotDrafts(division, emptyPropertyInfo, parentName, road);
  if (drafts.length < 2) return { ok: false };

  // A single moment for the whole family: created, updated and applied times agree across the
  // records.
  const now = Date.now();
  const parentId = newProjectId();
  // The given meta is spread last, so the tract can put in the id made above. updatedAt follows
  // the saved project to replace whatever time that holds.
  const toRecord = (project: OpenProject, meta: Partial<ProjectMeta>, step: string): SavedProject => ({
    ...toSavedProject(
      { ...project, meta: { ...project.meta!, createdAt: now, ...meta } },
      companyInfo,
      step,
    )!,
    updatedAt: now,
  });
  const lots = drafts.map(({ index, label, areaM2, parsedData, propertyInfo, confrontantes }) =>
    toRecord(
      { ...beginRingProject(parsedData, 'subdivision', propertyInfo), confrontantes },
      { parentId, parcel: { index, label, areaM2 } },
      'property-info',
    ),
  );
  const nomeImovel = parentName || untitledTract;
  const tract = beginRingProject(buildParsedDataFromLatLon(ring), 'satellite', {
    ...emptyPropertyInfo,
    nomeImovel,
  });
  // An unnamed tract gets the general title but is marked as named automatically.
  const parent: SavedProject = {
    ...toRecord(tract, { id: parentId, name: nomeImovel, autoName: parentName === '' }, 'result'),
    subdivision: { childIds: lots.map(({ id }) => id), appliedAt: now },
  };
  if (!saveAllOrNone([...lots, parent])) {
    logClientError('storage: aplicar subdivisão falhou (cota do localStorage?)');
    return {
      ok: false,
      message:
        'Não foi possível salvar todas as parcelas (armazenamento cheio). Exclua projetos antigos em "Abrir projeto" e tente de novo.',
    };
  }
  return { ok: true, parentId };
}

function saveAllOrNone(projects: readonly SavedProject[]): boolean {
  // findIndex stops at the first refusal, so later projects are not tried. Refused at 2, projects
  // 0 and 1 are removed; with -1 none was refused and the slice is empty.
  const refused = projects.findIndex((project) => !saveProject(project));
  // They never left the device, so the cloud has nothing to delete.
  for (const { id } of projects.slice(0, Math.max(0, refused))) removeProjectLocally(id);
  return refused < 0;
}
