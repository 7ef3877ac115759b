import { isNorthing, leastEasting } from '../core/utmRanges';
import { parseLocaleNumber } from './parseLocaleNumber';
import { aboveAnyHeight, isDecimal, isNumber } from './rawPoints';
import { largestSurveyDeg, largestSurveyM } from './surveyExtent';
import { findCommonest, middleOf } from './typicalValues';

/** What only a coordinate looks like: metres of UTM, or degrees with all their decimals. */
function looksLike(cell: string | undefined): 'metres' | 'degrees' | undefined {
  if (/^-\d{1,2}[.,]\d{5,}$/.test(cell ?? '')) return 'degrees';
  const metres = parseLocaleNumber(cell);
  return metres >= (isDecimal(cell) ? aboveAnyHeight : leastEasting) && isNorthing(metres)
    ? 'metres'
    : undefined;
}

type CellKind = 'decimal' | 'whole' | 'text';

function findKind(cell: string | undefined): CellKind {
  if (isDecimal(cell)) return 'decimal';
  return isNumber(cell) ? 'whole' : 'text';
}

/** What the columns of most points hold. */
interface TypicalColumns {
  kinds: readonly CellKind[];
  /** Those of coordinates, and how far from their middle a point may lie. */
  coordinates: readonly { column: number; middle: number; reach: number }[];
}

function describeColumns(points: readonly string[][], headingCount: number): TypicalColumns {
  const lengths = points.map(({ length }) => length);
  const columnCount = lengths.includes(headingCount) ? headingCount : (findCommonest(lengths) ?? 0);
  const typical = points.filter(({ length }) => length === columnCount);
  const columns = Array.from({ length: columnCount }, (_, column) => typical.map((cells) => cells[column]));
  return {
    kinds: columns.map((cells) => findCommonest(cells.map(findKind)) ?? 'text'),
    coordinates: columns.flatMap((cells, column) => {
      const look = findCommonest(cells.map(looksLike));
      const middle = middleOf(cells.map(parseLocaleNumber).filter(Number.isFinite));
      return look ? { column, middle, reach: look === 'degrees' ? largestSurveyDeg : largestSurveyM } : [];
    }),
  };
}

/**
 * Compares points with what most of them are like. One whose coordinates aren't in their columns stays whole, so that it
 * is left out and named; one that lacks a number behind them keeps only what is sure.
 */
export function createShiftGuard(
  points: readonly string[][],
  headingCount: number,
): (cells: string[], line: string) => string[] {
  const { kinds, coordinates } = describeColumns(points, headingCount);
  const numberCount = 1 + kinds.findLastIndex((kind) => kind !== 'text');
  const coordinateCount = 1 + (coordinates.at(-1)?.column ?? -1);
  const isPlaced = (cells: readonly string[]) =>
    coordinates.every(
      ({ column, middle, reach }) => Math.abs(parseLocaleNumber(cells[column]) - middle) <= reach,
    );
  const hasAllNumbers = (cells: readonly string[]) =>
    cells.length >= numberCount &&
    !isDecimal(cells[numberCount]) &&
    !cells.slice(0, numberCount).some((cell, column) => kinds[column] !== 'text' && /\p{L}{2}/u.test(cell));
  /** Whether only the end is missing: were it a number before, the last one would stand in another's column. */
  const breaksOff = (cells: readonly string[]) =>
    cells.every((cell, column) => findKind(cell) === kinds[column]) &&
    kinds[cells.length - 1] !== kinds[cells.length];
  return (cells, line) => {
    if (!isPlaced(cells)) return [line.trim()];
    if (hasAllNumbers(cells) || breaksOff(cells)) return cells;
    return coordinateCount > 0 ? cells.slice(0, coordinateCount) : [line.trim()];
  };
}
