import { extentDiagonal, type PlanePoint } from '../../core/geometry/ring';
import { distanceBetween, squaredDistanceToSegment } from '../../core/geometry/segment';
import { lowerBound } from '../../core/lowerBound';
import { createCornerFinder, findMarkers, isAtLeastHalf, markerShare } from './cadMarkers';
import type { BoundaryVertex, CadDrawing, CadPolyline, CadText } from './cadRecords';
import { dropMeasures, isPlausibleVertexName } from './plausibleNames';

/** As INCRA has them: "DRTX-M-2040". */
export const isOfficialCode = (name: string) => /^[a-z\d]{3,5}-[mpvo]-\d{1,7}$/i.test(name);

/** "M-01", "P12", "V7", "Marco 3". */
const isVertexCode = (name: string) =>
  /^(?:marco|ponto|v[ée]rtice|vert|pt|m|p|v)[\s.-]*\d{1,4}[a-z]?$/i.test(name);

/** What may be a corner's name. */
interface Candidate {
  corner: number;
  name: string;
  /** Of a text that stands beside the corner. */
  distance: number;
  /** An unnamed corner as near as this may be the one that is meant. */
  doubtWithin?: number;
  isMarker?: true;
}

export interface CornerNames {
  names: readonly (string | undefined)[];
  /** Those that may as well belong to a corner beside theirs, which has none. */
  doubtful: readonly string[];
}

/**
 * The names that markers and texts give to corners. A code goes before the number that a collector gave the point. Any
 * other text may as well name a road or a neighbour: those count where they name most corners.
 */
export function findCornerNames(vertices: readonly BoundaryVertex[], drawing: CadDrawing): CornerNames {
  const candidates = [...listMarkerNames(vertices, drawing), ...listTextNames(vertices, drawing)];
  const taken = new Map<number, Candidate>();
  const used = new Set<string>();
  const take = (isWanted: (candidate: Candidate) => boolean) => {
    for (const candidate of candidates) {
      const { corner, name, isMarker } = candidate;
      if (taken.has(corner) || (used.has(name) && !isMarker) || !isWanted(candidate)) continue;
      taken.set(corner, candidate);
      used.add(name);
    }
  };
  const areMost = () => isAtLeastHalf(taken.size, vertices.length);

  take(({ name }) => isOfficialCode(name));
  take(({ name }) => isVertexCode(name));
  take(({ isMarker }) => isMarker === true);
  if (!areMost()) {
    const sure = [...taken];
    take(({ name }) => /^\d+$/.test(name));
    if (!areMost()) take(() => true);
    if (!areMost()) {
      taken.clear();
      for (const [corner, candidate] of sure) taken.set(corner, candidate);
    }
  }
  const isDoubtful = ({ name, doubtWithin = 0 }: Candidate) =>
    candidates.some(
      (other) => other.name === name && !taken.has(other.corner) && other.distance < doubtWithin,
    );
  return {
    names: vertices.map((_, i) => taken.get(i)?.name),
    doubtful: [...taken.values()].filter(isDoubtful).map(({ name }) => name),
  };
}

function listMarkerNames(vertices: readonly BoundaryVertex[], { inserts }: CadDrawing): Candidate[] {
  const markers = findMarkers(
    vertices,
    inserts.filter(({ name }) => name),
  );
  return vertices.flatMap((vertex, corner) => {
    const name = vertex.name ?? markers[corner]?.name;
    return name ? [{ corner, name, distance: 0, isMarker: true as const }] : [];
  });
}

/** The texts that may name a corner, without measures behind the names. */
export const listNameTexts = (texts: readonly CadText[]): CadText[] =>
  texts.flatMap((text) => {
    const content = dropMeasures(text.content);
    return isPlausibleVertexName(content) ? [{ ...text, content }] : [];
  });

/** What texts may call corners, the nearest first, and last what only a line connects with its corner. */
function listTextNames(vertices: readonly PlanePoint[], drawing: CadDrawing): Candidate[] {
  const texts = listNameTexts(drawing.texts);
  const isCode = (text: string) => isOfficialCode(text) || isVertexCode(text);
  const reachOf = (text: CadText) => (isCode(text.content) ? codeReachInLetters : 0);
  const near = findNearTexts(vertices, texts, reachOf).flatMap((found, corner) =>
    found.map(({ text, distance }) => ({ corner, text, distance })),
  );
  // Of equally near ones the earlier corner stays first, and its earlier text.
  near.sort((a, b) => a.distance - b.distance);
  const kinds = listRepeatedTexts(near);
  const besideCorners = near.flatMap(({ corner, text, distance }): Candidate[] => {
    if (kinds.has(text.content) && !isCode(text.content)) return [];
    const doubtWithin = 2 * distance + (text.height ?? 0);
    return [{ corner, name: text.content, distance, doubtWithin }];
  });
  const { leaders = [], polylines } = drawing;
  // Where codes stand beside corners, plain lines that end at others are neighbours' boundaries.
  const areLed = !besideCorners.some(({ name }) => isCode(name));
  const lines = polylines.filter((line) => areLed && !line.closed && line.vertices.length <= 3);
  return [...besideCorners, ...followLeaders(vertices, texts, [...leaders, ...lines])];
}

