import type { SurveyPoint } from '../../core/records';
import { computeRingAreaEn } from '../../core/ringGeometry';
import { listProjectHeads, loadProject } from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';
import type { LotDraft } from './lotProjects';

type PlaneCorner = Pick<SurveyPoint, 'e' | 'n'>;

/** As documents print them. */
const printCorners = (points: readonly PlaneCorner[]) =>
  points.map(({ e, n }) => `${e.toFixed(3)} ${n.toFixed(3)}`);

/** Earlier versions put a corner up to a millimetre elsewhere. */
const sameCornerM = 0.002;

const isSameCorner = (a: PlaneCorner, b: PlaneCorner) =>
  Math.abs(a.e - b.e) < sameCornerM && Math.abs(a.n - b.n) < sameCornerM;

const isAmong = (corners: readonly PlaneCorner[], corner: PlaneCorner) =>
  corners.some((other) => isSameCorner(other, corner));

/** The corners, whichever comes first. */
export function describeGround(points: readonly PlaneCorner[]): string {
  return printCorners(points).sort().join('; ');
}

const groundOf = ({ parcel, snapshot }: SavedProject) =>
  parcel?.ground ?? describeGround(snapshot.orderedVertices);

/** A lot of a version that noted no ground, with that of the draft on which it lies. */
function withGround(lot: SavedProject, drafts: readonly Pick<LotDraft, 'parsedData'>[]): SavedProject {
  const { parcel, snapshot } = lot;
  const vertices = snapshot.orderedVertices;
  if (!parcel || parcel.ground) return lot;
  const draft = drafts.find(
    ({ parsedData: { points } }) =>
      points.length === vertices.length && vertices.every((vertex) => isAmong(points, vertex)),
  );
  return draft ? { ...lot, parcel: { ...parcel, ground: describeGround(draft.parsedData.points) } } : lot;
}

interface FormerLots {
  parent?: SavedProject;
  lots: SavedProject[];
}

const loadLots = () => listProjectHeads().flatMap(({ id, parcel }) => (parcel && loadProject(id)) || []);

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
 * The projects of the tract's latest division, and those that these lots have beside it: sent alone, or from the division
 * of a part.
 */
export function findFormerLots(
  tract: readonly PlaneCorner[],
  drafts: readonly Pick<LotDraft, 'parsedData'>[],
): FormerLots {
  const saved = loadLots().map((lot) => withGround(lot, drafts));
  const parent = findDividedTract(tract, saved);
  const grounds = new Set(drafts.map(({ parsedData }) => describeGround(parsedData.points)));
  const isOfParent = ({ parentId }: SavedProject) => parent !== undefined && parentId === parent.id;
  return { parent, lots: saved.filter((lot) => isOfParent(lot) || grounds.has(groundOf(lot))) };
}

/** The project that a lot has already. */
export function findLotProject(draft: Pick<LotDraft, 'parsedData'>): SavedProject | undefined {
  const ground = describeGround(draft.parsedData.points);
  return loadLots().find((lot) => groundOf(withGround(lot, [draft])) === ground);
}

/** Whether it was saved again since the division made it. */
export const isEdited = ({ createdAt, updatedAt }: SavedProject) => updatedAt !== createdAt;

/** The projects of the lots, those that there were renewed, and those of the same division whose lots are no more. */
export function renewLots({ parent, lots: former }: FormerLots, fresh: readonly SavedProject[]) {
  // Of several that a lot has, the latest that the user worked on.
  const latestLast = [...former.filter(isEdited), ...former.filter((lot) => !isEdited(lot))].reverse();
  const keptOf = new Map(latestLast.map((lot) => [groundOf(lot), lot]));
  const formerNames = new Set(former.map(({ parcel }) => parcel!.label));
  const lots = fresh.map((lot) => {
    const kept = keptOf.get(groundOf(lot));
    if (!kept) return lot;
    return isEdited(kept) ? renewEdited(kept, lot, formerNames) : renewUnedited(kept, lot);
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

function renewUnedited(kept: SavedProject, fresh: SavedProject): SavedProject {
  return contentOf(kept) === contentOf(fresh) ? kept : { ...fresh, id: kept.id };
}

/** Earlier versions wrote this for every lot beside one. */
const unnamedLot = 'Lote vizinho (subdivisão)';

/** What the user wrote stays; the numbers that the lots got anew are those of the division. */
function renewEdited(kept: SavedProject, fresh: SavedProject, lotNames: ReadonlySet<string>): SavedProject {
  const { propertyInfo, confrontantes, orderedVertices } = kept.snapshot;
  const [before, after] = [kept.parcel!.label, fresh.parcel!.label];
  const rename = (name: string) =>
    name === before || name.endsWith(` ${before}`) ? name.slice(0, -before.length) + after : name;
  const nomeImovel = rename(propertyInfo.nomeImovel);
  const name = rename(kept.name.endsWith(apartMark) ? kept.name.slice(0, -apartMark.length) : kept.name);
  const renewed: SavedProject = {
    ...kept,
    name,
    autoName: kept.autoName || name === nomeImovel,
    parentId: fresh.parentId,
    parcel: fresh.parcel,
    snapshot: {
      ...kept.snapshot,
      propertyInfo: { ...propertyInfo, nomeImovel },
      confrontantes: confrontantes.map((name, i) => {
        const isOfDivision =
          name === unnamedLot || (name !== '' && name.split(/, | e /).every((part) => lotNames.has(part)));
        const next = orderedVertices[(i + 1) % orderedVertices.length]!;
        return (isOfDivision && findNeighbour(fresh.snapshot, [orderedVertices[i]!, next])) || name;
      }),
    },
  };
  return contentOf(renewed) === contentOf(kept) ? kept : asEdit(renewed);
}

/** Who lives beyond the side between two corners, whichever comes first. */
function findNeighbour(
  { orderedVertices, confrontantes }: SavedProject['snapshot'],
  ends: readonly PlaneCorner[],
): string | undefined {
  const side = orderedVertices.findIndex(
    (from, i) => isAmong(ends, from) && isAmong(ends, orderedVertices[(i + 1) % orderedVertices.length]!),
  );
  return confrontantes[side];
}

const apartMark = ' (divisão anterior)';

/** A project of its own, whose lot was divided otherwise since. It comes back with the lot. */
export function setApart({ parentId, ...lot }: SavedProject): SavedProject {
  return asEdit({ ...lot, name: lot.name + apartMark, autoName: false });
}

/** Saved without its sync status it waits for its upload. */
export function asEdit({ syncStatus, ...project }: SavedProject): SavedProject {
  return { ...project, updatedAt: Date.now() };
}
