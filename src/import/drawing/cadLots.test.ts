/*
 * Checks how reconstructCadLots turns loose lines, texts and markers into lots, using drawings
 * small enough to work out their areas by hand. Helpers build the polylines and a row of boxes,
 * and most tests compare the ids, names, areas or corners that come back. The cases cover sorting
 * and labels, line ends that don't quite meet, shared sides between neighbours, the boundary
 * around all lots, and the limits at which the reconstruction gives up.
 */
import { describe, expect, test } from 'vitest';
import { reconstructCadLots } from './cadLots';
import type { CadDrawing, CadInsert, CadPoint, CadPolyline, CadText } from './cadRecords';

const line = (...coordinates: [x: number, y: number, z?: number][]): CadPolyline => ({
  vertices: coordinates.map(([x, y, z]): CadPoint => ({ x, y, z })),
  closed: false,
});
/**
 * Closed by its flag, without repeating the first corner.
 */
const ring = (...coordinates: [number, number][]): CadPolyline => ({ ...line(...coordinates), closed: true });
const text = (content: string, x: number, y: number): CadText => ({ content, x, y });
const drawing = (polylines: CadPolyline[], texts: CadText[] = [], inserts: CadInsert[] = []): CadDrawing => ({
  polylines,
  texts,
  inserts,
  points: [],
});

/** Boxes of 10 m height side by side from x = 0, drawn as two long lines and the walls between them. */
const row = (...widths: number[]) => {
  let end = 0;
  // Fills in the total width as it maps, so it must run before the two long lines use it: widths
  // 10, 20 and 30 put walls at 0, 10, 30 and 60.
  const ends = [0, ...widths.map((width) => (end += width))];
  return [line([0, 0], [end, 0]), line([0, 10], [end, 10]), ...ends.map((x) => line([x, 0], [x, 10]))];
};
/**
 * Areas are rounded to whole square metres, which hides the small shifts from joining line ends.
 */
const summary = (of: CadDrawing) =>
  reconstructCadLots(of).parcels.map(({ id, name, area }) => [id, name, Math.round(area)]);

test('orders labelled lots by label, and others by area', () => {
  // As plain text 'Lote 10' would sort before 'Lote 2'. The ids follow the sorted order and not
  // the order of drawing.
  const labels = [text('Lote 10', 5, 5), text('Lote 2', 20, 5), text('Quadra A', 45, 5)];
  expect(summary(drawing(row(10, 20, 30), labels))).toEqual([
    ['p0', 'Lote 2', 200],
    ['p1', 'Lote 10', 100],
    ['p2', 'Quadra A', 300],
  ]);
  // An area written behind the name is not part of the name.
  const withAreas = [text('Lote 1 100,00 m²', 5, 5), text('Lote 2 200,00 m²', 20, 5)];
  expect(summary(drawing(row(10, 20), withAreas)).map(([, name]) => name)).toEqual(['Lote 1', 'Lote 2']);
  expect(summary(drawing(row(10, 20, 30)))).toEqual([
    ['p0', undefined, 300],
    ['p1', undefined, 200],
    ['p2', undefined, 100],
  ]);
});

test('keeps unlabelled lots only when they are as large as the labelled ones', () => {
  // The walls stand at 0, 100, 220, 360, 510 and 600. The largest labelled lot allows up to 1200 ×
  // 1.2 = 1440 m², and the smallest sets the lower limit of 1000 m².
  const labels = [text('Lote 1', 50, 5), text('Lote 2', 160, 5)];
  // 1000 and 1200 m² are labelled: 1400 is within a fifth of the largest, 1500 and 900 are not.
  expect(summary(drawing(row(100, 120, 140, 150, 90), labels))).toEqual([
    ['p0', 'Lote 1', 1000],
    ['p1', 'Lote 2', 1200],
    ['p2', undefined, 1400],
  ]);
});

test('closes lots whose lines stop short of, or run past, the ones they meet', () => {
  // The extent diagonal is 30 m and a bit: line ends within 1.5 mm belong together.
  const outline = ring([0, 0], [30, 0], [30, 10], [0, 10]);
  // The first divider stops 1 mm short at both ends and is joined to the outline. The second
  // overshoots by 1 m at both ends, and its loose ends close nothing.
  const dividers = [line([10, 0.001], [10, 9.999]), line([20, -1], [20, 11])];
  expect(summary(drawing([outline, ...dividers])).map(([, , area]) => area)).toEqual([100, 100, 100]);
  // A gap of 5 mm is beyond the tolerance, so the only divider reaches just one side and the
  // outline stays one lot.
  const gap = line([10, 0.005], [10, 9.999]);
  expect(summary(drawing([outline, gap])).map(([, , area]) => area)).toEqual([300]);
});