/** What stands beside several corners, as "MC" for a post, is no name. The nearest corner of each text comes first. */
function listRepeatedTexts(near: readonly { corner: number; text: CadText }[]): Set<string> {
  const cornerOf = new Map<CadText, number>();
  const firstCorner = new Map<string, number>();
  const repeated = new Set<string>();
  for (const { corner, text } of near) {
    if (cornerOf.has(text)) continue;
    cornerOf.set(text, corner);
    if ((firstCorner.get(text.content) ?? corner) !== corner) repeated.add(text.content);
    firstCorner.set(text.content, corner);
  }
  return repeated;
}

// --- Texts beside corners ---

/** How near a text stands to the vertex that it is about, as a share of the boundary's diagonal. */
const textReachShare = 0.02;
/** On small lots letters are large: a code may stand as far from its corner as they are high, this many times. */
const codeReachInLetters = 2;

export interface NearText {
  text: CadText;
  distance: number;
}

/** For each corner the texts within reach, the nearest first. A text may reach farther, as many letters as are said. */
export function findNearTexts(
  corners: readonly PlanePoint[],
  texts: readonly CadText[],
  reachInLetters: (text: CadText) => number,
): NearText[][] {
  const usualReach = extentDiagonal(corners) * textReachShare;
  const spans = texts
    .map((text, order) => {
      const [from, to] = text.body ?? [text, text];
      const halfLetter = (text.height ?? 0) / 2;
      const reach = halfLetter + Math.max(usualReach, reachInLetters(text) * (text.height ?? 0));
      const [left, right] = [Math.min(from.x, to.x) - reach, Math.max(from.x, to.x) + reach];
      return { text, order, from, to, halfLetter, reach, left, right };
    })
    .sort((a, b) => a.left - b.left);
  const lefts = spans.map(({ left }) => left);
  const widest = spans.reduce((width, { left, right }) => Math.max(width, right - left), 0);
  return corners.map(({ x, y }) => {
    const found: (NearText & { order: number })[] = [];
    for (let i = lowerBound(lefts, x - widest); i < spans.length; i++) {
      const { text, order, from, to, halfLetter, reach, left, right } = spans[i]!;
      if (left > x) break;
      if (right < x) continue;
      const distance = Math.sqrt(squaredDistanceToSegment(x, y, from, to));
      if (distance <= reach) found.push({ text, order, distance: Math.max(0, distance - halfLetter) });
    }
    return found.sort((a, b) => a.distance - b.distance || a.order - b.order);
  });
}

// --- Texts at the end of a line that leads to their corner ---

/** In letter heights: a longer line is a neighbour's boundary, and how far from the line its text begins. */
const longestLeader = 12;
const leaderGap = 1.5;

/** The texts that an arrow, or a plain line from a corner, connects with it. */
function followLeaders(
  corners: readonly PlanePoint[],
  texts: readonly CadText[],
  lines: readonly CadPolyline[],
): Candidate[] {
  const findCorners = createCornerFinder(corners, extentDiagonal(corners) * markerShare);
  return lines.flatMap(({ vertices }) => {
    const [start, end] = [vertices[0]!, vertices.at(-1)!];
    const [[atStart], [atEnd]] = [findCorners(start), findCorners(end)];
    const corner = atStart ?? atEnd;
    // A side of the boundary has corners at both ends.
    if (corner === undefined || (atStart !== undefined && atEnd !== undefined)) return [];
    const tail = atStart === undefined ? start : end;
    const length = distanceBetween(start, end);
    const led = texts.find(({ height = 0, body }) => {
      if (!body || length > longestLeader * height) return false;
      return squaredDistanceToSegment(tail.x, tail.y, ...body) <= (leaderGap * height) ** 2;
    });
    return led ? [{ corner, name: led.content, distance: 0 }] : [];
  });
}
