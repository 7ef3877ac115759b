import { chance, choose } from './chance.ts';
import { describeLandUse, type LandUse } from './landUse.ts';
import {
  farmBox,
  municipality,
  type Rectangle,
  type Reserve,
  reserves,
  riverBand,
  type Settlement,
  settlements,
  town,
} from './layout.ts';
import type { Position } from './plane.ts';

/**
 * Cuts the municipality's rectangle in two again and again, along roads, streams and boundaries, until each piece is
 * one property or one reserved place.
 */

export type Axis = 'u' | 'v';
/** What runs along a line at which the land was cut. */
export type LineKind = 'road' | 'track' | 'stream' | 'river' | 'none';

/** A line of the straight grid, at a fixed u or v. */
export interface Line {
  axis: Axis;
  at: number;
  from: number;
  to: number;
  kind: LineKind;
}

interface Land extends Rectangle {
  sides: { west: LineKind; east: LineKind; south: LineKind; north: LineKind };
  settlement?: Settlement;
  /** The usual size of its properties, once it is chosen. */
  lotM2?: number;
}

/** A place that is not cut into properties of any size. */
type Place = typeof farmBox | typeof town | Settlement | Reserve;

/** A piece of land that is cut no further. */
export interface Piece extends Land {
  kind: 'land' | 'river' | Exclude<Place['kind'], 'settlement'>;
  place?: Exclude<Place, Settlement>;
}
export interface Leaf extends Piece, LandUse {}

/** The land on both sides of a line. */
interface Cut {
  kind: 'cut';
  line: Line;
  low: Division;
  high: Division;
}
type Division = Cut | Leaf;

/** Where a rectangle begins and ends in each direction, and which of its sides lie there. */
const directions = {
  u: { low: 'u0', high: 'u1', lowSide: 'west', highSide: 'east', across: 'v' },
  v: { low: 'v0', high: 'v1', lowSide: 'south', highSide: 'north', across: 'u' },
} as const;
/** The lots that a settlement's land was given out in. */
const settlementLotM2 = 220_000;
/** Properties within land of this size are about as large as each other: one of the sizes below is chosen for all. */
const neighbourhoodM2 = 2.4e7;
const propertySizesM2 = [300_000, 500_000, 900_000, 1.6e6, 4e6];

/** Turns a random number between 0 and 1 into one between `least` and `least + spread`. */
const range = (least: number, spread: number) => (random: number) => least + spread * random;
/** Land that is smaller than the usual size times this stays one property. */
const largestShare = range(0.7, 0.9);
/** Land that is wider than its height times this is cut from north to south, other land from west to east. */
const widthToHeight = range(0.8, 0.4);
/** Where the cut runs, as a share of the way: near the middle. */
const cutPlace = range(0.38, 0.24);

const isSame = (a: Rectangle, b: Rectangle) =>
  a.u0 === b.u0 && a.v0 === b.v0 && a.u1 === b.u1 && a.v1 === b.v1;
const isWithin = (a: Rectangle, b: Rectangle) => a.u0 >= b.u0 && a.v0 >= b.v0 && a.u1 <= b.u1 && a.v1 <= b.v1;

/** Cuts land in two along a line that runs through all of it, and goes on with both halves. */
function divide(
  land: Land,
  { axis, at, kind }: Pick<Line, 'axis' | 'at' | 'kind'>,
  goOn: (half: Land) => Division,
): Cut {
  const { low, high, lowSide, highSide, across } = directions[axis];
  const { low: from, high: to } = directions[across];
  return {
    kind: 'cut',
    line: { axis, at, from: land[from], to: land[to], kind },
    low: goOn({ ...land, [high]: at, sides: { ...land.sides, [highSide]: kind } }),
    high: goOn({ ...land, [low]: at, sides: { ...land.sides, [lowSide]: kind } }),
  };
}

function describeLeaf(land: Land, about: Pick<Piece, 'kind' | 'place'>): Leaf {
  const piece = { ...land, ...about };
  return { ...piece, ...describeLandUse(piece) };
}

/** Cuts along the sides of the reserved places until each stands alone, then goes on with the land between. */
function divideRegion(land: Land, places: Place[]): Division {
  const [place, ...others] = places;
  if (!place) return divideLand(land);
  if (others.length === 0 && isSame(place, land)) {
    return place.kind === 'settlement'
      ? divideLand({ ...land, settlement: place, lotM2: settlementLotM2 })
      : describeLeaf(land, { kind: place.kind, place });
  }
  return divide(land, { ...findFreeLine(land, places), kind: 'road' }, (half) =>
    divideRegion(
      half,
      places.filter((place) => isWithin(place, half)),
    ),
  );
}

