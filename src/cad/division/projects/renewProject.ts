import { beginRingAt } from '../../../core/geometry/ring';
import { newId } from '../../../core/newId';
import {
  emptySigefData,
  type ImportedBoundary,
  type PropertyInfo,
  type SurveyPoint,
} from '../../../core/records';
import {
  type BoundaryFacts,
  boundaryPairKey,
  describeSides,
  indexBoundaries,
} from '../../../core/survey/confrontantes';
import { sameProjectContent } from '../../../project/projectVersions';
import type { DividedCorner, ProjectSnapshot, SavedProject } from '../../../project/savedProject';
import { hasOwnName, titleOf } from './lotDrafts';
import {
  carryBoundaries,
  describeGround,
  findNearest,
  followCorners,
  nameEnds,
  turnAlike,
} from './lotGround';
import { apartMark, isEdited } from './lotRecords';

/**
 * The project of a lot or a tract, with what the latest division says of its land. A record holds what the division said
 * (`prefilledInfo`, `boundaries`, `corners`): where the project says something else, the user typed it, and it stays.
 */
export function renewProject<Project extends SavedProject>(kept: Project, fresh: Project): Project {
  const { snapshot } = kept;
  const [before, now] = [snapshot.parsedData, fresh.snapshot.parsedData];
  const isSameSource = hasSameSource(kept, fresh);
  const prefilledInfo = renewSaid(before.prefilledInfo, now.prefilledInfo, isSameSource);
  const importedSigef = renewSaid(before.importedSigef, now.importedSigef, isSameSource);
  const saidBy = isSameSource ? now.saidBy : undefined;
  const propertyInfo = renewTexts(
    snapshot.propertyInfo,
    before.prefilledInfo && withTitle(before.prefilledInfo, kept),
    withTitle(prefilledInfo, fresh),
  );
  // The lot's number stands at the end of names that the user changed, too.
  const [label, newLabel = ''] = [kept.parcel?.label, fresh.parcel?.label];
  const renumber = (name: string) =>
    label && name.endsWith(label) ? name.slice(0, -label.length) + newLabel : name;
  const nomeImovel = renumber(propertyInfo.nomeImovel);
  const ownName = kept.name.replace(apartMark, '');
  const isNamedAlike = kept.autoName || ownName === snapshot.propertyInfo.nomeImovel;

  const { corners, ...perimeter } = renewPerimeter(kept, fresh);
  const renewed: Project = {
    ...kept,
    name: isNamedAlike ? nomeImovel : renumber(ownName),
    autoName: isNamedAlike && (kept.autoName || fresh.autoName),
    parentId: fresh.parentId,
    parcel: fresh.parcel && { ...fresh.parcel, corners },
    subdivision: fresh.subdivision && { ...fresh.subdivision, corners },
    pointCount: perimeter.orderedVertices.length,
    snapshot: {
      ...snapshot,
      ...perimeter,
      parsedData: { ...perimeter.parsedData, prefilledInfo, importedSigef, saidBy },
      propertyInfo: { ...propertyInfo, nomeImovel },
      sigefProvided: renewTexts(
        snapshot.sigefProvided ?? emptySigefData,
        before.importedSigef,
        importedSigef,
      ),
      companyInfo: isEdited(kept) ? snapshot.companyInfo : fresh.snapshot.companyInfo,
    },
  };
  if (sameProjectContent(renewed, kept)) return kept;
  // Without a sync status it will be uploaded.
  const { createdAt, updatedAt } = isEdited(kept) ? { ...kept, updatedAt: Date.now() } : fresh;
  return { ...renewed, createdAt, updatedAt, syncStatus: undefined };
}

const withTitle = (info: Partial<PropertyInfo>, { parcel }: SavedProject) => ({
  ...info,
  nomeImovel: titleOf(info, parcel),
});

/**
 * Whether the project that describes the tract now said all that is known of it: itself, or as the tract's own, which was
 * told the same. Only then was cleared what it leaves blank; another one may never have known it.
 */
function hasSameSource({ parentId, snapshot }: SavedProject, fresh: SavedProject): boolean {
  const { saidBy } = fresh.snapshot.parsedData;
  return saidBy !== undefined && (saidBy === snapshot.parsedData.saidBy || saidBy === parentId);
}

/** What is said of the tract now and, of what isn't, what was said before, unless that was cleared. */
function renewSaid<Texts extends object>(
  before: Texts | undefined,
  now: Partial<Texts> = {},
  isSameSource: boolean,
): Texts {
  const former = Object.entries(before ?? {}).map(([name, text]) => [name, isSameSource ? '' : text]);
  const known = Object.entries(now).filter(([, text]) => text);
  return Object.fromEntries([...former, ...known]);
}

/** The texts as the division says them now, but for those that the user had typed in place of the former ones. */
const renewTexts = <Texts extends object>(
  own: Texts,
  before: Partial<Texts> = {},
  now: Partial<Texts> = {},
) => {
  const typed = Object.entries(own).filter(
    ([name, text]) => (text ?? '') !== (before[name as keyof Texts] ?? ''),
  );
  return { ...own, ...now, ...Object.fromEntries(typed) } as Texts;
};

/** Whether a tract's project has the outline of the latest division, and no perimeter that was changed in the project. */
export const hasDividedOutline = ({ subdivision, snapshot }: SavedProject): boolean =>
  subdivision?.ground === describeGround(snapshot.orderedVertices);

export type Perimeter = Pick<
  ProjectSnapshot,
  'parsedData' | 'selectedIds' | 'orderedVertices' | 'confrontantes'
