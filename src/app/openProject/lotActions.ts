import {
  beginRingProject,
  buildLotDrafts,
  describeParcel,
  renewLotProject,
  saveSubdivisionProjects,
  type Tract,
} from '../../cad/division/lotProjects';
import type { NamedLot } from '../../cad/division/lots';
import { findDividedTract } from '../../cad/division/renewLots';
import type { FrontLine } from '../../cad/division/roadLots';
import { readCoordinateSystem, surveyToLatLon } from '../../core/coordinateSystem';
import { computeHaversineDistance } from '../../core/geometry/greatCircle';
import { sidesOf } from '../../core/geometry/ring';
import { describeProperty, emptyPropertyInfo } from '../../core/propertyInfo';
import type { PropertyInfo } from '../../core/records';
import { projectRing, type RingVertex } from '../../core/surveyFromRing';
import { recordToolUsage } from '../../platform/usageLog';
import { type OpenProject, reopenProject } from '../../project/openProject';
import { loadProject } from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';
import { type App, type AppState, changeTools, forgetSentGround, goTo } from '../appState';
import { addOwnSigner, recordBegin, recordOpening } from './projectActions';

/** Corners nearer to each other than this are the same corner. */
const samePlaceM = 0.5;

/** The open project, or, when it is a lot, the project of the tract that the lot was cut from. */
function findTractProject(open: OpenProject): OpenProject {
  const parent = open.meta?.parentId && loadProject(open.meta.parentId);
  return parent ? reopenTract(parent) : open;
}

function reopenTract(saved: SavedProject): OpenProject {
  const { project } = reopenProject(saved);
  const nomeImovel = saved.autoName ? '' : project.propertyInfo.nomeImovel;
  return { ...project, propertyInfo: { ...project.propertyInfo, nomeImovel } };
}

/** The project's points as corners on the map. */
const listPlaces = ({ parsedData }: OpenProject) => {
  const system = readCoordinateSystem(parsedData?.info.coordinateSystem);
  return (parsedData?.points ?? []).map(({ id, e, n, ...point }) => ({
    ...point,
    ...surveyToLatLon({ e, n }, system),
  }));
};

/**
 * Whether the tract is the project's land: it has at least two corners in common, since one may be shared with a
 * neighbour. A lot has some of its tract's corners, so its project must have all of them.
 */
function isLandOf(project: OpenProject, ring: readonly RingVertex[]): boolean {
  const points = listPlaces(project);
  const shared = ring.filter((corner) =>
    points.some((point) => computeHaversineDistance(corner, point) < samePlaceM),
  );
  return shared.length >= 2 && (!project.meta?.parcel || shared.length === ring.length);
}

/** The project that a tract belongs to: the open one, or the one that was stored when the tract was divided before. */
function findProjectOf(ring: readonly RingVertex[], open: OpenProject): OpenProject | undefined {
  const project = findTractProject(open);
  if (isLandOf(project, ring)) return project;
  const divided = findDividedTract(projectRing(ring));
  return divided && reopenTract(divided);
}

/** The property's data for the title block of the division's plan, only if a project of this very tract has them. */
export function findTractInfo({ project }: AppState, ring: readonly RingVertex[]): PropertyInfo | undefined {
  return findProjectOf(ring, project)?.propertyInfo;
}

/** The tract with what its project says of owner, place, technician, corners and neighbours. */
function describeTract(state: AppState, ring: readonly RingVertex[]): Tract {
  const project = findProjectOf(ring, state.project);
  if (!project) return { ring, propertyInfo: addOwnSigner(state, emptyPropertyInfo) };
  const { parsedData, orderedVertices, confrontantes } = project;
  const propertyInfo = describeProperty(project.propertyInfo, project.sigefProvided);
  const system = readCoordinateSystem(parsedData?.info.coordinateSystem);
  const sides = sidesOf(orderedVertices).map(([from, to], index) => ({
    from: surveyToLatLon(from, system),
    to: surveyToLatLon(to, system),
    confrontante: confrontantes[index] ?? '',
  }));
  const preserveVertexNames = parsedData?.preserveVertexNames;
  return { ring, propertyInfo, points: listPlaces(project), sides, preserveVertexNames };
}

/** The open project's company if the tract is its land, otherwise the user's own. */
function findCompany({ project, companyInfo, companyProfile }: AppState, ring: readonly RingVertex[]) {
  return isLandOf(findTractProject(project), ring) ? companyInfo : companyProfile;
}

/** Saves the lots of a divided tract as projects and lists them. Returns a sentence that says why, if it can't. */
export function openLots(
  app: App,
  ring: readonly RingVertex[],
  lots: readonly NamedLot[],
  road: FrontLine | undefined,
): string | undefined {
  const state = app.latest();
  const companyInfo = findCompany(state, ring);
  const saved = saveSubdivisionProjects({ tract: describeTract(state, ring), lots, road, companyInfo });
  if (!saved.ok) return saved.message;
  forgetSentGround(app);
  changeTools(app, { parcelsOf: saved.parentId });
  goTo(app, 'parcels');
  return undefined;
}

/** Opens the project of one lot, or begins it with its perimeter in order. */
export function sendLotToDocuments(
  app: App,
  ring: readonly RingVertex[],
  lots: readonly NamedLot[],
  chosen: number,
  road: FrontLine | undefined,
  openSavedProject: (saved: SavedProject) => void,
) {
  recordToolUsage('satellite', 'send_parcel_to_documents', 'open', {
    label: 'Enviar lote para documentos',
    metadata: { vertices: lots[chosen]?.ring.length },
  });
  const tract = describeTract(app.latest(), ring);
  const draft = buildLotDrafts(lots, tract, road).find(({ index }) => index === chosen);
  if (!draft) return;
  changeTools(app, { map: null });
  const companyInfo = findCompany(app.latest(), ring);
  const saved = renewLotProject({ tract, lots, road, companyInfo }, draft);
  if (saved) {
    recordOpening(saved);
    openSavedProject(saved);
    app.update((state) => ({ ...state, pointsListBack: 'satellite-draw' }));
    return;
  }
  const { parsedData, propertyInfo, confrontantes } = draft;
  const begun = beginRingProject(parsedData, 'satellite', propertyInfo);
  const meta = begun.meta && { ...begun.meta, parcel: describeParcel(draft) };
  recordBegin('satellite', parsedData);
  app.update((state) => ({
    ...state,
    companyInfo,
    project: { ...begun, meta, confrontantes },
    photos: new Map(),
    pointsListBack: 'satellite-draw',
    step: 'property-info',
  }));
}
