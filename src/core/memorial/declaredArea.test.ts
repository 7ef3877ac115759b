/*
 * Checks how an area typed by the user is read and printed beside the measured one, with and
 * without a unit, and what becomes of text that is no number.
 */
import { expect, test } from 'vitest';
import { formatDeclaredArea, readDeclaredArea } from './declaredArea';

// "289.143" beside 2,894,720 m² can be 289.143 or 289,143, in m² or ha; 289.143 ha, or 2,891,430
// m², lies nearest. With a measured area of 0 every distance is infinite, so the first reading,
// plain m², stays.
test.each([
  ['110', 1_206_600, '110 ha', 1_100_000],
  ['120,66', 1_206_570, '120,66 ha', 1_206_600],
  ['1206600', 1_206_600, '1.206.600 m²', 1_206_600],
  ['1.206.600,5', 1_206_600, '1.206.600,5 m²', 1_206_600.5],
  ['1 206 600', 1_206_600, '1.206.600 m²', 1_206_600],
  ['400.000', 399_000, '400.000 m²', 400_000],
  ['400.000', 410, '400,000 m²', 400],
  ['289.143', 2_894_720, '289,143 ha', 2_891_430],
  ['289.143 ha', 2_894_720, '289,143 ha', 2_891_430],
  ['250', 251, '250 m²', 250],
  ['110 m²', 1_206_600, '110 m²', 110],
  ['12.5 hectares', 125_000, '12,5 hectares', 125_000],
  ['110', 0, '110 m²', 110],
])('a declared area of "%s" beside %d m² measured prints "%s"', (typed, measuredM2, text, squareMetres) => {
  expect(formatDeclaredArea(typed, measuredM2)).toBe(text);
  expect(readDeclaredArea(typed, measuredM2)!.squareMetres).toBeCloseTo(squareMetres, 3);
});

test.each(['12 alqueires', 'cerca de 10 ha', '1.23.4', ''])(
  '"%s" is no number, and prints as typed',
  (typed) => {
    // The measured area can't rescue such a text: parsing fails before any readings are compared.
    expect(readDeclaredArea(typed, 290_000)).toBeUndefined();
    expect(formatDeclaredArea(` ${typed} `, 290_000)).toBe(typed);
  },
);
