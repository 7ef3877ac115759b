/*
 * Checks the names given in sequence together with their preview, and the way back to the names
 * from the field. One table drives the first test, so the preview is held against the very names
 * that the renaming gives.
 */
import { expect, test } from 'vitest';
import { testPoint } from '../core/survey/surveyPoint.testkit';
import {
  computeNamePadding,
  formatRenamePreview,
  renamePoint,
  renamePointsSequentially,
  restoreFieldNames,
} from './pointNames';

// In the third row the last number is 98 + 2 = 100, so all names get three digits, starting with
// V098.
test.each([
  ['no zeros', 'V', 1, false, 5, 'V1, V2, …, V5', ['V1', 'V2', 'V3', 'V4', 'V5']],
  ['two digits at least', 'V', 9, true, 3, 'V09, V10, V11', ['V09', 'V10', 'V11']],
  ['as many digits as the last name', 'V', 98, true, 3, 'V098, V099, V100', ['V098', 'V099', 'V100']],
  ['one point from 0', 'V', 0, true, 1, 'V00', ['V00']],
  ['bare numbers', '', 1, false, 2, '1, 2', ['1', '2']],
  ['a prefix as typed', ' M-', 1, false, 1, ' M-1', [' M-1']],
  ['nothing to rename', 'V', 1, true, 0, '—', []],
])('names in sequence: %s', (_, prefix, start, hasZeros, count, preview, names) => {
  const padding = hasZeros ? computeNamePadding(start, count) : 0;
  const points = Array.from({ length: count }, (_, index) => testPoint(index, 0, { name: 'X', h: 7 }));
  const renamed = renamePointsSequentially(points, { prefix, start, padding });
  expect(renamed).toEqual(points.map((point, index) => ({ ...point, name: names[index], fieldName: 'X' })));
  // Renaming twice before restoring proves that the second round keeps X as the field name and
  // doesn't replace it with a numbered one.
  expect(restoreFieldNames(renamePointsSequentially(renamed, { prefix, start, padding }))).toEqual(points);
  expect(formatRenamePreview(prefix, start, padding, count)).toBe(preview);
});

test('the names of the field book come back without touching a name given by hand', () => {
  const points = [testPoint(0, 0, { id: 'a', name: 'A' }), testPoint(1, 1, { id: 'b', name: 'B' })];
  const numbered = renamePointsSequentially(points, { prefix: 'V', start: 1, padding: 0 });
  // Naming by hand drops the stored field name, so restoring finds nothing to bring back for this
  // point.
  const named = renamePoint(numbered, 'b', 'MARCO');
  const [first, second] = restoreFieldNames(named);
  expect(first).toEqual(points[0]);
  // The perimeter takes over each point whose record is another one.
  expect(second).toBe(named[1]);
});
