import { readFileSync } from 'node:fs';
import { decode } from 'jpeg-js';
import { findLeaf, type Leaf } from './division.ts';
import { farmClearings, type Strip } from './landUse.ts';
import type { Rectangle } from './layout.ts';
import { pairsOf } from './lists.ts';
import { grainAt } from './noise.ts';
import { metresPerLat, metresPerLon, origin, type Position, shiftEast, shiftNorth } from './plane.ts';
import { closeRing, ringContains } from './rings.ts';
import {
  type AmongNodes,
  bendEastM,
  bendSouthM,
  distanceFromRiver,
  placeAmongNodes,
  type ReadRow,
  soilLight,
  spreadOver,
  woodiness,
} from './slowShapes.ts';
import { type Extent, worldM } from './tiles.ts';

/**
 * The ground seen from above, in any year: the municipality as it is laid out, and farmland of no account around it.
 * Every pixel is a function of its place in the world, so pictures made apart meet at their edges and show the same
 * fields at every zoom.
 */

export interface View {
  /** The year shown; without one what there is today. */
  year?: number;
  /** How bright its red, green and blue are. */
  light?: Colour;
}

type Colour = [number, number, number];

const blockM = 1600;
const roadHalfWidthM = 7;
const streamHalfWidthM = 5;
const trackHalfWidthM = 3;
const hedgeM = 3;
/** How far woods reach from a stream and from the river. */
const streamWoodM = 30;
const riverWoodM = 40;
/** Later than everything that happened. */
const latestYear = 9999;

const gardenColour: Colour = [112, 128, 78];
const fieldColours: Colour[] = [
  gardenColour,
  [88, 112, 62],
  [134, 138, 92],
  [158, 124, 94],
  [168, 152, 112],
  [98, 124, 70],
  [140, 116, 88],
  [80, 104, 58],
];
/** All fields together, where a pixel is larger than one of them. */
const mixedFieldColour: Colour = [116, 120, 78];
const woodColour: Colour = [50, 72, 48];
const waterColour: Colour = [62, 80, 84];
const seaColour: Colour = [24, 52, 84];
const roadColour: Colour = [190, 158, 124];
const hedgeColour: Colour = [66, 84, 50];
const trackColour: Colour = [170, 146, 112];
const streamColour: Colour = [58, 76, 72];
const bareColour: Colour = [162, 122, 90];
const youngPastureColour: Colour = [126, 140, 80];
const yardColour: Colour = [184, 158, 126];
const roofColours: Colour[] = [
  [214, 216, 214],
  [176, 98, 72],
  [198, 190, 180],
];
const streetColour: Colour = [150, 146, 138];

/** The colour at a place in a list, which begins anew after its end. */
const colourAt = (colours: Colour[], place: number) => colours[Math.floor(place) % colours.length]!;

/** A column of a picture's pixels, with what is the same in every row. */
interface Column extends AmongNodes {
  /** In metres from the west end of the world's map, and from the example farm. */
  worldXM: number;
  eastM: number;
  /** How far what lies there is moved to the north. */
  northShiftM: number;
  /** Its column in the grain. */
  grain: number;
}

function describeColumn(x: number, worldX: number, grainOf: (share: number) => number): Column {
  const eastM = (worldX * 360 - 180 - origin.lon) * metresPerLon;
  return {
    worldXM: worldX * worldM,
    eastM,
    northShiftM: shiftNorth(eastM),
    grain: grainOf(worldX),
    ...placeAmongNodes(x),
  };
}

/** The picture of the example farm, which the program also ships. */
const farmPicture = (() => {
  const file = readFileSync(new URL('../../public/example-satellite.jpg', import.meta.url));
  const { data, width, height } = decode(file, { formatAsRGBA: false, useTArray: true });
  const [west, south, east, north] = [
    -48.49639886693488, -2.4932577665652, -48.47588167917212, -2.4642527887887997,
  ];
  const left = (west - origin.lon) * metresPerLon;
  const top = (north - origin.lat) * metresPerLat;
  const pixelM = ((east - west) * metresPerLon) / width;
  return { data, width, height, left, top, pixelM, pixelDownM: ((north - south) * metresPerLat) / height };
})();

