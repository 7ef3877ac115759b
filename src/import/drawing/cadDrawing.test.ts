/*
 * Checks how plain records of a CAD drawing become a survey: which line, markers or loose points
 * are taken as the boundary, how corners get names and heights, and when lots are offered for
 * choice. Small builders fill a whole drawing from the parts a case cares about. Boundary cases go
 * through chooseCadBoundary and compare places and messages; the rest run convertCadDrawing and
 * compare points, lot options and warnings. Many cases derive their input from the same farm, so
 * its corners, area and order underlie numbers far below. Messages are compared as Portuguese user
 * texts, so rewording one in the reader fails here.
 */
import { describe, expect, test } from 'vitest';
import { sidesOf, valueAround } from '../../core/geometry/ring';
import { squaredDistanceToSegment } from '../../core/geometry/segment';
import type { ImportIssueCode, ImportResult } from '../results';
import { chooseCadBoundary } from './cadBoundary';
import { convertCadDrawing } from './cadDrawing';
import type { CadDrawing, CadInsert, CadPoint, CadPolyline, CadText } from './cadRecords';

type Place = [x: number, y: number];

/**
 * Vertices get neither z nor a layer flag here; cases about heights or hidden layers add them by
 * copying the result.
 */
const polyline = (closed: boolean, ...places: Place[]): CadPolyline => ({
  vertices: places.map(([x, y]) => ({ x, y })),
  closed,
});
/**
 * The four lists default to empty, while optional fields such as splines, headerUnit, incomplete
 * or hasHatches stay absent unless a case passes them. Parts are spread last, so they replace a
 * default list and don't add to it.
 */
const drawing = (parts: Partial<CadDrawing>): CadDrawing => ({
  polylines: [],
  points: [],
  texts: [],
  inserts: [],
  ...parts,
});
const text = (content: string, x: number, y: number): CadText => ({ content, x, y });
/**
 * Flattens the choice to the places followed by the warning messages, so a comparison with [farm]
 * alone also proves that no warning was given. Heights and names of the vertices are dropped, and
 * undefined passes through when nothing could be chosen.
 */
const boundary = (parts: Partial<CadDrawing>) => {
  const chosen = chooseCadBoundary(drawing(parts));
  return (
    chosen && [chosen.vertices.map(({ x, y }) => [x, y]), ...chosen.warnings.map(({ message }) => message)]
  );
};

const messagesOf = ({ warnings }: ImportResult, wanted: ImportIssueCode) =>
  warnings.filter(({ code }) => code === wanted).map(({ message }) => message);

/**
 * Its 124,740 square units hold the whole farm, so picking simply the largest closed line would
 * give the frame.
 */
const frame = polyline(true, [0, 0], [420, 0], [420, 297], [0, 297]);
/**
 * Runs counterclockwise and encloses 60,000 square units, which is the 6,00 ha expected of it
 * further down when a unit is a metre. Changing a corner changes those areas and the side lengths
 * used by the cases on heights.
 */
const farm: Place[] = [
  [50, 50],
  [350, 60],
  [340, 250],
  [200, 280],
  [60, 240],
];
/**
 * A triangle of 47.5 square units that lies inside the farm, far too small beside it to pass for
 * the property.
 */
const house: Place[] = [
  [100, 100],
  [110, 101],
  [105, 110],
];
/**
 * The fixed z of 5 comes back as the height of a corner wherever a marker stands on it, which the
 * lot cases rely on.
 */
const marker = (x: number, y: number, name?: string): CadInsert => ({ x, y, z: 5, name });
/**
 * Three of the five carry a name, M-01 to M-03. The set still counts as named markers, so a partly
 * named set is covered as well.
 */
const cornerMarkers = farm.map(([x, y], i) => marker(x, y, i < 3 ? `M-0${i + 1}` : undefined));

// The insert at 0, 0 comes first and has no name. Were it kept, it would be an extra first point
// and the comparison with the farm would fail at once. The last row shows that this doesn't depend
// on coordinates as large as those of UTM.
test.each([
  ['south of the equator', 500_000, 7_450_000],
  ['north of it', 500_000, 150_000],
  ['on a grid of its own', 5000, 9000],
])('a title block at the origin is no marker of a survey %s', (_case, east, north) => {
  const inserts = cornerMarkers.map((each) => ({ ...each, x: each.x + east, y: each.y + north }));
  const { points } = convertCadDrawing(drawing({ inserts: [{ x: 0, y: 0 }, ...inserts] }), 'dxf');
  expect(points.map(({ e, n }) => [e - east, n - north])).toEqual(farm);
});

// Each draw function turns one corner into two inserts at the same place, ten in all, of which
// five points must remain. In the first row the nameless one comes first, so keeping the first of
// a pair without looking at its name would lose the name.
test.each([
  ['a symbol drawn before its name', (named: CadInsert) => [{ ...named, name: undefined }, named]],
  ['a copy on top of it', (named: CadInsert) => [named, { ...named }]],
])('a marker with %s is one vertex with its name', (_case, draw) => {
  const inserts = farm.flatMap(([x, y], i) => draw(marker(x, y, `M-0${i + 1}`)));
  const names = ['M-01', 'M-02', 'M-03', 'M-04', 'M-05'];
  // The empty list makes the markers the sole source of the boundary; the second has them matched
  // with an outline. Duplicates must vanish on both ways.
  for (const polylines of [[], [polyline(true, ...farm)]]) {
    const { points } = convertCadDrawing(drawing({ polylines, inserts }), 'dxf');
    expect(points.map(({ name }) => name)).toEqual(names);
  }
});

