import { liesInGround } from '../../../core/geometry/commonGround';
import { isProjectStored, listProjectHeads, loadProject } from '../../../project/projectStore';
import type { SavedProject } from '../../../project/savedProject';
import type { LotDraft } from './lotDrafts';
import { describeGround, isSameGround, type PlaneCorner, toPlanePoints } from './lotGround';
import { isEdited, isLotProject, isSetApart, type LotProject } from './lotRecords';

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
    liesInGround(toPlanePoints(lot), toPlanePoints(tract)) && !isSameGround(lot, tract);
  const found = listProjectHeads().filter((head) => {
    if (head.parentId && isProjectStored(head.parentId)) return head.parentId === parentId;
    return isLotProject(head) && !isSetApart(head) && isPart(findOutline(head));
  });
  return found.flatMap(({ id }) => loadProject(id) ?? []);
}
