import type { MemorialModel, SurveyPoint } from '../records';

/** What plan and memorial call a vertex. */
export function getVertexLabel({ segments }: Pick<MemorialModel, 'segments'>, index: number): string {
  return segments[index]?.fromLabel || `P${index + 1}`;
}

/** "P5 (P7)": what plan and memorial call a vertex, and its name in the survey where that is another one. */
export function nameVertex(polygon: MemorialModel, index: number, surveyName: string): string {
  const label = getVertexLabel(polygon, index);
  return surveyName && surveyName !== label ? `${label} (${surveyName})` : label;
}

/**
 * The survey's points under the names that documents give them. Collectors number all points from P1 on: without its
 * addition a point outside the perimeter would be taken for a vertex.
 */
export function nameSurveyPoints<Point extends Pick<SurveyPoint, 'id' | 'name'>>(
  points: readonly Point[],
  polygon: MemorialModel,
): Point[] {
  const indexOf = new Map(polygon.vertices.map(({ id }, index) => [id, index]));
  return points.map((point) => {
    const index = indexOf.get(point.id);
    const name =
      index === undefined ? `${point.name} (fora do perímetro)` : nameVertex(polygon, index, point.name);
    return { ...point, name };
  });
}

/** Credential, type of vertex and number, as INCRA has vertices named: "DMW7-M-0102". */
export const isSigefVertexCode = (name: string) => /^[A-Z0-9]{3,4}-[MPV]-\d+$/i.test(name.trim());

/** "DMW7-M-0102_2", "DMW7 M 12A": a clerk would take it for a code, and look for a vertex that is another one. */
const passesForCode = (name: string) =>
  /^\s*[A-Z0-9]{3,4}[-_ ./][MPV][-_ ./]*\d/i.test(name) && !isSigefVertexCode(name);

/**
 * Whether documents call the vertices by their names in the survey. SIGEF takes no others than its codes: a vertex that
 * has one keeps it, and those beside it are called as in the field, so that two lots name the corner that they share
 * alike.
 */
export function keepsVertexNames(
  vertices: readonly Pick<SurveyPoint, 'name'>[],
  isOfficial = false,
): boolean {
  return isOfficial || vertices.some(({ name }) => isSigefVertexCode(name));
}

/** Letters. Tables have columns for codes, in which "Canto da cerca do vizinho" couldn't be read. */
const longestBesideCodes = 16;

/**
 * What documents call each vertex: its number in the perimeter, or its own name, unless it has none, another vertex has
 * the same, it would pass for a code, or is much longer than the codes beside it.
 */
export function labelVertices(vertices: readonly Pick<SurveyPoint, 'name'>[], keepsNames: boolean): string[] {
  const longest = vertices.some(({ name }) => isSigefVertexCode(name))
    ? longestBesideCodes
    : Number.POSITIVE_INFINITY;
  const names = keepsNames
    ? vertices.map(({ name }) => (passesForCode(name) || name.length > longest ? '' : name))
    : [];
  const taken = new Set(names);
  const firstOf = new Map(names.map((name, index) => [name, index] as const).toReversed());
  return vertices.map((_, index) => {
    const name = names[index];
    if (name && firstOf.get(name) === index) return name;
    let number = index + 1;
    while (taken.has(`P${number}`)) number += vertices.length;
    return `P${number}`;
  });
}

const hyphenatedCode = /([\p{L}\d]+(?:-[\p{L}\d]+)*-\d+)/u;
/** A longer code fits into no line, and may break. */
const longestCode = 30;

/** "DMW7-M-0102" broken after a hyphen would read as another code: each stands by itself, between the other texts. */
export function splitAtCodes(text: string): { text: string; isCode: boolean }[] {
  return text
    .split(hyphenatedCode)
    .map((part, i) => ({ text: part, isCode: i % 2 === 1 && part.length <= longestCode }))
    .filter((part) => part.text !== '');
}
