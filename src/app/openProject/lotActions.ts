/*
 * Turns the lots of a divided tract into projects, either all at once for the `parcels` screen or
 * one at a time for its documents. Both ways first join the ring, lots and road with what
 * `describeTract` gives for the current state. A single lot continues in its stored project if
 * `renewLotProject` returns one, and is otherwise begun from its draft.
 */
import type { FrontLine } from '../../cad/division/frontage';
import { buildLotDrafts, type LotDraft } from '../../cad/division/lotDrafts';
import { renewLotProject, saveSubdivisionProjects } from '../../cad/division/lotProjects';
import { beginRingProject, describeParcel } from '../../cad/division/lotRecords';
import type { NamedLot } from '../../cad/division/lots';
import type { CompanyInfo } from '../../core/records';
import type { RingVertex } from '../../core/ringVertex';
import { recordToolUsage } from '../../platform/usageLog';
import type { SavedProject } from '../../project/savedProject';
import { type App, type AppState, changeTools, goTo } from '../appState';
import { recordBegin, recordOpening } from './projectActions';
import { describeTract } from './tractProject';

/** A tract as it was divided on the map. */
interface Division {
  ring: readonly RingVertex[];
  lots: readonly NamedLot[];
  /** The side along which the lots have their fronts. */
  road?: FrontLine;
}

const describeDivision = (state: AppState, { ring, lots, road }: Division) => ({
  ...describeTract(state, ring),
  lots,
  road,
});

/** Saves the lots of a divided tract as projects and lists them. Returns a sentence that says why, if it can't. */
export function openLots(app: App, division: Division): string | undefined {
  const saved = saveSubdivisionProjects(describeDivision(app.latest(), division));
  // Neither the tools nor the step have changed yet, so after a failure the user is still where
  // the division was made.
  if (!saved.ok) return saved.message;
  // `parcelsOf` names the parent whose lots are listed. Clearing `map` drops what the map was
  // started with, so that a later drawing does not lead back to an import looked at before.
  changeTools(app, { map: null, parcelsOf: saved.parentId });
  goTo(app, 'parcels');
  return undefined;
}

/** Opens the project of one lot, or begins it with its perimeter in order. */
export function sendLotToDocuments(
  app: App,
  division: Division,
  chosen: number,
  openSavedProject: (saved: SavedProject) => void,
): void {
  recordToolUsage('satellite', 'send_parcel_to_documents', 'open', {
    label: 'Enviar lote para documentos',
    metadata: { vertices: division.lots[chosen]?.ring.length },
  });
  const subdivision = describeDivision(app.latest(), division);
  const { tract, lots, road, companyInfo } = subdivision;
  // Drafts are built from all lots together, because a lot's neighbours include the other lots.
  // The chosen one is then found by its own `index`; if there is none, the tools and the step stay
  // untouched.
  const draft = buildLotDrafts(lots, tract, road).find(({ index }) => index === chosen);
  if (!draft) return;
  changeTools(app, { map: null });
  const saved = renewLotProject(subdivision, draft);
  if (saved) {
    recordOpening(saved);
    openSavedProject(saved);
    // Has to come after the opening: `openSaved` sets `pointsListBack` to 'open-project', which in
    // the reverse order would win over the way back to the map.
    app.update((state) => ({ ...state, pointsListBack: 'satellite-draw' }));
  } else {
    beginLotProject(app, draft, companyInfo);
  }
}

function beginLotProject(app: App, draft: LotDraft, companyInfo: CompanyInfo): void {
  const { parsedData, propertyInfo, confrontantes } = draft;
  const begun = beginRingProject(parsedData, 'satellite', propertyInfo);
  const meta = begun.meta && { ...begun.meta, parcel: describeParcel(draft) };
  recordBegin('satellite', parsedData);
  // The photos are emptied because they are kept by vertex id, and those of the project open
  // before do not belong to the lot's vertices.
  app.update((state) => ({
    ...state,
    companyInfo,
    project: { ...begun, meta, confrontantes },
    photos: new Map(),
    pointsListBack: 'satellite-draw',
    step: 'property-info',
  }));
}
