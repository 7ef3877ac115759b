import type { CompanyInfo } from '../../core/records';
import { noteKept } from '../../platform/refusedWrites';
import { recordToolUsage } from '../../platform/usageLog';
import { isProjectStored, listProjectHeads, loadProject, newProjectId } from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';
import { createLotFinder, findDividedTract } from './formerLots';
import type { FrontLine } from './frontage';
import { buildLotDrafts, type LotDraft, type Tract } from './lotDrafts';
import { isEdited, toLotRecord, toTractRecord } from './lotRecords';
import type { NamedLot } from './lots';
import { renewProject, setApart } from './renewProject';
import { type ProjectChanges, storeChanges } from './storeChanges';
import { createRingSurveyor } from './tractCorners';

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
function listChanges({
  tract,
  lots,
  road,
  companyInfo,
}: Subdivision): (ProjectChanges & { parentId: string }) | undefined {
  const drafts = buildLotDrafts(lots, tract, road);
  if (drafts.length < 2) return undefined;

  const createdAt = Date.now();
  const survey = createRingSurveyor(tract)(tract.ring);
  const parent = findDividedTract(survey.points);
  const parentId = parent?.id ?? newProjectId();
  const findLot = createLotFinder();
  const renewed = drafts.map((draft) => {
    const fresh = toLotRecord(draft, companyInfo, { createdAt, parentId });
    const kept = findLot(draft);
    return { kept, lot: kept ? renewProject(kept, fresh) : fresh };
  });
  const childIds = renewed.map(({ lot }) => lot.id);
  const replaced = listProjectHeads()
    .filter((head) => parent && head.parentId === parent.id && !childIds.includes(head.id))
    .flatMap(({ id }) => loadProject(id) ?? []);
  const apart = replaced.filter(isEdited).map(setApart);
  const fresh = toTractRecord(tract, survey, companyInfo, {
    id: parentId,
    createdAt,
    subdivision: { childIds, appliedAt: createdAt, apartIds: apart.map(({ id }) => id) },
  });
  return {
    parentId,
    toSave: [
      ...renewed.flatMap(({ kept, lot }) => (lot === kept ? [] : lot)),
      ...apart,
      parent ? renewProject(parent, fresh) : fresh,
    ],
    toDelete: replaced.filter((lot) => !isEdited(lot)),
  };
}

/**
 * The project that one of the lots has already, as the division has it now. So are those of the other lots, and where the
 * tract was divided as a whole each lot has one.
 */
export function renewLotProject(subdivision: Subdivision, draft: LotDraft): SavedProject | undefined {
  const saved = createLotFinder()(draft);
  if (!saved) return undefined;
  const isOfWhole = saved.parentId !== undefined && isProjectStored(saved.parentId);
  const changes = (isOfWhole && listChanges(subdivision)) || renewKnownLots(subdivision);
  const isKept = storeChanges(changes);
  noteKept(newCorners, isKept);
  if (isKept) return loadProject(saved.id) ?? saved;
  // The documents need the new corners all the same. With a version of its own it would be taken for another window's.
  const renewed = changes.toSave.find(({ id }) => id === saved.id) ?? saved;
  return { ...renewed, updatedAt: saved.updatedAt };
}

/** Lots that were sent one by one belong to no project of the tract. */
function renewKnownLots({ tract, lots, road, companyInfo }: Subdivision): ProjectChanges {
  const findLot = createLotFinder();
  const toSave = buildLotDrafts(lots, tract, road).flatMap((draft) => {
    const kept = findLot(draft);
    if (!kept) return [];
    const renewed = renewProject(kept, toLotRecord(draft, companyInfo, { createdAt: Date.now() }));
    return renewed === kept ? [] : renewed;
  });
  return { toSave, toDelete: [] };
}
