/*
 * Pins how a typed text is sorted into one kind of code, a name or nothing, which codes are taken
 * from it, and when the chosen filter gives way to all registries. The last two build on the
 * first, so a changed pattern can fail all three tests.
 */
import { expect, it } from 'vitest';
import { classifySearchIntent, listTextCodes, widenSearchFilter } from './searchIntent';

/**
 * Hexadecimal with letters and 32 long, so alone it would count as a parcel's code; the state and
 * seven digits before it make it a CAR code.
 */
const identifier = 'ABCDEF0123456789ABCDEF0123456789';

it.each([
  ['', 'unknown'],
  [`GO-5220454-${identifier}`, 'car_code'],
  ['GO-5220454-ABCD.EF01.2345.6789.ABCD.EF01.2345.6789', 'car_code'],
  ['a1b2c3d4-1234-4321-9876-0123456789ab', 'sigef_parcela'],
  ['1020210176985-GO', 'sigef_art'],
  ['9500413354019', 'sigef_codigo_imo'],
  ['1234', 'sigef_registro'],
  ['Fazenda', 'unknown'],
  ['Fazenda Boa', 'name_search'],
  ['Sítio Zé', 'unknown'],
])('takes "%s" for %s', (text, intent) => {
  expect(classifySearchIntent(text)).toBe(intent);
});

it('takes no part of a code for another code', () => {
  expect(listTextCodes('a1b2c3d4-1234-4321-9876-0123456789ab')).toEqual([
    'A1B2C3D412344321987601234567 89AB'.replace(' ', ''),
  ]);
  expect(listTextCodes(`GO-5220454-${identifier}`)).toEqual([`GO5220454${identifier}`]);
  for (const code of ['950.041.335.401-9', '950041335401-9']) {
    expect(listTextCodes(`CCIR ${code}`)).toContain('9500413354019');
  }
  // The number found inside comes first, then the whole text compacted.
  expect(listTextCodes('matrícula 4321')).toEqual(['4321', 'MATRICULA4321']);
});

it('searches everywhere for a code that the filter cannot know', () => {
  const code = `GO-5220454-${identifier}`;
  expect(widenSearchFilter(code, 'sigef')).toEqual({ filter: 'all', widened: true, intent: 'car_code' });
  expect(widenSearchFilter(code, 'car').widened).toBe(false);
  expect(widenSearchFilter('1234', 'car')).toMatchObject({ filter: 'car', widened: false });
  // Thirteen digits mean a parcel's code, so the search widens; the process number below has 17
  // and keeps its filter.
  expect(widenSearchFilter('950.041.335.401-9', 'embargo').widened).toBe(true);
  // An embargo's process.
  expect(widenSearchFilter('02048.000123/2021-45', 'embargo').filter).toBe('embargo');
});
