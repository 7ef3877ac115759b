import { liesInGround } from '../../../core/geometry/commonGround';
import { projectRing } from '../../../core/geometry/ringMeasures';
import type { CompanyInfo } from '../../../core/records';
import { logClientError } from '../../../platform/logs/errorLog';
import { recordToolUsage } from '../../../platform/logs/usageLog';
import { noteKept } from '../../../platform/store/refusedWrites';
import {
  deleteProject,
  isProjectStored,
  listProjectHeads,
  loadProject,
  newProjectId,
  removeProjectLocally,
  saveProject,
} from '../../../project/projectStore';
import type { SavedProject } from '../../../project/savedProject';
import type { FrontLine } from '../divisionRecords';
import type { NamedLot } from '../lots';
import { buildLotDrafts, createRingSurveyor, type LotDraft, type Tract } from './lotDrafts';
import { describeGround, isSameGround, type PlaneCorner, toPlanePoints } from './lotGround';
import {
  isEdited,
  isLotProject,
  isSetApart,
  type LotProject,
  setApart,
  toLotRecord,
  toTractRecord,
} from './lotRecords';
import { renewProject } from './renewProject';

const newCorners = 'os novos vértices dos lotes';

interface Subdivision {
  tract: Tract;
  lots: readonly NamedLot[];
  road: FrontLine | undefined;
  companyInfo: CompanyInfo;
}

type SavedSubdivision = { ok: true; parentId: string } | { ok: false; message?: string };

/**
 * Saves a project for each lot and one for the tract: all of them, or none when the device has no room. Lots that have
 * theirs keep it, with all that was changed in it.
 */
export function saveSubdivisionProjects(subdivision: Subdivision): SavedSubdivision {
  recordToolUsage('satellite', 'land_division_apply', 'apply', {
    label: 'Aplicar divisao',
    metadata: { parcels: subdivision.lots.length, front: subdivision.road !== undefined },
  });
  const changes = listChanges(subdivision);
  if (!changes) return { ok: false };
  if (!storeChanges(changes)) {
    return {
      ok: false,
      message:
        'Não foi possível salvar todas as parcelas (armazenamento cheio). Exclua projetos antigos em "Abrir projeto" e tente de novo.',
    };
  }
  noteKept(newCorners, true);
  return { ok: true, parentId: changes.parentId };
}

/** What the division changes among the saved projects; none when there are no two lots with an outline. */
function listChanges(subdivision: Subdivision): (ProjectChanges & { parentId: string }) | undefined {
  const { tract, lots, road, companyInfo } = subdivision;
  const drafts = buildLotDrafts(lots, tract, road);
  if (drafts.length < 2) return undefined;
  const createdAt = Date.now();
  const survey = createRingSurveyor(tract)(tract.ring);
  const parent = findDividedTract(survey.points);
  const id = parent?.id ?? newProjectId();
  const { childIds, apartIds, ...changes } = renewLots(subdivision, drafts, { createdAt, parentId: id });
  const divided = { childIds, apartIds, appliedAt: createdAt };
  const fresh = toTractRecord(tract, survey, companyInfo, { id, createdAt, subdivision: divided });
  const toSave = [...changes.toSave, parent ? renewProject(parent, fresh) : fresh];
  return { ...changes, toSave, parentId: id };
}

/** Lots that were sent one by one have no project of the whole tract: then only those that have one are renewed. */
export function renewLots(
  { tract, companyInfo }: Subdivision,
  drafts: readonly LotDraft[],
  meta: { createdAt: number; parentId?: string },
) {
  const findLot = createLotFinder();
  const renewed = drafts.flatMap((draft) => {
    const kept = findLot(draft);
    if (!kept && !meta.parentId) return [];
    const fresh = toLotRecord(draft, companyInfo, { parentId: kept?.parentId, ...meta });
    return { kept, lot: kept ? renewProject(kept, fresh) : fresh };
  });
  const childIds = renewed.map(({ lot }) => lot.id);
  const former = findLotsOf(projectRing(tract.ring), meta.parentId);
  const replaced = former.filter(({ id }) => !childIds.includes(id));
  const apart = replaced.filter(isEdited).map(setApart);
  return {
    childIds,
    apartIds: apart.map(({ id }) => id),
    toSave: [...renewed.flatMap(({ kept, lot }) => (lot === kept ? [] : lot)), ...apart],
    toDelete: replaced.filter((lot) => !isEdited(lot)),
  };
}

