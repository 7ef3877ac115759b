import { isTractOf } from '../../../cad/division/appliedLots';
import { loadSubdivisionLayer } from '../../../cad/division/divisionStore';
import { type Tract, titleOf } from '../../../cad/division/projects/lotDrafts';
import { carryBoundaries, describeGround, isSameGround } from '../../../cad/division/projects/lotGround';
import type { TractSide } from '../../../cad/division/projects/lotNeighbours';
import { isEdited } from '../../../cad/division/projects/lotRecords';
import { boxOfPlaces } from '../../../core/earth/lonLatBox';
import { liesInLand } from '../../../core/geometry/commonGround';
import { sidesOf } from '../../../core/geometry/ring';
import { projectRing, zoneOfRing } from '../../../core/geometry/ringMeasures';
import { describeProperty, emptyPropertyInfo } from '../../../core/memorial/propertyInfo';
import type { CompanyInfo, LatLon, PropertyInfo, SurveyPoint } from '../../../core/records';
import { boundaryPairKey, describeSides, indexBoundaries } from '../../../core/survey/confrontantes';
import type { RingVertex } from '../../../core/survey/ringVertex';
import { keepsVertexNames } from '../../../core/survey/vertexNames';
import { readCoordinateSystem, surveyToLatLon } from '../../../core/systems/coordinateSystem';
import { type OpenProject, reopenProject } from '../../../project/openProject';
import { listProjectHeads, loadProject } from '../../../project/projectStore';
import type { AppState } from '../../appState';
import { hasPerimeter, outlinePoints } from '../outlinePoints';
import { addOwnSigner } from '../projectActions';

/** What the projects say of a tract that is divided on the map. */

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
    sigef: sigefProvided,
    saidBy: findSource(project),
    points: placePoints(project, parsedData?.points ?? []).map(({ id, ...point }) => point),
    sides: describeTractSides(project, ring),
    // Also those of lots in the middle, which have none of the tract's codes.
    preserveVertexNames: keepsVertexNames(project.orderedVertices, parsedData?.preserveVertexNames),
  };
  return { tract, companyInfo };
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

/** A project that a division made, and in which nobody worked since, says what it was told. */
function findSource({ meta, parsedData }: OpenProject): string | undefined {
  const saved = meta && loadProject(meta.id);
  return (saved && !isEdited(saved) && parsedData?.saidBy) || meta?.id;
}

/** What lies beyond the project's sides. Corners of the tract that were corrected since have the same neighbours. */
function describeTractSides(project: OpenProject, ring: readonly RingVertex[]): TractSide[] {
  const { orderedVertices, confrontantes, parsedData } = project;
  const { boundaries = [], prefilledInfo = {} } = parsedData ?? {};
  const said = indexBoundaries(boundaries);
  const sides = describeSides(orderedVertices, confrontantes, boundaries).map((side) => {
    const { isLot, confrontante: label = '' } =
      said.get(boundaryPairKey(side.fromPointId, side.toPointId) ?? '') ?? {};
    if (!isLot || label !== side.confrontante) return side;
    // A lot that is divided as a tract gets a "Lote 1" of its own: its neighbour is the one of the whole tract.
    return { ...side, isLot: undefined, confrontante: titleOf(prefilledInfo, { label }) };
  });
  const isWhole = hasPerimeter(project) && isWholeLandOf(project, ring);
  const known = isWhole ? carryBoundaries(projectOutline(project, ring), sides, projectRing(ring)) : sides;
  const corners: readonly LatLon[] = isWhole ? ring : placePoints(project, orderedVertices);
  return sidesOf(corners).map(([from, to], i) => ({ ...known[i], from, to }));
}

/** A project with the company that works on it. */
type TractProject = Pick<AppState, 'project' | 'companyInfo'>;

/**
 * The project that a tract belongs to: the open one or, of the one that it was divided for and those that were saved
 * with this outline, the latest.
 */
function findProjectOf(
  { project, companyInfo }: AppState,
  ring: readonly RingVertex[],
): TractProject | undefined {
  // Nearly all of a tract can be one lot, and is still no tract.
  const isOpen = project.meta?.parcel ? isOutlineOf(project, ring) : isLandOf(project, ring);
  if (isOpen) return { project, companyInfo };
  const layer = loadSubdivisionLayer();
  const linked = layer?.projectId && isTractOf(layer, ring) ? loadProject(layer.projectId) : undefined;
  const stored = listProjectHeads().find(({ id, parcel }) => !parcel && isStoredFor(id, ring));
  // The user goes on in either of them.
  const [latest] = [linked ?? [], stored ?? []].flat().sort((a, b) => b.updatedAt - a.updatedAt);
  const saved = latest && loadProject(latest.id);
  return saved && reopenProject(saved);
}

/** Only a project that begins near the tract is read whole. One with a damaged survey is none of the tract's. */
function isStoredFor(id: string, ring: readonly RingVertex[]): boolean {
  try {
    const saved = loadProject(id)!;
    const { parsedData, orderedVertices } = saved.snapshot;
    if (orderedVertices.length < 3) return false;
    const begin = surveyToLatLon(orderedVertices[0]!, readCoordinateSystem(parsedData.info.coordinateSystem));
    const [west, south, east, north] = boxOfPlaces(ring);
    const isNear =
      Math.abs(begin.lon - west) < 2 * (east - west) && Math.abs(begin.lat - south) < 2 * (north - south);
    return isNear && isWholeLandOf(reopenProject(saved).project, ring);
  } catch {
    return false;
  }
}

/** Whether the tract is the project's land, or a part of it. */
const isLandOf = (project: OpenProject, ring: readonly RingVertex[]) =>
  liesInLand(ring, placePoints(project, outlinePoints(project)));

/** Whether a ring on the map is the project's very outline. */
const isOutlineOf = (project: OpenProject, ring: readonly RingVertex[]) =>
  describeGround(projectOutline(project, ring)) === describeGround(projectRing(ring));

const isWholeLandOf = (project: OpenProject, ring: readonly RingVertex[]) =>
  isSameGround(projectOutline(project, ring), projectRing(ring));

/** The project's perimeter on the plane of a ring on the map. */
const projectOutline = (project: OpenProject, ring: readonly RingVertex[]) => {
  const corners = placePoints(project, outlinePoints(project));
  return projectRing(corners, zoneOfRing(ring)).map((place, i) => ({ ...place, id: corners[i]!.id }));
};

/** Points as corners on the map. */
const placePoints = ({ parsedData }: OpenProject, points: readonly SurveyPoint[]) => {
  const system = readCoordinateSystem(parsedData?.info.coordinateSystem);
  return points.map(({ e, n, ...point }) => ({ ...point, ...surveyToLatLon({ e, n }, system) }));
};
