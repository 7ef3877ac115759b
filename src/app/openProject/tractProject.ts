import { findDividedTract } from '../../cad/division/formerLots';
import type { Tract } from '../../cad/division/lotDrafts';
import { readCoordinateSystem, type SurveySystem, surveyToLatLon } from '../../core/coordinateSystem';
import { haveCommonLand } from '../../core/geometry/commonGround';
import { computeHaversineDistance } from '../../core/geometry/greatCircle';
import { sidesOf } from '../../core/geometry/ring';
import { describeProperty, emptyPropertyInfo } from '../../core/propertyInfo';
import type { CompanyInfo, LatLon, PropertyInfo, SurveyPoint } from '../../core/records';
import { projectRing } from '../../core/ringMeasures';
import type { RingVertex } from '../../core/ringVertex';
import { type OpenProject, reopenProject } from '../../project/openProject';
import { loadProject } from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';
import type { AppState } from '../appState';
import { outlinePoints } from './outlinePoints';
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
function findTractProject({ project, companyInfo }: AppState): TractProject {
  const parent = project.meta?.parentId && loadProject(project.meta.parentId);
  return parent ? reopenTract(parent) : { project, companyInfo };
}

function reopenTract(saved: SavedProject): TractProject {
  const { project, companyInfo } = reopenProject(saved);
  const nomeImovel = saved.autoName ? '' : project.propertyInfo.nomeImovel;
  return { project: { ...project, propertyInfo: { ...project.propertyInfo, nomeImovel } }, companyInfo };
}

/** Points as corners on the map. */
const placePoints = (points: readonly SurveyPoint[], system: SurveySystem) =>
  points.map(({ id, e, n, ...point }) => ({ ...point, ...surveyToLatLon({ e, n }, system) }));

/**
 * Whether the tract is the project's land, or a part of it. A neighbour may have a whole side in common, so the corners
 * alone don't tell. A lot has some of its tract's corners, so its project must have all of them.
 */
function isLandOf(project: OpenProject, ring: readonly RingVertex[]): boolean {
  const { meta, parsedData } = project;
  if (!parsedData) return false;
  const system = readCoordinateSystem(parsedData.info.coordinateSystem);
  const points = placePoints(parsedData.points, system);
  const shared = ring.filter((corner) => points.some((point) => isSamePlace(corner, point)));
  if (shared.length < 2 || (meta?.parcel && shared.length < ring.length)) return false;
  return haveCommonLand(placePoints(outlinePoints(project), system), ring);
}

/** The project that a tract belongs to: the open one, or the one that was stored when the tract was divided before. */
function findProjectOf(state: AppState, ring: readonly RingVertex[]): TractProject | undefined {
  const open = findTractProject(state);
  if (isLandOf(open.project, ring)) return open;
  const divided = findDividedTract(projectRing(ring));
  return divided && reopenTract(divided);
}

/** The property's data for the title block of the division's plan, only if a project of this very tract has them. */
export function findTractInfo(state: AppState, ring: readonly RingVertex[]): PropertyInfo | undefined {
  return findProjectOf(state, ring)?.project.propertyInfo;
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
  const { parsedData, orderedVertices, confrontantes } = project;
  const system = readCoordinateSystem(parsedData?.info.coordinateSystem);
  const tract: Tract = {
    ring,
    propertyInfo: describeProperty(project.propertyInfo, project.sigefProvided),
    points: placePoints(parsedData?.points ?? [], system),
    sides: sidesOf(orderedVertices).map(([from, to], index) => ({
      from: surveyToLatLon(from, system),
      to: surveyToLatLon(to, system),
      confrontante: confrontantes[index] ?? '',
    })),
    preserveVertexNames: parsedData?.preserveVertexNames,
  };
  return { tract, companyInfo };
}
