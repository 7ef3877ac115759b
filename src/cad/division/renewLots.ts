import type { SurveyPoint } from '../../core/records';
import { computeRingAreaEn } from '../../core/ringGeometry';
import { listProjectHeads, loadProject } from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';
import type { LotDraft } from './lotProjects';

type PlaneCorner = Pick<SurveyPoint, 'e' | 'n'>;

/** As documents print them. */
const printCorners = (points: readonly PlaneCorner[]) =>
  points.map(({ e, n }) => `${e.toFixed(3)} ${n.toFixed(3)}`);

/** The corners, whichever comes first. */
export function describeGround(points: readonly PlaneCorner[]): string {
  return printCorners(points).sort().join('; ');
}

const groundOf = ({ parcel, snapshot }: SavedProject) =>
  parcel?.ground ?? describeGround(snapshot.orderedVertices);

interface FormerLots {
  parent?: SavedProject;
  lots: SavedProject[];
}

const loadLots = () => listProjectHeads().flatMap(({ id, parcel }) => (parcel && loadProject(id)) || []);

/** A corner of the tract that was corrected since changes its area by less, a part that is divided alone by more. */
const mostCorrectedShare = 0.05;

/**
 * The latest projects of the tract's division, and those that these lots have beside it: sent alone, or from the division
 * of a part.
 */
export function findFormerLots(
  tract: readonly PlaneCorner[],
  drafts: readonly Pick<LotDraft, 'parsedData'>[],
): FormerLots {
  const corners = new Set(printCorners(tract));
  const areaM2 = computeRingAreaEn(tract);
  const isOfTract = ({ snapshot: { orderedVertices } }: SavedProject) => {
    const shared = printCorners(orderedVertices).filter((corner) => corners.has(corner));
    const changedM2 = Math.abs(computeRingAreaEn(orderedVertices) - areaM2);
    return 2 * shared.length > orderedVertices.length && changedM2 < mostCorrectedShare * areaM2;
  };
  const saved = loadLots();
  const parentIds = new Set(saved.flatMap(({ parentId }) => parentId ?? []));
  const parent = [...parentIds].flatMap((id) => loadProject(id) ?? []).find(isOfTract);
  const grounds = new Set(drafts.map(({ parsedData }) => describeGround(parsedData.points)));
  const isOfParent = ({ parentId }: SavedProject) => parent !== undefined && parentId === parent.id;
  return { parent, lots: saved.filter((lot) => isOfParent(lot) || grounds.has(groundOf(lot))) };
}

/** The project that a lot has already. */
export function findLotProject({ parsedData }: Pick<LotDraft, 'parsedData'>): SavedProject | undefined {
  const ground = describeGround(parsedData.points);
  return loadLots().find((lot) => groundOf(lot) === ground);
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
  const { propertyInfo, companyInfo, confrontantes } = snapshot;
  return JSON.stringify([name, parentId, parcel, propertyInfo, companyInfo, confrontantes]);
};

function renewUnedited(kept: SavedProject, fresh: SavedProject): SavedProject {
  return contentOf(kept) === contentOf(fresh) ? kept : { ...fresh, id: kept.id };
}

/** What the user wrote stays; the numbers that the lots got anew are those of the division. */
function renewEdited(kept: SavedProject, fresh: SavedProject, lotNames: ReadonlySet<string>): SavedProject {
  const { propertyInfo, confrontantes, orderedVertices } = kept.snapshot;
  const [before, after] = [kept.parcel!.label, fresh.parcel!.label];
  const rename = (name: string) =>
    name === before || name.endsWith(` ${before}`) ? name.slice(0, -before.length) + after : name;
  const sides = new Map(
    fresh.snapshot.confrontantes.map((name, i) => [sideKey(fresh.snapshot.orderedVertices, i), name]),
  );
  const renewed: SavedProject = {
    ...kept,
    name: rename(kept.name),
    parentId: fresh.parentId,
    parcel: fresh.parcel,
    snapshot: {
      ...kept.snapshot,
      propertyInfo: { ...propertyInfo, nomeImovel: rename(propertyInfo.nomeImovel) },
      confrontantes: confrontantes.map((name, i) => {
        const isOfDivision = name !== '' && name.split(' e ').every((part) => lotNames.has(part));
        return (isOfDivision && sides.get(sideKey(orderedVertices, i))) || name;
      }),
    },
  };
  return contentOf(renewed) === contentOf(kept) ? kept : asEdit(renewed);
}

const sideKey = (ring: readonly SurveyPoint[], side: number) =>
  describeGround([ring[side]!, ring[(side + 1) % ring.length]!]);

/** A project of its own, whose lot was divided otherwise since. */
export function setApart({ parentId, parcel, ...lot }: SavedProject): SavedProject {
  return asEdit({ ...lot, name: `${lot.name} (divisão anterior)`, autoName: false });
}

/** Saved without its sync status it waits for its upload. */
export function asEdit({ syncStatus, ...project }: SavedProject): SavedProject {
  return { ...project, updatedAt: Date.now() };
}