describe('the boundary is', () => {
  // The farm is drawn last and is second in area, so neither the order nor the size alone finds
  // it. The message still counts three closed polylines, the frame included.
  test('the largest closed polyline inside the sheet frame', () => {
    const polylines = [polyline(true, ...house), frame, polyline(true, ...farm)];
    expect(boundary({ polylines })).toEqual([
      farm,
      'O desenho tem 3 polilinhas fechadas — foi importada a de maior área (5 vértices). Confira na prévia.',
    ]);
  });

  // The same rectangle that was passed over as a frame is now the lot, because nothing but a small
  // building lies in it: 47.5 or 250 square units out of 124,740. Being a rectangle along the axes
  // must therefore not be enough to reject a line.
  test.each<[string, Place[]]>([
    ['a house', house],
    [
      'a barn along its sides',
      [
        [100, 100],
        [120, 100],
        [120, 115],
        [110, 115],
        [110, 110],
        [100, 110],
      ],
    ],
  ])('a lot along the axes, not %s on it', (_, building) => {
    const [places] = boundary({ polylines: [frame, polyline(true, ...building)] })!;
    expect(places).toEqual(frame.vertices.map(({ x, y }) => [x, y]));
  });

  // Seven vertices are drawn: the first corner twice, the other four, and an end 0.014 away from
  // the start. Five must remain, and the line counts as closed without a warning although its flag
  // says otherwise.
  test('a polyline that ends where it began, without repeated vertices', () => {
    const polylines = [polyline(false, ...farm.slice(0, 1), ...farm, [50.01, 50.01])];
    expect(boundary({ polylines })).toEqual([farm]);
  });

  // Scaled by 20, the farm starts at 1000, 1000, and the added corner lies about 3.6 from there.
  // That is a real sixth vertex, so what merges the end of the line above with its start must not
  // swallow this one.
  test('whole, also where the last corner of a large farm is near its first', () => {
    const large = [...farm.map(([x, y]): Place => [20 * x, 20 * y]), [998, 1003] as Place];
    for (const closed of [true, false]) {
      expect(boundary({ polylines: [polyline(closed, ...large)] })).toEqual([large]);
    }
  });

  // Markers on the corners win over the outline and bring their own warning. In the second half
  // three markers with x halved cover x from 25 to 175, where the farm goes from 50 to 350, so the
  // outline stays and nothing is told.
  test('the named markers when they reach as far as the polyline', () => {
    const warning =
      'Foram importados 5 marcos nomeados do desenho (blocos com atributos). Confira a sequência dos vértices.';
    expect(boundary({ polylines: [polyline(true, ...farm)], inserts: cornerMarkers })).toEqual([
      farm,
      warning,
    ]);
    const inner = cornerMarkers.slice(0, 3).map((at) => ({ ...at, x: at.x / 2 }));
    expect(boundary({ polylines: [polyline(true, ...farm)], inserts: inner })).toEqual([farm]);
  });

  // The shift grows with x, from 4.5 at the first corner to 13.5 at the second, as labels set
  // beside their corners would be. What is checked is the warning, not which places were chosen.
  test('the markers beside the corners, which may be labels: the user hears of it', () => {
    const labels = cornerMarkers.map((at) => ({ ...at, x: at.x * 1.03 + 3 }));
    const [, warning] = boundary({ polylines: [polyline(true, ...farm)], inserts: labels })!;
    expect(warning).toContain('não estão sobre os vértices da polilinha fechada');
  });

  // Drawn as 3, 0, 4, 1, 2 the markers would cross the farm from side to side, so the outline has
  // to give the order. The post inside touches no corner and is left out by name, while the two
  // nameless markers on corners remain.
  test('the markers in the order of the outline, not in that of the drawing', () => {
    const drawn = [marker(150, 150, 'POSTE-1'), ...[3, 0, 4, 1, 2].map((i) => valueAround(cornerMarkers, i))];
    expect(boundary({ polylines: [polyline(true, ...farm)], inserts: drawn })).toEqual([
      farm,
      expect.stringContaining('Ficaram de fora os que não estão nos vértices da polilinha: POSTE-1.'),
    ]);
  });

  // Five markers for five corners, yet one of them is the base inside and the corner at 60, 240
  // has none. Comparing counts is not enough; the missing corner must come from the outline.
  test('the outline with the names of its markers where one is missing and another stands inside', () => {
    const inserts = [marker(150, 150, 'BASE'), ...[3, 0, 1, 2].map((i) => valueAround(cornerMarkers, i))];
    const [places] = boundary({ polylines: [polyline(true, ...farm)], inserts })!;
    expect(places).toEqual(farm);
  });

  // Four named markers stand on five corners and the gap moves round the ring, so the first and
  // last positions, where the order wraps, are covered too.
  test.each([0, 1, 2, 3, 4])(
    'all of the outline with the names of its markers without the one at corner %i',
    (gap) => {
      const corners: Place[] = [
        [512_000, 7_456_000],
        [512_210, 7_456_030],
        [512_190, 7_456_160],
        [512_020, 7_456_190],
        [511_900, 7_456_080],
      ];
      const names = corners.map((_, i) => (i === gap ? undefined : `M-0${i + 1}`));
      const inserts = corners.map(([x, y], i) => marker(x, y, names[i])).filter(({ name }) => name);
      const { points } = convertCadDrawing(
        drawing({ polylines: [polyline(true, ...corners)], inserts }),
        'dxf',
      );
      expect(points.map(({ e, n }) => [e, n])).toEqual(corners);
      // The corner in the gap is masked on both sides, since what it is called is not the matter
      // here. The others must keep their own names and not move up by one.
      expect(points.map(({ name }, i) => (i === gap ? undefined : name))).toEqual(names);
    },
  );

  // Both orders step from neighbour to neighbour, one forwards from corner 2 and one backwards, so
  // the start and direction of the drawing are kept. The extra brackets make the whole order a
  // single argument; without them its five numbers would arrive as five arguments.
  test.each([[[2, 3, 4, 0, 1]], [[2, 1, 0, 4, 3]]])(
    'the markers as they were drawn where %j runs along the outline',
    (order) => {
      const [places] = boundary({
        polylines: [polyline(true, ...farm)],
        inserts: order.map((i) => valueAround(cornerMarkers, i)),
      })!;
      expect(places).toEqual(order.map((i) => farm[i]));
    },
  );

  // The house is closed but tiny beside the spread of the points. Loose points are preferred to
  // blocks when both are there. Two of either make no polygon, so the house is taken after all,
  // and in the case of blocks the user is told that their contents are not read.
  test('loose points, then markers, when the closed polylines are too small for it', () => {
    const polylines = [polyline(true, ...house)];
    const points = farm.map(([x, y]) => ({ x, y }));
    const inserts = farm.map(([x, y]) => marker(x, y));
    expect(boundary({ polylines, points, inserts })).toEqual([
      farm,
      'Nenhuma polilinha fechada representa a poligonal — foram importados 5 pontos avulsos na ordem em que aparecem. Confira a sequência dos vértices.',
    ]);
    expect(boundary({ polylines, inserts })).toEqual([
      farm,
      'Nenhuma polilinha fechada representa a poligonal — foram importadas as posições de 5 blocos (marcos) do desenho. Confira a sequência dos vértices.',
    ]);
    expect(boundary({ polylines, points: points.slice(0, 2) })).toEqual([house]);
    expect(boundary({ polylines, inserts: inserts.slice(0, 2) })).toEqual([
      house,
      expect.stringContaining('O que está dentro de blocos não é lido'),
    ]);
  });

  // The open line with the most vertices wins, five against three and one, and the lone point does
  // not compete with it. A single point encloses nothing, which gives undefined and not an empty
  // boundary.
  test('the longest open polyline, or nothing', () => {
    const polylines = [polyline(false, ...house), polyline(false, ...farm), polyline(false, [0, 0])];
    expect(boundary({ polylines, points: [{ x: 0, y: 0 }] })).toEqual([
      farm,
      'Nenhuma polilinha fechada no desenho — foi importada a polilinha aberta com mais vértices.',
    ]);
    expect(boundary({ points: [{ x: 1, y: 1 }] })).toBeUndefined();
  });
});

