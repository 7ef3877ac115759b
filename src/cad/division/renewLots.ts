import { computeRingAreaEn } from '../../core/ringGeometry';
import { listProjectHeads, loadProject } from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';
import type { LotDraft } from './lotDrafts';
import { isAmong, isGroundOf, type PlaneCorner, readGround } from './lotGround';
import type { LotProject } from './lotRecords';
import { renewPerimeter } from './renewPerimeter';

type Draft = Pick<LotDraft, 'parsedData'>;

/** The corners that the division gave a lot; versions that noted none left them as they were. */
const groundOf = ({ parcel, snapshot }: LotProject): readonly PlaneCorner[] =>
  parcel.ground ? readGround(parcel.ground) : snapshot.orderedVertices;

interface FormerLots {
  parent?: SavedProject;
  lots: LotProject[];
}

const isLotProject = (project: SavedProject | undefined): project is LotProject =>
  project?.parcel !== undefined;

const loadLots = (): LotProject[] =>
  listProjectHeads()
    .map(({ id, parcel }) => (parcel ? loadProject(id) : undefined))
    .filter(isLotProject);

/** A corner of the tract that was corrected since changes its area by less, a part that is divided alone by more. */
const mostCorrectedShare = 0.05;

/** The project that a division of the tract left for it, the latest if there are several. */
export function findDividedTract(tract: readonly PlaneCorner[], lots = loadLots()): SavedProject | undefined {
  const areaM2 = computeRingAreaEn(tract);
  const parentIds = new Set(lots.flatMap(({ parentId }) => parentId ?? []));
  return [...parentIds]
    .flatMap((id) => loadProject(id) ?? [])
    .find(({ snapshot: { orderedVertices } }) => {
      const changedM2 = Math.abs(computeRingAreaEn(orderedVertices) - areaM2);
      if (changedM2 >= mostCorrectedShare * areaM2) return false;
      const shared = orderedVertices.filter((corner) => isAmong(tract, corner));
      return 2 * shared.length > orderedVertices.length;
    });
}

/**
 * The projects of the tract's latest division, and others that its lots already have: of a lot that was sent alone, or
 * of a part that was divided alone.
 */
export function findFormerLots(tract: readonly PlaneCorner[], drafts: readonly Draft[]): FormerLots {
  const saved = loadLots();
  const parent = findDividedTract(tract, saved);
  const isOfParent = ({ parentId }: SavedProject) => parent !== undefined && parentId === parent.id;
  const isOfDraft = (lot: LotProject) => {
    const ground = groundOf(lot);
    return drafts.some(({ parsedData }) => isGroundOf(parsedData.points, ground));
  };
  return { parent, lots: saved.filter((lot) => isOfParent(lot) || isOfDraft(lot)) };
}

/** The project that a lot has already. */
export function findLotProject({ parsedData }: Draft): LotProject | undefined {
  return loadLots().find((lot) => isGroundOf(parsedData.points, groundOf(lot)));
}

/** Whether it was saved again since the division made it. */
export const isEdited = ({ createdAt, updatedAt }: SavedProject) => updatedAt !== createdAt;

/** The projects of the lots, those that there were renewed, and those of the same division whose lots are no more. */
export function renewLots({ parent, lots: former }: FormerLots, fresh: readonly LotProject[]) {
  // Of several that a lot has, the latest that the user worked on.
  const preferred = [...former.filter(isEdited), ...former.filter((lot) => !isEdited(lot))].map((lot) => ({
    lot,
    ground: groundOf(lot),
  }));
  const formerNames = new Set(former.map(({ parcel }) => parcel.label));
  const lots = fresh.map((lot) => {
    const kept = preferred.find(({ ground }) => isGroundOf(lot.snapshot.orderedVertices, ground));
    if (!kept) return lot;
    return isEdited(kept.lot) ? renewEdited(kept.lot, lot, formerNames) : renewUnedited(kept.lot, lot);
  });
  const ids = new Set(lots.map(({ id }) => id));
  return {
    lots,
    replaced: former.filter(({ id, parentId }) => parentId && parentId === parent?.id && !ids.has(id)),
  };
}

const contentOf = ({ name, parentId, parcel, snapshot }: SavedProject) => {
  const { propertyInfo, companyInfo, confrontantes, orderedVertices } = snapshot;
  return JSON.stringify([name, parentId, parcel, propertyInfo, companyInfo, confrontantes, orderedVertices]);
};

function renewUnedited(kept: LotProject, fresh: LotProject): LotProject {
  return contentOf(kept) === contentOf(fresh) ? kept : { ...fresh, id: kept.id };
}

/** What the user wrote stays; the numbers and the corners that the lots got anew are those of the division. */
function renewEdited(kept: LotProject, fresh: LotProject, lotNames: ReadonlySet<string>): LotProject {
  const { ground } = kept.parcel;
  const former = ground ? readGround(ground) : [];
  const perimeter = renewPerimeter(kept.snapshot, former, fresh.snapshot, (text) =>
    isLotNames(text, lotNames),
  );
  const { name, nomeImovel } = renewNames(kept, fresh);
  const renewed: LotProject = {
    ...kept,
    name,
    autoName: kept.autoName || name === nomeImovel,
    parentId: fresh.parentId,
    parcel: fresh.parcel,
    pointCount: perimeter.orderedVertices.length || kept.pointCount,
    snapshot: {
      ...kept.snapshot,
      ...perimeter,
      propertyInfo: { ...kept.snapshot.propertyInfo, nomeImovel },
    },
  };
  return contentOf(renewed) === contentOf(kept) ? kept : asEdit(renewed);
}

/** Earlier versions wrote this for every lot beside one. */
const unnamedLot = 'Lote vizinho (subdivisão)';

/** Whether a neighbour's name is one that a division wrote, such as "Lote 2 e Lote 3". */
const isLotNames = (text: string, lotNames: ReadonlySet<string>) =>
  text === unnamedLot || (text !== '' && text.split(/, | e /).every((part) => lotNames.has(part)));

const apartMark = ' (divisão anterior)';

/** The names of project and property, with the lot's new number in place of the old one at their end. */
function renewNames(kept: LotProject, fresh: LotProject): { name: string; nomeImovel: string } {
  const [before, after] = [kept.parcel.label, fresh.parcel.label];
  const rename = (name: string) =>
    name === before || name.endsWith(` ${before}`) ? name.slice(0, -before.length) + after : name;
  const { name } = kept;
  return {
    name: rename(name.endsWith(apartMark) ? name.slice(0, -apartMark.length) : name),
    nomeImovel: rename(kept.snapshot.propertyInfo.nomeImovel),
  };
}

/**
 * Takes a project out of the division that no longer has its lot. When there is such a lot again, it gets the project
 * back.
 */
export function setApart({ parentId, ...lot }: SavedProject): SavedProject {
  return asEdit({ ...lot, name: lot.name + apartMark, autoName: false });
}

/** The project as edited just now. Without a sync status it will be uploaded. */
export function asEdit<Project extends SavedProject>({ syncStatus, ...project }: Project) {
  return { ...project, updatedAt: Date.now() };
}
