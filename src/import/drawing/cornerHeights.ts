import { formatDecimal } from '../../core/format/format';
import { sidesOf } from '../../core/geometry/ring';
import { distanceBetween } from '../../core/geometry/segment';
import type { ImportIssue } from '../results';
import { parseCadDecimal } from './cadAttributes';
import { findMarkers, isAtLeastHalf } from './cadMarkers';
import type { BoundaryVertex, CadDrawing, CadPolyline, CadText } from './cadRecords';
import { findNearTexts, type NearText } from './cornerNames';
import { isPlausibleVertexName } from './plausibleNames';

type Heights = readonly (number | undefined)[];

export interface CornerHeights {
  heights: Heights;
  /** Where the heights may be something else. */
  warnings: ImportIssue[];
}

/** Metres. Less is no height but the rest of a conversion. */
const leastHeightM = 0.0005;

export const isHeight = (z: number | undefined): z is number =>
  z !== undefined && Math.abs(z) >= leastHeightM;

const noHeights = (heights: Heights) => heights.every((height) => height === undefined);

/**
 * The heights that stand at corners: of markers and points there, of the lines that meet there, else of the texts
 * beside them. CAD programs give an outline the height of the first point that it was snapped to: where all corners
 * have the same, it is none of theirs.
 */
export function findCornerHeights(vertices: readonly BoundaryVertex[], drawing: CadDrawing): CornerHeights {
  const placed = findPlacedHeights(vertices, drawing);
  const isLevel = findOutlineHeight(vertices) !== undefined;
  const known = vertices.map(({ z }, i) => placed[i] ?? (isHeight(z) && !isLevel ? z : undefined));
  if (!noHeights(known)) return { heights: known, warnings: [] };
  const written = findWrittenHeights(vertices, drawing);
  return { heights: written, warnings: noHeights(written) ? [] : [writtenNotice] };
}

const writtenNotice: ImportIssue = {
  code: 'CAD_HEIGHTS_ASSUMED',
  message: 'As altitudes foram lidas dos textos ao lado dos vértices. Confira na prévia.',
};

/** The one height of a whole outline, where it is all that there is. */
export function takeOutlineHeight(vertices: readonly BoundaryVertex[]): CornerHeights {
  const height = findOutlineHeight(vertices);
  const warnings: ImportIssue[] = height === undefined ? [] : [noticeOutlineHeight(height)];
  return { heights: vertices.map(() => height), warnings };
}

const noticeOutlineHeight = (height: number): ImportIssue => ({
  code: 'CAD_HEIGHTS_ASSUMED',
  message: `O desenho só tem uma elevação para toda a poligonal: todos os vértices ficaram com a altitude ${formatDecimal(height, 3)} m. Confira antes de gerar os documentos.`,
});

function findOutlineHeight([first, ...others]: readonly BoundaryVertex[]): number | undefined {
  const height = first?.z;
  const isSame = ({ z = 0 }: BoundaryVertex) => Math.abs(z - (height ?? 0)) < leastHeightM;
  return isHeight(height) && others.every(isSame) ? height : undefined;
}

/**
 * Of the markers and points that stand at corners, and of lines over the ground there; what is written on a marker goes
 * before where it was drawn.
 */
function findPlacedHeights(
  vertices: readonly BoundaryVertex[],
  { inserts, points, polylines }: CadDrawing,
): Heights {
  const written = findMarkers(
    vertices,
    inserts.filter(({ hasWrittenHeight, z }) => hasWrittenHeight && isHeight(z)),
  );
  const isSpatial = ({ vertices: places }: CadPolyline) =>
    places.some(({ z }) => isHeight(z)) && findOutlineHeight(places) === undefined;
  const places = [...inserts, ...points, ...polylines.filter(isSpatial).flatMap((line) => line.vertices)];
  const drawn = findMarkers(
    vertices,
    places.filter(({ z }) => isHeight(z)),
  );
  return vertices.map((_, i) => (written[i] ?? drawn[i])?.z);
}

