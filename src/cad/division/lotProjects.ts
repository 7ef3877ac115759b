import type { CompanyInfo } from '../../core/records';
import { logClientError } from '../../platform/errorLog';
import { noteKept } from '../../platform/refusedWrites';
import { recordToolUsage } from '../../platform/usageLog';
import {
  deleteProject,
  isProjectStored,
  loadProject,
  newProjectId,
  removeProjectLocally,
  saveProject,
} from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';
import type { FrontLine } from './frontage';
import { buildLotDrafts, type LotDraft, type Tract } from './lotDrafts';
import { type LotProject, toLotRecord, toTractRecord } from './lotRecords';
import type { NamedLot } from './lots';
import { asEdit, findFormerLots, findLotProject, isEdited, renewLots, setApart } from './renewLots';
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
  const records = buildRecords(subdivision);
  if (!records) return { ok: false };
  if (!store(records)) {
    return {
      ok: false,
      message:
        'Não foi possível salvar todas as parcelas (armazenamento cheio). Exclua projetos antigos em "Abrir projeto" e tente de novo.',
    };
  }
  return { ok: true, parentId: records.parentId };
}

interface Changes {
  toSave: readonly SavedProject[];
  /** Projects of former lots in which nobody worked. */
  toDelete: readonly SavedProject[];
}

/** What the division changes among the saved projects; none when there are no two lots with an outline. */
function buildRecords({
  tract,
  lots,
  road,
  companyInfo,
}: Subdivision): (Changes & { parentId: string }) | undefined {
  const drafts = buildLotDrafts(lots, tract, road);
  if (drafts.length < 2) return undefined;

  const createdAt = Date.now();
  const outline = createRingSurveyor(tract)(tract.ring);
  const former = findFormerLots(outline.points, drafts);
  const parentId = former.parent?.id ?? newProjectId();
  const fresh = drafts.map((draft) => toLotRecord(draft, companyInfo, { createdAt, parentId }));
  const renewed = renewLots(former, fresh);
  const parent =
    former.parent && isEdited(former.parent)
      ? asEdit(former.parent)
      : toTractRecord(tract, outline, companyInfo, { id: parentId, createdAt });
  const childIds = renewed.lots.map(({ id }) => id);
  return {
    parentId,
    toSave: [
      ...renewed.lots.filter((lot) => !former.lots.includes(lot)),
      ...renewed.replaced.filter(isEdited).map(setApart),
      { ...parent, subdivision: { childIds, appliedAt: createdAt } },
    ],
    toDelete: renewed.replaced.filter((lot) => !isEdited(lot)),
  };
}

/**
 * The project that one of the lots has already, with the corners and neighbours that it got since. They are stored, too,
 * and where its tract was divided as a whole also those of the other lots.
 */
export function renewLotProject(subdivision: Subdivision, draft: LotDraft): SavedProject | undefined {
  const saved = findLotProject(draft);
  if (!saved) return undefined;
  const isOneOfSeveral = saved.parentId !== undefined && isProjectStored(saved.parentId);
  const changes = isOneOfSeveral
    ? buildRecords(subdivision)
    : renewAlone(saved, toLotRecord(draft, subdivision.companyInfo, { createdAt: Date.now() }));
  if (!changes) return saved;
  if (store(changes)) return loadProject(saved.id) ?? saved;
  noteKept(newCorners, false);
  const renewed = changes.toSave.find(({ id }) => id === saved.id) ?? saved;
  // The documents need the new corners all the same. With a version of its own it would be taken for another window's.
  return { ...renewed, updatedAt: saved.updatedAt };
}

function renewAlone(saved: LotProject, fresh: LotProject): Changes {
  const { lots } = renewLots({ lots: [saved] }, [fresh]);
  return { toSave: lots.filter((lot) => lot !== saved), toDelete: [] };
}

/** Makes all of the changes, or none when the device has no room for them. */
function store({ toSave, toDelete }: Changes): boolean {
  const before = toSave.map(({ id }) => loadProject(id));
  const refused = toSave.findIndex((project) => !saveProject(project));
  if (refused < 0) {
    for (const { id } of toDelete) deleteProject(id);
    noteKept(newCorners, true);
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