/** The colour of the farm's picture at a place; beyond its edges the picture goes on as in a mirror. */
function readFarmPicture(x: number, y: number): Colour {
  const { data, width, height, left, top, pixelM, pixelDownM } = farmPicture;
  // Never quite the last column and row, so that there is a pixel beyond to blend with.
  const px = mirror((x - left) / pixelM - 0.5, width - 1.001);
  const py = mirror((top - y) / pixelDownM - 0.5, height - 1.001);
  const [column, row] = [Math.floor(px), Math.floor(py)];
  const [fx, fy] = [px - column, py - row];
  const at = (row * width + column) * 3;
  const blend = (here: number) => {
    const below = here + width * 3;
    const north = data[here]! * (1 - fx) + data[here + 3]! * fx;
    const south = data[below]! * (1 - fx) + data[below + 3]! * fx;
    return north * (1 - fy) + south * fy;
  };
  return [blend(at), blend(at + 1), blend(at + 2)];
}

const mirror = (place: number, last: number) =>
  place < 0 ? -place : place > last ? 2 * last - place : place;

/** How far the lines of each v are moved to the east, looked up because it is asked for every pixel. */
const shiftStepM = 20;
const shiftReachM = 120_000;
const shifts = Float32Array.from({ length: (2 * shiftReachM) / shiftStepM + 2 }, (_, i) =>
  shiftEast(i * shiftStepM - shiftReachM),
);

function lookUpShift(v: number) {
  const place = (Math.min(shiftReachM, Math.max(-shiftReachM, v)) + shiftReachM) / shiftStepM;
  // The list goes on for one step beyond its reach.
  const index = Math.floor(place);
  const [before, after] = [shifts[index]!, shifts[index + 1]!];
  return before + (after - before) * (place - index);
}

/** A piece of land, or a strip of one, with what is worked out when it is first seen. */
interface FieldedLand extends Rectangle {
  fields?: { across: number; down: number };
}
interface SeenStrip extends Strip, FieldedLand {
  openedIn?: number;
}

/** How the fields of a piece of land are parted. */
function fieldsOf(land: FieldedLand) {
  land.fields ??= {
    across: Math.max(1, Math.round((land.u1 - land.u0) / 380)),
    down: Math.max(1, Math.round((land.v1 - land.v0) / 300)),
  };
  return land.fields;
}

function pickField(land: FieldedLand, u: number, v: number, year: number) {
  const { across, down } = fieldsOf(land);
  const column = Math.floor(((u - land.u0) / (land.u1 - land.u0)) * across);
  const row = Math.floor(((v - land.v0) / (land.v1 - land.v0)) * down);
  const chance = grainAt(Math.floor(land.u0 / 7) + column * 13, Math.floor(land.v0 / 7) + row * 29, 12);
  return colourAt(fieldColours, chance * 7.99 + (year % 3) * 2.6);
}

function pickTownColour(leaf: Leaf, u: number, v: number) {
  const [street, crossing] = [(((u - leaf.u0) % 110) + 110) % 110, (((v - leaf.v0) % 80) + 80) % 80];
  if (street < 9 || crossing < 8) return streetColour;
  const [house, garden] = [(street - 9) / 14.4, (crossing - 8) / 24];
  const chance = grainAt(Math.floor(u / 14.4), Math.floor(v / 24), 14);
  const isRoof =
    house % 1 > 0.15 && house % 1 < 0.85 && garden % 1 > 0.2 && garden % 1 < 0.75 && chance < 0.85;
  return isRoof ? colourAt(roofColours, chance * 3.4) : chance < 0.5 ? yardColour : gardenColour;
}

/** The farmstead stands a little inside the open land. */
function pickHomeColour(land: Rectangle, u: number, v: number) {
  const east = Math.abs(u - land.u0 - 60);
  const north = Math.abs(v - land.v0 - 50);
  if (east > 24 || north > 20) return undefined;
  return east < 10 && north < 6 ? colourAt(roofColours, grainAt(land.u0, land.v0, 15) * 3) : yardColour;
}

/** What lies along a side of a piece of land, if the place is that near to it. */
function pickSideColour({ sides, u0, v0, u1, v1 }: Leaf, u: number, v: number, pixelM: number) {
  let hedge: Colour | undefined;
  // Counted, as every pixel comes here and a list of the sides would be made for each.
  for (let i = 0; i < 4; i++) {
    const kind = i === 0 ? sides.west : i === 1 ? sides.east : i === 2 ? sides.south : sides.north;
    const distance = i === 0 ? u - u0 : i === 1 ? u1 - u : i === 2 ? v - v0 : v1 - v;
    if (distance > riverWoodM) continue;
    if (kind === 'road' && distance < Math.max(roadHalfWidthM, pixelM * 0.6)) return roadColour;
    if (kind === 'stream') {
      if (distance < Math.max(streamHalfWidthM, pixelM * 0.4)) return streamColour;
      if (distance < streamWoodM) hedge = woodColour;
    }
    if (kind === 'track' && pixelM < 12 && distance < Math.max(trackHalfWidthM, pixelM * 0.5))
      return trackColour;
    if (kind === 'river' && distance < riverWoodM) hedge = woodColour;
    if (distance < hedgeM && pixelM < 5) hedge ??= hedgeColour;
  }
  return hedge;
}

