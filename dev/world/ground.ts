import { isInLonLatRing } from '../../src/core/earth/featureGeometry.ts';
import { isLand, listShoresM } from './continent.ts';
import { findLeaf, type Leaf } from './division.ts';
import { readFarmPicture } from './farmPicture.ts';
import { pickLandPaint, type Sight } from './landPaint.ts';
import { farmClearings } from './landUse.ts';
import { grainAt } from './noise.ts';
import { type OutsideRow, outsideWoods, pickOutsidePaint, prepareOutside } from './outsidePaint.ts';
import { type Colour, type Paint, sea } from './paints.ts';
import { metresPerLat, metresPerLon, origin, type Position, shiftEast, shiftNorth } from './plane.ts';
import { type AmongNodes, placeAmongNodes, type ReadRow, soilLight, spreadOver } from './slowShapes.ts';
import { type Extent, latitudeAt, longitudeAt, worldM } from './tiles.ts';

/**
 * The ground seen from above, in any year: the municipality as it is laid out, and made-up farmland around it.
 * Every pixel is a function of its place in the world, so pictures made apart meet at their edges and show the same
 * fields at every zoom.
 */

export interface View {
  /** The year shown; without one what there is today. */
  year?: number;
  /** How bright its red, green and blue are. */
  light?: Colour;
}

/** Later than everything that happened. */
const latestYear = 9999;

/** A column of a picture's pixels, with what is the same in every row. */
interface Column extends AmongNodes {
  /** From the west end of the world's map. */
  xM: number;
  /** From the example farm. */
  eastM: number;
  /** How far what lies there is moved to the north. */
  northShiftM: number;
  grain: number;
}

/** A row of a picture's pixels, with what is the same in every column. */
interface Row {
  /** From the example farm. */
  northM: number;
  shoresM: number[];
  grain: number;
  soil: ReadRow;
  outside: OutsideRow;
}

/** Answers three bytes a pixel, row by row. */
export function drawGround(
  extent: Extent,
  width: number,
  height: number,
  { year = latestYear, light = [1, 1, 1] }: View = {},
) {
  const pixelShare = (extent.right - extent.left) / width;
  const sight: Sight = { year, pixelM: pixelShare * worldM };
  const columns = Array.from({ length: width }, (_, x) =>
    describeColumn(x, extent.left + (x + 0.5) * pixelShare, pixelShare),
  );
  const readRow = prepareRows(extent, width, height);
  const spotsLevel = levelOf(pixelShare);

  const rgb = new Uint8ClampedArray(width * height * 3);
  let at = 0;
  let leaf: Leaf | undefined;
  for (let y = 0; y < height; y++) {
    const row = readRow(y);
    for (const column of columns) {
      const v = row.northM - column.northShiftM;
      const u = column.eastM - lookUpShift(v);
      const place: Position = [u, v];
      // Most pixels show the same piece of land as the one before.
      if (!leaf || u < leaf.u0 || u >= leaf.u1 || v < leaf.v0 || v >= leaf.v1) leaf = findLeaf(place);
      let paint: Paint;
      if (leaf?.kind === 'farm') paint = pickFarmPaint(column.eastM, row.northM, year);
      else if (!isLand(column.eastM, row.shoresM)) paint = sea;
      else if (leaf) paint = pickLandPaint(leaf, place, sight);
      else paint = pickOutsidePaint(row.outside, column, sight.pixelM);
      const shade = spotsAt(column.grain, row.grain, spotsLevel) * paint.roughness + row.soil(column);
      rgb[at++] = (paint.colour[0] + shade) * light[0];
      rgb[at++] = (paint.colour[1] + shade) * light[1];
      rgb[at++] = (paint.colour[2] + shade * 0.8) * light[2];
    }
  }
  return rgb;
}

function describeColumn(x: number, worldX: number, pixelShare: number): Column {
  const eastM = (longitudeAt(worldX) - origin.lon) * metresPerLon;
  return {
    xM: worldX * worldM,
    eastM,
    northShiftM: shiftNorth(eastM),
    grain: grainPlace(worldX, pixelShare),
    ...placeAmongNodes(x),
  };
}

/** The answer describes the picture's rows, one at a time: asking for the next one overwrites the last. */
function prepareRows(extent: Extent, width: number, height: number) {
  const pixelHeight = (extent.bottom - extent.top) / height;
  const pixelShare = (extent.right - extent.left) / width;
  const readSoil = spreadOver(extent, width, height, soilLight);
  const readOutside = prepareOutside(extent, width, height);
  return (y: number): Row => {
    const worldY = extent.top + (y + 0.5) * pixelHeight;
    const lat = latitudeAt(worldY);
    return {
      northM: (lat - origin.lat) * metresPerLat,
      shoresM: listShoresM(lat),
      grain: grainPlace(worldY, pixelShare),
      soil: readSoil(y),
      outside: readOutside(y, worldY * worldM),
    };
  };
}

const farmRoughness = 30;

/** The example farm as on its picture, but for what was still forest then. */
function pickFarmPaint(eastM: number, northM: number, year: number): Paint {
  const isForestStill = farmClearings.some(
    (clearing) => clearing.year > year && isInLonLatRing(eastM, northM, clearing.corners),
  );
  return isForestStill ? outsideWoods : { colour: readFarmPicture(eastM, northM), roughness: farmRoughness };
}

// -- Where a pixel lies on the bent grid -----------------------------------------------------------------------------

const shiftStepM = 20;
const shiftReachM = 120_000;
/** How far the lines of each v are moved to the east, worked out once because every pixel asks for it. */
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

// -- Lighter and darker spots ----------------------------------------------------------------------------------------

/** The zoom at which a pixel of this size belongs to the world's grid. */
const levelOf = (pixelShare: number) => Math.round(-Math.log2(pixelShare));

/** The column or row of that grid. */
const grainPlace = (worldShare: number, pixelShare: number) =>
  Math.floor(worldShare * 2 ** levelOf(pixelShare)) % (1 << 30);

/** Spots of three sizes, the finest one pixel wide. */
const spotsAt = (column: number, row: number, level: number) =>
  grainAt(column, row, level) * 0.2 +
  grainAt(column >> 1, row >> 1, level - 1) * 0.6 +
  grainAt(column >> 2, row >> 2, level - 2) * 0.2 -
  0.5;
