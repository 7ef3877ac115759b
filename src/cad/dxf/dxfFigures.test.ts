/*
 * Builds DXF records from bare group lists and checks what `readDxfFigure` makes of each: a
 * figure, a reason for leaving it out, or nothing.
 */
import { expect, test } from 'vitest';
import type { DxfRecord } from '../../core/drawing/dxfRecords';
import { type DxfFigure, readDxfFigure } from './dxfFigures';

/** A record of group codes and values in turn. */
function recordOf(type: string, ...groups: (number | string)[]): DxfRecord {
  // Even positions hold codes and odd ones their values, which are skipped here by giving an empty
  // list.
  const codes = groups.flatMap((code, i) =>
    i % 2 ? [] : { code: Number(code), val: String(groups[i + 1]) },
  );
  return { type, codes };
}

const west = { e: 10, n: 5 };
const east = { e: 40, n: 5 };
const corners = [10, 10, 20, 5, 10, 40, 20, 5];

// The height 'x' reads as NaN, which fails `length > 0`, whereas a missing radius falls back to 1.
// `constructor` finds no reader because they stand in a Map; a plain object would give its
// inherited method.
test.each<[string, DxfRecord, DxfFigure | string | undefined]>([
  ['a line', recordOf('LINE', 10, 10, 20, 5, 11, 40, 21, 5), { type: 'line', places: [west, east] }],
  [
    'a named point',
    recordOf('POINT', 10, 10, 20, 5, 1, ' M1 '),
    { type: 'point', places: [west], name: 'M1' },
  ],
  [
    'a closed outline',
    recordOf('LWPOLYLINE', 70, 1, ...corners),
    { type: 'outline', places: [west, east], isClosed: true },
  ],
  ['an outline of one vertex', recordOf('LWPOLYLINE', 10, 10, 20, 5), undefined],
  [
    'a circle that tells no radius',
    recordOf('CIRCLE', 10, 10, 20, 5),
    { type: 'circle', places: [west], radius: 1 },
  ],
  ['a circle without extent', recordOf('CIRCLE', 10, 10, 20, 5, 40, 0), 'círculos e arcos sem raio'],
  [
    'a text of unreadable height',
    recordOf('TEXT', 10, 10, 20, 5, 40, 'x', 1, 'Casa'),
    { type: 'text', places: [west], text: 'Casa', height: undefined },
  ],
  ['a surface', recordOf('POLYLINE', 70, 64), 'outros objetos'],
  ['a frame on the sheet', recordOf('LINE', 67, 1), undefined],
  ['a part of a block', recordOf('ATTRIB'), undefined],
  ['a block', recordOf('INSERT'), 'blocos'],
  ['a type that has the name of a method', recordOf('constructor'), 'outros objetos'],
])('reads %s', (_, record, expected) => {
  // With two vertices, it is the flag in group 70 that rules the surface out, not a lack of
  // vertices.
  const vertices = record.type === 'POLYLINE' ? [west, east].map((place) => ({ ...place, bulge: 0 })) : [];
  const figure = readDxfFigure({ record, vertices });
  // A partial match, since the places of an LWPOLYLINE without arcs still carry their `bulge`.
  if (typeof expected === 'string') expect(figure).toEqual({ type: 'left out', what: expected });
  else if (expected) expect(figure).toMatchObject(expected);
  else expect(figure).toBeUndefined();
});
