/*
 * Builds the list of clearings once, at load, and draws the embargoes from it. Farm clearings come
 * first, then those from the strips of the leaves. The place in this joined list becomes the
 * index, which picks the date and the chance of an embargo, so one more at the front changes those
 * behind it.
 */
import { describeArea } from './areas.ts';
import { chance, choose, digits } from './chance.ts';
import { writeDate } from './days.ts';
import { type Leaf, leaves } from './division.ts';
import { farmClearings } from './landUse.ts';
import { firstClearingYear, lastYear, type Reserve } from './layout.ts';
import { nameOffender } from './names.ts';
import { outlineAlone } from './outlines.ts';
import type { Position } from './plane.ts';

/**
 * The embargoes rely on undefined for all other places: off the farm, a clearing in a reserve is
 * always embargoed, elsewhere only about one in twenty, and only after 2010.
 */
const reserveOf = ({ place }: Leaf) =>
  place?.kind === 'protected' || place?.kind === 'indigenous' ? place : undefined;

interface ClearedLand {
  year: number;
  planeRing: Position[];
  isOnFarm?: boolean;
  reserve?: Reserve;
}

/** Deforestation as the yearly survey maps it: each with its ring, area and the day of the picture. */
export const clearings = [
  ...farmClearings.map(({ year, corners }) => ({ year, planeRing: corners, isOnFarm: true })),
  ...leaves.flatMap((leaf) =>
    leaf.strips
      .filter(({ year }) => year >= firstClearingYear)
      .map((strip) => ({ planeRing: outlineAlone(strip), reserve: reserveOf(leaf), year: strip.year })),
  ),
].map(({ planeRing, ...clearing }: ClearedLand, index) => ({
  index,
  ...clearing,
  ...describeArea(planeRing),
  date: writeDate(clearing.year, choose([7, 8], index, 71), 1 + (index % 28)),
}));

/**
 * Covers two years, the last one and the one before.
 */
export const recentClearings = clearings.filter(({ year }) => year >= lastYear - 1);

/** Land that may not be used since it was cleared without a licence. */
export const embargoes = clearings
  .filter(
    ({ index, year, isOnFarm, reserve }) =>
      !isOnFarm && (reserve || (year > 2010 && chance(index, 72) < 0.05)),
  )
  .map((clearing, index) => ({
    ...clearing,
    number: digits(6, index, 73),
    fine: digits(7, index, 74),
    process: `02001.${digits(6, index, 75)}/${clearing.year + 1}-${digits(2, index, 76)}`,
    name: nameOffender(index),
  }));
