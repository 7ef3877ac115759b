import { extentDiagonal, type PlanePoint } from '../../core/geometry/ring';
import { squaredDistanceToSegment } from '../../core/geometry/segment';
import { lowerBound } from '../../core/lowerBound';
import type { CadText } from './cadRecords';
import { dropMeasures, isPlausibleVertexName } from './plausibleNames';

interface NearText {
  text: CadText;
  distance: number;
}

/** How near a text stands to the vertex that it names, as a share of the boundary's diagonal. */
const textReachShare = 0.02;

/** The names that a drawing's texts give to the vertices they stand beside, nearest first, each to one at most. */
export function nameVerticesFromTexts(
  vertices: readonly PlanePoint[],
  texts: readonly CadText[],
): (string | undefined)[] {
  const names = texts
    .map((text) => ({ ...text, content: dropMeasures(text.content) }))
    .filter(({ content }) => isPlausibleVertexName(content));
  const radius = extentDiagonal(vertices) * textReachShare;
  const pairs = findNearTexts(vertices, names, radius).flatMap((near, corner) =>
    near.map(({ text, distance }) => ({ corner, text, distance })),
  );
  // Of equally near ones the earlier corner stays first, and its earlier text.
  pairs.sort((a, b) => a.distance - b.distance);
  const textAt: (CadText | undefined)[] = vertices.map(() => undefined);
  const used = new Set<CadText>();
  for (const { corner, text } of pairs) {
    if (textAt[corner] || used.has(text)) continue;
    textAt[corner] = text;
    used.add(text);
  }
  return textAt.map((text) => text?.content);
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
