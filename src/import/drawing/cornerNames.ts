import { extentDiagonal, type PlanePoint, valueAround } from '../../core/geometry/ring';
import { distanceBetween, squaredDistanceToSegment } from '../../core/geometry/segment';
import { groupBy } from '../../core/lists';
import { lowerBound } from '../../core/numbers';
import { createCornerFinder, findMarkers, isAtLeastHalf, markerShare } from './cadMarkers';
import type { BoundaryVertex, CadDrawing, CadPolyline, CadText } from './cadRecords';
import { dropMeasures, isPlausibleVertexName } from './plausibleNames';

/** As INCRA has them: "DRTX-M-2040". */
export const isOfficialCode = (name: string) => /^[a-z\d]{3,5}-[mpvo]-\d{1,7}$/i.test(name);

/** "M-01", "MC-2", "P12", "V7", "Marco 3". */
const isVertexCode = (name: string) =>
  /^(?:marco|ponto|v[ée]rtice|vert|pt|mc|m|p|v)[\s.-]*\d{1,4}[a-z]?$/i.test(name);

const isCode = (name: string) => isOfficialCode(name) || isVertexCode(name);

/** What may be a corner's name. */
interface Candidate {
  corner: number;
  name: string;
  /** Of a text that stands beside the corner. */
  distance: number;
  /** An unnamed corner as near as this may be the one that is meant. */
  doubtWithin?: number;
  /** The text stands beside the middle of a side that begins or ends at the corner. */
  isOfSide?: boolean;
  /** The text stands beyond the usual reach. */
  isFar?: boolean;
  text?: CadText;
}

export interface CornerNames {
  names: readonly (string | undefined)[];
  /** Those that may as well belong to a corner beside theirs, which has none. */
  doubtful: readonly string[];
  /** Codes that name no corner, and may as well be what the corners are called. */
  others: readonly string[];
}

/**
 * The names that markers and texts give to corners. An official code goes before all else: also from afar, where most
 * corners have one. Other codes go before the number that a collector gave the point. Any other text may as well name a
 * road or a neighbour: those count where they name most corners.
 */
export function findCornerNames(vertices: readonly BoundaryVertex[], drawing: CadDrawing): CornerNames {
  const ofMarkers = listMarkerNames(vertices, drawing);
  const ofTexts = listTextNames(vertices, drawing);
  const taken = new Map<number, Candidate>();
  const take = (candidates: readonly Candidate[]) => {
    for (const candidate of candidates) {
      if (!taken.has(candidate.corner)) taken.set(candidate.corner, candidate);
    }
  };
  const matchTexts = (isWanted: (candidate: Candidate) => boolean) => {
    const used = new Set([...taken.values()].map(({ name }) => name));
    const isFree = ({ corner, name }: Candidate) => !taken.has(corner) && !used.has(name);
    const wanted = ofTexts.filter((candidate) => isFree(candidate) && isWanted(candidate));
    return matchNames(wanted, extentDiagonal(vertices) * textReachShare);
  };
  const takeTexts = (isWanted: (name: string) => boolean) => {
    const found = matchTexts(({ name, isFar }) => !isFar && isWanted(name));
    const ofSides = found.filter(({ isOfSide }) => isOfSide);
    if (ofSides.length <= found.length * sideNumbersShare) take(found);
  };
  const takeFarCodes = () => {
    const found = matchTexts(({ name }) => isOfficialCode(name));
    const own = found.filter((code) => !isOfOtherCorner(code, drawing));
    const codes = [...taken.values(), ...own].filter(({ name }) => isOfficialCode(name));
    if (isAtLeastHalf(codes.length, vertices.length)) take(own);
  };
  const areMost = () => isAtLeastHalf(taken.size, vertices.length);

  take(ofMarkers.filter(({ name }) => isOfficialCode(name)));
  takeTexts(isOfficialCode);
  takeFarCodes();
  take(ofMarkers.filter(({ name }) => isVertexCode(name)));
  takeTexts(isVertexCode);
  take(ofMarkers);
  const sure = [...taken];
  if (!areMost()) takeTexts((name) => /^\d+$/.test(name));
  if (!areMost()) takeTexts(() => true);
  const named = areMost() ? taken : new Map(sure);
  const holders = new Map([...named.values()].map((candidate) => [candidate.name, candidate]));
  const isDoubt = ({ corner, name, distance, isFar }: Candidate) =>
    !isFar && !named.has(corner) && distance < (holders.get(name)?.doubtWithin ?? 0);
  return {
    names: vertices.map((_, i) => named.get(i)?.name),
    doubtful: [...new Set(ofTexts.filter(isDoubt).map(({ name }) => name))],
    others: listOtherCodes(ofTexts, named, drawing),
  };
}

