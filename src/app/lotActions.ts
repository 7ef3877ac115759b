/*
 * Turns the lots of a divided tract into projects: either the whole division is saved and listed,
 * or one lot is taken on towards its documents. Both ways first pass the ring through
 * describeTract, which lends the lots what the open project knows if enough corners coincide, and
 * otherwise sends the ring on with blank property info. The app's state is changed only after the
 * lots have been built.
 */
import {
  beginRingProject,
  buildLotDrafts,
  saveSubdivisionProjects,
  type Tract,
} from '../cad/division/lotProjects';
import type { NamedLot } from '../cad/division/lots';
import { describeGround, findLotProject } from '../cad/division/renewLots';
import type { FrontLine } from '../cad/division/roadLots';
import { readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import { computeHaversineDistance } from '../core/geometry/greatCircle';
import { emptyPropertyInfo } from '../core/propertyInfo';
import type { RingVertex } from '../core/surveyFromRing';
import { recordToolUsage } from '../platform/usageLog';
import { type OpenProject, reopenProject } from '../project/openProject';
import { loadProject } from '../project/projectStore';
import type { SavedProject } from '../project/savedProject';
import { type App, changeTools, goTo } from './appState';
import { recordBegin, recordOpening } from './projectActions';

const samePlaceM = 0.5;

/** Of a lot that is open, the project of the tract that it was cut from. */
function findTractProject(open: OpenProject): OpenProject {
  // A project without a parentId, or whose parent isn't found, counts as the tract itself.
  const parent = open.meta?.parentId && loadProject(open.meta.parentId);
  if (!parent) return open;
  const { project } = reopenProject(parent);
  // A parent with autoName set passes on a blank name. The copy below leaves the reopened project
  // as it was.
  const nomeImovel = parent.autoName ? '' : project.propertyInfo.nomeImovel;
  return { ...project, propertyInfo: { ...project.propertyInfo, nomeImovel } };
}

/** With what the open project says of owner, place, technician, corners and neighbours, when the divided tract is its land. */
function describeTract(open: OpenProject, ring: readonly RingVertex[]): Tract {
  const { meta, parsedData, propertyInfo, orderedVertices, confrontantes } = findTractProject(open);
  const unknown = { ring, propertyInfo: emptyPropertyInfo };
  if (!meta || !parsedData) return unknown;
  const system = readCoordinateSystem(parsedData.info.coordinateSystem);
  const points = parsedData.points.map(({ id, e, n, ...point }) => ({
    ...point,
    ...surveyToLatLon({ e, n }, system),
  }));
  // Counts corners of the ring, not points of the survey, so two points within 0.5 m of the same
  // corner count once.
  const shared = ring.filter((corner) =>
    points.some((point) => computeHaversineDistance(corner, point) < samePlaceM),
  );
  // One corner can be that of a neighbour.
  if (shared.length < 2) return unknown;
  // Side i takes neighbour i, so both lists must keep the same order. The modulo closes the
  // outline: of four vertices, side 3 ends at (3 + 1) % 4 = 0.
  const sides = orderedVertices.map((vertex, index) => ({
    from: surveyToLatLon(vertex, system),
    to: surveyToLatLon(orderedVertices[(index + 1) % orderedVertices.length]!, system),
    confrontante: confrontantes[index] ?? '',
  }));
  return { ring, propertyInfo, points, sides, preserveVertexNames: parsedData.preserveVertexNames };
}

/** Saves the lots of a divided tract and lists them. Answers why it could not. */
export function openLots(
  app: App,
  ring: readonly RingVertex[],
  lots: readonly NamedLot[],
  road: FrontLine | undefined,
): string | undefined {
  const { project, companyInfo, tools } = app.latest();
  const tract = describeTract(project, ring);
  const saved = saveSubdivisionProjects({ tract, lots, road, companyInfo });
  // A refusal returns before the state is touched, so the user stays where the lots were drawn.
  if (!saved.ok) return saved.message;
  changeTools(app, {
    parcelsOf: saved.parentId,
    map: tools.map && { ...tools.map, features: undefined, vertices: undefined },
  });
  goTo(app, 'parcels');
  return undefined;
}

/** Opens the project of one lot, or begins it with its perimeter in order. */
export function sendLotToDocuments(
  app: App,
  ring: readonly RingVertex[],
  lots: readonly NamedLot[],
  chosen: number,
  openSavedProject: (saved: SavedProject) => void,
) {
  recordToolUsage('satellite', 'send_parcel_to_documents', 'open', {
    label: 'Enviar lote para documentos',
    metadata: { vertices: lots[chosen]?.ring.length },
  });
  const drafts = buildLotDrafts(lots, describeTract(app.latest().project, ring), undefined);
  // The number is matched against the draft's own index, not its place in the list. Without a
  // match nothing opens.
  const draft = drafts.find(({ index }) => index === chosen);
  if (!draft) return;
  const saved = findLotProject(draft);
  if (saved) {
    recordOpening(saved);
    openSavedProject(saved);
    return;
  }
  const { index, label, areaM2, parsedData, propertyInfo, confrontantes } = draft;
  const begun = beginRingProject(parsedData, 'satellite', propertyInfo);
  const parcel = { index, label, areaM2, ground: describeGround(parsedData.points) };
  recordBegin('satellite', parsedData);
  changeTools(app, { map: null });
  // Project, neighbours and photos change in one update, so that no state pairs the new lot with
  // the photos of the project before it.
  app.update((state) => ({
    ...state,
    project: { ...begun, meta: { ...begun.meta!, parcel }, confrontantes },
    photos: new Map(),
    pointsListBack: 'satellite-draw',
    step: 'property-info',
  }));
}
