import { readFileSync } from 'node:fs';
import { decode } from 'jpeg-js';
import { findLeaf, type Leaf } from './division.ts';
import { farmClearings, type Strip } from './landUse.ts';
import type { Rectangle } from './layout.ts';
import { grainAt, hills } from './noise.ts';
import { metresPerLat, metresPerLon, origin, type Position, shiftEast, shiftNorth } from './plane.ts';

/**
 * The ground seen from above, in any year: the municipality as it is laid out, and farmland of no account around it.
 * Every pixel is a function of its place in the world, so pictures made apart meet at their edges and show the same
 * fields at every zoom.
 */

/** A part of the earth, in shares of the Web-Mercator square. */
export interface Extent {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export interface View {
  /** The year shown; without one what there is today. */
  year?: number;
  /** How bright its red, green and blue are. */
  light?: Colour;
}

type Colour = [number, number, number];

const worldM = 40_075_016.686;
const blockM = 1600;
const roadHalfWidthM = 7;
/** Slow shapes are computed on every eighth pixel and run straight between. */
const nodeSpacing = 8;

const fieldColours: Colour[] = [
  [112, 128, 78],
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

/** The slow shapes at one place: how far the fields are bent, how near wood and water are, how light the soil is. */
function shapesAt(xM: number, yM: number, out: Float32Array, at: number) {
  out[at] = (hills(xM, yM, 900, 1) - 0.5) * 260;
  out[at + 1] = (hills(xM, yM, 900, 2) - 0.5) * 260;
  out[at + 2] = hills(xM, yM, 1500, 3) * 0.6 + hills(xM, yM, 420, 4) * 0.25 + hills(xM, yM, 40_000, 5) * 0.15;
  const course = hills(xM, yM, 11_000, 6) + (hills(xM, yM, 1700, 7) - 0.5) * 0.12;
  out[at + 3] = Math.abs(course - 0.5);
  out[at + 4] = (hills(xM, yM, 90_000, 8) - 0.5) * 36 + (hills(xM, yM, 60, 9) - 0.5) * 18;
}
const shapeCount = 5;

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
function readFarmPicture(x: number, y: number, colour: Colour) {
  const { data, width, height, left, top, pixelM, pixelDownM } = farmPicture;
  const px = mirror((x - left) / pixelM - 0.5, width - 1.001);
  const py = mirror((top - y) / pixelDownM - 0.5, height - 1.001);
  const [column, row] = [Math.floor(px), Math.floor(py)];
  const [fx, fy] = [px - column, py - row];
  const at = (row * width + column) * 3;
  for (let k = 0; k < 3; k++) {
    const north = data[at + k] * (1 - fx) + data[at + 3 + k] * fx;
    const south = data[at + width * 3 + k] * (1 - fx) + data[at + width * 3 + 3 + k] * fx;
    colour[k] = north * (1 - fy) + south * fy;
  }
}

const mirror = (place: number, last: number) =>
  place < 0 ? -place : place > last ? 2 * last - place : place;

function isInside(x: number, y: number, corners: Position[]) {
  let isIn = false;
  for (let i = 0, j = corners.length - 1; i < corners.length; j = i++) {
    const [[xi, yi], [xj, yj]] = [corners[i], corners[j]];
    if (yi > y !== yj > y && x < ((xj - xi) * (y - yi)) / (yj - yi) + xi) isIn = !isIn;
  }
  return isIn;
}

/** How far the lines of each v are moved to the east, looked up because it is asked for every pixel. */
const shiftStepM = 20;
const shiftReachM = 120_000;
const shifts = Float32Array.from({ length: (2 * shiftReachM) / shiftStepM + 2 }, (_, i) =>
  shiftEast(i * shiftStepM - shiftReachM),
);

function lookUpShift(v: number) {
  const place = (Math.min(shiftReachM, Math.max(-shiftReachM, v)) + shiftReachM) / shiftStepM;
  const index = Math.floor(place);
  return shifts[index] + (shifts[index + 1] - shifts[index]) * (place - index);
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
  return fieldColours[Math.floor(chance * 7.99 + (year % 3) * 2.6) % 8];
}

function pickTownColour(leaf: Leaf, u: number, v: number) {
  const [street, crossing] = [(((u - leaf.u0) % 110) + 110) % 110, (((v - leaf.v0) % 80) + 80) % 80];
  if (street < 9 || crossing < 8) return streetColour;
  const [house, garden] = [(street - 9) / 14.4, (crossing - 8) / 24];
  const chance = grainAt(Math.floor(u / 14.4), Math.floor(v / 24), 14);
  const isRoof =
    house % 1 > 0.15 && house % 1 < 0.85 && garden % 1 > 0.2 && garden % 1 < 0.75 && chance < 0.85;
  return isRoof ? roofColours[Math.floor(chance * 3.4) % 3] : chance < 0.5 ? yardColour : fieldColours[0];
}

/** The farmstead stands a little inside the open land. */
function pickHomeColour(land: Rectangle, u: number, v: number) {
  const east = Math.abs(u - land.u0 - 60);
  const north = Math.abs(v - land.v0 - 50);
  if (east > 24 || north > 20) return undefined;
  return east < 10 && north < 6 ? roofColours[Math.floor(grainAt(land.u0, land.v0, 15) * 3)] : yardColour;
}

/** What lies along a side of a piece of land, if the place is that near to it. */
function pickSideColour({ sides, u0, v0, u1, v1 }: Leaf, u: number, v: number, pixelM: number) {
  let hedge: Colour | undefined;
  for (let i = 0; i < 4; i++) {
    const kind = i === 0 ? sides.west : i === 1 ? sides.east : i === 2 ? sides.south : sides.north;
    const distance = i === 0 ? u - u0 : i === 1 ? u1 - u : i === 2 ? v - v0 : v1 - v;
    if (distance > 40) continue;
    if (kind === 'road' && distance < Math.max(roadHalfWidthM, pixelM * 0.6)) return roadColour;
    if (kind === 'stream') {
      if (distance < Math.max(5, pixelM * 0.4)) return streamColour;
      if (distance < 30) hedge = woodColour;
    }
    if (kind === 'track' && pixelM < 12 && distance < Math.max(3, pixelM * 0.5)) return trackColour;
    if (kind === 'river' && distance < 40) hedge = woodColour;
    if (distance < 3 && pixelM < 5) hedge ??= hedgeColour;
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

/** Longitudes at which a parallel goes from sea to land and from land to sea. */
function listShores(lat: number) {
  const shores: number[] = [];
  for (let i = 0, j = continent.length - 1; i < continent.length; j = i++) {
    const [[fromLon, fromLat], [toLon, toLat]] = [continent[j], continent[i]];
    if (fromLat > lat !== toLat > lat) {
      shores.push(fromLon + ((lat - fromLat) / (toLat - fromLat)) * (toLon - fromLon));
    }
  }
  return shores.sort((a, b) => a - b);
}

const seaRoughness = 16;
const roughnessOf = new Map<Colour, number>([
  [waterColour, 50],
  [streamColour, 60],
  [roadColour, 60],
  [streetColour, 40],
  [woodColour, 100],
]);

/** Answers three bytes a pixel, row by row. */
export function drawGround(
  { left, top, right, bottom }: Extent,
  width: number,
  height: number,
  { year = 9999, light = [1, 1, 1] }: View = {},
) {
  const stepX = (right - left) / width;
  const stepY = (bottom - top) / height;
  const rgb = new Uint8ClampedArray(width * height * 3);

  const columns = Math.ceil(width / nodeSpacing) + 1;
  const rows = Math.ceil(height / nodeSpacing) + 1;
  const nodes = new Float32Array(columns * rows * shapeCount);
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      const xM = (left + column * nodeSpacing * stepX) * worldM;
      const yM = (top + row * nodeSpacing * stepY) * worldM;
      shapesAt(xM, yM, nodes, (row * columns + column) * shapeCount);
    }
  }
  const eastM = Float64Array.from(
    { length: width },
    (_, x) => ((left + (x + 0.5) * stepX) * 360 - 180 - origin.lon) * metresPerLon,
  );
  const shiftsNorth = eastM.map(shiftNorth);

  // The finest grain is one pixel wide; the level is the zoom at which that pixel belongs to the world's grid.
  const level = Math.round(-Math.log2(stepX));
  const grainCells = 2 ** level;
  const pixelM = stepX * worldM;
  const here = new Float64Array(shapeCount);
  const change = new Float64Array(shapeCount);
  const pictured: Colour = [0, 0, 0];
  let leaf: Leaf | undefined;

  for (let y = 0; y < height; y++) {
    const nodeRow = Math.floor(y / nodeSpacing);
    const fy = y / nodeSpacing - nodeRow;
    const worldY = top + (y + 0.5) * stepY;
    const lat = Math.atan(Math.sinh(Math.PI * (1 - 2 * worldY))) * (180 / Math.PI);
    const northM = (lat - origin.lat) * metresPerLat;
    const grainRow = Math.floor(worldY * grainCells) % (1 << 30);
    const shoresM = listShores(lat).map((lon) => (lon - origin.lon) * metresPerLon);
    let shore = 0;
    for (let x = 0; x < width; x++) {
      if (x % nodeSpacing === 0) {
        const north = (nodeRow * columns + x / nodeSpacing) * shapeCount;
        const south = north + columns * shapeCount;
        for (let k = 0; k < shapeCount; k++) {
          const west = nodes[north + k] * (1 - fy) + nodes[south + k] * fy;
          const east = nodes[north + shapeCount + k] * (1 - fy) + nodes[south + shapeCount + k] * fy;
          here[k] = west;
          change[k] = (east - west) / nodeSpacing;
        }
      } else {
        for (let k = 0; k < shapeCount; k++) here[k] += change[k];
      }
      const worldX = left + (x + 0.5) * stepX;
      const grainColumn = Math.floor(worldX * grainCells) % (1 << 30);
      const rough =
        grainAt(grainColumn, grainRow, level) * 0.2 +
        grainAt(grainColumn >> 1, grainRow >> 1, level - 1) * 0.6 +
        grainAt(grainColumn >> 2, grainRow >> 2, level - 2) * 0.2 -
        0.5;

      const v = northM - shiftsNorth[x];
      const u = eastM[x] - lookUpShift(v);
      if (!leaf || u < leaf.u0 || u >= leaf.u1 || v < leaf.v0 || v >= leaf.v1) leaf = findLeaf(u, v);
      let colour = leaf && pickColour(leaf, u, v, year, pixelM);
      let roughness = colour ? (roughnessOf.get(colour) ?? 70) : 80;
      while (shore < shoresM.length && eastM[x] >= shoresM[shore]) shore++;
      if (shore % 2 === 0) {
        colour = seaColour;
        roughness = seaRoughness;
      }
      colour ??= pickOutsideColour(here, worldX * worldM, worldY * worldM, pixelM);
      if (leaf?.kind === 'farm') {
        const isForestStill = farmClearings.some(
          (clearing) => clearing.year > year && isInside(eastM[x], northM, clearing.corners),
        );
        if (isForestStill) {
          colour = woodColour;
        } else {
          readFarmPicture(eastM[x], northM, pictured);
          colour = pictured;
          roughness = 30;
        }
      }
      const shade = rough * roughness + here[4];
      const at = (y * width + x) * 3;
      rgb[at] = (colour[0] + shade) * light[0];
      rgb[at + 1] = (colour[1] + shade) * light[1];
      rgb[at + 2] = (colour[2] + shade * 0.8) * light[2];
    }
  }
  return rgb;
}

/** Woods and fields beyond the municipality, from the slow shapes at the place. */
function pickOutsideColour(shapes: Float64Array, xM: number, yM: number, pixelM: number) {
  if (shapes[3] < 0.012) return waterColour;
  if (shapes[2] >= 0.6 || shapes[3] <= 0.022) return woodColour;
  if (pixelM >= blockM / 8) return mixedFieldColour;
  const u = (xM + shapes[0]) / blockM;
  const v = (yM + shapes[1]) / blockM;
  const [column, row] = [Math.floor(u), Math.floor(v)];
  const [fu, fv] = [u - column, v - row];
  if (Math.min(fu, 1 - fu, fv, 1 - fv) * blockM < Math.max(roadHalfWidthM, pixelM * 0.6)) return roadColour;
  const fieldsAcross = 1 + Math.floor(grainAt(column, row, 10) * 3.99);
  const fieldsDown = 1 + Math.floor(grainAt(column, row, 11) * 2.99);
  const field = Math.floor(fu * fieldsAcross) + 4 * Math.floor(fv * fieldsDown);
  return fieldColours[Math.floor(grainAt(column * 3 + field, row * 5 + field, 12) * 7.99)];
}