test('gives each lot the corners of its own outline where neighbours differ by centimetres', () => {
  const west: [number, number][] = [
    [0, 2000],
    [2000, 2000],
    [2000, 0],
    [0, 0],
  ];
  // The diagonal of about 4477 m gives a tolerance of 0.22 m, so corners some 9 cm apart fall
  // together in the network. Each lot must still come back with its own coordinates.
  const east: [number, number][] = [
    [2000.08, 2000.05],
    [4000, 2010],
    [4000, 0],
    [2000.06, -0.07],
  ];
  const labels = [text('Lote 1', 1000, 1000), text('Lote 2', 3000, 1000)];
  // The eastern lot is drawn once as a closed ring and once as an open line that returns to its
  // first corner; both have to give the same result.
  for (const eastern of [ring(...east), line(...east, ...east.slice(0, 1))]) {
    const [first, second] = reconstructCadLots(drawing([ring(...west), eastern], labels)).parcels;
    // Both northern corners of the western lot have the same northing, and the ring starts at the
    // eastern one.
    expect(first?.vertices.map(({ x, y }) => [x, y])).toEqual([...west.slice(1), west[0]]);
    expect(second?.vertices.map(({ x, y }) => [x, y])).toEqual([...east.slice(1), east[0]]);
  }
});

describe('a tract’s own outline along its lots', () => {
  /** Five lots of 12 m × 30 m, turned, in the digits that a drawing is written with. */
  const drawTract = (degrees: number, scale: number, digits: number) => {
    const [cos, sin] = [Math.cos((degrees * Math.PI) / 180), Math.sin((degrees * Math.PI) / 180)];
    // Rounding moves the turned corners slightly off the long sides of the tract, as happens in a
    // written file.
    const at = (x: number, y: number): [number, number] => [
      Number((500_000 + scale * (x * cos - y * sin)).toFixed(digits)),
      Number((7_450_000 + scale * (x * sin + y * cos)).toFixed(digits)),
    ];
    const box = (west: number, east: number) => [at(west, 0), at(east, 0), at(east, 30), at(west, 30)];
    const lots = [0, 12, 24, 36, 48].map((west) => box(west, west + 12));
    const labels = lots.map((_, i) => text(`LOTE ${i + 1}`, ...at(12 * i + 6, 15)));
    // The tract has corners only at its four ends, so the lots' corners in between lie beside its
    // long sides and not on shared vertices.
    return {
      lots,
      plan: drawing(
        [...lots, box(0, 60)].map((corners) => ring(...corners)),
        labels,
      ),
    };
  };
  const listCorners = (places: readonly { x: number; y: number }[]) => places.map(({ x, y }) => `${x} ${y}`);

  test.each([
    ['in millimetres', 1, 3],
    ['in centimetres', 1, 2],
    ['with all digits', 20, 12],
  ])('gives them no corners that nobody surveyed, however they lie, %s', (_, scale, digits) => {
    // Runs through 26 angles from 1° to 176°, none of them a right angle.
    for (let degrees = 1; degrees < 180; degrees += 7) {
      const { lots, plan } = drawTract(degrees, scale, digits);
      // Sorted because only the set of corners matters here, not where a ring starts. Comparing
      // text demands the written digits exactly.
      const found = reconstructCadLots(plan).parcels.map(({ vertices }) => listCorners(vertices).sort());
      expect(found).toEqual(lots.map((lot) => lot.map(([x, y]) => `${x} ${y}`).sort()));
    }
  });

  test('keeps the corner of a neighbour on the side of a lot, not a place where a line crosses it', () => {
    const { plan, lots } = drawTract(33, 1, 3);
    const [[x, y], [endX, endY]] = [lots[2]![0]!, lots[2]![1]!];
    // The middle of the third lot's outer side. The fence starts there and leads away from the
    // lots, so only that lot gains a fifth corner.
    const junction = [(x + endX) / 2, (y + endY) / 2] as const;
    const fence = line([...junction], [junction[0] + 8, junction[1] - 12]);
    const { parcels } = reconstructCadLots({ ...plan, polylines: [...plan.polylines, fence] });
    expect(parcels.map(({ vertices }) => vertices.length)).toEqual([4, 4, 5, 4, 4]);
    expect(listCorners(parcels[2]!.vertices)).toContain(junction.join(' '));

    // Passes through the same place but begins inside the lot, so no line ends on the side and no
    // corner may appear.
    const drive = line([junction[0] - 2, junction[1] + 3], [junction[0] + 8, junction[1] - 12]);
    const crossed = reconstructCadLots({ ...plan, polylines: [...plan.polylines, drive] }).parcels;
    expect(crossed.map(({ vertices }) => vertices.length)).toEqual([4, 4, 4, 4, 4]);
  });
});