/** Whether a line of the drawing has a corner that is nearer to the text. */
function isOfOtherCorner({ text, distance }: Candidate, { polylines }: CadDrawing): boolean {
  if (!text) return false;
  const [from, to] = text.body ?? [text, text];
  const isNearer = ({ x, y }: PlanePoint) => squaredDistanceToSegment(x, y, from, to) < distance ** 2;
  return polylines.some(({ vertices }) => vertices.some(isNearer));
}

/**
 * Codes beside corners that are called otherwise: only an official code that stands near is sure. A few may name posts or
 * points of the ground, unless a corner's own name came from afar.
 */
function listOtherCodes(
  ofTexts: readonly Candidate[],
  named: ReadonlyMap<number, Candidate>,
  drawing: CadDrawing,
): string[] {
  const used = new Set([...named.values()].map(({ name }) => name));
  const others = new Map<number, Candidate>();
  for (const candidate of ofTexts) {
    const { corner, name } = candidate;
    const own = named.get(corner);
    const isSure = !own || (isOfficialCode(own.name) && !own.isFar);
    if (!isSure && isCode(name) && !used.has(name) && !others.has(corner)) others.set(corner, candidate);
  }
  const rivals = [...others.values()].filter((candidate) => !isOfOtherCorner(candidate, drawing));
  const isAnyFar = rivals.some(({ corner }) => named.get(corner)?.isFar);
  const areDoubtful = isAnyFar || isAtLeastHalf(rivals.length, named.size);
  return areDoubtful ? [...new Set(rivals.map(({ name }) => name))] : [];
}

/**
 * Gives each name to one corner, so that all together stand as near as they can: between short sides a text may begin
 * nearer to the next corner than to its own. This is the Hungarian method, corner by corner: names have prices, which
 * rise where corners compete for them.
 */
function matchNames(candidates: readonly Candidate[], reach: number): Candidate[] {
  const held = new Map<string, Candidate>();
  const prices = new Map<string, number>();
  const gains = new Map<number, number>();
  const add = <Key>(to: Map<Key, number>, key: Key, more: number) => to.set(key, (to.get(key) ?? 0) + more);
  const candidatesAt = groupBy(candidates, ({ corner }) => corner);
  // A corner without a name counts as if its text stood at the end of the reach.
  const farthest = candidates.reduce((most, { distance }) => Math.max(most, distance), reach);
  for (const [corner, ofCorner] of candidatesAt) {
    ofCorner.push({ corner, name: `${noName}${corner}`, distance: farthest });
  }
  for (const start of candidatesAt.keys()) {
    /** What it costs beyond the prices to reach a name, and by which corner. */
    const ways = new Map<string, { cost: number; candidate: Candidate; before?: string }>();
    const passed: string[] = [];
    let last: string | undefined;
    for (let corner: number | undefined = start; corner !== undefined; corner = held.get(last!)?.corner) {
      for (const candidate of candidatesAt.get(corner)!) {
        const { name, distance } = candidate;
        const cost = distance - (gains.get(corner) ?? 0) - (prices.get(name) ?? 0);
        if (!passed.includes(name) && cost < (ways.get(name)?.cost ?? Number.POSITIVE_INFINITY)) {
          ways.set(name, { cost, candidate, before: last });
        }
      }
      const open = [...ways].filter(([name]) => !passed.includes(name));
      const [next, { cost }] = open.reduce((best, way) => (way[1].cost < best[1].cost ? way : best));
      add(gains, start, cost);
      for (const name of passed) {
        add(gains, held.get(name)!.corner, cost);
        add(prices, name, -cost);
      }
      for (const [, way] of open) way.cost -= cost;
      passed.push(next);
      last = next;
    }
    for (let name = last; name !== undefined; ) {
      const { candidate, before }: { candidate: Candidate; before?: string } = ways.get(name)!;
      held.set(name, candidate);
      name = before;
    }
  }
  return [...held.values()].filter(({ name }) => !name.startsWith(noName));
}

