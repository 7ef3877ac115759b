/*
 * Builds the projects that a division stores, one for the tract and one for each lot. Both kinds
 * start in `beginRingProject`, get their neighbours, and pass through `toRecord`, which stamps
 * them as unedited. From then on `createdAt` and `updatedAt` carry that state: equal means
 * untouched since the division, and `asEdit` moves them apart.
 */
import { sidesOf } from '../../core/geometry/ring';
import type { CompanyInfo, ParsedData, PropertyInfo } from '../../core/records';
import { type BegunProject, beginProject, toSavedProject } from '../../project/openProject';
import type { ParcelInfo, ProjectMeta, SavedProject } from '../../project/savedProject';
import type { LotDraft, Tract } from './lotDrafts';
import { describeGround } from './lotGround';
import { createOuterNeighbourFinder } from './lotNeighbours';

/** The survey with its whole ring as the perimeter. */
export function beginRingProject(
  parsedData: ParsedData,
  origin: ProjectMeta['origin'],
  propertyInfo: PropertyInfo,
): BegunProject {
  const project = beginProject(parsedData, origin);
  // Taken from the begun project, so that the selected ids and the ordered vertices belong to the
  // points it holds.
  const { points } = project.parsedData;
  return {
    ...project,
    selectedIds: new Set(points.map(({ id }) => id)),
    orderedVertices: points,
    propertyInfo,
  };
}

type NewMeta = Partial<ProjectMeta> & Pick<ProjectMeta, 'createdAt'>;

/** A project as it is stored before anything was edited in it; `step` is the screen that it opens with. */
function toRecord(
  project: BegunProject,
  newMeta: NewMeta,
  companyInfo: CompanyInfo,
  step: 'result' | 'property-info',
): SavedProject {
  // What the caller gives replaces the begun meta; the rest stays, such as the id of a lot, for
  // which none is passed.
  const begun = { ...project, meta: { ...project.meta, ...newMeta } };
  // `updatedAt` must come after the spread and equal `createdAt`, or `isEdited` would take a fresh
  // project for one that the user worked in.
  return { ...toSavedProject(begun, companyInfo, step), updatedAt: newMeta.createdAt };
}

/** Whether it was saved again since the division made it. */
export const isEdited = ({ createdAt, updatedAt }: SavedProject) => updatedAt !== createdAt;

/** The project as edited just now. Without a sync status it will be uploaded. */
export function asEdit<Project extends SavedProject>({ syncStatus, ...project }: Project) {
  return { ...project, updatedAt: Date.now() };
}

const untitledTract = 'Área subdividida';

export function toTractRecord(
  { propertyInfo, ring, sides = [] }: Tract,
  outline: ParsedData,
  companyInfo: CompanyInfo,
  meta: Pick<ProjectMeta, 'id' | 'createdAt'>,
): SavedProject {
  const ownName = propertyInfo.nomeImovel.trim();
  // A name of blanks only counts as none: the tract gets the default title, and `autoName` below
  // is true.
  const nomeImovel = ownName || untitledTract;
  const findOuterNeighbour = createOuterNeighbourFinder(sides);
  // The neighbours follow the sides of `ring` but the vertices come from `outline`, so both must
  // have the same corners in the same order.
  const project = {
    ...beginRingProject(outline, 'satellite', { ...propertyInfo, nomeImovel }),
    confrontantes: sidesOf(ring).map(([from, to]) => findOuterNeighbour(from, to)),
  };
  return toRecord(project, { ...meta, name: nomeImovel, autoName: ownName === '' }, companyInfo, 'result');
}

/** The project of a lot. */
export type LotProject = SavedProject & { parcel: ParcelInfo };

export const isLotProject = <Project extends Pick<SavedProject, 'parcel'>>(
  project: Project,
): project is Project & Pick<LotProject, 'parcel'> => project.parcel !== undefined;

export function toLotRecord(
  draft: LotDraft,
  companyInfo: CompanyInfo,
  meta: { createdAt: number; parentId?: string },
): LotProject {
  const { parsedData, propertyInfo, confrontantes } = draft;
  const project = { ...beginRingProject(parsedData, 'subdivision', propertyInfo), confrontantes };
  // Having a `parcel` is what makes `isLotProject` recognise the record as a lot.
  return { ...toRecord(project, meta, companyInfo, 'property-info'), parcel: describeParcel(draft) };
}

/**
 * The ground is sorted as text, so corners (5, 7) and (10, 20) give "10.000 20.000; 5.000 7.000"
 * from either start.
 */
export const describeParcel = ({ index, label, areaM2, color, parsedData }: LotDraft): ParcelInfo => ({
  index,
  label,
  areaM2,
  color,
  ground: describeGround(parsedData.points),
});
