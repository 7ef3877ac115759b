import { haveCommonGround } from '../../core/geometry/commonGround';
import { computeRingAreaEn } from '../../core/ringGeometry';
import { isProjectStored, listProjectHeads, loadProject } from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';
import type { LotDraft } from './lotDrafts';
import { describeGround, isSameGround, type PlaneCorner, toPlanePoints } from './lotGround';
import { isEdited, isLotProject, isSetApart, type LotProject } from './lotRecords';

type Head = Pick<SavedProject, 'id' | 'parcel' | 'subdivision'>;

/** The outline that a division gave a project; earlier versions noted none. */
const findOutline = ({ id, parcel, subdivision }: Head): readonly PlaneCorner[] =>
  (parcel ?? subdivision)?.corners ?? loadProject(id)?.snapshot.orderedVertices ?? [];

const findProject = (heads: readonly Head[], ground: readonly PlaneCorner[]) =>
  heads.find((head) => isSameGround(findOutline(head), ground));

/** The project that a division of the tract left for it; of several, the one whose lots were saved last. */
export function findDividedTract(tract: readonly PlaneCorner[]): SavedProject | undefined {
  const found = findProject(
    listProjectHeads().filter(({ subdivision }) => subdivision),
    tract,
  );
  return found && loadProject(found.id);
}

/** Whether a division left a project for exactly this outline. */
export function isTractStored(tract: readonly PlaneCorner[]): boolean {
  const ground = describeGround(tract);
  return listProjectHeads().some(({ subdivision }) => subdivision?.ground === ground);
}

/** Finds the project that a lot has already: of several, the latest in which the user worked. */
export function createLotFinder(): (lot: Pick<LotDraft, 'parsedData'>) => LotProject | undefined {
  const lots = listProjectHeads().filter(isLotProject);
  const preferred = [...lots.filter(isEdited), ...lots.filter((lot) => !isEdited(lot))].map((lot) => ({
    ...lot,
    corners: findOutline(lot),
  }));
  return ({ parsedData }) => {
    const found = preferred.find(({ corners }) => isSameGround(corners, parsedData.points));
    const project = found && loadProject(found.id);
    return project && isLotProject(project) ? project : undefined;
  };
}

/** The lots that divisions made of a tract: those of its project, and others that were sent alone. */
export function findLotsOf(tract: readonly PlaneCorner[], parentId: string | undefined): SavedProject[] {
  const isPart = (lot: readonly PlaneCorner[]) =>
    computeRingAreaEn(lot) < computeRingAreaEn(tract) &&
    !isSameGround(lot, tract) &&
    haveCommonGround(toPlanePoints(lot), toPlanePoints(tract));
  return listProjectHeads()
    .filter(isLotProject)
    .filter((lot) =>
      lot.parentId && isProjectStored(lot.parentId)
        ? lot.parentId === parentId
        : !isSetApart(lot) && isPart(findOutline(lot)),
    )
    .flatMap(({ id }) => loadProject(id) ?? []);
}