/** Begins what stands for having no name. */
const noName = '\0';

function listMarkerNames(vertices: readonly BoundaryVertex[], { inserts }: CadDrawing): Candidate[] {
  const markers = findMarkers(
    vertices,
    inserts.filter(({ name }) => name),
  );
  return vertices.flatMap((vertex, corner) => {
    const name = vertex.name ?? markers[corner]?.name;
    return name ? [{ corner, name, distance: 0 }] : [];
  });
}

/** The texts that may name a corner, without what else they say of it. */
export const listNameTexts = (texts: readonly CadText[]): CadText[] =>
  texts.flatMap((text) => {
    const codes = text.content.split(/[\s,;()]+/).filter(isOfficialCode);
    const content = codes.length === 1 ? codes[0]! : dropMeasures(text.content);
    return isPlausibleVertexName(content) && !isRegistration(content) ? [{ ...text, content }] : [];
  });

/** "MAT. 4.001", of a neighbour. */
const isRegistration = (text: string) => /^mat/i.test(text);

/** What texts may call corners, the nearest first. */
function listTextNames(vertices: readonly PlanePoint[], drawing: CadDrawing): Candidate[] {
  const texts = listNameTexts(drawing.texts);
  const reachOf = (text: CadText) => (isCode(text.content) ? farCodeReachInLetters : 0);
  const usualReach = extentDiagonal(vertices) * textReachShare;
  const near = findNearTexts(vertices, texts, reachOf).flatMap((found, corner) =>
    found.map(({ text, distance }) => ({ corner, text, distance })),
  );
  // Of equally near ones the earlier corner stays first, and its earlier text.
  near.sort((a, b) => a.distance - b.distance);
  const besideCorners = near.flatMap(({ corner, text, distance }): Candidate[] => {
    const doubtWithin = 2 * (distance + (text.height ?? 0));
    const isOfSide = !isCode(text.content) && standsBesideSide(text, vertices, corner);
    const isFar = distance > Math.max(usualReach, codeReachInLetters * (text.height ?? 0));
    return [{ corner, name: text.content, distance, doubtWithin, isOfSide, isFar, text }];
  });
  const { leaders = [], polylines } = drawing;
  // Where codes stand beside corners, plain lines that end at others are neighbours' boundaries.
  const areLed = !besideCorners.some(({ name, isFar }) => !isFar && isCode(name));
  const lines = polylines.filter((line) => areLed && !line.closed && line.vertices.length <= 3);
  return [
    ...followLeaders(vertices, texts, leaders),
    // At the end of a plain line anything else is about a neighbour.
    ...followLeaders(
      vertices,
      texts.filter(({ content }) => isCode(content)),
      lines,
    ),
    ...besideCorners,
  ];
}

/** Where more of the texts beside corners stand beside the middles of sides, they number the sides. */
const sideNumbersShare = 2 / 3;

/** Whether a text stands beside the middle third of a side that begins or ends at the corner. */
function standsBesideSide(
  {
    x,
    y,
    body = [
      { x, y },
      { x, y },
    ],
  }: CadText,
  vertices: readonly PlanePoint[],
  corner: number,
): boolean {
  const own = vertices[corner]!;
  const middle = { x: (body[0].x + body[1].x) / 2 - own.x, y: (body[0].y + body[1].y) / 2 - own.y };
  return [corner - 1, corner + 1].some((i) => {
    const next = valueAround(vertices, i);
    const side = { x: next.x - own.x, y: next.y - own.y };
    const share = (middle.x * side.x + middle.y * side.y) / (side.x ** 2 + side.y ** 2);
    return share > 1 / 3 && share < 2 / 3;
  });
}

// --- Texts beside corners ---

/** How near a text stands to the vertex that it is about, as a share of the boundary's diagonal. */
const textReachShare = 0.02;
/** On small lots letters are large: a code may stand as far from its corner as they are high, this many times. */
const codeReachInLetters = 2;
/** Where all codes stand far from their corners, as around a crowded one: some five centimetres on paper. */
const farCodeReachInLetters = 20;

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
