import { sidesOf } from '../geometry/ring';
import type { ImportedBoundary, SurveyPoint } from '../records';
import { joinWords, removeAccents, trimOrEmpty } from '../texts';

/** What is known of the neighbours along the sides of a perimeter, found again by the ids of their ends. */

/** Names a side whatever its direction; nothing when an id is blank. */
export function boundaryPairKey(idA: string, idB: string): string | undefined {
  const [a, b] = [idA.trim(), idB.trim()];
  return a && b ? sideKey(a, b) : undefined;
}

/** The length keeps apart ids that hold the separator. */
function sideKey(idA: string, idB: string): string {
  const [first, second] = idA < idB ? [idA, idB] : [idB, idA];
  return `${first.length}:${first}|${second}`;
}

/** Takes the neighbour texts of the old ring, and under them those of the source file, to the sides of the new one. */
export function carryConfrontantes(
  oldRing: readonly { id: string }[],
  newRing: readonly { id: string }[],
  oldTexts: readonly string[],
  boundaries: readonly ImportedBoundary[] = [],
): string[] {
  const ofFile = boundaries.map(({ fromPointId, toPointId, confrontante = '' }) => ({
    key: sideKey(fromPointId, toPointId),
    text: confrontante,
  }));
  const ofOldRing = sideKeys(oldRing).map((key, i) => ({ key, text: oldTexts[i] }));
  const textBySide = new Map(
    [...ofFile, ...ofOldRing].flatMap(({ key, text }) => (text === undefined ? [] : [[key, text]])),
  );
  return sideKeys(newRing).map((key) => textBySide.get(key) ?? '');
}

function sideKeys(ring: readonly { id: string }[]): string[] {
  if (ring.length < 2) return [];
  return sidesOf(ring).map(([from, to]) => sideKey(from.id, to.id));
}

export function indexBoundaries(boundaries: readonly ImportedBoundary[]): Map<string, ImportedBoundary> {
  const bySide = new Map<string, ImportedBoundary>();
  for (const boundary of boundaries) {
    const key = boundaryPairKey(boundary.fromPointId, boundary.toPointId);
    if (key) bySide.set(key, boundary);
  }
  return bySide;
}

/** What lies beyond a side, whichever side it is. */
export type BoundaryFacts = Omit<ImportedBoundary, 'fromPointId' | 'toPointId'>;

/**
 * What lies beyond a side that runs along all of these: the names of all, and of the rest what they have in common. No
 * name is blank unless all are.
 */
export function joinBoundaries(sides: readonly BoundaryFacts[]): BoundaryFacts {
  const [first] = sides;
  const names = sides.map(({ confrontante }) => trimOrEmpty(confrontante)).filter(Boolean);
  const common = <Fact extends keyof BoundaryFacts>(fact: Fact) =>
    sides.every((side) => side[fact] === first?.[fact]) ? first?.[fact] : undefined;
  return {
    confrontante: common('confrontante') ?? (joinWords([...new Set(names)]) || undefined),
    boundaryType: common('boundaryType'),
    neighborCns: common('neighborCns'),
    neighborMatricula: common('neighborMatricula'),
    isLot: common('isLot'),
  };
}

/** The sides as their source describes them, with the neighbours as the project names them now. */
export function describeSides(
  ring: readonly Pick<SurveyPoint, 'id'>[],
  confrontantes: readonly string[],
  boundaries: readonly ImportedBoundary[] = [],
): ImportedBoundary[] {
  const known = indexBoundaries(boundaries);
  return sidesOf(ring).map(([{ id: fromPointId }, { id: toPointId }], side) => {
    const described = known.get(boundaryPairKey(fromPointId, toPointId) ?? '');
    const confrontante = confrontantes[side] ?? '';
    return {
      ...described,
      ...findRegistration(described, confrontante),
      fromPointId,
      toPointId,
      confrontante,
    };
  });
}

/**
 * The CNS and matrícula that the file gives for a side's neighbour. They hold only while the side still has that
 * neighbour; a name entered where the file has none completes its neighbour.
 */
export function findRegistration(side: ImportedBoundary | undefined, confrontante: string) {
  const named = trimOrEmpty(side?.confrontante);
  const isSame = named === '' || foldName(named) === foldName(confrontante);
  return {
    neighborCns: isSame ? side?.neighborCns : undefined,
    neighborMatricula: isSame ? side?.neighborMatricula : undefined,
  };
}

/** "S.A.", "S/A" and "SA" are one company; numbers stay apart. */
const foldName = (name: string) =>
  removeAccents(name)
    .replace(/\s+/g, ' ')
    .trim()
    .toUpperCase()
    .replace(/(?<=[A-Z])[./](?=[A-Z ]|$)/g, '');
