import type { CompanyInfo } from '../../core/records';
import { noteKept } from '../../platform/refusedWrites';
import { recordToolUsage } from '../../platform/usageLog';
import { isProjectStored, loadProject, newProjectId } from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';
import { findFormerLots, findLotProject } from './formerLots';
import type { FrontLine } from './frontage';
import { buildLotDrafts, type LotDraft, type Tract } from './lotDrafts';
import { describeGround } from './lotGround';
import { isEdited, type LotProject, toLotRecord, toTractRecord } from './lotRecords';
import type { NamedLot } from './lots';
import { renewLots } from './renewLots';
import { renewTract } from './renewTract';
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

const surveyTract = (tract: Tract) => createRingSurveyor(tract)(tract.ring);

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
  const survey = surveyTract(tract);
  const former = findFormerLots(survey.points, drafts);
  const parentId = former.parent?.id ?? newProjectId();
  const renewed = renewLots(
    former,
    drafts.map((draft) => toLotRecord(draft, companyInfo, { createdAt, parentId })),
    survey.points,
  );
  const fresh = toTractRecord(tract, survey, companyInfo, { id: parentId, createdAt });
  const outline = fresh.snapshot.orderedVertices;
  const parent = former.parent && isEdited(former.parent) ? renewTract(former.parent, outline) : fresh;
  const subdivision = {
    childIds: renewed.lots.map(({ id }) => id),
    appliedAt: createdAt,
    ground: describeGround(outline),
    apartIds: renewed.apart.map(({ id }) => id),
  };
  return {
    parentId,
    toSave: [
      ...renewed.lots.filter((lot) => !former.lots.includes(lot)),
      ...renewed.apart,
      { ...parent, subdivision },
    ],
    toDelete: renewed.unused,
  };
}

/**
 * The project that one of the lots has already, with the corners and neighbours that it got since. They are stored, too,
 * and where its tract was divided as a whole also those of the other lots.
 */
export function renewLotProject(subdivision: Subdivision, draft: LotDraft): SavedProject | undefined {
  const saved = findLotProject(draft);
  if (!saved) return undefined;
  const parentId = saved.parentId && isProjectStored(saved.parentId) ? saved.parentId : undefined;
  const fresh = toLotRecord(draft, subdivision.companyInfo, { createdAt: Date.now(), parentId });
  const changes = (parentId && listChanges(subdivision)) || renewAlone(saved, fresh, subdivision.tract);
  const isKept = storeChanges(changes);
  noteKept(newCorners, isKept);
  if (isKept) return loadProject(saved.id) ?? saved;
  // The documents need the new corners all the same. With a version of its own it would be taken for another window's.
  const renewed = changes.toSave.find(({ id }) => id === saved.id) ?? saved;
  return { ...renewed, updatedAt: saved.updatedAt };
}

function renewAlone(saved: LotProject, fresh: LotProject, tract: Tract): ProjectChanges {
  const { lots } = renewLots({ lots: [saved] }, [fresh], surveyTract(tract).points);
  return { toSave: lots.filter((lot) => lot !== saved), toDelete: [] };
}
