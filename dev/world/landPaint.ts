import type { Leaf, LineKind } from './division.ts';
import type { Strip } from './landUse.ts';
import type { Rectangle } from './layout.ts';
import { grainAt } from './noise.ts';
import {
  bareGround,
  fields,
  garden,
  hedge,
  type Paint,
  paintAt,
  road,
  roofs,
  stream,
  street,
  track,
  water,
  woods,
  yard,
  youngPasture,
} from './paints.ts';
import type { Position } from './plane.ts';

/** How a piece of the municipality's land looks in a year. */

/** What only shows while a pixel is smaller than so many metres. */
const largestPixelM = { hedge: 5, home: 8, track: 12, town: 12 };

/** What all pixels of a picture have in common. */
export interface Sight {
  year: number;
  /** How wide a pixel is. */
  pixelM: number;
}

/** The place is one of the straight grid. */
export function pickLandPaint(leaf: Leaf, place: Position, sight: Sight): Paint {
  if (leaf.kind === 'river') return water;
  const side = pickSidePaint(leaf, place, sight.pixelM);
  const strip = leaf.strips.find((each) => contains(each, place) && openingYear(each) <= sight.year);
  // Where land was just cleared nothing grows, not even along the sides.
  if (strip && strip.year > 0 && sight.year - strip.year < 2) return bareGround;
  if (side) return side;
  if (strip) return strip.year > 0 ? youngPasture : pickFarmland(strip, place, sight);
  if (leaf.kind === 'town') return sight.pixelM < largestPixelM.town ? pickTownPaint(leaf, place) : street;
  return leaf.corner ? pickField(leaf, place, sight.year) : woods;
}

const contains = ({ u0, v0, u1, v1 }: Rectangle, [u, v]: Position) => u >= u0 && u < u1 && v >= v0 && v < v1;

/** When land was cleared; for what has long been open a year is made up. */
const openingYear = ({ year, u0, v0 }: Strip) => year || 1974 + Math.floor(grainAt(u0, v0, 16) * 33);

// -- Along the sides -------------------------------------------------------------------------------------------------

/** Nothing that follows a side reaches farther into the land. */
const farthestM = 40;
/** How far woods reach from water. */
const woodsReachM: Partial<Record<LineKind, number>> = { river: farthestM, stream: 30 };
const hedgeM = 3;

function pickSidePaint({ sides, u0, v0, u1, v1 }: Leaf, [u, v]: Position, pixelM: number): Paint | undefined {
  const nearestM = Math.min(u - u0, u1 - u, v - v0, v1 - v);
  if (nearestM > farthestM) return undefined;
  const lines: [kind: LineKind, distanceM: number][] = [
    [sides.west, u - u0],
    [sides.east, u1 - u],
    [sides.south, v - v0],
    [sides.north, v1 - v],
  ];
  for (const [kind, distanceM] of lines) {
    const line = pickLinePaint(kind, distanceM, pixelM);
    if (line) return line;
  }
  if (lines.some(([kind, distanceM]) => distanceM < (woodsReachM[kind] ?? 0))) return woods;
  return nearestM < hedgeM && pixelM < largestPixelM.hedge ? hedge : undefined;
}

/** How far lines reach to each side: in metres, and at least in pixels, so that they don't break up. */
const drawnLines: Partial<Record<LineKind, { paint: Paint; reachM: number; reachPixels: number }>> = {
  road: { paint: road, reachM: 7, reachPixels: 0.6 },
  stream: { paint: stream, reachM: 5, reachPixels: 0.4 },
  track: { paint: track, reachM: 3, reachPixels: 0.5 },
};

function pickLinePaint(kind: LineKind, distanceM: number, pixelM: number): Paint | undefined {
  const line = drawnLines[kind];
  if (!line || distanceM > farthestM || (kind === 'track' && pixelM >= largestPixelM.track)) return undefined;
  return distanceM < Math.max(line.reachM, pixelM * line.reachPixels) ? line.paint : undefined;
}

// -- Open land -------------------------------------------------------------------------------------------------------

/** Land that has long been open. */
function pickFarmland(strip: Strip, place: Position, { year, pixelM }: Sight): Paint {
  const home = pixelM < largestPixelM.home ? pickHomePaint(strip, place) : undefined;
  return home ?? pickField(strip, place, year);
}

/** The farmstead stands a little inside the open land. */
function pickHomePaint({ u0, v0 }: Rectangle, [u, v]: Position): Paint | undefined {
  const eastM = Math.abs(u - u0 - 60);
  const northM = Math.abs(v - v0 - 50);
  if (eastM > 24 || northM > 20) return undefined;
  return eastM < 10 && northM < 6 ? paintAt(roofs, grainAt(u0, v0, 15) * 3) : yard;
}

const fieldWidthM = 380;
const fieldHeightM = 300;

/** What grows on a field changes from year to year. */
function pickField({ u0, v0, u1, v1 }: Rectangle, [u, v]: Position, year: number): Paint {
  const across = Math.max(1, Math.round((u1 - u0) / fieldWidthM));
  const down = Math.max(1, Math.round((v1 - v0) / fieldHeightM));
  const column = Math.floor(((u - u0) / (u1 - u0)) * across);
  const row = Math.floor(((v - v0) / (v1 - v0)) * down);
  const chance = grainAt(Math.floor(u0 / 7) + column * 13, Math.floor(v0 / 7) + row * 29, 12);
  return paintAt(fields, chance * 7.99 + (year % 3) * 2.6);
}

// -- The town --------------------------------------------------------------------------------------------------------

/** A block of houses with the streets to its west and south. */
const block = { widthM: 110, heightM: 80, streetM: 9, crossingM: 8 };
const plot = { widthM: 14.4, heightM: 24 };

function pickTownPaint({ u0, v0 }: Rectangle, [u, v]: Position): Paint {
  const eastM = (u - u0) % block.widthM;
  const northM = (v - v0) % block.heightM;
  if (eastM < block.streetM || northM < block.crossingM) return street;
  const across = ((eastM - block.streetM) / plot.widthM) % 1;
  const along = ((northM - block.crossingM) / plot.heightM) % 1;
  const chance = grainAt(Math.floor(u / plot.widthM), Math.floor(v / plot.heightM), 14);
  const isRoof = across > 0.15 && across < 0.85 && along > 0.2 && along < 0.75 && chance < 0.85;
  if (isRoof) return paintAt(roofs, chance * 3.4);
  return chance < 0.5 ? yard : garden;
}
