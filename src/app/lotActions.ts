import { beginRingProject, buildLotDrafts, saveSubdivisionProjects } from '../cad/lotProjects';
import type { NamedLot } from '../cad/lots';
import type { FrontLine } from '../cad/subdivision';
import { readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import { computeHaversineDistance } from '../core/geometry/greatCircle';
import { emptyPropertyInfo } from '../core/propertyInfo';
import type { LatLon, PropertyInfo } from '../core/records';
import { recordToolUsage } from '../platform/usageLog';
import type { OpenProject } from '../project/openProject';
import { type App, changeTools, goTo } from './appState';
import { recordBegin } from './projectActions';

const samePlaceM = 0.5;

/** What the open project says of owner, place and technician, when the divided tract is its land. */
function infoOfTract({ meta, parsedData, propertyInfo }: OpenProject, ring: readonly LatLon[]): PropertyInfo {
  if (!meta || !parsedData) return emptyPropertyInfo;
  const system = readCoordinateSystem(parsedData.info.coordinateSystem);
  const places = parsedData.points.map((point) => surveyToLatLon(point, system));
  const shared = ring.filter((corner) =>
    places.some((place) => computeHaversineDistance(corner, place) < samePlaceM),
  );
  // One corner can be that of a neighbour.
  return shared.length > 1 ? propertyInfo : emptyPropertyInfo;
}

/** Saves the lots of a divided tract and lists them. Answers why it could not. */
export function openLots(
  app: App,
  ring: readonly LatLon[],
  lots: readonly NamedLot[],
  road: FrontLine | undefined,
): string | undefined {
  const { project, companyInfo, tools } = app.latest();
  const propertyInfo = infoOfTract(project, ring);
  const saved = saveSubdivisionProjects({ ring, lots, road, propertyInfo, companyInfo });
  if (!saved.ok) return saved.message;
  changeTools(app, {
    parcelsOf: saved.parentId,
    map: tools.map && { ...tools.map, features: undefined, vertices: undefined },
  });
  goTo(app, 'parcels');
  return undefined;
}

/** Begins a project of one lot, its perimeter in order. */
export function sendLotToDocuments(
  app: App,
  ring: readonly LatLon[],
  lots: readonly NamedLot[],
  chosen: number,
) {
  recordToolUsage('satellite', 'send_parcel_to_documents', 'open', {
    label: 'Enviar lote para documentos',
    metadata: { vertices: lots[chosen]?.ring.length },
  });
  const drafts = buildLotDrafts(lots, infoOfTract(app.latest().project, ring), undefined);
  const draft = drafts.find(({ index }) => index === chosen);
  if (!draft) return;
  const { parsedData, propertyInfo, confrontantes } = draft;
  recordBegin('satellite', parsedData);
  changeTools(app, { map: null });
  app.update((state) => ({
    ...state,
    project: { ...beginRingProject(parsedData, 'satellite', propertyInfo), confrontantes },
    photos: new Map(),
    pointsListBack: 'satellite-draw',
    step: 'property-info',
  }));
}
