import type { SavedProject } from '../../project/savedProject';
import { type FormerLots, findGround } from './formerLots';
import { findSideOf, isGroundOf, type PlaneCorner, readGround } from './lotGround';
import { asEdit, isEdited, type LotProject } from './lotRecords';
import { type IsWritten, renewPerimeter } from './renewPerimeter';

interface RenewedLots {
  /** The projects of the lots, those that there were renewed. */
  lots: LotProject[];
  /** Projects in which the user worked and whose lots are no more, taken out of the division. */
  apart: SavedProject[];
  /** Projects of such lots in which nobody worked. */
  unused: SavedProject[];
}

/** What becomes of the projects of former lots, the latest saved first, when the tract is divided anew. */
export function renewLots(
  { parent, lots: former }: FormerLots,
  fresh: readonly LotProject[],
  tract: readonly PlaneCorner[],
): RenewedLots {
  // A lot can have several: the latest in which the user worked goes on.
  const preferred = [...former.filter(isEdited), ...former.filter((lot) => !isEdited(lot))].map((lot) => ({
    lot,
    ground: findGround(lot),
  }));
  const formerNames = new Set(former.map(({ parcel }) => parcel.label));
  // Beyond the tract's own sides lives who was written there, also in a settlement where he is called "Lote 3".
  const isWritten: IsWritten = (neighbour, [from, to]) =>
    neighbour === unnamedLot ||
    (isLotNames(neighbour, formerNames) &&
      findSideOf(tract, { e: (from.e + to.e) / 2, n: (from.n + to.n) / 2 }) < 0);
  const lots = fresh.map((lot) => {
    const kept = preferred.find(({ ground }) => isGroundOf(lot.snapshot.orderedVertices, ground));
    if (!kept) return lot;
    return isEdited(kept.lot) ? renewEdited(kept.lot, lot, isWritten) : renewUnedited(kept.lot, lot);
  });
  const ids = new Set(lots.map(({ id }) => id));
  const replaced = former.filter(({ id, parentId }) => parentId && parentId === parent?.id && !ids.has(id));
  return {
    lots,
    apart: replaced.filter(isEdited).map(setApart),
    unused: replaced.filter((lot) => !isEdited(lot)),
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
function renewEdited(kept: LotProject, fresh: LotProject, isWritten: IsWritten): LotProject {
  const { ground } = kept.parcel;
  const former = ground ? readGround(ground) : [];
  const perimeter = renewPerimeter(kept.snapshot, former, fresh.snapshot, isWritten);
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

/** Whether a neighbour is called like lots of the division, such as "Lote 2 e Lote 3". */
const isLotNames = (text: string, lotNames: ReadonlySet<string>) =>
  text !== '' && text.split(/, | e /).every((part) => lotNames.has(part));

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
function setApart({ parentId, ...lot }: SavedProject): SavedProject {
  return asEdit({ ...lot, name: lot.name + apartMark, autoName: false });
}
