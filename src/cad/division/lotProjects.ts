import type { CompanyInfo } from '../../core/records';
import { logClientError } from '../../platform/errorLog';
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
import { buildLotDrafts, type LotDraft, type Tract } from './lotDrafts';
import { toLotRecord, toTractRecord } from './lotRecords';
import type { NamedLot } from './lots';
import { asEdit, findFormerLots, findLotProject, isEdited, renewLots, setApart } from './renewLots';
import type { FrontLine } from './roadLots';
import { createRingSurveyor } from './tractCorners';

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
  return saveSubdivision(subdivision);
}

function saveSubdivision(subdivision: Subdivision): SavedSubdivision {
  const records = buildRecords(subdivision);
  if (!records) return { ok: false };
  if (!saveAllOrNone(records.toSave)) {
    logClientError('storage: aplicar subdivisão falhou (cota do localStorage?)');
    return {
      ok: false,
      message:
        'Não foi possível salvar todas as parcelas (armazenamento cheio). Exclua projetos antigos em "Abrir projeto" e tente de novo.',
    };
  }
  for (const { id } of records.toDelete) deleteProject(id);
  return { ok: true, parentId: records.parentId };
}

interface SubdivisionRecords {
  parentId: string;
  toSave: SavedProject[];
  /** Projects of former lots in which nobody worked. */
  toDelete: SavedProject[];
}

/** What the division changes among the saved projects; none when there are no two lots with an outline. */
function buildRecords({ tract, lots, road, companyInfo }: Subdivision): SubdivisionRecords | undefined {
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

/** The project that one of the lots has already, with the corners and neighbours that it got since. */
export function renewLotProject(subdivision: Subdivision, draft: LotDraft): SavedProject | undefined {
  const saved = findLotProject(draft);
  if (!saved) return undefined;
  if (saved.parentId && isProjectStored(saved.parentId)) {
    // Its neighbours are called otherwise, too.
    saveSubdivision(subdivision);
  } else {
    const fresh = toLotRecord(draft, subdivision.companyInfo, { createdAt: Date.now() });
    const [renewed] = renewLots({ lots: [saved] }, [fresh]).lots;
    if (renewed !== saved) saveProject(renewed!);
  }
  return loadProject(saved.id) ?? saved;
}

function saveAllOrNone(projects: readonly SavedProject[]): boolean {
  const before = projects.map(({ id }) => loadProject(id));
  const refused = projects.findIndex((project) => !saveProject(project));
  for (const [i, { id }] of projects.slice(0, Math.max(0, refused)).entries()) {
    const former = before[i];
    // New ones never left the device, so the cloud has nothing to delete.
    if (former) saveProject(former);
    else removeProjectLocally(id);
  }
  return refused < 0;
}
