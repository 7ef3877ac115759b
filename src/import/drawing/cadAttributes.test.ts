/*
 * Checks how numbers are read from CAD texts, and how a block's attributes give a marker its name
 * and height, or leave the insertion point's own height.
 */
import { expect, test } from 'vitest';
import { parseCadDecimal, readCadAttributes } from './cadAttributes';

test.each([
  ['812,35', 812.35],
  [' 812.35 ', 812.35],
  ['1.234,56', 1234.56],
  ['1,234.56', 1234.56],
  ['1,2,3', undefined],
  ['abc', undefined],
  ['', undefined],
])('reads the number %s', (text, number) => {
  expect(parseCadDecimal(text)).toBe(number);
});

test('a marker is named by the attribute meant for it, else by any that looks like a name', () => {
  const at = { x: 1, y: 2, z: 3 };
  const read = (attributes: Record<string, string>) =>
    readCadAttributes(
      at,
      Object.entries(attributes).map(([tag, value]) => ({ tag, value })),
    );
  expect(read({ DESC: 'V7', ' ponto ': ' M-01 ', cota: '812,35' })).toEqual({
    x: 1,
    y: 2,
    z: 812.35,
    hasWrittenHeight: true,
    name: 'M-01',
  });
  // The first height tag decides alone: COTA is no number, so z stays 3 and ALT is not tried.
  expect(read({ NOME: '12.5', DESC: 'V7', COTA: 'abc', ALT: '9' })).toEqual({ ...at, name: 'V7' });
  expect(read({ NOME: ' ' })).toEqual(at);
  expect(read({ COTA: '845', PONTO: '1001' })).toEqual({
    ...at,
    z: 845,
    hasWrittenHeight: true,
    name: '1001',
  });
  // A bare number such as 1001 names a marker only under a tag meant for names, which DESC is not.
  expect(read({ COTA: '845', DESC: '1001' }).name).toBeUndefined();
  expect(read({ ELEVAÇÃO: '845,2 m', VÉRTICE: '1001' })).toMatchObject({ z: 845.2, name: '1001' });
});
