/*
 * Checks the reading of angles from the outside in: first single texts, then the packed form, then
 * how a list as a whole writes its angles and where it keeps their signs. The tables pair each
 * text with signed degrees, where NaN or undefined stands for what must be turned down instead of
 * guessed. Only the exported functions are called, so the packed form is reached through
 * readAngles.
 */
import { expect, test } from 'vitest';
import {
  type AngleNotation,
  findAngleNotation,
  findSignSetter,
  parseAngle,
  readAngles,
} from './writtenAngles';

// A letter outranks a sign, so "S -15°46'48"" is -15.78 and not turned positive again. The sign of
// "-0 30 15" has to come from the text, as zero degrees carry none. Exactly 60 seconds or minutes,
// as rounding leaves them, carry over: 23°59'60" is 24°. Anything above 60 is NaN.
test.each([
  [`48°12'34,5"W`, 'lon', -48.209583],
  ['-0 30 15', 'lat', -0.504167],
  [`− 47°52'12"`, 'lon', -47.87],
  ['–47:52:12', 'lon', -47.87],
  [`15°46'48"S `, 'lat', -15.78],
  [`15°46'48" Sul`, 'lat', -15.78],
  [`15°46'48" Norte`, 'lat', 15.78],
  [`S -15°46'48"`, 'lat', -15.78],
  ['47,93 O', 'lon', -47.93],
  ['47,93 L', 'lon', 47.93],
  ['+10.5', 'lat', 10.5],
  ['91', 'lat', Number.NaN],
  ['91', 'lon', 91],
  [`10°61'`, 'lat', Number.NaN],
  [`23°14'60,000"S`, 'lat', -23.25],
  [`23°59'60,000"S`, 'lat', -24],
  [`23°60'00,000"S`, 'lat', -24],
  [`23°14'60,001"S`, 'lat', Number.NaN],
  [`23°60'00,001"S`, 'lat', Number.NaN],
  [`89°59'60"S`, 'lat', -90],
  ['oeste', 'lon', Number.NaN],
] as const)('reads the angle %s as a %s', (text, kind, degrees) => {
  // NaN is close to nothing, not even to itself, so toBeCloseTo can't check it.
  if (Number.isNaN(degrees)) expect(parseAngle(text, kind)).toBeNaN();
  else expect(parseAngle(text, kind)).toBeCloseTo(degrees, 5);
});

// 14°03'11,185"
test.each([
  ['-14.0311185', -14.053107],
  ['−14.0311185', -14.053107],
  ['–14,0311185', -14.053107],
  ['- 140311,185', -14.053107],
  ['−140311,185', -14.053107],
  ['14.0311185 S', -14.053107],
  ['S14.0311185', -14.053107],
  ['14.0311185', 14.053107],
  ['-0.0311185', -0.053107],
  ['-14.03', -14.05],
  ['-14.6011', Number.NaN],
])('reads the degrees, minutes and seconds packed in %s', (text, degrees) => {
  // The empty longitude is handed back unread, so only the latitude is parsed. In "-14.0311185"
  // the decimals split into 03 and 11.185: 14 + 3/60 + 11.185/3600 = 14.053107.
  const { lat } = readAngles({ lat: text, lon: '' }, 'packed');
  if (Number.isNaN(degrees)) expect(lat).toBeNaN();
  else expect(lat).toBeCloseTo(degrees, 6);
});

// Plain decimals count as packed only under a heading that names the seconds. Cells with several
// numbers are parted even under such a heading, and 63 minutes make the whole list unreadable.
test.each<[heading: string, lat: string, lon: string, AngleNotation | undefined]>([
  ['Latitude', `14°03'11"S`, `48°12'34"W`, 'parted'],
  ['Latitude', '-14.0311185', '-48.1234', undefined],
  ['Latitude GMS', '−14.0311185', '−48.1234', 'packed'],
  ['Lat DD.MMSSssss', '-14.0311185', '-48.1234', 'packed'],
  ['Latitude GMS', `14°03'11"S`, `48°12'34"W`, 'parted'],
  ['Latitude', `14°63'11"S`, `48°12'34"W`, undefined],
])('under "%s" the notation of %s and %s is %s', (heading, lat, lon, notation) => {
  expect(findAngleNotation([heading], [{ lat, lon }])).toBe(notation);
});

test.each([
  ['in the headings', ['Latitude S', 'Longitude W'], ['14.5', '48.2'], { lat: 0, lon: 1 }],
  ['in columns of their own', ['Lat', '', 'Lon', ''], ['14.5', 'S', '48.2', 'O'], { lat: 0, lon: 2 }],
])('sets the signs that stand %s', (_case, header, cells, columns) => {
  const setSigns = findSignSetter(columns, header, [cells]);
  expect(setSigns?.({ lat: '14.5', lon: '48.2' }, cells)).toEqual({ lat: -14.5, lon: -48.2 });
  // Empty cells beside the degrees and headings without a letter say nothing about the hemisphere,
  // so there is no setter.
  expect(findSignSetter(columns, ['Lat', '', 'Lon', ''], [['14.5', '', '48.2', '']])).toBeUndefined();
});
