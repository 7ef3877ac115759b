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

/**
 * Compares points with what most of them are like. One whose coordinates aren't in their columns stays whole, so that it
 * is left out and named; one that lacks a number behind them keeps only what is sure.
 */
export function createShiftGuard(
  points: readonly string[][],
  headingCount: number,
): (cells: string[], line: string) => string[] {
  const lengths = points.map(({ length }) => length);
  const columnCount = lengths.includes(headingCount) ? headingCount : (findCommonest(lengths) ?? 0);
  const typical = points.filter(({ length }) => length === columnCount);
  const columns = Array.from({ length: columnCount }, (_, column) => typical.map((cells) => cells[column]));
  const looks = columns.map((cells) => findCommonest(cells.map(looksLike)));
  const areNumbers = columns.map((cells) => findCommonest(cells.map(isNumber)) ?? false);
  const numberCount = 1 + areNumbers.lastIndexOf(true);
  const coordinates = looks.flatMap((look, column) => {
    const middle = middleOf(columns[column]!.map(parseLocaleNumber).filter(Number.isFinite));
    return look ? { column, middle, reach: look === 'degrees' ? largestSurveyDeg : largestSurveyM } : [];
  });
  const isPlaced = (cells: readonly string[]) =>
    coordinates.every(
      ({ column, middle, reach }) => Math.abs(parseLocaleNumber(cells[column]) - middle) <= reach,
    );
  const coordinateCount = 1 + (coordinates.at(-1)?.column ?? -1);
  return (cells, line) => {
    if (!isPlaced(cells)) return [line.trim()];
    const isWhole =
      cells.length >= numberCount &&
      !isDecimal(cells[numberCount]) &&
      !cells.slice(0, numberCount).some((cell, column) => areNumbers[column] && /\p{L}{2}/u.test(cell));
    if (isWhole) return cells;
    return coordinateCount > 0 ? cells.slice(0, coordinateCount) : [line.trim()];
  };
}