/**
 * The project that one of the lots has, as the division has it now. So are those of the other lots, and where the tract was
 * divided as a whole each lot has one.
 */
export function renewLotProject(subdivision: Subdivision, draft: LotDraft): SavedProject | undefined {
  const { tract, lots, road } = subdivision;
  const saved = createLotFinder()(draft);
  const changes =
    (findDividedTract(projectRing(tract.ring)) && listChanges(subdivision)) ||
    renewLots(subdivision, buildLotDrafts(lots, tract, road), { createdAt: Date.now() });
  const isKept = storeChanges(changes);
  noteKept(newCorners, isKept);
  if (isKept || !saved) return createLotFinder()(draft);
  // The documents need the new corners all the same. With a version of its own it would be taken for another window's.
  const renewed = changes.toSave.find(({ id }) => id === saved.id) ?? saved;
  return { ...renewed, updatedAt: saved.updatedAt };
}

/** What a division changes among the saved projects. */
export interface ProjectChanges {
  toSave: readonly SavedProject[];
  toDelete: readonly SavedProject[];
}

/** Makes all of the changes, or none when the device has no room for them. */
export function storeChanges({ toSave, toDelete }: ProjectChanges): boolean {
  const before = toSave.map(({ id }) => loadProject(id));
  const refused = toSave.findIndex((project) => !saveProject(project));
  if (refused < 0) {
    for (const { id } of toDelete) deleteProject(id);
    return true;
  }
  logClientError('storage: aplicar subdivisão falhou (cota do localStorage?)');
  // Backwards there is room for each step, since there was on the way here.
  for (let i = refused - 1; i >= 0; i -= 1) {
    const former = before[i];
    // New ones never left the device, so the cloud has nothing to delete.
    if (former) saveProject(former);
    else removeProjectLocally(toSave[i]!.id);
  }
  return false;
}

type Head = Pick<SavedProject, 'id' | 'parcel' | 'subdivision'>;

/** The outline that a division gave a project; earlier versions noted none. */
const findOutline = ({ id, parcel, subdivision }: Head): readonly PlaneCorner[] =>
  (parcel ?? subdivision)?.corners ?? loadProject(id)?.snapshot.orderedVertices ?? [];

/** The project that a division of the tract left for it; of several, the one whose lots were saved last. */
export function findDividedTract(tract: readonly PlaneCorner[]): SavedProject | undefined {
  const found = listProjectHeads().find((head) => head.subdivision && isSameGround(findOutline(head), tract));
  return found && loadProject(found.id);
}

/** Whether a division left a project for exactly this outline. */
export function isTractStored(tract: readonly PlaneCorner[]): boolean {
  const ground = describeGround(tract);
  return listProjectHeads().some(({ subdivision }) => subdivision?.ground === ground);
}

/** Finds the project that a lot has already: of several, the latest in which the user worked. */
export function createLotFinder(): (lot: Pick<LotDraft, 'parsedData'>) => LotProject | undefined {
  const lots = listProjectHeads()
    .filter(isLotProject)
    .map((lot) => ({ ...lot, outline: findOutline(lot) }))
    .sort((a, b) => Number(isEdited(b)) - Number(isEdited(a)));
  return ({ parsedData }) => {
    const found = lots.find(({ outline }) => isSameGround(outline, parsedData.points));
    return found && (loadProject(found.id) as LotProject | undefined);
  };
}

/** The lots that divisions made of a tract: those of its project, and others that were sent alone. */
export function findLotsOf(tract: readonly PlaneCorner[], parentId: string | undefined): SavedProject[] {
  const isPart = (lot: readonly PlaneCorner[]) =>
    liesInGround(toPlanePoints(lot), toPlanePoints(tract)) && describeGround(lot) !== describeGround(tract);
  const found = listProjectHeads().filter((head) => {
    if (head.parentId && isProjectStored(head.parentId)) return head.parentId === parentId;
    return isLotProject(head) && !isSetApart(head) && isPart(findOutline(head));
  });
  return found.flatMap(({ id }) => loadProject(id) ?? []);
}
