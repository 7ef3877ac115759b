import type { PlanePoint } from '../core/geometry/ring';
import { squaredDistanceToSegment } from '../core/geometry/segment';
import type { CadText } from './cadRecords';

interface NearText {
  /** Position among the texts. */
  text: number;
  distance: number;
}

/**
 * Names corners by the texts beside them, each text one corner at most, so that all together stand as near as they can:
 * between short sides a text may begin nearer to the next corner than to its own.
 */
export function nameCornersByTexts(
  corners: readonly PlanePoint[],
  texts: readonly CadText[],
  radius: number,
): (string | undefined)[] {
  const near = findNearTexts(corners, texts, radius);
  const textOf: (number | undefined)[] = corners.map(() => undefined);
  const cornerOf = new Map<number, number>();
  const assign = (corner: number, text: number | undefined) => {
    textOf[corner] = text;
    if (text !== undefined) cornerOf.set(text, corner);
  };

  const pairs = near.flatMap((candidates, corner) =>
    candidates.map((candidate) => ({ corner, ...candidate })),
  );
  pairs.sort((a, b) => a.distance - b.distance || a.corner - b.corner || a.text - b.text);
  for (const { corner, text } of pairs) {
    if (textOf[corner] === undefined && !cornerOf.has(text)) assign(corner, text);
  }

  /** A corner without a name counts as if its text stood at the end of the reach. */
  const distanceTo = (corner: number, text: number | undefined) =>
    near[corner]!.find((candidate) => candidate.text === text)?.distance ?? radius;
  /** Takes a text from another corner where that brings both together nearer to theirs. */
  const improve = (corner: number): boolean => {
    const own = textOf[corner];
    for (const { text, distance } of near[corner]!) {
      const other = cornerOf.get(text);
      if (other === undefined || other === corner) continue;
      const spare = near[other]!.find((candidate) => candidate.text === own || !cornerOf.has(candidate.text));
      const before = distanceTo(corner, own) + distanceTo(other, text);
      if (distance + (spare?.distance ?? radius) >= before - radius * 1e-6) continue;
      if (own !== undefined) cornerOf.delete(own);
      assign(corner, text);
      assign(other, spare?.text);
      return true;
    }
    return false;
  };
  for (let round = 0; round < mostRounds; round++) {
    const changes = corners.filter((_, corner) => near[corner]!.length > 0 && improve(corner));
    if (changes.length === 0) break;
  }
  return textOf.map((text) => (text === undefined ? undefined : texts[text]!.content));
}

const mostRounds = 20;

/** For each corner the texts within reach, the nearest first. */
function findNearTexts(
  corners: readonly PlanePoint[],
  texts: readonly CadText[],
  radius: number,
): NearText[][] {
  const spans = texts
    .map(
      (
        {
          x,
          y,
          body = [
            { x, y },
            { x, y },
          ],
        },
        text,
      ) => {
        const [from, to] = body;
        return { text, from, to, left: Math.min(from.x, to.x), right: Math.max(from.x, to.x) };
      },
    )
    .sort((a, b) => a.left - b.left);
  const widest = spans.reduce((width, { left, right }) => Math.max(width, right - left), 0);
  return corners.map(({ x, y }) => {
    const found: NearText[] = [];
    for (let i = findFirst(spans, x - radius - widest); i < spans.length; i++) {
      const { text, from, to, left, right } = spans[i]!;
      if (left > x + radius) break;
      if (right < x - radius) continue;
      const distance = Math.sqrt(squaredDistanceToSegment(x, y, from, to));
      if (distance <= radius) found.push({ text, distance });
    }
    return found.sort((a, b) => a.distance - b.distance || a.text - b.text);
  });
}

function findFirst(sorted: readonly { left: number }[], x: number): number {
  let low = 0;
  let high = sorted.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (sorted[middle]!.left < x) low = middle + 1;
    else high = middle;
  }
  return low;
}
