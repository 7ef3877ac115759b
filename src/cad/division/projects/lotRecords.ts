/*
 * Turns a divided tract and its lots into project records, and tells untouched, edited and
 * set-apart ones from each other. Tract and lot both begin as a survey whose whole ring is the
 * perimeter, then get equal creation and update times, which marks them as unedited. Each also
 * notes the outline as divided, so that a later division can find the project and see what the
 * user changed in it.
 */
import { sidesOf } from '../../../core/geometry/ring';
import {
  type CompanyInfo,
  emptySigefData,
  type ParsedData,
  type PropertyInfo,
  type SurveyPoint,
} from '../../../core/records';
import { type BegunProject, beginProject, toSavedProject } from '../../../project/openProject';
import type { ParcelInfo, ProjectMeta, SavedProject, SubdivisionInfo } from '../../../project/savedProject';
import { type LotDraft, type Tract, titleOf } from './lotDrafts';
import { describeGround, nameEnds } from './lotGround';
import { createOuterNeighbourFinder } from './lotNeighbours';

/** The survey with its whole ring as the perimeter, and with what it says of neighbours and registration. */
export function beginRingProject(
  parsedData: ParsedData,
  origin: ProjectMeta['origin'],
  propertyInfo: PropertyInfo,
): BegunProject {
  // Neighbours are listed by side, in the order of the boundaries; a side without one gets an
  // empty text, so the later ones don't shift.
  const project = beginProject(parsedData, origin);
  const { points, boundaries = [], importedSigef } = project.parsedData;
  return {
    ...project,
    confrontantes: boundaries.map(({ confrontante = '' }) => confrontante),
    sigefProvided: { ...emptySigefData, ...importedSigef },
    selectedIds: new Set(points.map(({ id }) => id)),
    orderedVertices: points,
    propertyInfo,
  };
}

/** Whether it was saved again since the division made it. */
export const isEdited = ({ createdAt, updatedAt }: Pick<SavedProject, 'createdAt' | 'updatedAt'>) =>
  updatedAt !== createdAt;

/**
 * Has to stay at the very end of the name: `isSetApart` looks for it there, and `renewProject`
 * strips it when the lot comes back.
 */
export const apartMark = ' (divisão anterior)';

export const isSetApart = ({ name }: Pick<SavedProject, 'name'>) => name.endsWith(apartMark);

/**
 * Takes a project out of the division that no longer has its lot. When there is such a lot again, it gets the project
 * back.
 */
export function setApart({ parentId, syncStatus, ...lot }: SavedProject): SavedProject {
  // Dropping `parentId` unties it from the tract, and without `syncStatus` it is uploaded again.
  // The mark keeps `findLotsOf` from collecting it once more, which would add a second mark.
  return { ...lot, name: lot.name + apartMark, autoName: false, updatedAt: Date.now() };
}

type Meta = Partial<ProjectMeta> & Pick<ProjectMeta, 'createdAt'>;

/**
 * `outline` must be the survey of `ring`, corner for corner: neighbours are found for the ring's
 * sides and then tied to the outline's points.
 */
export function toTractRecord(
  { propertyInfo, sigef, saidBy, ring, sides = [] }: Tract,
  outline: ParsedData,
  companyInfo: CompanyInfo,
  { subdivision, ...meta }: Meta & { subdivision: SubdivisionInfo },
): SavedProject {
  // The title goes into the project's own texts, while `prefilledInfo` keeps the name as given. A
  // name of blanks counts as none, so `autoName` is then true.
  const name = titleOf(propertyInfo);
  const boundaries = nameEnds(sidesOf(ring).map(createOuterNeighbourFinder(sides)), outline.points);
  const said = { boundaries, prefilledInfo: propertyInfo, importedSigef: { ...sigef }, saidBy };
  const survey = { ...outline, ...said };
  const project = beginRingProject(survey, 'satellite', { ...propertyInfo, nomeImovel: name });
  const autoName = !propertyInfo.nomeImovel.trim();
  const divided = { ...subdivision, ...describeOutline(outline.points) };
  return toRecord(project, { ...meta, name, autoName, subdivision: divided }, companyInfo, 'result');
}

/**
 * `corners` lets a renewal see point by point what the user moved or renamed; `ground` is compared
 * with the current vertices to tell whether the perimeter is still the divided one.
 */
const describeOutline = (points: readonly SurveyPoint[]) => ({
  corners: points.map(({ id, name, e, n }) => ({ id, name, e, n })),
  ground: describeGround(points),
});

/** A project as it is stored before anything was edited in it. */
const toRecord = (
  project: BegunProject,
  meta: Meta,
  companyInfo: CompanyInfo,
  step: string,
): SavedProject => ({
  ...toSavedProject({ ...project, meta: { ...project.meta, ...meta } }, companyInfo, step),
  updatedAt: meta.createdAt,
});

/** The project of a lot. */
export type LotProject = SavedProject & { parcel: ParcelInfo };

export const isLotProject = <Project extends Pick<SavedProject, 'parcel'>>(
  project: Project,
): project is Project & Pick<LotProject, 'parcel'> => project.parcel !== undefined;

export function toLotRecord(draft: LotDraft, companyInfo: CompanyInfo, meta: Meta): LotProject {
  const project = beginRingProject(draft.parsedData, 'subdivision', draft.propertyInfo);
  return { ...toRecord(project, meta, companyInfo, 'property-info'), parcel: describeParcel(draft) };
}

/**
 * The outline is noted apart from the snapshot's vertices, so the lot can still be found after its
 * perimeter was edited.
 */
export const describeParcel = ({ index, label, areaM2, color, parsedData }: LotDraft): ParcelInfo => ({
  index,
  label,
  areaM2,
  color,
  ...describeOutline(parsedData.points),
});