test('chooses the label nearest to the middle, and leaves out heights, areas and remarks', () => {
  // The first box has its middle at (5, 5). The area, the bare number and the remark of 61
  // characters stand exactly there, yet 'Lote 7', 1 m away, must win.
  const texts = [
    text('Fulano de Tal', 2, 2),
    text('Lote 7', 5, 6),
    text('Beltrano', 9, 9),
    text('Área = 100,00 m²', 5, 5),
    text('123', 5, 5),
    text(`Confrontante ${'x'.repeat(48)}`, 5, 5),
  ];
  // One label is too few to sort by, so the larger, unnamed lot comes first.
  expect(reconstructCadLots(drawing(row(10, 20), texts)).parcels.map(({ name }) => name)).toEqual([
    undefined,
    'Lote 7',
  ]);
});

test('takes lone numbers for those of lots, and several in each for those of points', () => {
  const numbers = [text('02', 5, 5), text('01', 20, 5), text('7', 40, 5)];
  const namesWith = (...others: CadText[]) =>
    reconstructCadLots(drawing(row(10, 20, 30), [...numbers, ...others])).parcels.map(({ name }) => name);
  // The zero in front stays as it was written.
  expect(namesWith()).toEqual(['Lote 01', 'Lote 02', 'Lote 7']);
  // A lone 'LOTE' joins the number beside it, and a person's name takes the place of the number in
  // its box.
  expect(namesWith(text('LOTE', 5, 6), text('Ana Lima', 20, 6))).toEqual(['Ana Lima', 'LOTE 02', 'Lote 7']);
  // Now two of the three boxes hold two numbers each. That makes all of them point numbers, and
  // even the lone '02' no longer names its lot.
  expect(namesWith(text('8', 18, 4), text('9', 42, 6))).toEqual([undefined, undefined, undefined]);
});

test('takes names for those of lots also where they reach a corner, or a house has one beside them', () => {
  // The text runs past the wall at x = 10 and ends less than a metre from the corner (10, 10), but
  // still belongs to the first box.
  const reaching = {
    ...text('João Silva 11', 1, 5),
    body: [
      { x: 1, y: 5 },
      { x: 10.5, y: 9.5 },
    ] as const,
  };
  const house = ring([11, 3], [14, 3], [14, 6], [11, 6]);
  // Stands right beside the corner (20, 0), so it names that corner and leaves the third lot
  // unnamed.
  const atCorner = text('P3', 20.2, 0.3);
  const texts = [reaching, text('A2', 14.5, 5.5), atCorner];
  const { parcels } = reconstructCadLots(drawing([...row(10, 10, 10), house], texts));
  expect(parcels.map(({ name }) => name)).toEqual(['A2', 'João Silva 11', undefined]);
});

test('labels the inner of two nested lots', () => {
  const nested = [ring([0, 0], [30, 0], [30, 30], [0, 30]), ring([10, 10], [20, 10], [20, 20], [10, 20])];
  // The label lies in the middle of both rings, and only the inner one may take it. The outer lot
  // keeps its full 900 m², without the inner one cut out.
  const { parcels } = reconstructCadLots(drawing(nested, [text('Lote 1', 15, 15)]));
  expect(parcels.map(({ name, area }) => [name, area])).toEqual([
    [undefined, 900],
    ['Lote 1', 100],
  ]);
});

