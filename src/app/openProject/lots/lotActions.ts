/*
 * Turns the lots of a tract divided on the map into projects. Both exported functions first join
 * the lots and the road with what describeTract finds out about the tract, read from the latest
 * state. From there openLots saves the whole division and shows the list, while sendLotToDocuments
 * goes on with a single lot: it opens the project renewed for it or, without one, begins a project
 * directly in the app state.
 */
import type { DividedTract } from '../../../cad/division/lots';
import { buildLotDrafts, type LotDraft } from '../../../cad/division/projects/lotDrafts';
import { renewLotProject, saveSubdivisionProjects } from '../../../cad/division/projects/lotProjects';
import { beginRingProject, describeParcel } from '../../../cad/division/projects/lotRecords';
import type { CompanyInfo } from '../../../core/records';
import { recordToolUsage } from '../../../platform/logs/usageLog';
import type { SavedProject } from '../../../project/savedProject';
import { type App, type AppState, changeTools, goTo } from '../../appState';
import { recordBegin, recordOpening } from '../projectActions';
import { describeTract } from './tractProject';

/** Saves the lots of a divided tract as projects and lists them. Returns a sentence that says why, if it can't. */
export function openLots(app: App, divided: DividedTract): string | undefined {
  const saved = saveSubdivisionProjects(describeDivision(app.latest(), divided));
  // A failed save returns before changeTools and goTo, so the user stays on the same step with the
  // tools as they were.
  if (!saved.ok) return saved.message;
  changeTools(app, { map: null, parcelsOf: saved.parentId });
  goTo(app, 'parcels');
  return undefined;
}

/** Opens the project of one lot, or begins it with its perimeter in order. */
export function sendLotToDocuments(
  app: App,
  divided: DividedTract,
  chosen: number,
  openSavedProject: (saved: SavedProject) => void,
): void {
  recordToolUsage('satellite', 'send_parcel_to_documents', 'open', {
    label: 'Enviar lote para documentos',
    metadata: { vertices: divided.lots[chosen]?.ring.length },
  });
  const subdivision = describeDivision(app.latest(), divided);
  const { tract, lots, road, companyInfo } = subdivision;
  // The draft is found by the index it carries, not by its place in the array. Without a match the
  // function ends here, with only the usage recorded.
  const draft = buildLotDrafts(lots, tract, road).find(({ index }) => index === chosen);
  if (!draft) return;
  changeTools(app, { map: null });
  const saved = renewLotProject(subdivision, draft);
  if (saved) {
    recordOpening(saved);
    openSavedProject(saved);
    // Runs after openSavedProject, so a way back that this call has already set is replaced by the
    // drawing step.
    app.update((state) => ({ ...state, pointsListBack: 'satellite-draw' }));
  } else {
    beginLotProject(app, draft, companyInfo);
  }
}

const describeDivision = (state: AppState, { ring, lots, road }: DividedTract) => ({
  ...describeTract(state, ring),
  lots,
  road,
});

function beginLotProject(app: App, draft: LotDraft, companyInfo: CompanyInfo): void {
  const { parsedData, propertyInfo, confrontantes } = draft;
  const begun = beginRingProject(parsedData, 'satellite', propertyInfo);
  // The parcel marks the project as a lot. When findProjectOf later looks through the stored
  // projects for a tract's own, it passes over those that have one.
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