// --- Heights in texts ---

/** In letter heights: name and height often stand one above the other. */
const heightReachInLetters = 5;
/** How much nearer a text stands to its own corner than to the next one. */
const ownCornerShare = 0.5;
/** No land in Brazil is higher; larger numbers are coordinates. */
const highestM = 3000;
/** Metres beyond the last digit by which a written length may miss the side's. */
const lengthMissM = 0.01;

/** "H=" and "Cota": a vertex may be called "H12". */
const calledHeight =
  /(?:^|[\s(;])(?:(?:h|z|el)\s*[:=]|(?:cota|elev(?:a[çc][ãa]o)?|alt(?:itude)?)[\s.:=]+)\s*(-?\d[\d.]*(?:[.,]\d+)?)/i;
const bareHeight = /^(?:(.*?)\s+)?\(?(-?\d{1,3}(?:\.?\d{3})?[.,]\d{1,3})\s*m?\)?$/i;

/** "Cota 812,35", or a number that stands alone or behind a name. */
function readHeight(text: string): { height: number; isCalled: boolean; lastDigit: number } | undefined {
  const called = calledHeight.exec(text)?.[1];
  const [, before = '', bare] = called ? [] : (bareHeight.exec(text) ?? []);
  const height = parseCadDecimal(called ?? bare ?? '');
  const isOther = before !== '' && !isPlausibleVertexName(before);
  if (height === undefined || isOther || !isHeight(height) || Math.abs(height) > highestM) return undefined;
  const decimals = /[.,](\d+)$/.exec(called ?? bare ?? '')?.[1]?.length ?? 0;
  return { height, isCalled: called !== undefined, lastDigit: 10 ** -decimals };
}

/**
 * Heights in the texts beside corners. Lengths of sides look the same: a number that nothing calls a height counts where
 * no side is as long, and where most corners have exactly one.
 */
function findWrittenHeights(vertices: readonly BoundaryVertex[], { texts }: CadDrawing): Heights {
  const lengths = sidesOf(vertices).map(([from, to]) => distanceBetween(from, to));
  const isLength = (height: number, lastDigit: number) =>
    lengths.some((length) => Math.abs(length - height) <= lastDigit + lengthMissM);
  const read = new Map(
    texts.flatMap((text) => {
      const found = readHeight(text.content);
      return found && (found.isCalled || !isLength(found.height, found.lastDigit))
        ? [[text, found] as const]
        : [];
    }),
  );
  const called: (number | undefined)[] = vertices.map(() => undefined);
  const bare = vertices.map(() => new Set<number>());
  for (const [text, corner] of findOwners(
    findNearTexts(vertices, [...read.keys()], () => heightReachInLetters),
  )) {
    const { height, isCalled } = read.get(text)!;
    if (isCalled) called[corner] ??= height;
    else bare[corner]!.add(height);
  }
  const heights = called.map((height, i) => height ?? (bare[i]!.size === 1 ? [...bare[i]!][0] : undefined));
  return isAtLeastHalf(heights.filter((height) => height !== undefined).length, heights.length)
    ? heights
    : called;
}

/** The corner that a text belongs to: one between two corners is about the side. */
function findOwners(near: readonly (readonly NearText[])[]): Map<CadText, number> {
  const found = near.flatMap((texts, corner) =>
    texts.map(({ text, distance }) => ({ text, distance, corner })),
  );
  found.sort((a, b) => a.distance - b.distance);
  const nearest = new Map<CadText, (typeof found)[number]>();
  const between = new Set<CadText>();
  for (const each of found) {
    const own = nearest.get(each.text);
    if (!own) nearest.set(each.text, each);
    else if (own.distance > each.distance * ownCornerShare) between.add(each.text);
  }
  return new Map(
    [...nearest].flatMap(([text, { corner }]) => (between.has(text) ? [] : [[text, corner] as const])),
  );
}