// Four reasons for finding nothing, each with its own message: no content, hatches, blocks that
// would have to be exploded, and damage. A string given to toThrow needs to match a part of the
// message only.
test('a damaged drawing without anything to read is no empty one', () => {
  expect(() => convertCadDrawing(drawing({}), 'dwg')).toThrow('Nenhuma geometria aproveitável');
  expect(() => convertCadDrawing(drawing({ hasHatches: true }), 'dxf')).toThrow(/como hachuras/);
  expect(() => convertCadDrawing(drawing({ inserts: [marker(1, 2)] }), 'dxf')).toThrow(/exploda-os/);
  expect(() => convertCadDrawing(drawing({ incomplete: true }), 'dwg')).toThrow('O desenho está danificado');
});

const pointNames = ({ points, preserveVertexNames }: ImportResult) => [
  preserveVertexNames,
  ...points.map(({ name }) => name),
];

describe('corners', () => {
  // The sixth corner lies on the left side, about 0.26 off the straight line between its
  // neighbours, so the shape hardly changes while six names or heights can be checked.
  const property = polyline(true, ...farm, [55, 150]);
  // The distance is added along both axes, so a text written at 1 is really about 1.41 from its
  // corner. Corner counts from 0, whereas the fallback names count from P1.
  const write = (content: string, corner: number, distance: number): CadText => {
    const [x, y] = [...farm, [55, 150]][corner] as Place;
    return { ...text(content, x + distance, y + distance), height: 1 };
  };

  // A row gives the parts of the drawing and the six names expected, joined by spaces; P with the
  // position marks a corner that got none. Registrations, road numbers and the kind of point must
  // not become names. A code wins over the plain number nearer to the corner, and is cut out of a
  // longer text such as MARCO DE CONCRETO DHQX-M-0101. A line from 350, 60 to 356, 66 leads a far
  // text back to corner 2, unless that text belongs to a neighbour.
  test.each<[string, Partial<CadDrawing>, string]>([
    ['most named by texts', { texts: [0, 1, 2].map((i) => write(`A${i}`, i, 1)) }, 'A0 A1 A2 P4 P5 P6'],
    [
      'none by the registrations of neighbours',
      { texts: [0, 1, 2, 3].map((i) => write(`MAT. ${3000 + i}`, i, 1)) },
      'P1 P2 P3 P4 P5 P6',
    ],
    [
      'by a code behind what the mark is made of',
      { texts: [write('MARCO DE CONCRETO DHQX-M-0101', 1, 1)] },
      'P1 DHQX-M-0101 P3 P4 P5 P6',
    ],
    ['few by codes', { texts: [write('V2', 1, 1), write('M-03', 2, 1)] }, 'P1 V2 M-03 P4 P5 P6'],
    [
      'few by what may be roads',
      { texts: [write('BR-158', 1, 1), write('MAT 12', 2, 1)] },
      'P1 P2 P3 P4 P5 P6',
    ],
    [
      'with a code behind the number of the point',
      {
        texts: [0, 1, 2, 3, 4, 5].flatMap((i) => [write(`${i + 23}`, i, 0.5), write(`DHQX-M-010${i}`, i, 3)]),
      },
      'DHQX-M-0100 DHQX-M-0101 DHQX-M-0102 DHQX-M-0103 DHQX-M-0104 DHQX-M-0105',
    ],
    [
      'with a code at the end of a line',
      {
        polylines: [property, polyline(false, [350, 60], [356, 66])],
        texts: [
          {
            ...text('DHQX-M-0101', 356, 66),
            height: 1,
            body: [
              { x: 356, y: 66.5 },
              { x: 365, y: 66.5 },
            ],
          },
        ],
      },
      'P1 DHQX-M-0101 P3 P4 P5 P6',
    ],
    [
      'with codes of neighbours at the end of their boundaries',
      {
        polylines: [property, polyline(false, [350, 60], [356, 66])],
        texts: [
          write('DHQX-M-0100', 0, 1),
          {
            ...text('ABCD-M-7', 356, 66),
            height: 1,
            body: [
              { x: 356, y: 66.5 },
              { x: 365, y: 66.5 },
            ],
          },
        ],
      },
      'DHQX-M-0100 P2 P3 P4 P5 P6',
    ],
    [
      'with neighbours at the end of their boundaries',
      {
        polylines: [property, polyline(false, [350, 60], [356, 66])],
        texts: [
          ...[0, 1, 2, 3].map((i) => write(`E${i}`, i, 1)),
          {
            ...text('MAT. 4001', 356, 66),
            height: 1,
            body: [
              { x: 356, y: 66.5 },
              { x: 365, y: 66.5 },
            ],
          },
        ],
      },
      'E0 E1 E2 E3 P5 P6',
    ],
    [
      'with numbers, the kind of point and a road',
      {
        texts: [
          ...[0, 1, 2, 3, 4].map((i) => write(`${i + 23}`, i, 2)),
          ...[0, 1, 2].map((i) => write('MC', i, 1)),
          write('BR-158', 5, 1),
        ],
      },
      '23 24 25 26 27 P6',
    ],
    [
      'named by blocks and by texts',
      { inserts: [{ x: 50, y: 50, name: '23' }], texts: [write('P-1', 0, 2), write('P-2', 1, 2)] },
      'P-1 P-2 P3 P4 P5 P6',
    ],
  ])('%s', (_, parts, names) => {
    // The parts are spread after the outline, so a row with lines of its own has to repeat
    // property among them.
    const result = convertCadDrawing(drawing({ polylines: [property], ...parts }), 'dxf');
    expect(result.points.map(({ name }) => name).join(' ')).toBe(names);
    // Matches the fallback names and not drawn ones such as P-1, whose hyphen breaks the pattern.
    const unnamed = result.points.filter(({ name }) => /^P\d$/.test(name)).map(({ name }) => name);
    // The remainder is 0 for none and for all six unnamed, and neither gives a warning: a drawing
    // without names has nothing missing. For 23 24 25 26 27 P6 it is 1, which expects the singular
    // form and P6.
    expect(messagesOf(result, 'MISSING_NAME')).toEqual(
      unnamed.length % 6 === 0
        ? []
        : [
            `${unnamed.length === 1 ? '1 vértice ficou' : `${unnamed.length} vértices ficaram`} sem o nome do desenho: ${unnamed.join(', ')}. Confira na prévia.`,
          ],
    );
  });

  // The shape is irregular but comes from fixed sines, so it is the same at every run. Sides
  // average about 34 units, while a text starts 6 to the right of its corner and its body runs on
  // for another 20, well towards other corners.
  test('close together keep their own names, though texts begin nearer to the next one', () => {
    const river = Array.from({ length: 80 }, (_, i): Place => {
      const angle = (-2 * Math.PI * (i + 0.35 * Math.sin(i * 2.3))) / 80;
      const radius = 430 + 60 * Math.sin(i * 5.1);
      return [radius * Math.cos(angle), radius * Math.sin(angle)];
    });
    const texts = river.map(([x, y], i): CadText => {
      const body = [0, 20].map((along) => ({ x: x + 6 + along, y: y + 9 })) as [CadPoint, CadPoint];
      return { ...text(`V-${100 + i}`, x + 6, y + 6), height: 6, body };
    });
    // Collects the texts whose own corner is not the nearest to their body. Squared distances are
    // enough, since they are only compared with each other.
    const nearest = texts.filter(({ body }, i) => {
      const distances = river.map(([x, y]) => squaredDistanceToSegment(x, y, ...body!));
      return distances.indexOf(Math.min(...distances)) !== i;
    });
    // Guards the input itself: if the river were changed so that every text lay nearest to its own
    // corner, the names below would come out right without testing anything.
    expect(nearest.length).toBeGreaterThan(2);
    const { points } = convertCadDrawing(drawing({ polylines: [polyline(true, ...river)], texts }), 'dxf');
    expect(points.map(({ name }) => name)).toEqual(texts.map(({ content }) => content));
  });

  // The three sets differ in their distance from the corners: about 1.4 for posts, 20.6 for codes
  // and 5.7 for marks.
  const posts = farm.map(([x, y], i) => ({ ...text(`P${40 + i}`, x + 1, y + 1), height: 2 }));
  const codes = farm.map(([x, y], i) => ({ ...text(`DHQX-M-${100 + i}`, x + 20, y + 5), height: 2 }));
  const marks = farm.map(([x, y], i) => ({ ...text(`M-${i + 1}`, x + 4, y + 4), height: 2 }));
  const corner = polyline(true, ...farm);
  // Shifted so that the codes, which stand 20 and 5 from the farm, are just 2 units from the
  // corners of this second outline and therefore belong to it.
  const elsewhere = polyline(true, ...farm.map(([x, y]): Place => [x + 18, y + 5]));

  // An official code beats a post fifteen times nearer, and the name it displaced is told. Where
  // the codes belong to the other outline they neither name the corners nor appear in the message.
  // Between two ordinary names the nearer wins.
  test.each([
    ['official codes, near or far', [corner], [...posts, ...codes], 'DHQX-M-100 DHQX-M-101', 'P40, P41'],
    ['not by codes of corners beside them', [corner, elsewhere], [...marks, ...codes], 'M-1 M-2', undefined],
    ['the nearer of two codes', [corner], [...posts, ...marks], 'P40 P41', 'M-1, M-2'],
  ])('are called by %s, and what else they may be called is told', (_, polylines, texts, names, others) => {
    const result = convertCadDrawing(drawing({ polylines, texts }), 'dxf');
    // The space at the end of the pattern closes the second name, so M-2 would not be satisfied by
    // M-20.
    expect(result.points.map(({ name }) => name).join(' ')).toMatch(new RegExp(`^${names} `));
    const told = messagesOf(result, 'CAD_OTHER_NAMES');
    expect(told).toEqual(others ? [expect.stringContaining(`vértices: ${others}, `)] : []);
  });

  // With a radius of 178 and 80 corners a side is about 14 long. Dividing by 14 therefore puts the
  // number at the middle of a side for 7, and about one unit from its first corner for 1.
  test.each([
    ['are no names beside the middles of sides', 7, 'P1 P2 P3'],
    ['are names beside corners', 1, '1 2 3'],
  ])('numbers %s', (_, along, names) => {
    const river = Array.from({ length: 80 }, (_, i): Place => {
      const angle = (-2 * Math.PI * i) / 80;
      return [178 * Math.cos(angle), 178 * Math.sin(angle)];
    });
    const texts = sidesOf(river).map(([[x, y], [nextX, nextY]], i) => {
      const share = along / 14;
      return text(String(i + 1), x + share * (nextX - x), y + share * (nextY - y));
    });
    const { points } = convertCadDrawing(drawing({ polylines: [polyline(true, ...river)], texts }), 'dxf');
    expect(points.map(({ name }) => name).join(' ')).toMatch(new RegExp(`^${names} `));
  });

  // The text is about 4.1 from the first corner and 6.1 from the last, near enough to both to be
  // doubtful. One gets the name, and the warning about the other must mention that M-01 may be its
  // own.
  test('a name between two corners of which one has none is told', () => {
    const river = polyline(true, ...farm, [52, 60]);
    const result = convertCadDrawing(drawing({ polylines: [river], texts: [text('M-01', 51, 54)] }), 'dxf');
    expect(messagesOf(result, 'MISSING_NAME')[0]).toContain('Podem ser do vértice ao lado: M-01.');
  });

  // One elevation on the entire outline, as against the heights below, which differ from corner to
  // corner. Both start with 707, so it is the other five that tell which source was read.
  const level = { ...property, vertices: property.vertices.map((vertex) => ({ ...vertex, z: 707 })) };
  const heights = [707, 721.71, 718.42, 715.13, 712.84, 709.55];
  const points = property.vertices.map((vertex, i) => ({ ...vertex, z: heights[i]! }));
  const decimal = (height: number) => height.toFixed(2).replace('.', ',');
  const ofTexts = 'As altitudes foram lidas dos textos ao lado dos vértices. Confira na prévia.';

  // Heights of points, blocks, a second line or texts go before the single elevation of the
  // outline. With two points the other corners get 0 and not 707, so sources are not mixed. The
  // first side of the farm is 300.17 long, hence 300,17 beside the corners reads as a length and
  // gives no height. An elevation of 2.3e-9 counts as none.
  test.each<[string, Partial<CadDrawing>, number[], string?]>([
    ['of points under an outline at one elevation', { polylines: [level], points }, heights],
    ['written on blocks', { inserts: points.map((at) => ({ ...at, hasWrittenHeight: true })) }, heights],
    ['of a line over the ground there', { polylines: [level, { vertices: points, closed: false }] }, heights],
    ['of some points only', { polylines: [level], points: points.slice(0, 2) }, [707, 721.71, 0, 0, 0, 0]],
    ['of texts', { texts: heights.map((height, i) => write(decimal(height), i, 1)) }, heights, ofTexts],
    ['of texts with names', { texts: [write('Marco 1 H=707,00', 0, 1)] }, [707, 0, 0, 0, 0, 0], ofTexts],
    ['that are lengths of sides', { texts: farm.map((_, i) => write('300,17', i, 1)) }, [0, 0, 0, 0, 0, 0]],
    [
      'that are places along a road',
      { texts: farm.map((_, i) => write(`E-${i}+2,50`, i, 1)) },
      [0, 0, 0, 0, 0, 0],
    ],
    ['that are rounded ones', { texts: farm.map((_, i) => write('300,2', i, 1)) }, [0, 0, 0, 0, 0, 0]],
    [
      'of the outline, where there are no others',
      { polylines: [level] },
      [707, 707, 707, 707, 707, 707],
      'O desenho só tem uma elevação para toda a poligonal: todos os vértices ficaram com a altitude 707,000 m. Confira antes de gerar os documentos.',
    ],
    [
      'left over from a conversion',
      { polylines: [{ ...level, vertices: level.vertices.map((at) => ({ ...at, z: 2.3e-9 })) }] },
      [0, 0, 0, 0, 0, 0],
    ],
  ])('have heights %s', (_, parts, expected, notice) => {
    const result = convertCadDrawing(drawing({ polylines: [property], ...parts }), 'dxf');
    expect(result.points.map(({ h }) => h)).toEqual(expected);
    expect(messagesOf(result, 'CAD_HEIGHTS_ASSUMED')).toEqual(notice ? [notice] : []);
    // One warning is due for each corner without a height, but none when no corner has one. Two
    // known heights out of six give four warnings; six zeros give an empty list.
    const missing = expected.filter((height) => height === 0).length;
    expect(messagesOf(result, 'MISSING_ALTITUDE')).toHaveLength(missing < expected.length ? missing : 0);
  });
});

