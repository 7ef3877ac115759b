import { beginRingProject, saveSubdivisionProjects } from '../cad/lotProjects';
import { cleanLotRing } from '../cad/lots';
import type { FrontLine, SubdivisionResult } from '../cad/subdivision';
import { buildParsedDataFromLatLon } from '../core/geo';
import { emptyPropertyInfo } from '../core/propertyInfo';
import type { LatLon } from '../core/records';
import { recordToolUsage } from '../platform/usageLog';
import { type App, changeTools, goTo } from './appState';
import { recordBegin } from './projectActions';

/** Saves the lots of a divided tract and lists them. Answers why it could not. */
export function openLots(
  app: App,
  ring: readonly LatLon[],
  division: SubdivisionResult,
  road: FrontLine | undefined,
): string | undefined {
  const { project, companyInfo, tools } = app.latest();
  const parentName = project.meta ? project.propertyInfo.nomeImovel : '';
  const saved = saveSubdivisionProjects({ ring, division, road, parentName, companyInfo });
  if (!saved.ok) return saved.message;
  changeTools(app, {
    parcelsOf: saved.parentId,
    map: tools.map && { ...tools.map, features: undefined, vertices: undefined },
  });
  goTo(app, 'parcels');
  return undefined;
}

/** Begins a project of one lot, its perimeter in order. */
export function sendLotToDocuments(app: App, ring: readonly LatLon[], label: string) {
  recordToolUsage('satellite', 'send_parcel_to_documents', 'open', {
    label: 'Enviar lote para documentos',
    metadata: { vertices: ring.length },
  });
  const outline = cleanLotRing(ring);
  if (outline.length < 3) return;
  const parsedData = buildParsedDataFromLatLon(outline, undefined, 'divided');
  recordBegin('satellite', parsedData);
  changeTools(app, { map: null });
  app.update((state) => ({
    ...state,
    project: beginRingProject(parsedData, 'satellite', { ...emptyPropertyInfo, nomeImovel: label }),
    photos: new Map(),
    pointsListBack: 'satellite-draw',
    step: 'property-info',
  }));
}
