import { grainAt } from './noise.ts';
import { fields, mixedFields, type Paint, paintAt, road, water, woods } from './paints.ts';
import {
  type AmongNodes,
  bendEastM,
  bendSouthM,
  distanceFromRiver,
  type ReadRow,
  spreadOver,
  woodiness,
} from './slowShapes.ts';
import type { Extent } from './tiles.ts';

/** Woods and fields beyond the municipality, by metres on the world's map. */

const roughness = 80;
const outside = (paint: Paint): Paint => ({ ...paint, roughness });
const outsideWater = outside(water);
export const outsideWoods = outside(woods);
const outsideRoad = outside(road);
const outsideFields = fields.map(outside);
const outsideMixedFields = outside(mixedFields);

/** Fields lie in blocks with a road around each. */
const blockM = 1600;
const roadHalfWidthM = 7;

/** As distances from a river's middle are counted there. */
const riverHalfWidth = 0.012;
const riversideWoodsReach = 0.022;
const leastWoodiness = 0.6;

/** Reads what changes slowly along a row of pixels. */
export interface OutsideRow {
  yM: number;
  readRiver: ReadRow;
  readWoods: ReadRow;
  readBendEastM: ReadRow;
  readBendSouthM: ReadRow;
}

interface OutsideColumn extends AmongNodes {
  xM: number;
}

/** The answer reads the picture's rows, one at a time: asking for the next one overwrites the last. */
export function prepareOutside(extent: Extent, width: number, height: number) {
  const river = spreadOver(extent, width, height, distanceFromRiver);
  const woodland = spreadOver(extent, width, height, woodiness);
  const eastward = spreadOver(extent, width, height, bendEastM);
  const southward = spreadOver(extent, width, height, bendSouthM);
  return (y: number, yM: number): OutsideRow => ({
    yM,
    readRiver: river(y),
    readWoods: woodland(y),
    readBendEastM: eastward(y),
    readBendSouthM: southward(y),
  });
}

export function pickOutsidePaint(row: OutsideRow, column: OutsideColumn, pixelM: number): Paint {
  const fromRiver = row.readRiver(column);
  if (fromRiver < riverHalfWidth) return outsideWater;
  if (fromRiver <= riversideWoodsReach || row.readWoods(column) >= leastWoodiness) return outsideWoods;
  if (pixelM >= blockM / 8) return outsideMixedFields;
  const u = (column.xM + row.readBendEastM(column)) / blockM;
  const v = (row.yM + row.readBendSouthM(column)) / blockM;
  const [blockX, blockY] = [Math.floor(u), Math.floor(v)];
  const [across, down] = [u - blockX, v - blockY];
  const fromRoadM = Math.min(across, 1 - across, down, 1 - down) * blockM;
  if (fromRoadM < Math.max(roadHalfWidthM, pixelM * 0.6)) return outsideRoad;
  const fieldsAcross = 1 + Math.floor(grainAt(blockX, blockY, 10) * 3.99);
  const fieldsDown = 1 + Math.floor(grainAt(blockX, blockY, 11) * 2.99);
  const field = Math.floor(across * fieldsAcross) + 4 * Math.floor(down * fieldsDown);
  return paintAt(outsideFields, grainAt(blockX * 3 + field, blockY * 5 + field, 12) * 7.99);
}
