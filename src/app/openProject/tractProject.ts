import { isTractOf } from '../../cad/division/appliedLots';
import { loadSubdivisionLayer } from '../../cad/division/divisionStore';
import type { Tract } from '../../cad/division/lotDrafts';
import { carryBoundaries, isSameGround } from '../../cad/division/lotGround';
import type { TractSide } from '../../cad/division/lotNeighbours';
import { titleOf } from '../../cad/division/lotRecords';
import { describeSides } from '../../core/confrontantes';
import { readCoordinateSystem, surveyToLatLon } from '../../core/coordinateSystem';
import { haveCommonLand } from '../../core/geometry/commonGround';
import { computeHaversineDistance } from '../../core/geometry/greatCircle';
import { sidesOf } from '../../core/geometry/ring';
import { describeProperty, emptyPropertyInfo } from '../../core/propertyInfo';
import type { CompanyInfo, LatLon, PropertyInfo, SurveyPoint } from '../../core/records';
import { projectRing, zoneOfRing } from '../../core/ringMeasures';
import type { RingVertex } from '../../core/ringVertex';
import { type OpenProject, reopenProject } from '../../project/openProject';
import { listProjectHeads, loadProject } from '../../project/projectStore';
import type { AppState } from '../appState';
import { hasPerimeter, outlinePoints } from './outlinePoints';
import { addOwnSigner } from './projectActions';

/** What the projects say of a tract that is divided on the map. */

/** Corners nearer to each other than this are the same corner. */
const samePlaceM = 0.5;
/** As a difference in latitude, of which a degree has 110 km. */
const samePlaceDeg = samePlaceM / 110_000;

/** Most pairs are told apart by their latitudes: a tract along a river has millions, too many to measure each. */
const isSamePlace = (a: LatLon, b: LatLon) =>
  Math.abs(a.lat - b.lat) < samePlaceDeg && computeHaversineDistance(a, b) < samePlaceM;

/** A project with the company that works on it. */
type TractProject = Pick<AppState, 'project' | 'companyInfo'>;

/** The open project, or, when it is a lot, the project of the tract that the lot was cut from. */
function findOpenTract({ project, companyInfo }: AppState): TractProject {
  const parent = project.meta?.parentId && loadProject(project.meta.parentId);
  return parent ? reopenProject(parent) : { project, companyInfo };
}

/** Points as corners on the map. */
const placePoints = ({ parsedData }: OpenProject, points: readonly SurveyPoint[]) => {
  const system = readCoordinateSystem(parsedData?.info.coordinateSystem);
  return points.map(({ e, n, ...point }) => ({ ...point, ...surveyToLatLon({ e, n }, system) }));
};

/**
 * Whether the tract is the project's land, or a part of it. A neighbour may have a whole side in common, so the corners
 * alone don't tell. A lot has some of its tract's corners, so its project must have all of them.
 */
function isLandOf(project: OpenProject, ring: readonly RingVertex[]): boolean {
  const points = placePoints(project, project.parsedData?.points ?? []);
  const shared = ring.filter((corner) => points.some((point) => isSamePlace(corner, point)));
  if (shared.length < 2 || (project.meta?.parcel && shared.length < ring.length)) return false;
  return haveCommonLand(placePoints(project, outlinePoints(project)), ring);
}

/** The project's perimeter on the plane of a ring on the map. */
const projectOutline = (project: OpenProject, ring: readonly RingVertex[]) => {
  const corners = placePoints(project, outlinePoints(project));
  return projectRing(corners, zoneOfRing(ring)).map((place, i) => ({ ...place, id: corners[i]!.id }));
};

const isWholeLandOf = (project: OpenProject, ring: readonly RingVertex[]) =>
  isSameGround(projectOutline(project, ring), projectRing(ring));

/**
 * The project that a tract belongs to: the open one, the one that it was divided for, or, of those that were saved with
 * this outline, the latest.
 */
function findProjectOf(state: AppState, ring: readonly RingVertex[]): TractProject | undefined {
  const open = findOpenTract(state);
  if (isLandOf(open.project, ring)) return open;
  const layer = loadSubdivisionLayer();
  const divided = layer?.projectId && isTractOf(layer, ring) && loadProject(layer.projectId);
  if (divided) return reopenProject(divided);
  for (const { id, parcel } of listProjectHeads()) {
    const saved = parcel ? undefined : loadProject(id);
    const reopened = saved && reopenProject(saved);
    if (reopened && isWholeLandOf(reopened.project, ring)) return reopened;
  }
  return undefined;
}

export const findTractProjectId = (state: AppState, ring: readonly RingVertex[]): string | undefined =>
  findProjectOf(state, ring)?.project.meta?.id;

/** The property's data for the title block of the division's plan, only if a project of this very tract has them. */
export function findTractInfo(state: AppState, ring: readonly RingVertex[]): PropertyInfo | undefined {
  const found = findProjectOf(state, ring);
  return found && describeInfo(found.project);
}

/** A tract that nobody named is called by a name of the program's own. */
function describeInfo({ propertyInfo, sigefProvided }: OpenProject): PropertyInfo {
  const info = describeProperty(propertyInfo, sigefProvided);
  return info.nomeImovel === titleOf({}) ? { ...info, nomeImovel: '' } : info;
}

interface DescribedTract {
  /** With what its project says of owner, place, technician, corners and neighbours. */
  tract: Tract;
  /** The one that works on that project; without a project the user's own. */
  companyInfo: CompanyInfo;
}

export function describeTract(state: AppState, ring: readonly RingVertex[]): DescribedTract {
  const found = findProjectOf(state, ring);
  if (!found) {
    const propertyInfo = addOwnSigner(state, emptyPropertyInfo);
    return { tract: { ring, propertyInfo }, companyInfo: state.companyProfile };
  }
  const { project, companyInfo } = found;
  const { parsedData, sigefProvided } = project;
  const propertyInfo = describeInfo(project);
  const tract: Tract = {
    ring,
    propertyInfo,
    // The type of boundary that was chosen for all sides is none of those between lots.
    sigef: { ...sigefProvided, tipoLimite: '' },
    points: placePoints(project, parsedData?.points ?? []).map(({ id, ...point }) => point),
    sides: describeTractSides(project, ring),
    preserveVertexNames: parsedData?.preserveVertexNames,
  };
  return { tract, companyInfo };
}

/** What lies beyond the project's sides. Corners of the tract that were corrected since have the same neighbours. */
function describeTractSides(project: OpenProject, ring: readonly RingVertex[]): TractSide[] {
  const { orderedVertices, confrontantes, parsedData, sigefProvided } = project;
  const { tipoLimite } = sigefProvided;
  const sides = describeSides(orderedVertices, confrontantes, parsedData?.boundaries).map((side) => ({
    ...side,
    boundaryType: side.boundaryType || tipoLimite || undefined,
  }));
  const isWhole = hasPerimeter(project) && isWholeLandOf(project, ring);
  const known = isWhole ? carryBoundaries(projectOutline(project, ring), sides, projectRing(ring)) : sides;
  const corners: readonly LatLon[] = isWhole ? ring : placePoints(project, orderedVertices);
  return sidesOf(corners).map(([from, to], i) => ({ ...known[i], from, to }));
}
