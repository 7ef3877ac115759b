/*
 * Checks that a council or ART prefix is added to a bare number, and that a name already typed
 * before or after it is kept.
 */
import { expect, test } from 'vitest';
import { formatArtNumber, formatCreaNumber } from './registrationLabels';

test.each([
  [formatCreaNumber, '123/D', 'CREA 123/D'],
  [formatCreaNumber, 'CREA-GO 123/D', 'CREA-GO 123/D'],
  [formatCreaNumber, '123/D CREA-GO', '123/D CREA-GO'],
  [formatCreaNumber, ' CFT 0123', 'CFT 0123'],
  [formatCreaNumber, 'CRT-03 0123', 'CRT-03 0123'],
  [formatArtNumber, '1020230012345', 'ART 1020230012345'],
  [formatArtNumber, 'TRT BR20270001', 'TRT BR20270001'],
  [formatArtNumber, 'ART1020230012345', 'ART1020230012345'],
])('%o names the registration "%s" once: "%s"', (format, typed, printed) => {
  // Trimming is covered by " CFT 0123", which loses its leading blank.
  expect(format(typed)).toBe(printed);
});
