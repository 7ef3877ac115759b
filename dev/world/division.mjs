import { chance, choose } from './chance.mjs';
import { describeLandUse } from './landUse.mjs';
import { farmBox, municipality, reserves, riverBand, settlements, town } from './layout.mjs';

/**
 * Cuts the municipality's rectangle in two again and again, along roads, streams and boundaries, until each piece is
 * one property or one reserved place.
 */

const halfWidthM = { road: 7, track: 3, stream: 5, river: 0, none: 0 };

/** Roads, tracks and streams as lines of the straight grid: { axis, at, from, to, kind }, at a fixed u or v. */
export const lines = [];
export const leaves = [];

const isSame = (a, b) => a.u0 === b.u0 && a.v0 === b.v0 && a.u1 === b.u1 && a.v1 === b.v1;
const isWithin = (a, b) => a.u0 >= b.u0 && a.v0 >= b.v0 && a.u1 <= b.u1 && a.v1 <= b.v1;

function cut(land, axis, at, kind) {
  const [low, high] = axis === 'u' ? ['u0', 'u1'] : ['v0', 'v1'];
  const [lowSide, highSide] = axis === 'u' ? ['west', 'east'] : ['south', 'north'];
  if (halfWidthM[kind] > 0) {
    const [from, to] = axis === 'u' ? [land.v0, land.v1] : [land.u0, land.u1];
    lines.push({ axis, at, from, to, kind });
  }
  return [
    { ...land, [high]: at, sides: { ...land.sides, [highSide]: kind } },
    { ...land, [low]: at, sides: { ...land.sides, [lowSide]: kind } },
  ];
}

function addLeaf(land, about) {
  const piece = { ...land, ...about };
  const leaf = { ...piece, ...describeLandUse(piece) };
  leaves.push(leaf);
  return leaf;
}

/** Cuts along the sides of the reserved places until each stands alone, then goes on with the land between. */
function divideRegion(land, places) {
  if (places.length === 0) return divideLand(land);
  if (places.length === 1 && isSame(places[0], land)) {
    const [place] = places;
    return place.kind === 'settlement'
      ? divideLand({ ...land, settlement: place, lotM2: 220_000 })
      : addLeaf(land, { kind: place.kind, place });
  }
  let best;
  for (const place of places) {
    for (const side of ['u0', 'u1', 'v0', 'v1']) {
      const axis = side[0];
      const at = place[side];
      const room = Math.min(at - land[`${axis}0`], land[`${axis}1`] - at);
      const isFree = places.every((other) => other[`${axis}0`] >= at || other[`${axis}1`] <= at);
      if (room > 0 && isFree && !(best?.room >= room)) best = { axis, at, room };
    }
  }
  return divide(land, best.axis, best.at, 'road', (half) =>
    divideRegion(
      half,
      places.filter((place) => isWithin(place, half)),
    ),
  );
}

function divide(land, axis, at, kind, goOn) {
  const [low, high] = cut(land, axis, at, kind);
  return { axis, at, low: goOn(low), high: goOn(high) };
}

function divideLand(land) {
  const { u0, v0, u1, v1 } = land;
  const place = [u0, v0, u1, v1];
  const [width, height] = [u1 - u0, v1 - v0];
  const areaM2 = width * height;
  let { lotM2 } = land;
  if (lotM2 === undefined && areaM2 < 2.4e7)
    lotM2 = choose([300_000, 500_000, 900_000, 1.6e6, 4e6], ...place);
  if (areaM2 < (lotM2 ?? 0) * (0.7 + 0.9 * chance(...place, 1))) return addLeaf(land, { kind: 'land' });

  const axis = width > height * (0.8 + 0.4 * chance(...place, 2)) ? 'u' : 'v';
  const [from, to] = axis === 'u' ? [u0, u1] : [v0, v1];
  const at = Math.round(from + (to - from) * (0.38 + 0.24 * chance(...place, 3)));
  const lengthM = axis === 'u' ? height : width;
  const kind = chooseLineKind(land, axis, lengthM, chance(...place, 4));
  return divide({ ...land, lotM2 }, axis, at, kind, divideLand);
}

/** Streams run into the river or into another stream; the longest of the other cuts are roads. */
function chooseLineKind({ sides }, axis, lengthM, fortune) {
  const { west, east, south, north } = sides;
  if (axis === 'u' && (south === 'river' || north === 'river') && lengthM > 2500) return 'stream';
  if (axis === 'v' && (west === 'stream' || east === 'stream') && lengthM > 1800 && fortune < 0.5)
    return 'stream';
  if (lengthM > 4500) return 'road';
  return lengthM > 1600 && fortune > 0.45 ? 'track' : 'none';
}

function layOut() {
  const { extent } = municipality;
  const sides = { west: 'none', east: 'none', south: 'none', north: 'none' };
  const places = [farmBox, town, ...settlements, ...reserves];
  const inPart = (part) => places.filter((place) => isWithin(place, part));
  const south = { ...extent, v1: riverBand.v0, sides: { ...sides, north: 'river' } };
  const north = { ...extent, v0: riverBand.v1, sides: { ...sides, south: 'river' } };
  return {
    axis: 'v',
    at: riverBand.v0,
    low: divideRegion(south, inPart(south)),
    high: {
      axis: 'v',
      at: riverBand.v1,
      low: addLeaf({ ...extent, ...riverBand, sides }, { kind: 'river' }),
      high: divideRegion(north, inPart(north)),
    },
  };
}

const tree = layOut();

/** The piece of land at a place of the straight grid, if that lies in the municipality. */
export function findLeaf(u, v) {
  const { u0, v0, u1, v1 } = municipality.extent;
  if (u < u0 || u >= u1 || v < v0 || v >= v1) return undefined;
  let node = tree;
  while (node.axis) node = (node.axis === 'u' ? u : v) < node.at ? node.low : node.high;
  return node;
}