describe('where the property may lie on a hidden layer', () => {
  // Moves a line to coordinates as large as those of UTM, where a rectangle of sheet size is hard
  // to take for a sheet at its usual place. Lines left unmoved stand for a local grid.
  const at = (line: CadPolyline) => ({
    ...line,
    vertices: line.vertices.map(({ x, y }) => ({ x: x + 500_000, y: y + 7_450_000 })),
  });
  const hide = (line: CadPolyline) => ({ ...at(line), isHidden: true as const });
  const property = polyline(true, ...farm);
  const sides = sidesOf(farm).map(([from, to]) => polyline(false, from, to));
  const contour = polyline(false, [60, 60], [150, 90], [300, 70]);
  const titleBlock = polyline(true, [300, 0], [420, 0], [420, 40], [300, 40]);
  const lot = polyline(true, [0, 0], [12, 0], [12, 30], [0, 30]);
  // Written exactly on the corners of the lot after its move; without these names the lot would be
  // just another small rectangle.
  const nameLot = lot.vertices.map(({ x, y }, i) => text(`P-${i + 1}`, x + 500_000, y + 7_450_000));
  const fetched = 'Vieram de camadas congeladas ou desligadas do desenho: a poligonal. Confira na prévia.';
  const unsure = expect.stringContaining('parece ser só a moldura da folha');

  const local = { ...property, isHidden: true as const };

  // The number is how many corners are imported: 5 is the farm, 4 a rectangle. Hidden lines are
  // fetched only where the visible ones offer no land, and the user is then told. If the hidden
  // layer holds just an open contour, the frame stays with a doubtful notice. Visible sides that
  // close, or a lot with named corners, need nothing hidden.
  test.each<[string, CadPolyline[], CadText[], number, unknown[]]>([
    ['on a grid of its own a lot looks like a frame', [frame, local], [], 4, [unsure]],
    ['a frame and a title block are no land', [at(frame), at(titleBlock), hide(property)], [], 5, [fetched]],
    ['a road beside the frame neither', [at(frame), at(contour), hide(property)], [], 5, [fetched]],
    ['a frame is all that is known', [at(frame), hide(contour)], [], 4, [unsure]],
    ['loose lines that close are the property', [...sides.map(at), hide(contour)], [], 5, []],
    ['a lot along the sheet has named corners', [at(lot), hide(polyline(true, ...house))], nameLot, 4, []],
  ])('%s', (_, polylines, texts, corners, notices) => {
    const result = convertCadDrawing(drawing({ polylines, texts }), 'dxf');
    expect(result.points).toHaveLength(corners);
    expect(messagesOf(result, 'CAD_HIDDEN_LAYERS')).toEqual(notices);
  });
});

