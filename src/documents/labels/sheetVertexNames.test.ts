/*
 * Checks the names of vertices on an upright sheet, first on generated outlines of many vertices
 * and then on two shapes that are hard to name. The generated ones test that leaders stay
 * distinguishable, the others that close vertices keep their names.
 */
import { expect, it } from 'vitest';
import { readCoordinateSystem } from '../../core/systems/coordinateSystem';
import { listMistakableNames } from '../planSheets.testkit';
import { fitToSheet } from '../plans/upright/sheetFit';
import { buildTestModel, sigefVertexName } from '../surveys.testkit';
import { placeVertexNames } from './sheetVertexNames';

it.each([45, 60, 80])(
  'names %d vertices of an upright sheet so that each name has its own leader',
  (count) => {
    for (const seed of [1, 2, 3, 4, 5, 6]) {
      for (const nameOf of [undefined, sigefVertexName]) {
        const { vertices, segments } = buildTestModel(count, {
          seed,
          nameOf,
          flatness: seed % 2 ? 0.8 : 0.5,
        });
        const points = vertices.map(fitToSheet(vertices, readCoordinateSystem('UTM 22S')).toSheet);
        const labels = segments.map(({ fromLabel }) => fromLabel);
        const names = placeVertexNames(points, labels, []);
        // Crowded runs may be thinned out, so not every vertex needs a name, but 45 vertices must
        // yield at least 23.
        expect(names.length).toBeGreaterThanOrEqual(count / 2);
        const led = names.flatMap((name) =>
          name.leaders.map(({ x2, y2 }) => ({ ...name, end: { x: x2, y: y2 } })),
        );
        expect(listMistakableNames(led)).toEqual([]);
      }
    }
  },
);

// P3 to P6 are joined by sides of about 3 to 4 units, far below the crowding limit of 26, so they
// form one run. Only a column names all four; thinning would keep just P3.
it('names every vertex of a corner cut by short sides', () => {
  const corners = [
    [100, 300],
    [700, 300],
    [700, 600],
    [698, 603],
    [695, 604],
    [691, 604],
    [100, 600],
  ] as const;
  const points = corners.map(([x, y]) => ({ x, y }));
  const names = placeVertexNames(points, ['P1', 'P2', 'P3', 'P4', 'P5', 'P6', 'P7'], []);
  expect(names.map(({ text }) => text).sort()).toEqual(['P1', 'P2', 'P3', 'P4', 'P5', 'P6', 'P7']);
});

it('names the vertices of a strip on their own side of it', () => {
  const ys = [200, 320, 440, 560, 680];
  const side = (x: number, order: number[]) => order.map((y) => ({ x, y }));
  const points = [...side(399.8, ys), ...side(400.2, ys.toReversed())];
  const names = placeVertexNames(
    points,
    points.map((_, i) => `P${i + 1}`),
    [],
  );
  expect(names).toHaveLength(10);
  // The ends are left out because their vertices lie 0.4 apart, and a column puts both names on
  // one side.
  for (const { vertex, box } of names.filter(({ vertex: { y } }) => y > 200 && y < 680)) {
    expect(Math.sign((box.x0 + box.x1) / 2 - 400)).toBe(Math.sign(vertex.x - 400));
  }
});
