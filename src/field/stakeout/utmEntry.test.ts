/*
 * Checks the reading of typed or pasted UTM coordinates, from single numbers through whole pairs
 * to a place on the ground, and the way back to a readout. Later steps rest on earlier ones: pairs
 * are compared by parseMetres, and the round trip needs both the parser and the conversion.
 */
import { expect, test } from 'vitest';
import { computeUtmReadout, formatUtmReadout, locateUtmEntry, parseMetres, parseUtmPair } from './utmEntry';

// One to three digits, a mark and exactly three digits are read as grouped, so 234.567 is 234567;
// with four digits in front, as in 1234.567, the mark is a decimal one.
test.each([
  ['234567,89', 234567.89],
  ['234.567,89', 234567.89],
  ['234.567', 234567],
  ['234,567', 234567],
  ['1234.567', 1234.567],
  ['8.245.678', 8245678],
  ['8.245.678,12', 8245678.12],
  ['8,245,678.12', 8245678.12],
  [' 234567.89 m', 234567.89],
  ['', Number.NaN],
  ['E', Number.NaN],
])('%j reads as %s metres', (text, metres) => {
  expect(parseMetres(text)).toBe(metres);
});

/**
 * What a text leaves out is taken from here, so 21S in a result means that no zone was found in
 * the text.
 */
const nowhere = { zone: '21', hemisphere: 'S', e: '', n: '' } as const;

// In the line ending in 812,300 the grouped reading finds three long numbers; the second reading
// takes that one as 812.3 and leaves two. In "Fuso 23 N 8245678" the N belongs to the northing, so
// the hemisphere stays S. A northing of 1.234,50 is accepted only in the exact readout form.
test.each([
  ['234567.89 8245678.12', '21S', 234567.89, 8245678.12],
  ['234567.89,8245678.12', '21S', 234567.89, 8245678.12],
  ['234.567,89; 8.245.678,12', '21S', 234567.89, 8245678.12],
  ['N=8.245.678,12 m; E=234.567,89 m', '21S', 234567.89, 8245678.12],
  ['22 K 234567.89 m E 8245678.12 m S', '22S', 234567.89, 8245678.12],
  ['Fuso 23S E: 234567 N: 8245678', '23S', 234567, 8245678],
  ['MC -45 E 234567 N 8245678', '21S', 234567, 8245678],
  ['P12;234567,89;8245678,12;812,3', '21S', 234567.89, 8245678.12],
  ['P12;234567,891;8245678,123;812,300', '21S', 234567.891, 8245678.123],
  ['Fuso 23 N 8245678 E 234567', '23S', 234567, 8245678],
  ['SIRGAS2000 UTM22S E234567 N8245678', '22S', 234567, 8245678],
  ['MC 45° W, fuso 23 S, E 234567 N 8245678', '23S', 234567, 8245678],
  ['22N  E 500.123,45  N 1.234,50', '22N', 500123.45, 1234.5],
  ['N 245678 E 534567', '21S', 534567, 245678],
  ['22 N 534567 m E 245678 m N', '22N', 534567, 245678],
])('%j is a whole place', (text, zone, e, n) => {
  const entry = parseUtmPair(text, nowhere)!;
  expect([entry.zone + entry.hemisphere, parseMetres(entry.e), parseMetres(entry.n)]).toEqual([zone, e, n]);
});

// A pair needs two numbers of at least 10 000, so the 8 in the last text doesn't count yet.
test.each(['', '22', '234567.89', '8.245.678', '234567 8'])('%j is one number being typed', (text) => {
  expect(parseUtmPair(text, nowhere)).toBeUndefined();
});

test('a copied readout pasted back gives the same place', () => {
  const place = { lat: -15.78, lon: -47.93 };
  const text = formatUtmReadout(computeUtmReadout(place.lat, place.lon));
  expect(text).toMatch(/^23S {2}E 186\.\d{3},\d\d {2}N 8\.253\.\d{3},\d\d$/);
  const back = locateUtmEntry(parseUtmPair(text, nowhere)!)!;
  // Six digits allow half a millionth of a degree, about 5 cm, well above what rounding to the
  // centimetre loses.
  expect(back.lat).toBeCloseTo(place.lat, 6);
  expect(back.lon).toBeCloseTo(place.lon, 6);
  expect(formatUtmReadout(computeUtmReadout(1, -39))).toMatch(/^24N /);
});

// Zones run from 1 to 60; an empty easting reads as NaN, and 23456 lacks a digit. The last entry
// does convert, and is turned down only for its latitude.
test.each([
  [{ zone: '0', hemisphere: 'S', e: '500000', n: '8000000' }],
  [{ zone: '61', hemisphere: 'S', e: '500000', n: '8000000' }],
  [{ zone: '22', hemisphere: 'S', e: '', n: '8000000' }],
  [{ zone: '22', hemisphere: 'S', e: '23456', n: '8000000' }],
  // Near the South Pole: digits are missing.
  [{ zone: '22', hemisphere: 'S', e: '500000', n: '8245' }],
] as const)('%o is no place', (entry) => {
  expect(locateUtmEntry(entry)).toBeUndefined();
});
