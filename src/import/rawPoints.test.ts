/*
 * Runs rows through `ungroupThousands` and then `parseLocaleNumber`, since the northing decides
 * how its neighbours are read.
 */
import { expect, test } from 'vitest';
import { parseLocaleNumber, ungroupThousands } from './rawPoints';

// Beside "7.456.123" the height "1.012" becomes 1012, but "812.345" stays 812.345, because 812345
// would exceed the limit for heights.
test.each([
  ['512.345', '7.456.123', '1.012', [512345, 7456123, 1012]],
  ['512,345.5', '7,456,123.25', '1,012', [512345.5, 7456123.25, 1012]],
  ['512 345,6 m', '7 456 123,4 m', '812 m', [512345.6, 7456123.4, 812]],
  // Heights of another program.
  ['512.345', '7.456.123', '812.3', [512345, 7456123, 812.3]],
  ['512.345', '7.456.123', '812.345', [512345, 7456123, 812.345]],
  ['512.345', '7456123,45', '0.512', [512345, 7456123.45, 0.512]],
  ['512345.678', '7456123.456', '1.012', [512345.678, 7456123.456, 1.012]],
])('reads %s, %s, %s', (e, n, h, metres) => {
  const row = ungroupThousands({ e, n, h });
  expect([row.e, row.n, row.h].map(parseLocaleNumber)).toEqual(metres);
});
