import { valueAround } from '../../core/geometry/ring';

/** How close the vertices of a perimeter stand on the page, and which of them can therefore have a name there. */

/** Below this many page units from vertex to vertex names need small letters. */
const crowdedSpacing = 26;

export function isCrowded(sideLengths: readonly number[], index: number): boolean {
  return measureSpacing(sideLengths, index) < crowdedSpacing;
}

/** The mean length of the sides around a vertex. */
function measureSpacing(sideLengths: readonly number[], index: number): number {
  const reach = Math.min(3, Math.floor(sideLengths.length / 2));
  let sum = 0;
  for (let step = -reach; step < reach; step++) sum += valueAround(sideLengths, index + step);
  return sum / (2 * reach || 1);
}

/** Where not every vertex can be named, every second, fifth, … is. */
export const namedSteps = [1, 2, 5, 10, 20, 50, 100];

/**
 * Where vertices stand too close for all their names, every second, fifth, tenth, … has one and the others follow in
 * order. The ends of long sides are always named.
 */
export function isNamedOnDrawing(sideLengths: readonly number[], index: number, nameWidth: number): boolean {
  // Not its whole width: the names of neighbouring vertices stand at different distances from the outline.
  const wanted = 4 + 0.175 * nameWidth;
  const longest = Math.max(valueAround(sideLengths, index), valueAround(sideLengths, index - 1));
  if (longest >= 3 * wanted) return true;
  const spacing = measureSpacing(sideLengths, index);
  const step = namedSteps.find((candidate) => candidate * spacing >= wanted) ?? sideLengths.length;
  return (index + 1) % step === 0;
}

/** The note on a plan that has no room for every vertex name; it follows the word "Vértice". */
export const unnamedVertexNote = 'sem nome: na ordem do quadro';
