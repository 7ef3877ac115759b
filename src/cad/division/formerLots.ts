import { haveCommonGround } from '../../core/geometry/commonGround';
import { computeRingAreaEn } from '../../core/ringGeometry';
import { listProjectHeads, loadProject } from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';
import type { LotDraft } from './lotDrafts';
import { isAmong, isGroundOf, type PlaneCorner, readGround } from './lotGround';
import { isLotProject, type LotProject } from './lotRecords';

type Draft = Pick<LotDraft, 'parsedData'>;

/** The saved lots without their surveys, the latest saved first. */
const listLots = () => listProjectHeads().filter(isLotProject);

const loadLots = (lots: readonly Pick<LotProject, 'id'>[]): LotProject[] =>
  lots.flatMap(({ id }) => loadProject(id) ?? []).filter(isLotProject);

/** The corners that the division gave a lot; versions that noted none left them as they were. */
export const findGround = ({ id, parcel }: Pick<LotProject, 'id' | 'parcel'>): readonly PlaneCorner[] =>
  parcel.ground ? readGround(parcel.ground) : (loadProject(id)?.snapshot.orderedVertices ?? []);

/** A corner of the tract that was corrected since changes its area by less, a part that is divided alone by more. */
const mostCorrectedShare = 0.05;

const toPlanePoints = (corners: readonly PlaneCorner[]) => corners.map(({ e, n }) => ({ x: e, y: n }));

/** The project that a division of the tract left for it; of several, the one whose lots were saved last. */
export function findDividedTract(tract: readonly PlaneCorner[]): SavedProject | undefined {
  const areaM2 = computeRingAreaEn(tract);
  const parentIds = new Set(listLots().flatMap(({ parentId }) => parentId ?? []));
  for (const id of parentIds) {
    const project = loadProject(id);
    const corners = project?.snapshot.orderedVertices ?? [];
    const shared = corners.filter((corner) => isAmong(tract, corner));
    const changedM2 = Math.abs(computeRingAreaEn(corners) - areaM2);
    const isAlike = 2 * shared.length > corners.length && changedM2 < mostCorrectedShare * areaM2;
    // The other half of a farm can have as many corners in common, along a stream.
    if (isAlike && haveCommonGround(toPlanePoints(corners), toPlanePoints(tract))) return project;
  }
  return undefined;
}

/** Whether a division left a project for exactly this outline. */
export const isTractStored = (tract: readonly PlaneCorner[]): boolean =>
  listProjectHeads().some(({ subdivision }) => {
    const corners = subdivision?.ground ? readGround(subdivision.ground) : [];
    return corners.length === tract.length && corners.every((corner) => isAmong(tract, corner));
  });

export interface FormerLots {
  parent?: SavedProject;
  lots: LotProject[];
}

/**
 * The projects of the tract's latest division, and others that its lots already have: of a lot that was sent alone, or
 * of a part that was divided alone.
 */
export function findFormerLots(tract: readonly PlaneCorner[], drafts: readonly Draft[]): FormerLots {
  const parent = findDividedTract(tract);
  const former = listLots().filter((lot) => {
    if (parent && lot.parentId === parent.id) return true;
    const ground = findGround(lot);
    return drafts.some(({ parsedData }) => isGroundOf(parsedData.points, ground));
  });
  return { parent, lots: loadLots(former) };
}

/** The project that a lot has already. */
export function findLotProject({ parsedData }: Draft): LotProject | undefined {
  const lot = listLots().find((saved) => isGroundOf(parsedData.points, findGround(saved)));
  return lot && loadLots([lot])[0];
}
