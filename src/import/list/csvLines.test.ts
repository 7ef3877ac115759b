import { expect, test } from 'vitest';
import { listLines } from './csvLines';

test('leaves comments and frames out, and joins a cell that goes over two lines', () => {
  expect(listLines('# lista\r\n-----  (m)\r\nPonto;"Altitude\r\n(m)"\r\n\r\nP1;800')).toEqual([
    'Ponto;"Altitude (m)"',
    'P1;800',
  ]);
});
