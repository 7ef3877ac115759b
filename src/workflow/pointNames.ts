import type { SurveyPoint } from '../core/records';

/** Proposed until the user types another one: V1, V2, V3… */
export const usualPrefix = 'V';

export interface SequentialRenameOptions {
  prefix: string;
  /** Number of the first point. */
  start: number;
  /** Digits to which the number is filled up with zeros; 0 leaves it as it is. */
  padding: number;
}

export function formatSequentialName(prefix: string, number: number, padding: number): string {
  return prefix + String(number).padStart(padding, '0');
}

/** At least two digits, and as many as the last name needs, so that all names are equally long. */
export function computeNamePadding(start: number, count: number): number {
  return Math.max(2, String(lastNumber(start, count)).length);
}

export function formatRenamePreview(prefix: string, start: number, padding: number, count: number): string {
  if (count <= 0) return '—';
  const nameOf = (number: number) => formatSequentialName(prefix, number, padding);
  const last = lastNumber(start, count);
  const names =
    count <= 3
      ? Array.from({ length: count }, (_, index) => nameOf(start + index))
      : [nameOf(start), nameOf(start + 1), '…', nameOf(last)];
  return names.join(', ');
}

function lastNumber(start: number, count: number): number {
  return start + Math.max(0, count - 1);
}

/** The names that the points had before are the link to the field book: each point keeps its own. */
export function renamePointsSequentially(
  points: readonly SurveyPoint[],
  { prefix, start, padding }: SequentialRenameOptions,
): SurveyPoint[] {
  return points.map((point, index) => ({
    ...point,
    name: formatSequentialName(prefix, start + index, padding),
    fieldName: point.fieldName ?? point.name,
  }));
}

export function restoreFieldNames(points: readonly SurveyPoint[]): SurveyPoint[] {
  return points.map((point) => {
    const { fieldName, ...restored } = point;
    return fieldName === undefined ? point : { ...restored, name: fieldName };
  });
}

export function renamePoint(points: readonly SurveyPoint[], id: string, name: string): SurveyPoint[] {
  return points.map((point) => {
    if (point.id !== id) return point;
    // A name given by hand stays when those of the field book come back.
    const { fieldName: _, ...renamed } = point;
    return { ...renamed, name };
  });
}