/** Of the lines that touch a reserved place and cross none, the one that leaves most room on both of its sides. */
function findFreeLine(land: Land, places: Place[]) {
  let best: { axis: Axis; at: number; room: number } | undefined;
  for (const place of places) {
    for (const axis of ['u', 'v'] as const) {
      const { low, high } = directions[axis];
      for (const at of [place[low], place[high]]) {
        const room = Math.min(at - land[low], land[high] - at);
        const isFree = places.every((other) => other[low] >= at || other[high] <= at);
        if (isFree && room > (best?.room ?? 0)) best = { axis, at, room };
      }
    }
  }
  if (!best) throw new Error('The reserved places leave no line free');
  return best;
}

function divideLand(land: Land): Division {
  const { u0, v0, u1, v1 } = land;
  const place = [u0, v0, u1, v1];
  const [width, height] = [u1 - u0, v1 - v0];
  const areaM2 = width * height;
  let { lotM2 } = land;
  if (lotM2 === undefined && areaM2 < neighbourhoodM2) lotM2 = choose(propertySizesM2, ...place);
  if (areaM2 < (lotM2 ?? 0) * largestShare(chance(...place, 1))) return describeLeaf(land, { kind: 'land' });

  const axis = width > height * widthToHeight(chance(...place, 2)) ? 'u' : 'v';
  const [widthAlong, lengthM] = axis === 'u' ? [width, height] : [height, width];
  const at = Math.round(land[directions[axis].low] + widthAlong * cutPlace(chance(...place, 3)));
  const kind = chooseLineKind(land, axis, lengthM, chance(...place, 4));
  return divide({ ...land, lotM2 }, { axis, at, kind }, divideLand);
}

/** A cut has to be this long to become one of them. */
const leastLengthM = { stream: 2500, tributary: 1800, road: 4500, track: 1600 };

/** Streams run into the river or into another stream; the longest of the other cuts are roads. */
function chooseLineKind({ sides }: Land, axis: Axis, lengthM: number, random: number): LineKind {
  const { west, east, south, north } = sides;
  const isAtRiver = axis === 'u' && (south === 'river' || north === 'river');
  if (isAtRiver && lengthM > leastLengthM.stream) return 'stream';
  const isAtStream = axis === 'v' && (west === 'stream' || east === 'stream');
  if (isAtStream && lengthM > leastLengthM.tributary && random < 0.5) return 'stream';
  if (lengthM > leastLengthM.road) return 'road';
  return lengthM > leastLengthM.track && random > 0.45 ? 'track' : 'none';
}

function layOut(): Cut {
  const { extent } = municipality;
  const sides: Land['sides'] = { west: 'none', east: 'none', south: 'none', north: 'none' };
  const places = [farmBox, town, ...settlements, ...reserves];
  const inPart = (part: Rectangle) => places.filter((place) => isWithin(place, part));
  const south: Land = { ...extent, v1: riverBand.v0, sides: { ...sides, north: 'river' } };
  const north: Land = { ...extent, v0: riverBand.v1, sides: { ...sides, south: 'river' } };
  const bank = { axis: 'v', from: extent.u0, to: extent.u1, kind: 'river' } as const;
  return {
    kind: 'cut',
    line: { ...bank, at: riverBand.v0 },
    low: divideRegion(south, inPart(south)),
    high: {
      kind: 'cut',
      line: { ...bank, at: riverBand.v1 },
      low: describeLeaf({ ...extent, ...riverBand, sides }, { kind: 'river' }),
      high: divideRegion(north, inPart(north)),
    },
  };
}

const tree = layOut();

const listLeaves = (land: Division): Leaf[] =>
  land.kind === 'cut' ? [...listLeaves(land.low), ...listLeaves(land.high)] : [land];

const listLines = (land: Division): Line[] =>
  land.kind === 'cut' ? [land.line, ...listLines(land.low), ...listLines(land.high)] : [];

export const leaves = listLeaves(tree);
/** Roads, tracks and streams. The river is a piece of land of its own. */
export const lines = listLines(tree).filter(({ kind }) => kind !== 'river' && kind !== 'none');

/** The piece of land at a place of the straight grid, if that lies in the municipality. */
export function findLeaf([u, v]: Position) {
  const { u0, v0, u1, v1 } = municipality.extent;
  if (u < u0 || u >= u1 || v < v0 || v >= v1) return undefined;
  let node: Division = tree;
  while (node.kind === 'cut') {
    const { axis, at }: Line = node.line;
    node = (axis === 'u' ? u : v) < at ? node.low : node.high;
  }
  return node;
}
