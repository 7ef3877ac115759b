/*
 * Runs small lists through the line filter and the separator detection, each starting from raw
 * text, so the detection has to pass over comments and titles by itself.
 */
import { expect, test } from 'vitest';
import { detectSeparator, listLines } from './csvLines';

test('leaves comments and frames out, and joins a cell that goes over two lines', () => {
  expect(listLines('# lista\r\n-----  (m)\r\nPonto;"Altitude\r\n(m)"\r\n\r\nP1;800')).toEqual([
    'Ponto;"Altitude (m)"',
    'P1;800',
  ]);
});

// In the case with long remarks, blanks would win on score, 5 - 0.5 = 4.5 against 3 for
// semicolons; they are passed over because semicolons already average at least two per line. With
// one column no separator reaches an average of one, so the comma remains as the default.
test.each([
  ['decimal commas between semicolons', 'P1;7456123,456;512345,678;812,3\nP2;7456100;512300;810', ';'],
  ['tabs, not the blanks they also are', 'P1\t500000\t7456123\nP2\t500001\t7456124', '\t'],
  ['runs of blanks', '  P1   500000   7456123  812 \nP2 500001 7456124 811', ' '],
  ['blanks between decimal commas', 'P1 512345,678 7456123,456 812,3\nP2 512346,7 7456124,5 811,25', ' '],
  ['commas only behind coordinates', 'P1 512345.678, 7456123.456, 812.3\nP2 512346.7, 7456124.5, 811.2', ' '],
  ['blanks between angles', 'P1 23°00\'11,43"S 44°52\'46,30"W 80\nP2 23°00\'12,43"S 44°52\'46,30"W 81', ' '],
  ['commas beside blanks', 'Marco 1,500000.5,7456123\nMarco 2,500001.25,7456124', ','],
  [
    'remarks of many words',
    'P1;500000;7456123;divisa com o sítio do João\nP2;500001;7456124;rio das Antas até a ponte',
    ';',
  ],
  ['a report with many titles', `${'Folha 1 de 2\n'.repeat(12)}Ponto;E;N\nP1;500000,5;7456123,5`, ';'],
  ['upright strokes', 'P1|500000,5|7456123,5\nP2|500001,5|7456124,5', '|'],
  ['one column', 'P1\nP2', ','],
  ['lines after a comment', '# a;b;c;d;e\nP1,500000,7456123\nP2,500001,7456124', ','],
])('finds the separator of %s', (_case, text, separator) => {
  expect(detectSeparator(text)).toBe(separator);
});
