/*
 * Checks the perimeter model on a right-angled triangle whose measures can be worked out by hand,
 * and the labels of its vertices with and without official names.
 */
import { describe, expect, it } from 'vitest';
import { testPoint } from '../survey/surveyPoint.testkit';
import { buildMemorialModel } from './memorialModel';

const point = (id: string, name: string, e: number, n: number) => testPoint(e, n, { id, name, h: 101.5 });

/**
 * Legs of 300 m and 400 m give a closing side of 500 m, an area of 300 × 400 / 2 = 60,000 m² and a
 * perimeter of 1,200 m. The second name is empty to test the fallback.
 */
const vertices = [
  point('1', 'M-01', 700_000, 8_000_000),
  point('2', '', 700_300, 8_000_000),
  point('3', 'M-03', 700_300, 8_000_400),
];

describe('buildMemorialModel', () => {
  it('walks every side back to the first vertex', () => {
    const model = buildMemorialModel(vertices, ['Estrada', 'Rio']);
    expect(
      model.segments.map((side) => [side.fromLabel, side.toLabel, side.distance, side.confrontante]),
    ).toEqual([
      ['P1', 'P2', 300, 'Estrada'],
      ['P2', 'P3', 400, 'Rio'],
      ['P3', 'P1', 500, ''],
    ]);
    // Clockwise from north: east, north, then back south-west at 180° + 36.87°.
    expect(model.segments.map((side) => side.azimuthDMS)).toEqual([
      '090°00\'00.0000"',
      '000°00\'00.0000"',
      '216°52\'11.6315"',
    ]);
    expect(model).toMatchObject({ area: 60_000, perimeter: 1200, preserveNames: false });
  });

  it('keeps official vertex names, and positions where there is none', () => {
    const labels = buildMemorialModel(vertices, [], true).segments.map((side) => side.fromLabel);
    expect(labels).toEqual(['M-01', 'P2', 'M-03']);
  });
});