test('runs clockwise from the northernmost vertex, with the names of markers and the heights of lines there', () => {
  const sides = [line([0, 0, 100], [10, 0, 101], [10, 10, 102], [0, 10, 103], [0, 0, 100])];
  // Two markers lie near one corner, 1 mm and 3 mm away, and the nearer gives the name. 'M-50' is
  // 5 m from the closest corner and names nothing. The height of 102 comes from the line, not from
  // the marker's 812.35.
  const markers = [
    { x: 10.001, y: 10, z: 812.35, name: 'M-02' },
    { x: 10.003, y: 10, name: 'M-99' },
    { x: 0, y: 5, name: 'M-50' },
  ];
  expect(reconstructCadLots(drawing(sides, [], markers)).parcels[0]?.vertices).toEqual([
    { x: 10, y: 10, z: 102, name: 'M-02' },
    { x: 10, y: 0, z: 101 },
    { x: 0, y: 0, z: 100 },
    { x: 0, y: 10, z: 103 },
  ]);
});

test('knows the property again whose lines roads cross, also where the roads meet outside of it', () => {
  const sides = [
    line([0, 0], [20, 1]),
    line([20, 1], [19, 20]),
    line([19, 20], [1, 18]),
    line([1, 18], [0, 0]),
  ];
  // The roads meet near (24.7, 9.7), east of the property, and close a triangle there against its
  // side. The boundary must leave that triangle out and keep just the four corners, without the
  // places where the roads cross.
  const roads = [line([-5, 9], [35, 10]), line([12, -8], [32, 20])];
  const { parcels, whole } = reconstructCadLots(drawing([...sides, ...roads]));
  expect(parcels).toHaveLength(3);
  expect(whole!.map(({ x, y }) => [x, y])).toEqual([
    [19, 20],
    [20, 1],
    [0, 0],
    [1, 18],
  ]);
});

describe('limits', () => {
  test('list the first hundred lots', () => {
    // Counts the cut as well: 101 boxes are found and 100 are listed.
    const { parcels, totalFound } = reconstructCadLots(drawing(row(...Array(101).fill(10))));
    expect([parcels.length, totalFound]).toEqual([100, 101]);
  });

  // Each case passes one limit alone. The zigzag has 4001 segments and never crosses itself, while
  // 56 lines each way are few segments but cross 56 × 56 = 3136 times.
  test.each([
    [
      'more than 4000 segments',
      [line(...Array.from({ length: 4002 }, (_, i): [number, number] => [i, i % 7]))],
    ],
    [
      'more than 3000 crossings',
      Array.from({ length: 56 }, (_, i) => [line([i, -1], [i, 57]), line([-1, i], [57, i])]).flat(),
    ],
  ])('give up on %s', (_what, polylines) => {
    expect(reconstructCadLots(drawing(polylines))).toEqual({ parcels: [], skipReason: 'too_many_segments' });
  });

  test('give up on lines that close nothing, and say nothing of a drawing without lines', () => {
    const open = drawing([line([0, 0], [10, 0], [20, 5]), line([20, 5], [0, 9])]);
    expect(reconstructCadLots(open)).toEqual({ parcels: [], skipReason: 'no_faces' });
    // A single line, or a line whose points all coincide, gives no reason at all, so a drawing of
    // points alone brings no warning about lots.
    expect(reconstructCadLots(drawing([line([0, 0], [10, 0])]))).toEqual({ parcels: [] });
    expect(reconstructCadLots(drawing([line([5, 5], [5, 5], [5, 5])]))).toEqual({ parcels: [] });
  });

  test('leave slivers out', () => {
    // Both strips are 1 m wide, and only their length decides: at 3000 m one still counts as a
    // lot, at 3200 m it no longer does.
    expect(reconstructCadLots(drawing([ring([0, 0], [3000, 0], [3000, 1], [0, 1])])).parcels).toHaveLength(1);
    expect(reconstructCadLots(drawing([ring([0, 0], [3200, 0], [3200, 1], [0, 1])])).skipReason).toBe(
      'no_faces',
    );
  });

  test('still allow a network of 3900 lines', () => {
    // Fifty walls each way cross 2500 times, below the limit for crossings.
    const walls = Array.from({ length: 50 }, (_, i) => [
      line([i * 3, 0], [i * 3, 150]),
      line([0, i * 3], [150, i * 3]),
    ]);
    // Each tick has a height or a place of its own and touches nothing, so the 3800 of them add
    // segments without closing any area.
    const ticks = Array.from({ length: 3800 }, (_, i) =>
      line([200 + (i % 60) * 2, (i / 60) * 2], [201 + (i % 60) * 2, (i / 60) * 2]),
    );
    // Fifty walls leave 49 spaces each way, hence 2401 squares; the total counts them all,
    // although only the first hundred are listed.
    expect(reconstructCadLots(drawing([...walls.flat(), ...ticks])).totalFound).toBe(49 * 49);
  });
});