/** When the land that has long been open was cleared. */
function openedIn(strip: SeenStrip) {
  strip.openedIn ??= 1974 + Math.floor(grainAt(strip.u0, strip.v0, 16) * 33);
  return strip.openedIn;
}

/** Colour of the land in a year, or nothing for the farm's surroundings, which are drawn like the land outside. */
function pickColour(leaf: Leaf, u: number, v: number, year: number, pixelM: number) {
  if (leaf.kind === 'river') return waterColour;
  const side = pickSideColour(leaf, u, v, pixelM);
  for (const strip of leaf.strips) {
    if (u < strip.u0 || u >= strip.u1 || v < strip.v0 || v >= strip.v1 || strip.year > year) continue;
    if (strip.year === 0 && year < openedIn(strip)) continue;
    if (strip.year === 0)
      return side ?? (pixelM < 8 ? pickHomeColour(strip, u, v) : undefined) ?? pickField(strip, u, v, year);
    return year - strip.year < 2 ? bareColour : (side ?? youngPastureColour);
  }
  if (side) return side;
  if (leaf.kind === 'town') return pixelM < 12 ? pickTownColour(leaf, u, v) : streetColour;
  if (leaf.kind === 'farm') return undefined;
  return leaf.corner ? pickField(leaf, u, v, year) : woodColour;
}

// biome-ignore format: one vertex a line takes too much room
const continent: Position[] = [
  [-77.5, 8.5], [-75.5, 10.6], [-72, 12], [-70, 12], [-68, 10.8], [-64, 10.6], [-61.8, 10.7], [-60, 8.5], [-57, 6],
  [-54, 5.8], [-51.8, 4.6], [-49.9, 1.7], [-50.2, 0.3], [-48.3, -0.5], [-47.3, -0.6], [-44.3, -2.3], [-40, -2.8],
  [-37.2, -4.8], [-35.3, -5.2], [-34.8, -7.5], [-37.1, -11.3], [-39, -13.5], [-39.2, -17.8], [-40.9, -22],
  [-44.5, -23.2], [-48.5, -26], [-48.6, -28.3], [-52.1, -32.4], [-53.5, -34], [-56, -34.9], [-58.3, -34.5],
  [-57, -36.5], [-62, -39], [-65, -41], [-65.5, -45], [-67.5, -46.5], [-65.8, -48], [-69, -51], [-68.3, -52.8],
  [-65.2, -54.7], [-70, -55.2], [-74.5, -51], [-75.5, -46.8], [-73.8, -41.5], [-73.3, -37], [-71.5, -30],
  [-70.3, -18.5], [-76, -14], [-79.5, -7.5], [-81.3, -5], [-80, -2.5], [-80, 0.7], [-77.5, 4], [-77.8, 7.2],
];

const coasts = pairsOf(closeRing(continent));

/** Longitudes at which a parallel goes from sea to land and from land to sea. */
function listShores(lat: number) {
  const shores: number[] = [];
  for (const [[fromLon, fromLat], [toLon, toLat]] of coasts) {
    if (fromLat > lat !== toLat > lat) {
      shores.push(fromLon + ((lat - fromLat) / (toLat - fromLat)) * (toLon - fromLon));
    }
  }
  return shores.sort((a, b) => a - b);
}

const seaRoughness = 16;
const farmPictureRoughness = 30;
const fieldRoughness = 70;
const outsideRoughness = 80;
const roughnessOf = new Map<Colour, number>([
  [waterColour, 50],
  [streamColour, 60],
  [roadColour, 60],
  [streetColour, 40],
  [woodColour, 100],
]);

/** Light and dark spots of three sizes, the finest one pixel wide. */
const spotsAt = (column: number, row: number, level: number) =>
  grainAt(column, row, level) * 0.2 +
  grainAt(column >> 1, row >> 1, level - 1) * 0.6 +
  grainAt(column >> 2, row >> 2, level - 2) * 0.2 -
  0.5;

