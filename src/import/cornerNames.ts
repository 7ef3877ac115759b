import { extentDiagonal, type PlanePoint } from '../core/geometry/ring';
import { squaredDistanceToSegment } from '../core/geometry/segment';
import { lowerBound } from '../core/lowerBound';
import type { CadText } from './cadRecords';
import { dropMeasures, isPlausibleVertexName } from './plausibleNames';

interface NearText {
  text: CadText;
  distance: number;
}

interface Corner {
  /** The texts within reach, the nearest first. */
  near: readonly NearText[];
  /** The one that names it. */
  text?: CadText;
}

/** How near a text stands to the vertex that it names, as a share of the boundary's diagonal. */
const textReachShare = 0.02;

/** The names that a drawing's texts give to the vertices they stand beside. */
export function nameVerticesFromTexts(
  vertices: readonly PlanePoint[],
  texts: readonly CadText[],
): (string | undefined)[] {
  const names = texts
    .map((text) => ({ ...text, content: dropMeasures(text.content) }))
    .filter(({ content }) => isPlausibleVertexName(content));
  return nameCornersByTexts(vertices, names, extentDiagonal(vertices) * textReachShare);
}

/** Each round only brings names nearer: this many bound the time. */
const mostRounds = 20;

/**
 * Names corners by the texts beside them, each text one corner at most, so that all together stand as near as they can:
 * between short sides a text may begin nearer to the next corner than to its own.
 */
export function nameCornersByTexts(
  places: readonly PlanePoint[],
  texts: readonly CadText[],
  radius: number,
): (string | undefined)[] {
  const corners = findNearTexts(places, texts, radius).map((near): Corner => ({ near }));
  const cornerOf = new Map<CadText, Corner>();
  const assign = (corner: Corner, text: CadText | undefined) => {
    corner.text = text;
    if (text) cornerOf.set(text, corner);
  };

  const pairs = corners.flatMap((corner) => corner.near.map((candidate) => ({ corner, ...candidate })));
  // Of equally near ones the earlier corner stays first, and its earlier text.
  pairs.sort((a, b) => a.distance - b.distance);
  for (const { corner, text } of pairs) {
    if (!corner.text && !cornerOf.has(text)) assign(corner, text);
  }

  /** A corner without a name counts as if its text stood at the end of the reach. */
  const distanceTo = ({ near }: Corner, text: CadText | undefined) =>
    near.find((candidate) => candidate.text === text)?.distance ?? radius;
  /** Takes a text from another corner where that brings both together nearer to theirs. */
  const improve = (corner: Corner): boolean => {
    const own = corner.text;
    for (const { text, distance } of corner.near) {
      const other = cornerOf.get(text);
      if (!other || other === corner) continue;
      const spare = other.near.find((candidate) => candidate.text === own || !cornerOf.has(candidate.text));
      const before = distanceTo(corner, own) + distanceTo(other, text);
      if (distance + (spare?.distance ?? radius) >= before - radius * 1e-6) continue;
      if (own) cornerOf.delete(own);
      assign(corner, text);
      assign(other, spare?.text);
      return true;
    }
    return false;
  };
  for (let round = 0; round < mostRounds; round++) {
    if (corners.filter(improve).length === 0) break;
  }
  return corners.map(({ text }) => text?.content);
}

/** For each corner the texts within reach, the nearest first. */
function findNearTexts(
  corners: readonly PlanePoint[],
  texts: readonly CadText[],
  radius: number,
): NearText[][] {
  const spans = texts
    .map((text, order) => {
      const [from, to] = text.body ?? [text, text];
      return { text, order, from, to, left: Math.min(from.x, to.x), right: Math.max(from.x, to.x) };
    })
    .sort((a, b) => a.left - b.left);
  const lefts = spans.map(({ left }) => left);
  const widest = spans.reduce((width, { left, right }) => Math.max(width, right - left), 0);
  return corners.map(({ x, y }) => {
    const found: (NearText & { order: number })[] = [];
    for (let i = lowerBound(lefts, x - radius - widest); i < spans.length; i++) {
      const { text, order, from, to, left, right } = spans[i]!;
      if (left > x + radius) break;
      if (right < x - radius) continue;
      const distance = Math.sqrt(squaredDistanceToSegment(x, y, from, to));
      if (distance <= radius) found.push({ text, order, distance });
    }
    return found.sort((a, b) => a.distance - b.distance || a.order - b.order);
  });
}