// The odd position occurs in each kind of record. NaN spreads through sums and Math.min, so a
// single one left in would spoil extents and areas of the whole drawing.
test('positions that are no finite numbers are left out', () => {
  const odd = { x: Number.NaN, y: 1 };
  const polylines = [{ closed: true, vertices: [...polyline(true, ...farm).vertices, odd] }];
  const all = drawing({ polylines, points: [odd], inserts: [odd], texts: [{ ...odd, content: 'V1' }] });
  expect(convertCadDrawing(all, 'dwg').points).toHaveLength(5);
});

// A and B are both nearest to the corner at 100, 1, at 0.2 and 0.1. B is nearer and takes it, so A
// has to go to 100, 0, and the corner at the origin keeps its fallback name.
test('the nearest vertex takes a text, and each text names one vertex', () => {
  const polylines = [polyline(true, [0, 0], [100, 0], [100, 1], [0, 100])];
  const texts = [text('A', 100, 0.8), text('B', 100, 0.9), text('C', 1, 99)];
  expect(pointNames(convertCadDrawing(drawing({ polylines, texts }), 'dwg'))).toEqual([
    true,
    'P1',
    'A',
    'B',
    'C',
  ]);
});

describe('a plan of lots', () => {
  // Five open lines and no closed one: the lots have to be built from where they meet. The middle
  // wall ends within the two long lines, not at their vertices, and parts the plan into two lots
  // of 100 by 50, or 0,50 ha each.
  const walls = [0, 100, 200].map((x) => polyline(false, [x, 0], [x, 50]));
  const polylines = [polyline(false, [0, 0], [200, 0]), polyline(false, [0, 50], [200, 50]), ...walls];
  const texts = [text('Quadra A', 50, 25), text('Quadra A', 150, 25)];
  const inserts = [marker(0, 0, 'M-01'), marker(100, 0, 'M-02'), marker(200, 0)];

  // The perimeter comes first, then the lots, then the markers. Equal labels are told apart by a
  // count, the inner wall adds no corner to the perimeter, and the markers have no area because
  // they form no outline. Their count of three includes the nameless one.
  test('offers its lots and the named markers', () => {
    const result = convertCadDrawing(drawing({ polylines, texts, inserts }), 'dxf');
    expect(
      result.cadParcelOptions!.map(({ id, name, pointCount, areaLabel }) => [
        id,
        name,
        pointCount,
        areaLabel,
      ]),
    ).toEqual([
      ['__outline__', 'Perímetro completo', 4, '1,00 ha'],
      ['p0', 'Quadra A', 4, '0,50 ha'],
      ['p1', 'Quadra A (2)', 4, '0,50 ha'],
      ['__markers__', 'Todos os marcos do desenho', 3, undefined],
    ]);
    // Corners built from crossing lines must still take the name of the marker standing on them.
    expect(result.cadParcelOptions![1]?.vertices).toContainEqual({ e: 0, n: 0, name: 'M-01' });
  });

  // The hash is replaced by the number of the lot, both in the text drawn and in the name
  // expected. An area in brackets is cut from the name, whereas a registration written in the
  // label itself stays.
  test.each([
    ['LOTE Nº #', 'LOTE Nº #'],
    ['LOTE N° #', 'LOTE N° #'],
    ['Lote # (450,00 m²)', 'Lote #'],
    ['#º Quinhão', '#º Quinhão'],
    ['Lote # Matrícula nº 12.341', 'Lote # Matrícula nº 12.341'],
  ])('labelled "%s" gives each lot its own number', (label, name) => {
    // The widths of 100, 110 and 120 give three different areas, so a name attached to the wrong
    // lot would show.
    const sides = [0, 100, 210, 330];
    const lots = sides.slice(1).map((east, i) => {
      const west = sides[i]!;
      return polyline(true, [west, 0], [east, 0], [east, 100], [west, 100]);
    });
    // The registration and the bearing stand exactly in the middle of the lot and the label 5
    // units above, so the text closest to the centre is not the one wanted. Both are also the same
    // in every lot and can't tell them apart.
    const texts = lots.flatMap((_, i) => {
      const middle = (sides[i]! + sides[i + 1]!) / 2;
      return [
        text(label.replace('#', `${i + 1}`), middle, 55),
        text('Matrícula nº 12.341', middle, 50),
        text(`45°12'30" NE`, middle, 50),
      ];
    });
    const { cadParcelOptions = [] } = convertCadDrawing(drawing({ polylines: lots, texts }), 'dxf');
    expect(cadParcelOptions.slice(1).map((lot) => [lot.name, lot.areaLabel])).toEqual([
      [name.replace('#', '1'), '1,00 ha'],
      [name.replace('#', '2'), '1,10 ha'],
      [name.replace('#', '3'), '1,20 ha'],
    ]);
  });

  // The ids are those of the options above. Lot p1 has height 5 at its two lower corners, where
  // markers stand, and 0 at the upper ones. An unknown id must throw and not fall back to another
  // outline.
  test('gives the choice asked for', () => {
    const read = (cadParcel: string) =>
      convertCadDrawing(drawing({ polylines, texts, inserts }), 'dxf', { cadParcel }).points.map(
        ({ e, n, h }) => [e, n, h],
      );
    expect(read('p1')).toEqual([
      [200, 50, 0],
      [200, 0, 5],
      [100, 0, 5],
      [100, 50, 0],
    ]);
    expect(read('__markers__')).toEqual([
      [0, 0, 5],
      [100, 0, 5],
      [200, 0, 5],
    ]);
    expect(() => read('p7')).toThrow('O lote selecionado não foi encontrado no desenho.');
  });

  // Without labels the two lots are still offered under numbers. Once a closed line is drawn over
  // the same walls it is the property, with its five corners, the one at 100, 52 included.
  test('without labels is one only when nothing else is closed', () => {
    const closed = polyline(true, [0, 0], [200, 0], [200, 50], [100, 52], [0, 50]);
    const list = convertCadDrawing(drawing({ polylines }), 'dxf');
    expect(list.cadParcelOptions!.map(({ name }) => name)).toEqual([
      'Perímetro completo',
      'Lote 1',
      'Lote 2',
    ]);
    expect(convertCadDrawing(drawing({ polylines: [...polylines, closed] }), 'dxf').points).toHaveLength(5);
  });

  // Every lot is 30 wide and 50 high, 0,15 ha, and leans by 1 so that its edges match the next
  // one's exactly. The street splits them into two and three; the perimeter can go round one block
  // only, so its name must say 3 of 5 with 0,45 ha.
  test('on both sides of a street names how many lots the perimeter of a block has', () => {
    const lotAt = (x: number, y: number) =>
      polyline(true, [x, y], [x + 30, y + 1], [x + 30, y + 51], [x, y + 50]);
    const places: Place[] = [
      [0, 0],
      [30, 1],
      [0, 70],
      [30, 71],
      [60, 72],
    ];
    const result = convertCadDrawing(
      drawing({
        polylines: places.map(([x, y]) => lotAt(x, y)),
        texts: places.map(([x, y], i) => text(`LOTE ${i + 1}`, x + 15, y + 25)),
      }),
      'dxf',
    );
    expect(result.cadParcelOptions?.map(({ name, areaLabel }) => [name, areaLabel])).toEqual([
      ['Perímetro de 3 dos 5 lotes', '0,45 ha'],
      ...places.map((_, i) => [`LOTE ${i + 1}`, '0,15 ha']),
    ]);
  });

  // The frame and its text PLANTA stay at the origin while the plan lies millions of units away.
  // Neither may add an option or change the areas.
  test('in UTM is the same beside a frame left at the origin', () => {
    const move = <P extends { x: number; y: number }>(place: P) => ({
      ...place,
      x: 500_000 + place.x,
      y: 7_450_000 + place.y,
    });
    const placed = polylines.map((line) => ({ ...line, vertices: line.vertices.map(move) }));
    const result = convertCadDrawing(
      drawing({ polylines: [...placed, frame], texts: [...texts.map(move), text('PLANTA', 200, 20)] }),
      'dxf',
    );
    expect(result.cadParcelOptions?.map(({ name, areaLabel }) => [name, areaLabel])).toEqual([
      ['Perímetro completo', '1,00 ha'],
      ['Quadra A', '0,50 ha'],
      ['Quadra A (2)', '0,50 ha'],
    ]);
    // A local plan is none of what was left behind.
    const strayLine = { vertices: frame.vertices.slice(0, 2).map(move), closed: false };
    // Here the farm is at the origin and a two-point line is far off, the reverse of the case
    // above. Lying near the origin must not by itself mark something as left behind.
    const local = drawing({ polylines: [polyline(true, ...farm), strayLine] });
    expect(convertCadDrawing(local, 'dxf').points).toHaveLength(farm.length);
  });

  describe('in round numbers of UTM', () => {
    const at = (x: number, y: number): Place => [500_000 + x, 7_450_000 + y];

    test('is no grid, whose lines make squares', () => {
      const wallsNorth = [0, 10, 20, 30].map((x) => polyline(false, at(x, -10), at(x, 50)));
      const wallsEast = [0, 20, 40].map((y) => polyline(false, at(-10, y), at(40, y)));
      const result = convertCadDrawing(drawing({ polylines: [...wallsNorth, ...wallsEast] }), 'dxf');
      expect(result.cadParcelOptions?.filter(({ areaLabel }) => areaLabel === '0,02 ha')).toHaveLength(6);
    });

    // Draws the same steps in both directions, which gives squares. With an overshoot of 0 the
    // lines end on the outer walls; with 10 they run past them.
    const drawWalls = (steps: number[], end: number, overshoot = 0) =>
      steps.flatMap((step) => [
        polyline(false, at(step, -overshoot), at(step, end + overshoot)),
        polyline(false, at(-overshoot, step), at(end + overshoot, step)),
      ]);
    // Squares of 100 on round coordinates look just like a coordinate grid, yet nothing else is
    // drawn that could be the property, so they have to be offered as nine lots.
    test.each([
      ['drawn from edge to edge', 0],
      ['that reach beyond each other', 10],
    ])('has its nine square lots, their walls being no grid: %s', (_, overshoot) => {
      const polylines = drawWalls([0, 100, 200, 300], 300, overshoot);
      const result = convertCadDrawing(drawing({ polylines }), 'dxf');
      const lots = result.cadParcelOptions?.map(({ name }) => name);
      expect(lots).toEqual(expect.arrayContaining(Array.from({ length: 9 }, (_, i) => `Lote ${i + 1}`)));
    });
  });

  // Dividing by 10,000 shrinks the plan to 0.02 by 0.005 degrees. Areas computed from such numbers
  // would not be square metres, so the label is left out, while the lots themselves are still
  // found.
  test('in degrees has no areas in hectares and needs no coordinate system', () => {
    const degrees = polylines.map((line) => ({
      ...line,
      vertices: line.vertices.map(({ x, y }) => ({ x: -50 + x / 10_000, y: -22 + y / 10_000 })),
    }));
    const result = convertCadDrawing(drawing({ polylines: degrees }), 'dxf');
    expect(result.needsCoordinateSystem).toBe(false);
    expect(result.cadParcelOptions!.map(({ areaLabel }) => areaLabel)).toEqual([
      undefined,
      undefined,
      undefined,
    ]);
  });
});

