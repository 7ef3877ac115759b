/*
 * Runs small DXF texts, built line by line from arrays, through the scanner and compares the
 * records and the verdict on the file. One shared drawing with a single LINE is cut up or added to
 * for the damaged cases. The last test gives mirrored entities and checks the numbers that come
 * out.
 */
import { expect, test } from 'vitest';
import { type DxfRecord, dxfGroupText, readDxfNumber } from './dxfRecords';
import { scanDxfEntities } from './dxfScanner';

function scan(text: string) {
  const records: DxfRecord[] = [];
  return { ...scanDxfEntities(text, (record) => records.push(record)), records };
}

const head = ['  0', 'SECTION', '  2', 'HEADER', '  9', '$ACADVER', '  1', 'AC1009', '  0', 'ENDSEC'];
const line = ['  0', 'LINE', '  8', 'Cerca ', ' 10', '1.5'];
const text = [...head, '0', 'SECTION', '2', 'ENTITIES', ...line, '0', 'ENDSEC', '0', 'EOF', ''];

test.each(['\r\n', '\n', '\r'])(
  'gives the records of the entities, whatever the line break %j',
  (lineBreak) => {
    expect(scan(text.join(lineBreak))).toEqual({
      complete: true,
      unreadableGroups: 0,
      records: [
        {
          type: 'LINE',
          codes: [
            { code: 8, val: 'Cerca ' },
            { code: 10, val: '1.5' },
          ],
        },
      ],
    });
  },
);

// The cut comes before the value of a last group 0: that lone line makes no pair, yet the LINE
// read until then is still handed over. "x1" and "-4" hold more than digits, so each spoils one
// pair and the record around them stays whole.
test.each([
  ['a file without entities', [...head, '0', 'EOF'], true, 0, 0],
  ['a file cut among its entities', text.slice(0, text.indexOf('ENDSEC', 12)), false, 0, 1],
  ['lines that are no groups', [...text.slice(0, -5), 'x1', '5', '-4', '5', ...text.slice(-5)], true, 2, 1],
  ['nothing', [], false, 0, 0],
])('tells how sound %s is', (_what, lines, complete, unreadableGroups, count) => {
  const answer = scan(lines.join('\n'));
  expect([answer.complete, answer.unreadableGroups, answer.records.length]).toEqual([
    complete,
    unreadableGroups,
    count,
  ]);
});

test('reads values', () => {
  const record = { type: 'TEXT', codes: [{ code: 1, val: ' M-01 ' }] };
  expect(dxfGroupText(record, 1)).toBe('M-01');
  expect(dxfGroupText(record, 7, 'STANDARD')).toBe('STANDARD');
  // With its comma replaced, "1.000,5" becomes "1.000.5", which is no number: thousands separators
  // are refused rather than misread.
  expect([' 1.5 ', '-2e3', '', ' ', '1,5', '1.000,5'].map(readDxfNumber)).toEqual([
    1.5,
    -2000,
    NaN,
    NaN,
    1.5,
    NaN,
  ]);
});

test('what was mirrored stands where the drawing shows it', () => {
  const below = ['230', '-1'];
  // The vertex has no extrusion of its own and must take it from its POLYLINE.
  const polyline = ['0', 'POLYLINE', '70', '1', ...below, '0', 'VERTEX', '10', '-5', '20', '7', '42', '0.5'];
  const entities = [
    ...['0', 'LWPOLYLINE', '38', '0', '10', '-512000.25', '20', '7456000', '42', '1', ...below],
    ...polyline,
    ...['0', 'SEQEND', '0', 'ARC', '10', '-5', '50', '0', '51', '90', ...below],
    // Lines stand in the drawing itself, whatever their thickness points to.
    ...['0', 'LINE', '10', '5', ...below],
    ...['0', 'POLYLINE', '70', '9', ...below, '0', 'VERTEX', '10', '5'],
    ...['0', 'TEXT', '10', '-5', '50', '30', ...below, '0', 'TEXT', '10', '-5', ...below],
  ];
  const { records } = scan([...head, '0', 'SECTION', '2', 'ENTITIES', ...entities, '0', 'ENDSEC'].join('\n'));
  // Group 230 stays in the records after turning, so it is left out here.
  const numbersOf = (index: number) =>
    records[index]!.codes.filter(({ code }) => code !== 230).map(({ code, val }) => `${code} ${val}`);
  expect(numbersOf(0)).toEqual(['38 0', '10 512000.25', '20 7456000', '42 -1']);
  expect(numbersOf(2)).toEqual(['10 5', '20 7', '42 -0.5']);
  // Mirroring reverses the sweep, so start and end change places: 0 to 90 degrees becomes 90 to
  // 180.
  expect(numbersOf(4)).toEqual(['10 5', '51 180', '50 90']);
  expect(numbersOf(5)).toEqual(['10 5']);
  // Flags 9 are 1 + 8: a spatial polyline isn't turned, nor are its vertices.
  expect(numbersOf(7)).toEqual(['10 5']);
  // Without a rotation a text runs along its own x.
  expect([numbersOf(8), numbersOf(9)]).toEqual([
    ['10 5', '50 150'],
    ['50 180', '10 5'],
  ]);
});
