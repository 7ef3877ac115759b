import type { SurveyPoint } from '../../core/records';
import { listProjectHeads, loadProject } from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';
import type { LotDraft } from './lotProjects';

/** The corners as documents print them, whichever comes first. */
export function describeGround(points: readonly Pick<SurveyPoint, 'e' | 'n'>[]): string {
  return points
    .map(({ e, n }) => `${e.toFixed(3)} ${n.toFixed(3)}`)
    .sort()
    .join('; ');
}

const groundOf = ({ parcel, snapshot }: SavedProject) =>
  parcel?.ground ?? describeGround(snapshot.orderedVertices);

interface FormerLots {
  parent?: SavedProject;
  lots: SavedProject[];
}

const loadLots = () => listProjectHeads().flatMap(({ id, parcel }) => (parcel && loadProject(id)) || []);

/** The latest projects of a division that has one of these lots, and of lots that were sent alone. */
export function findFormerLots(drafts: readonly Pick<LotDraft, 'parsedData'>[]): FormerLots {
  const grounds = new Set(drafts.map(({ parsedData }) => describeGround(parsedData.points)));
  const saved = loadLots();
  const known = saved.filter((lot) => grounds.has(groundOf(lot)));
  const parentId = known.find((lot) => lot.parentId)?.parentId;
  return {
    parent: parentId === undefined ? undefined : loadProject(parentId),
    lots: saved.filter((lot) => (lot.parentId ? lot.parentId === parentId : known.includes(lot))),
  };
}

/** The project that a lot has already. */
export function findLotProject({ parsedData }: Pick<LotDraft, 'parsedData'>): SavedProject | undefined {
  const ground = describeGround(parsedData.points);
  return loadLots().find((lot) => groundOf(lot) === ground);
}

/** Whether it was saved again since the division made it. */
export const isEdited = ({ createdAt, updatedAt }: SavedProject) => updatedAt !== createdAt;

/** The projects of the lots, those that there were renewed, and those whose lots are no more. */
export function renewLots(former: readonly SavedProject[], fresh: readonly SavedProject[]) {
  const left = new Map(former.map((lot) => [groundOf(lot), lot]));
  const formerNames = new Set(former.map(({ parcel }) => parcel!.label));
  const lots = fresh.map((lot) => {
    const kept = left.get(groundOf(lot));
    left.delete(groundOf(lot));
    if (!kept) return lot;
    return isEdited(kept) ? renewEdited(kept, lot, formerNames) : renewUnedited(kept, lot);
  });
  return { lots, replaced: former.filter((lot) => left.get(groundOf(lot)) === lot) };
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