// The lot measures 360 square units. The house inside covers 72 of them, a fifth, unlike the tiny
// buildings further up, and the neighbour beside it 272.5. Neither may be dropped in silence. The
// neighbour repeats its first vertex at the end although it is already flagged as closed.
test.each<[string, Place[]]>([
  [
    'a large house on it',
    [
      [2, 5],
      [10, 5],
      [10, 11],
      [6, 11],
      [6, 17],
      [2, 17],
    ],
  ],
  [
    'a smaller one beside it',
    [
      [12, 0],
      [20, 0],
      [21, 10],
      [24, 25],
      [12, 30],
      [12, 0],
    ],
  ],
])('a lot along the axes and %s are both offered', (_, other) => {
  const lot = polyline(true, [0, 0], [12, 0], [12, 30], [0, 30]);
  const { cadParcelOptions } = convertCadDrawing(
    drawing({ polylines: [lot, polyline(true, ...other)] }),
    'dxf',
  );
  expect(cadParcelOptions?.map(({ name }) => name)).toEqual(expect.arrayContaining(['Lote 1', 'Lote 2']));
});

describe('a farm that other lines cross', () => {
  const [east, north] = [341_000, 7_952_000];
  const place = (x: number, y: number): Place => [east + x, north + y];
  const corners = farm.map(([x, y]) => place(x, y));
  const closed = polyline(true, ...corners);
  const sides = sidesOf(corners).map((side) => polyline(false, ...side));
  // Starts and ends outside the farm and passes through 200, 160, between the two land uses below,
  // so it cuts the farm into one part for each.
  const road = polyline(false, place(-20, 150), place(420, 170));
  const label = (content: string, x: number, y: number) => text(content, ...place(x, y));
  const names = farm.map(([x, y], i) => label(`DHQX-M-010${i + 1}`, x + 4, y - 4));
  const uses = [label('PASTAGEM', 200, 100), label('RESERVA LEGAL', 200, 220)];
  const neighbours = [label('LOTE 12', 150, 20), label('LOTE 13', 390, 150), label('LOTE 14', 350, 320)];
  // Squares of 100 like the nine lots above, but drawn over a closed farm, where they are a grid
  // and must not become lots.
  const grid = [0, 100, 200, 300, 400].flatMap((at) => [
    polyline(false, place(at, -30), place(at, 430)),
    polyline(false, place(-30, at), place(430, at)),
  ]);
  const frame = polyline(true, place(-40, -40), place(600, -40), place(600, 440), place(-40, 440));
  const titleBlock = [0, 50, 100].map((y) =>
    polyline(true, place(450, y), place(590, y), place(590, y + 50), place(450, y + 50)),
  );
  // One text in the middle of each cell of the title block, which makes the cells look like
  // labelled lots.
  const fields = ['PROPRIETÁRIO', 'ESCALA 1:2000', 'DATA'].map((name, i) => label(name, 500, 25 + 50 * i));
  const read = (polylines: CadPolyline[], texts: CadText[], cadParcel?: string) =>
    convertCadDrawing(drawing({ polylines, texts }), 'dxf', { cadParcel });
  const named = corners.map(([e, n], i) => [`DHQX-M-010${i + 1}`, e, n]);

  // Roads, grids, labels of neighbours and a title block all make closed cells around or inside
  // the farm. None may lead to a list of lots, since the farm has its own closed line and no text
  // names a part of it.
  test.each([
    ['by a road', [closed, road], names],
    ['by a grid', [closed, ...grid], names],
    ['by a grid that also lies under its neighbours', [closed, ...grid], [...names, ...neighbours]],
    ['on a finished sheet', [frame, ...titleBlock, closed, road, ...grid], [...names, ...fields]],
  ])('%s is imported whole, its corners named by the texts beside them', (_, polylines, texts) => {
    const { points, cadParcelOptions } = read(polylines, texts);
    expect(cadParcelOptions).toBeUndefined();
    expect(points.map(({ name, e, n }) => [name, e, n])).toEqual(named);
  });

  // An outline joined from loose lines may begin at another corner or run the other way, so the
  // points are sorted before comparing. They sort by the name in front, and thus the order along
  // the outline is not checked here.
  test('is imported without the frame around it where loose lines close it', () => {
    const { points } = read([frame, ...sides], names);
    expect(points.map(({ name, e, n }) => [name, e, n]).toSorted()).toEqual(named);
  });

  // The land uses on both sides of the road are what makes the parts worth offering: 3,09 and 2,91
  // ha add up to the 6,00 ha of the farm. The house has no say in it.
  test.each([
    ['one closed line', [closed, road]],
    ['loose lines', [...sides, road]],
    ['loose lines, with a house', [...sides, road, polyline(true, ...house.map(([x, y]) => place(x, y)))]],
  ])('into named parts is offered whole, too, where it is drawn as %s', (_, polylines) => {
    const texts = [...names, ...uses];
    expect(read(polylines, texts).cadParcelOptions!.map(({ name, areaLabel }) => [name, areaLabel])).toEqual([
      ['Perímetro completo', '6,00 ha'],
      ['PASTAGEM', '3,09 ha'],
      ['RESERVA LEGAL', '2,91 ha'],
    ]);
    // The whole must have the five drawn corners alone, without the two places where the road
    // crosses its sides.
    const whole = read(polylines, texts, '__outline__').points.map(({ name, e, n }) => [name, e, n]);
    expect(whole.toSorted()).toEqual(named);
  });
});

