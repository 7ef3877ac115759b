/*
 * Tests which corners listPins returns as pins and which of them carry a name, written as one
 * string with a dash for a pin without a name.
 */
import { expect, test } from 'vitest';
import { listPins } from './areaPins';

const along = (...places: number[]) => places.map((x) => ({ x, y: 0 }));
const strip = [...along(0, 200), { x: 200, y: 20 }, { x: 0, y: 20 }];

// A corner that is left out has no dash either: 0, 5, 20 gives two entries for three corners.
// Names keep the corner's own index, so P2 comes first where the corner at -20 is out of sight.
test.each([
  ['all where there is room', along(0, 50, 100), undefined, 'P1 P2 P3'],
  ['a pin without a name near a named one', along(0, 20, 50), undefined, 'P1 - P3'],
  ['no name on that of a corner across a narrow strip', strip, undefined, 'P1 P2 - -'],
  ['no pin on another', along(0, 5, 20), undefined, 'P1 -'],
  ['the selected one in any case', along(0, 5, 20), 1, 'P1 P2 -'],
  ['none out of sight, whose names take no room', along(-20, 0, 50), undefined, 'P2 P3'],
])('shows %s', (_, corners, selected, shown) => {
  const isSeen = ({ x }: { x: number }) => x >= 0;
  const pins = listPins(corners, { selected, isSeen, nameOf: (index) => `P${index + 1}` });
  expect(pins.map(({ name }) => name || '-').join(' ')).toBe(shown);
});