/** Answers three bytes a pixel, row by row. */
export function drawGround(
  extent: Extent,
  width: number,
  height: number,
  { year = latestYear, light = [1, 1, 1] }: View = {},
) {
  const { left, top, right, bottom } = extent;
  const [stepX, stepY] = [(right - left) / width, (bottom - top) / height];
  const pixelM = stepX * worldM;
  // The zoom at which a pixel of this size belongs to the world's grid.
  const level = Math.round(-Math.log2(stepX));
  const grainOf = (share: number) => Math.floor(share * 2 ** level) % (1 << 30);
  const columns = Array.from({ length: width }, (_, x) =>
    describeColumn(x, left + (x + 0.5) * stepX, grainOf),
  );
  const spread = (shapeAt: (xM: number, yM: number) => number) => spreadOver(extent, width, height, shapeAt);
  const soil = spread(soilLight);
  const river = spread(distanceFromRiver);
  const woods = spread(woodiness);
  const eastward = spread(bendEastM);
  const southward = spread(bendSouthM);

  const rgb = new Uint8ClampedArray(width * height * 3);
  let at = 0;
  let leaf: Leaf | undefined;
  for (let y = 0; y < height; y++) {
    const worldY = top + (y + 0.5) * stepY;
    const lat = Math.atan(Math.sinh(Math.PI * (1 - 2 * worldY))) * (180 / Math.PI);
    const northM = (lat - origin.lat) * metresPerLat;
    const grainRow = grainOf(worldY);
    const shoresM = listShores(lat).map((lon) => (lon - origin.lon) * metresPerLon);
    const readSoil = soil(y);
    const outside = {
      worldYM: worldY * worldM,
      readRiver: river(y),
      readWoods: woods(y),
      readBendEastM: eastward(y),
      readBendSouthM: southward(y),
    };
    for (const column of columns) {
      const { eastM } = column;
      const v = northM - column.northShiftM;
      const u = eastM - lookUpShift(v);
      if (!leaf || u < leaf.u0 || u >= leaf.u1 || v < leaf.v0 || v >= leaf.v1) leaf = findLeaf(u, v);
      let colour = leaf && pickColour(leaf, u, v, year, pixelM);
      let roughness = colour ? (roughnessOf.get(colour) ?? fieldRoughness) : outsideRoughness;
      if (!isLand(eastM, shoresM)) {
        colour = seaColour;
        roughness = seaRoughness;
      }
      if (leaf?.kind === 'farm') {
        if (isForestStill([eastM, northM], year)) {
          colour = woodColour;
        } else {
          colour = readFarmPicture(eastM, northM);
          roughness = farmPictureRoughness;
        }
      }
      colour ??= pickOutsideColour(outside, column, pixelM);
      const shade = spotsAt(column.grain, grainRow, level) * roughness + readSoil(column);
      rgb[at++] = (colour[0] + shade) * light[0];
      rgb[at++] = (colour[1] + shade) * light[1];
      rgb[at++] = (colour[2] + shade * 0.8) * light[2];
    }
  }
  return rgb;
}

/** Each shore to the west of a place leads from sea to land or back. */
function isLand(eastM: number, shoresM: number[]) {
  let isOnLand = false;
  for (const shoreM of shoresM) if (eastM >= shoreM) isOnLand = !isOnLand;
  return isOnLand;
}

const isForestStill = (place: Position, year: number) =>
  farmClearings.some((clearing) => clearing.year > year && ringContains(clearing.corners, place));

/** Reads what changes slowly along a row of the land beyond the municipality. */
interface OutsideRow {
  worldYM: number;
  readRiver: ReadRow;
  readWoods: ReadRow;
  readBendEastM: ReadRow;
  readBendSouthM: ReadRow;
}

/** As distances from a river's middle are counted there. */
const riverHalfWidth = 0.012;
const riversideWoodReach = 0.022;

/** Woods and fields beyond the municipality. */
function pickOutsideColour(row: OutsideRow, column: Column, pixelM: number) {
  const fromRiver = row.readRiver(column);
  if (fromRiver < riverHalfWidth) return waterColour;
  if (fromRiver <= riversideWoodReach || row.readWoods(column) >= 0.6) return woodColour;
  if (pixelM >= blockM / 8) return mixedFieldColour;
  const u = (column.worldXM + row.readBendEastM(column)) / blockM;
  const v = (row.worldYM + row.readBendSouthM(column)) / blockM;
  const [blockX, blockY] = [Math.floor(u), Math.floor(v)];
  const [fu, fv] = [u - blockX, v - blockY];
  if (Math.min(fu, 1 - fu, fv, 1 - fv) * blockM < Math.max(roadHalfWidthM, pixelM * 0.6)) return roadColour;
  const fieldsAcross = 1 + Math.floor(grainAt(blockX, blockY, 10) * 3.99);
  const fieldsDown = 1 + Math.floor(grainAt(blockX, blockY, 11) * 2.99);
  const field = Math.floor(fu * fieldsAcross) + 4 * Math.floor(fv * fieldsDown);
  return colourAt(fieldColours, grainAt(blockX * 3 + field, blockY * 5 + field, 12) * 7.99);
}
