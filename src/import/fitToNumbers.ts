/*
 * Corrects the guessed roles of coordinate columns by looking at their values. fitToNumbers
 * handles columns mapped as e and n, and passes a mapping with neither to fitDegreesToNumbers,
 * which handles lat and lon. Both change a mapping only if all readable rows agree, and otherwise
 * return it as it came.
 */
import { isEasting } from '../core/utmRanges';
import { isInDegrees, southernmostLatitude } from './guessColumns';
import { parseLocaleNumber } from './parseLocaleNumber';
import {
  aboveAnyHeight,
  isNumber,
  largestEasting,
  mapRowToRawPoint,
  type PointColumns,
  ungroupThousands,
} from './rawPoints';

/** Many call longitude and latitude "X" and "Y" too, and surveyors often count X northwards: the numbers tell. */
export function fitToNumbers(mapping: PointColumns, points: readonly string[][]): PointColumns {
  const { e, n, ...others } = mapping;
  if (e === undefined && n === undefined) return fitDegreesToNumbers(mapping, points);
  // With half a pair, or with a latitude column besides, there is nothing to decide between.
  if (e === undefined || n === undefined || others.lat !== undefined) return mapping;
  const positions = points
    .map((cells) => mapRowToRawPoint(cells, { e, n }))
    .map((row) => ({ x: parseLocaleNumber(row.e), y: parseLocaleNumber(row.n) }))
    .filter(({ x, y }) => Number.isFinite(x) && Number.isFinite(y));
  // `every` is true for an empty list, so without this return a table with no readable row would
  // be taken for degrees.
  if (positions.length === 0) return mapping;
  if (positions.every(({ x, y }) => isInDegrees(x, y))) return { ...others, lon: e, lat: n };
  // The first number must be too large for an easting while the second fits one; a single row that
  // doesn't keeps the columns in place.
  const isTurned = positions.every(
    ({ x, y }) => x > largestEasting && y > aboveAnyHeight && y < largestEasting,
  );
  return isTurned ? { ...others, e: n, n: e } : mapping;
}

/** "E/Long" and "N/Lat" stand over metres as well, and "Latitude" by mistake over longitudes. */
function fitDegreesToNumbers(mapping: PointColumns, points: readonly string[][]): PointColumns {
  const { lat, lon, ...others } = mapping;
  if (lat === undefined || lon === undefined) return mapping;
  const positions = points
    .map((cells) => ungroupThousands(mapRowToRawPoint(cells, { e: lon, n: lat })))
    .filter(({ e, n }) => isNumber(e) && isNumber(n));
  const areMetres = positions.every(
    ({ e, n }) => isEasting(parseLocaleNumber(e)) && parseLocaleNumber(n) > aboveAnyHeight,
  );
  if (positions.length === 0) return mapping;
  if (areMetres) return { ...others, e: lon, n: lat };
  // Values under n lie south of the southernmost latitude, so they cannot be latitudes, while
  // those under e are small enough to be.
  const areExchanged = positions.every(
    ({ e, n }) =>
      parseLocaleNumber(n) < southernmostLatitude && Math.abs(parseLocaleNumber(e)) <= -southernmostLatitude,
  );
  return areExchanged ? { ...others, lat: lon, lon: lat } : mapping;
}