>;

/** The division's corners and neighbours, running and beginning as the user's perimeter does. */
export function renewPerimeter(
  kept: SavedProject,
  fresh: SavedProject,
): Perimeter & { corners: DividedCorner[] } {
  const { parsedData, orderedVertices, selectedIds } = kept.snapshot;
  const outline = fresh.snapshot.orderedVertices;
  if (orderedVertices.length < 3) return { ...kept.snapshot, corners: cornersOf(fresh) ?? [] };
  const made = findCorners(kept);
  const points = new Map([...parsedData.points, ...orderedVertices].map((point) => [point.id, point]));
  const vertices = renewCorners(made, outline, points);
  const corners = outline.map(({ name, e, n }, i) => ({ id: vertices[i]!.id, name, e, n }));
  // The list of lots says that the two differ, and the user decides which of them holds.
  if (kept.subdivision && !hasDividedOutline(kept)) return { ...kept.snapshot, corners };

  const usedIds = new Set(orderedVertices.map(({ id }) => id));
  const chosen = vertices.filter(({ id }) => usedIds.has(id) || !points.has(id));
  const turned = turnAlike(chosen.length < 3 ? vertices : chosen, orderedVertices);
  const ring = beginRingAt(turned, findNearest(turned, orderedVertices[0]!));
  const ringIds = new Set(ring.map(({ id }) => id));

  const renewed = new Map(vertices.map((vertex) => [vertex.id, vertex]));
  const madeIds = new Set(made.map(({ id }) => id));
  // What was surveyed stays among the points when the outline leaves it.
  const isKept = (point: SurveyPoint) =>
    !madeIds.has(point.id) || (hasOwnName(point) && point.source !== 'divided');
  const formerPoints = parsedData.points.flatMap(
    (point) => renewed.get(point.id) ?? (isKept(point) ? point : []),
  );
  const { boundaries = [], preserveVertexNames } = fresh.snapshot.parsedData;
  const sides = carryBoundaries(vertices, nameEnds(boundaries, vertices), ring);
  const neighbours = renewNeighbours(kept, sides, ring, hasSameSource(kept, fresh));
  return {
    corners,
    parsedData: {
      ...parsedData,
      points: [...formerPoints, ...vertices.filter(({ id }) => !points.has(id))],
      boundaries: neighbours.boundaries,
      preserveVertexNames,
    },
    selectedIds: [...new Set([...selectedIds.filter((id) => ringIds.has(id)), ...ringIds])],
    orderedVertices: ring,
    confrontantes: neighbours.confrontantes,
  };
}

/** The outline's corners, those that the project has under its ids and with the names that the user gave them. */
function renewCorners(
  made: readonly DividedCorner[],
  outline: readonly SurveyPoint[],
  points: ReadonlyMap<string, SurveyPoint>,
): SurveyPoint[] {
  const names = new Set(outline.map(({ name }) => name));
  return followCorners(made, outline).map(({ was }, i) => {
    const corner = outline[i]!;
    const point = was && points.get(was.id);
    if (!point) return { ...corner, id: newId('sat') };
    if (point.e !== was.e || point.n !== was.n) return point;
    const isRenamed = point.name !== was.name && !names.has(point.name);
    return { ...corner, id: point.id, name: isRenamed ? point.name : corner.name };
  });
}

/** What the division says of the ring's sides, with the names that the user typed over them. */
function renewNeighbours(
  kept: SavedProject,
  now: readonly (BoundaryFacts | undefined)[],
  ring: readonly SurveyPoint[],
  isSameSource: boolean,
): { boundaries: ImportedBoundary[]; confrontantes: string[] } {
  const { orderedVertices, confrontantes } = kept.snapshot;
  const known = findKnownSides(kept);
  const said = indexBoundaries(known);
  const isTyped = ({ fromPointId, toPointId, confrontante }: ImportedBoundary) =>
    confrontante !== (said.get(boundaryPairKey(fromPointId, toPointId) ?? '')?.confrontante ?? '');
  const typedSides = describeSides(orderedVertices, confrontantes).filter(isTyped);
  const typed = carryBoundaries(orderedVertices, typedSides, ring);
  const before = carryBoundaries(orderedVertices, known, ring);
  const sides = now.map((side, i) => {
    const isSaid = isSameSource ? side?.confrontante !== undefined : side?.confrontante;
    return isSaid || before[i]?.isLot ? side : (before[i] ?? side);
  });
  return {
    boundaries: nameEnds(sides, ring),
    confrontantes: sides.map((side, i) => typed[i]?.confrontante ?? side?.confrontante ?? ''),
  };
}

const cornersOf = ({ parcel, subdivision }: SavedProject) => (parcel ?? subdivision)?.corners;

/** Earlier versions noted no corners of the division: its names are numbers, and all others the user's. */
const findCorners = (project: SavedProject): readonly DividedCorner[] =>
  cornersOf(project) ??
  project.snapshot.orderedVertices.map((vertex) => ({
    ...vertex,
    name: /^[DP]\d+$/.test(vertex.name) ? vertex.name : '',
  }));

/** Nor did they note what the division wrote: lots' names are taken for its own, and all else for the user's. */
function findKnownSides(project: SavedProject): readonly ImportedBoundary[] {
  const { parsedData, orderedVertices, confrontantes } = project.snapshot;
  if (cornersOf(project)) return parsedData.boundaries ?? [];
  return describeSides(orderedVertices, confrontantes).filter(({ confrontante = '' }) =>
    /^(Lote|Remanescente)\b/.test(confrontante),
  );
}