// The size of the coordinates decides, not the header: in the first row they are divided by 1000
// though the header unit is 0, and in the last they stay as they are though it is 4. Heights are
// converted along with the positions.
test.each([
  [1000, 0, [341_050, 7_952_050, 5], 'está em milímetros: as coordenadas foram convertidas'],
  [0.001, 7, [341_050, 7_952_050, 5], 'está em quilômetros: as coordenadas foram convertidas'],
  [1, 4, [341_050, 7_952_050, 5], undefined],
])(
  'a survey drawn %d times as large, with header unit %d, is read in metres',
  (times, headerUnit, first, notice) => {
    const vertices = farm.map(([x, y]) => ({
      x: (341_000 + x) * times,
      y: (7_952_000 + y) * times,
      z: 5 * times,
    }));
    const { points, warnings } = convertCadDrawing(
      drawing({ polylines: [{ vertices, closed: true }], headerUnit }),
      'dxf',
    );
    // Scaling leaves tiny binary remainders, so the values are rounded to six decimals before an
    // exact comparison.
    expect(points.slice(0, 1).flatMap(({ e, n, h }) => [e, n, h].map((m) => Number(m.toFixed(6))))).toEqual(
      first,
    );
    const told = warnings.find(({ code }) => code === 'CAD_OTHER_UNIT')?.message;
    expect(told ?? '').toContain(notice ?? '');
    // Makes sure that a row without a notice gets no warning about units at all.
    expect(told === undefined).toBe(notice === undefined);
  },
);

// Coordinates in the thousands fit no known place, so nothing proves that the header is right. The
// reader leaves 2000 as 2000 and not 2, and passes the decision to the user by naming the scale to
// apply.
test('a lot without a place in the world keeps its numbers, and the unit of its header is named', () => {
  const lot = polyline(true, [2000, 3000], [14_000, 3000], [14_000, 33_000], [2000, 33_500]);
  const { points, warnings } = convertCadDrawing(drawing({ polylines: [lot], headerUnit: 4 }), 'dxf');
  expect(points[0]?.e).toBe(2000);
  expect(warnings[0]?.message).toContain('Se ele estiver mesmo em milímetros, aplique no CAD a escala 0,001');
});

// A line of 4002 vertices is too much for separating lots, but it must still be imported whole by
// way of the fallback. The order of the warnings matters: the damage first, then the failed lots,
// then the choice of boundary.
test('says why lots could not be separated, and that a damaged drawing was read in part', () => {
  const long = polyline(false, ...Array.from({ length: 4002 }, (_, i): Place => [i, i % 7]));
  const result = convertCadDrawing({ ...drawing({ polylines: [long] }), incomplete: true }, 'dwg');
  expect(result.points).toHaveLength(4002);
  expect(result.warnings.slice(0, 3).map(({ code }) => code)).toEqual([
    'INCOMPLETE_FILE',
    'CAD_PARCEL_RECONSTRUCTION_FAILED',
    'CAD_BOUNDARY_FALLBACK',
  ]);
  expect(() => convertCadDrawing(drawing({}), 'dwg')).toThrow(
    'Nenhuma geometria aproveitável (polilinha, ponto ou bloco) foi encontrada no desenho.',
  );
});

// The 3000 contours hold 60,000 vertices and the splines add 32,000. Both runs must also find the
// five corners of the farm, so speed can't be gained by giving up.
test('a large drawing is read as quickly with contour lines drawn as splines', () => {
  const drawContours = (count: number, length: number) =>
    Array.from({ length: count }, (_, i) =>
      polyline(false, ...Array.from({ length }, (_, k): Place => [k, i + (k % 3)])),
    );
  const plan = drawing({ polylines: [polyline(true, ...farm), ...drawContours(3000, 20)] });
  const measure = (read: CadDrawing) => {
    const start = performance.now();
    expect(convertCadDrawing(read, 'dxf').points).toHaveLength(farm.length);
    return performance.now() - start;
  };
  const withoutSplines = measure(plan);
  // The limit is relative to the first run so that it holds on slow and fast machines; the extra
  // 500 milliseconds absorb chance delays when that run is very short.
  expect(measure({ ...plan, splines: drawContours(800, 40) })).toBeLessThan(5 * withoutSplines + 500);
});

// The name counts as a datum when the text calls it one; a farm that happens to bear the same word
// must not set off the warning.
test.each([
  ['DATUM HORIZONTAL: ARATU', true],
  ['FAZENDA ARATU', false],
])('says of a drawing with "%s" whether its datum can be converted', (legend, isUnread) => {
  const parts = { polylines: [polyline(true, ...farm)], texts: [text(legend, 10, 10)] };
  const { warnings } = convertCadDrawing(drawing(parts), 'dxf');
  expect(warnings.some(({ message }) => message.includes('datum Aratu'))).toBe(isUnread);
});

// Four cells of 10 by 25 in a row, far smaller than the farm and beginning 150 to the right of it.
test('lots with no more than a number are offered, the cells of a table beside a farm are not', () => {
  const at = (places: Place[]) => places.map(([x, y]): Place => [300_000 + x, 7_500_000 + y]);
  const write = (content: string, ...place: Place) => text(content, ...at([place])[0]!);
  const cells = [0, 1, 2, 3].map((i): Place[] => [
    [500 + 10 * i, 0],
    [510 + 10 * i, 0],
    [510 + 10 * i, 25],
    [500 + 10 * i, 25],
  ]);
  const polylines = cells.map((cell) => polyline(true, ...at(cell)));
  // Numbered against the order of drawing, from 04 down to 01, so the list below shows that lots
  // are sorted by their labels.
  const texts = cells.map((_, i) => write(`0${4 - i}`, 505 + 10 * i, 12));
  const sheet = polyline(
    true,
    ...at([
      [400, -90],
      [640, -90],
      [640, 120],
      [400, 120],
    ]),
  );
  const lots = convertCadDrawing(drawing({ polylines: [...polylines, sheet], texts }), 'dxf');
  expect(lots.cadParcelOptions?.map(({ name }) => name)).toEqual([
    'Perímetro completo',
    'Lote 01',
    'Lote 02',
    'Lote 03',
    'Lote 04',
  ]);
  // With the farm beside them the same numbered cells are taken for a table, and the five corners
  // are those of the farm.
  const property = polyline(true, ...at(farm));
  expect(
    convertCadDrawing(drawing({ polylines: [...polylines, property], texts }), 'dxf').points,
  ).toHaveLength(5);
});
