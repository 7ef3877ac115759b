/*
 * Takes DXF text through two stages: getDxfDrawing turns it into plain geometry and texts, and
 * parseDxfDrawing turns those into a named perimeter, a list of lots or warnings. Fixtures written
 * by GDAL cover whole files, while short texts built by the entities helper pin down single
 * groups, layer states and damage. The tests share no changing state, so their order doesn't
 * matter. Damaged input has to end in an ImportParseError, because a drawing that silently lost
 * vertices would give a wrong area.
 */
import { readFileSync } from 'node:fs';
import { describe, expect, test } from 'vitest';
import { decodeText } from '../../core/files/decodeText';
import { damagedCopies, findResultFault } from '../damagedCopies.testkit';
import { ImportParseError } from '../results';
import type { CadDrawing } from './cadRecords';
import { getDxfDrawing, parseDxfDrawing } from './dxfImporter';

/**
 * Stays in bytes, because the damage test at the end changes them before they are decoded to text.
 */
const fixture = (name: string) =>
  new Uint8Array(readFileSync(new URL(`../fixtures/${name}`, import.meta.url)));
const readFixture = (name: string) => getDxfDrawing(decodeText(fixture(name)));

/** A DXF text of these groups, "code value" each. */
const entities = (...groups: string[]) =>
  ['0 SECTION', '2 ENTITIES', ...groups, '0 ENDSEC', '0 EOF', '']
    .map((group) => group.replace(' ', '\r\n'))
    .join('\r\n');

describe('a drawing written by GDAL', () => {
  test('gives its polylines with heights, and its texts', () => {
    const drawing = readFixture('perimeter-gdal.dxf');
    // Neither polyline has the closed flag, yet both count as closed in the next test: there the
    // first one's 5 vertices become 4 points, as its last vertex repeats the first.
    expect(drawing.polylines.map(({ vertices, closed }) => [vertices.length, closed])).toEqual([
      [5, false],
      [6, false],
    ]);
    // The heights differ from vertex to vertex, so they come from the VERTEX records of a
    // POLYLINE. An LWPOLYLINE has a single elevation, which readOutline gives to all its vertices.
    expect(drawing.polylines[0]?.vertices.slice(0, 2)).toEqual([
      { x: 612300.123, y: 7512400.456, z: 812.35 },
      { x: 612812.5, y: 7512390.25, z: 815.5 },
    ]);
    expect(drawing.texts.map(({ content }) => content)).toEqual([
      'M-01',
      'M-02',
      'M-03',
      '830,25',
      'Fazenda São João',
    ]);
  });

  test('becomes a perimeter named by the texts beside its vertices', () => {
    const result = parseDxfDrawing(readFixture('perimeter-gdal.dxf'));
    // The text "830,25" must not become a name. The fourth vertex has no name beside it and falls
    // back to P4, its number in the outline.
    expect(result.points.map(({ id, name, e, n, h }) => [id, name, e, n, h])).toEqual([
      ['dxf_0', 'M-01', 612300.123, 7512400.456, 812.35],
      ['dxf_1', 'M-02', 612812.5, 7512390.25, 815.5],
      ['dxf_2', 'M-03', 612799.875, 7512871.125, 830.25],
      ['dxf_3', 'P4', 612310.75, 7512902.625, 0],
    ]);
    expect(result).toMatchObject({ needsCoordinateSystem: true, preserveVertexNames: true });
    expect(result.warnings[0]?.message).toBe(
      'O desenho tem 2 polilinhas fechadas — foi importada a de maior área (4 vértices). Confira na prévia.',
    );
  });

  test('offers the lots of a line network, and reads the chosen one', () => {
    const drawing = readFixture('lots-gdal.dxf');
    const list = parseDxfDrawing(drawing);
    // Until a lot is chosen there are no points, only options. The whole outline has 2400 + 2400 +
    // 2385 + 2340 = 9525 m², shown as 0,95 ha. "Lote 2" stands before "Lote 10", so names are
    // sorted by their number and not character by character.
    expect(list).toMatchObject({ points: [], needsCadParcelSelection: true, needsCoordinateSystem: true });
    // Areas by hand: 40 × 60 m twice, and two quadrilaterals of 2385 and 2340 m².
    expect(list.cadParcelOptions!.map((lot) => [lot.id, lot.name, lot.pointCount, lot.areaLabel])).toEqual([
      ['__outline__', 'Perímetro completo', 7, '0,95 ha'],
      ['p0', 'Área Verde', 4, '0,24 ha'],
      ['p1', 'Lote 1', 4, '0,24 ha'],
      ['p2', 'Lote 2', 4, '0,24 ha'],
      ['p3', 'Lote 10', 4, '0,23 ha'],
    ]);
    const lot = parseDxfDrawing(drawing, { cadParcel: 'p3' });
    expect(lot).toMatchObject({ info: { name: 'Lote 10' }, sourceParcel: 'Lote 10' });
    // The corners run clockwise from the north-west and enclose 2340 m², the 0,23 ha of the list.
    expect(lot.points.map(({ name, e, n }) => [name, e, n])).toEqual([
      ['P1', 612302.75, 7512521.25],
      ['P2', 612340.25, 7512520.5],
      ['P3', 612340.25, 7512460.5],
      ['P4', 612300.25, 7512460.5],
    ]);
  });

  test('in longitude and latitude is converted to UTM', () => {
    const result = parseDxfDrawing(readFixture('geographic-gdal.dxf'));
    // The zone follows from the coordinates, so the user isn't asked: longitude -47.93 lies
    // between -48 and -42, which is zone 23, and the negative latitude makes it south.
    expect(result).toMatchObject({ coordSystem: 'WGS84 / UTM zone 23S', needsCoordinateSystem: false });
    expect(result.points).toHaveLength(4);
    // GDAL converts -47.9301, -22.5001 to this.
    expect(result.points[0]?.e).toBeCloseTo(198530.9565, 2);
    expect(result.points[0]?.n).toBeCloseTo(7508865.5768, 2);
  });
});

describe('entities', () => {
  // Three corners as group pairs, without a record of their own: they have to follow the groups of
  // an LWPOLYLINE.
  const square = ['10 0', '20 0', '10 10', '20 0', '10 10', '20 10'];

  test('of each kind are read, and others passed over', () => {
    // Several entities here are meant to leave nothing behind: the LINE without an end, the
    // CIRCLE, which has no reader, and the POINT with group 67, which lies on a sheet. Group 38
    // follows the vertices on purpose, since readOutline looks it up before it walks through them.
    const drawing = getDxfDrawing(
      entities(
        ...['0 LWPOLYLINE', '8 A', '90 3', '70 1', ...square, '38 100'],
        ...['0 LINE', '8 A', '10 1', '20 2', '30 3', '11 4', '21 5', '31 6'],
        ...['0 LINE', '8 A', '10 1', '20 2'],
        ...['0 CIRCLE', '8 A', '10 1', '20 2', '40 3'],
        ...['0 POINT', '8 A', '10 7', '20 8', '30 9'],
        ...['0 TEXT', '8 A', '10 7', '20 8', '40 2', '1 V7', '11 70', '21 80'],
        ...['0 MTEXT', '8 A', '10 7', '20 8', '3 {\\fArial|b1;Lote ', '1 12}\\PQuadra A'],
        ...['0 POLYLINE', '8 A', '66 1', '70 1', '10 0', '20 0'],
        ...['0 VERTEX', '8 A', '10 1', '20 1', '30 5', '0 VERTEX', '8 A', '10 2', '20 1'],
        ...['0 VERTEX', '8 A', '10 2', '20 3', '0 SEQEND', '8 A'],
        ...['0 POINT', '8 A', '67 1', '10 1', '20 1'],
      ),
    );
    // Vertices without group 30 have an undefined z, which toEqual treats as absent. The TEXT's
    // second place, 70/80, differs from its first, so the text starts at x 7; its body lies at y
    // 9, half the height of 2 above its place. The MTEXT gives no height and so gets no body.
    expect(drawing).toEqual({
      polylines: [
        {
          vertices: [
            { x: 0, y: 0, z: 100 },
            { x: 10, y: 0, z: 100 },
            { x: 10, y: 10, z: 100 },
          ],
          closed: true,
        },
        {
          vertices: [
            { x: 1, y: 2, z: 3 },
            { x: 4, y: 5, z: 6 },
          ],
          closed: false,
        },
        {
          vertices: [
            { x: 1, y: 1, z: 5 },
            { x: 2, y: 1 },
            { x: 2, y: 3 },
          ],
          closed: true,
        },
      ],
      points: [{ x: 7, y: 8, z: 9 }],
      texts: [
        {
          x: 7,
          y: 8,
          content: 'V7',
          height: 2,
          body: [
            { x: 7, y: 9 },
            { x: 10, y: 9 },
          ],
        },
        { x: 7, y: 8, content: 'Lote 12 Quadra A' },
      ],
      inserts: [],
      arcs: [],
      splines: [],
      headerUnit: 0,
    });
  });

  test('of a sheet are left out, and texts are read as they are drawn', () => {
    // The sheet's INSERT is never opened as a marker, so its ATTRIB can't join it and is read as a
    // record of its own, also on the sheet. In the TEXT, %%u only switches underlining, %%% is a
    // percent sign and %%176 the character with that decimal code, the degree sign.
    const { inserts, texts } = getDxfDrawing(
      entities(
        ...['0 INSERT', '8 A', '67 1', '66 1', '2 CARIMBO', '10 0', '20 0', '0 ATTRIB', '8 A', '67 1'],
        ...['10 0', '20 0', '1 PRANCHA 1', '2 NOME', '0 SEQEND', '8 A', '67 1'],
        ...['0 TEXT', '8 A', '10 1', '20 2', '1 %%uLOTE 1%%u \\U+00C1REA 25%%% %%176'],
        ...['0 MTEXT', '8 A', '10 1', '20 2', '1 {\\fArial;360,00 m\\U+00B2}'],
      ),
    );
    expect(inserts).toEqual([]);
    expect(texts.map(({ content }) => content)).toEqual(['LOTE 1 ÁREA 25% °', '360,00 m²']);
  });

  // What stands on a sheet gives no geometry, but its words still go through readRemark, so a
  // title block can name the system. There, group 2 holds an attribute's tag and group 1 its
  // value, and datum and zone come from two attributes.
  test.each([
    ['a text of the drawing', ['0 TEXT', '8 A', '10 500000', '20 7000000', '1 SIRGAS 2000 - UTM FUSO 22S']],
    ['a text on a sheet', ['0 MTEXT', '8 A', '67 1', '10 1', '20 1', '1 Datum: SIRGAS2000\\PFuso 22 Sul']],
    [
      'the title block of a sheet',
      [
        ...['0 INSERT', '8 A', '67 1', '66 1', '2 CARIMBO', '10 0', '20 0'],
        ...['0 ATTRIB', '8 A', '67 1', '10 0', '20 0', '1 SIRGAS 2000', '2 DATUM'],
        ...['0 ATTRIB', '8 A', '67 1', '10 0', '20 0', '1 22S', '2 FUSO', '0 SEQEND', '8 A', '67 1'],
      ],
    ],
  ])('that name the coordinate system: %s', (_, named) => {
    const lot = ['0 LWPOLYLINE', '8 A', '70 1', '10 500000', '20 7000000', '10 500100', '20 7000000'];
    // The third corner completes the lot before the named entities begin: groups behind their
    // first "0" would belong to them. The system found is only suggested, so needsCoordinateSystem
    // stays true.
    const drawing = getDxfDrawing(entities(...lot, '10 500100', '20 7000100', ...named));
    expect(parseDxfDrawing(drawing)).toMatchObject({
      needsCoordinateSystem: true,
      suggestedSystem: 'SIRGAS 2000 / UTM zone 22S',
    });
  });

  const line = (x1: number, y1: number, x2: number, y2: number) => [
    ...['0 LINE', '8 A', `10 ${x1}`, `20 ${y1}`, `11 ${x2}`, `21 ${y2}`],
  ];
  // Three loose points inside the square, at 20, 40 and 60 m from its west side. They must not
  // turn into corners.
  const heights = [1, 2, 3].flatMap((k) => ['0 POINT', '8 A', `10 ${500000 + 20 * k}`, `20 ${7000050 + k}`]);
  // The east side, from 500100/7000000 to 500100/7000100, is left open for each case to close in
  // its own way.
  const threeSides = [
    ...line(500000, 7000000, 500100, 7000000),
    ...line(500100, 7000100, 500000, 7000100),
    ...line(500000, 7000100, 500000, 7000000),
  ];
  const notClosed =
    'Nenhuma polilinha fechada no desenho — a poligonal foi montada com as linhas soltas que se fecham. Confira na prévia.';
  const curved =
    'Há lados curvos no desenho, importados como retas: a área e o perímetro mudam. Divida as curvas em vértices no CAD e importe de novo.';

  // The arc has its centre at 500100/7000050 and radius 50, so from 270° to 90° it joins exactly
  // the two open corners. The spline has degree 3 and 4 control points, hence 8 knots; with the
  // end knots repeated four times it starts and ends on its outer control points. In the polyline,
  // group 42 belongs to the vertex before it, so the side from the second to the third corner is
  // curved.
  test.each([
    ['lines', [...threeSides, ...line(500100, 7000000, 500100, 7000100), ...heights], [notClosed]],
    [
      'lines and an arc',
      [...threeSides, ...['0 ARC', '8 A', '10 500100', '20 7000050', '40 50', '50 270', '51 90']],
      [notClosed, curved],
    ],
    [
      'lines and a spline',
      [
        ...threeSides,
        ...[
          '0 SPLINE',
          '8 A',
          '70 8',
          '71 3',
          '40 0',
          '40 0',
          '40 0',
          '40 0',
          '40 1',
          '40 1',
          '40 1',
          '40 1',
        ],
        ...['10 500100', '20 7000000', '10 500150', '20 7000030', '10 500150', '20 7000070'],
        ...['10 500100', '20 7000100'],
      ],
      [notClosed, curved],
    ],
    [
      'a polyline with a curved side',
      [
        ...['0 LWPOLYLINE', '8 A', '90 4', '70 1', '10 500000', '20 7000000', '10 500100', '20 7000000'],
        ...['42 0.5', '10 500100', '20 7000100', '10 500000', '20 7000100', ...heights],
      ],
      [curved],
    ],
  ])('that close as %s are the perimeter', (_, drawn, messages) => {
    const { points, warnings } = parseDxfDrawing(getDxfDrawing(entities(...drawn)));
    // Sorted as strings, because the first corner and the direction depend on how the outline was
    // put together.
    const corners = points.map(({ e, n }) => `${e - 500000} ${n - 7000000}`).sort();
    expect(corners).toEqual(['0 0', '0 100', '100 0', '100 100']);
    // The last warning is left out of the comparison.
    expect(warnings.slice(0, -1).map(({ message }) => message)).toEqual(messages);
  });

  // Both forms mean 90°: the vector 0/1 through atan2, the angle through group 50, which counts
  // only when there is no vector.
  test.each([
    ['a vector', ['11 0', '21 1', '31 0']],
    ['an angle', ['50 90']],
  ])(
    'that are turned multi-line texts name the corners where they end, their direction being %s',
    (_, turned) => {
      const corners = [
        [500000, 7000000],
        [500060, 7000000],
        [500060, 7000060],
        [500000, 7000060],
      ] as const;
      const square = ['0 LWPOLYLINE', '8 A', '70 1', ...corners.flatMap(([x, y]) => [`10 ${x}`, `20 ${y}`])];
      // Each text starts 22 m below its corner and is drawn upwards, so only its far end comes
      // near the corner it names. Read as level, it would run off to the right.
      const names = corners.flatMap(([x, y], i) => [
        ...['0 MTEXT', '8 A', `10 ${x}`, `20 ${y - 22}`, '40 4', '71 1', `1 AKE-M-${i + 1}`, ...turned],
      ]);
      const { points } = parseDxfDrawing(getDxfDrawing(entities(...square, ...names)));
      expect(points.map(({ name }) => name)).toEqual(['AKE-M-1', 'AKE-M-2', 'AKE-M-3', 'AKE-M-4']);
    },
  );

  test('of a surface are no outline', () => {
    // The vertices of a mesh are still collected, since a VERTEX without an open POLYLINE is
    // refused as damage. closeEntity then drops them.
    const mesh = ['0 POLYLINE', '8 A', '70 64', '0 VERTEX', '8 A', '10 1', '20 1', '0 SEQEND', '8 A'];
    expect(getDxfDrawing(entities(...mesh)).polylines).toEqual([]);
  });

  test('that are markers take name and height from their attributes', () => {
    const marker = (x: number, ...attributes: [string, string][]) => [
      ...['0 INSERT', '8 MARCOS', '66 1', '2 MARCO', `10 ${x}`, '20 5', '30 7'],
      ...attributes.flatMap(([tag, value]) => ['0 ATTRIB', '8 0', '10 1', '20 1', `1 ${value}`, `2 ${tag}`]),
      ...['0 SEQEND', '8 0'],
    ];
    const drawing = getDxfDrawing(
      entities(
        ...marker(1, ['PONTO', 'M-01'], ['COTA', '812,35']),
        ...marker(2, ['nome', '12.5'], ['DESC', 'V7'], ['cota', 'abc']),
        ...['0 INSERT', '8 MARCOS', '2 MARCO', '10 3', '20 5'],
      ),
    );
    // The written height 812,35 replaces the block's own 7, while "abc" is no number and leaves
    // the 7 in place. A bare number such as 12.5 is passed over as a name in favour of V7. The
    // last block has no SEQEND behind it and is added by the closing step after the scan.
    expect(drawing.inserts).toEqual([
      { x: 1, y: 5, z: 812.35, name: 'M-01', hasWrittenHeight: true },
      { x: 2, y: 5, z: 7, name: 'V7' },
      { x: 3, y: 5 },
    ]);
  });
});

describe('layers that a drawing hides', () => {
  // A square with its south-west corner at 500000/7000000. Its size tells the outlines apart in
  // the results.
  const outline = (layer: string, size: number) =>
    [
      '0 LWPOLYLINE',
      `8 ${layer}`,
      '70 1',
      '10 500000',
      '20 7000000',
      `10 ${500000 + size}`,
      '20 7000000',
    ].concat([`10 ${500000 + size}`, `20 ${7000000 + size}`, '10 500000', `20 ${7000000 + size}`]);
  // Names for the two southern corners only, so the northern ones are expected as P3 and P4.
  const numbers = (layer: string, prefix: string, y = 7000000) =>
    [500000, 500100].flatMap((x, i) => [
      '0 TEXT',
      `8 ${layer}`,
      `10 ${x}`,
      `20 ${y}`,
      '40 1',
      `1 ${prefix}${i + 1}`,
    ]);
  // Puts a layer table before the entities. It spells the layer "Antigo" while the entities say
  // "ANTIGO": names of layers match whatever their case.
  const read = (state: string[], ...drawn: string[]) => {
    const tables = [
      '0 SECTION',
      '2 TABLES',
      '0 TABLE',
      '2 LAYER',
      '0 LAYER',
      '2 Antigo',
      ...state,
      '0 ENDTAB',
      '0 ENDSEC',
    ];
    const text = `${tables.map((group) => group.replace(' ', '\r\n')).join('\r\n')}\r\n${entities(...drawn)}`;
    const { points, warnings } = parseDxfDrawing(getDxfDrawing(text));
    return {
      size: Math.max(...points.map(({ e }) => e)) - 500000,
      names: points.map(({ name }) => name).join(' '),
      hidden: warnings.filter(({ code }) => code === 'CAD_HIDDEN_LAYERS').map(({ message }) => message),
    };
  };
  const told = (what: string) => [
    `Vieram de camadas congeladas ou desligadas do desenho: ${what}. Confira na prévia.`,
  ];

  // Group 70 with bit 1 freezes a layer, and a negative colour in group 62 turns it off.
  test.each([
    ['frozen', ['70 1', '62 7']],
    ['off', ['70 0', '62 -7']],
  ])('name nothing and are not the property: %s', (_, state) => {
    // The hidden layer would win if it counted: its square is larger, 102 against 100 m, and its
    // names lie right on the corners, while the visible ones lie 1 m away.
    const old = [...outline('ANTIGO', 102), ...numbers('ANTIGO', 'V-')];
    const drawn = [...old, ...outline('A', 100), ...numbers('A', 'M-', 7000001)];
    expect(read(state, ...drawn)).toEqual({ size: 100, names: 'M-1 M-2 P3 P4', hidden: [] });
  });

  test('are no more than what is hidden by itself', () => {
    // Group 60 hides a single entity on a visible layer. It has to come after the type, because
    // group 0 begins the record.
    const [type, ...groups] = outline('A', 102);
    const drawn = [type!, '60 1', ...groups, ...outline('A', 100), ...numbers('A', 'M-')];
    expect(read(['70 0', '62 7'], ...drawn)).toEqual({ size: 100, names: 'M-1 M-2 P3 P4', hidden: [] });
  });

  test('are none that are only locked', () => {
    const drawn = [...outline('ANTIGO', 100), ...numbers('ANTIGO', 'V-')];
    // Bit 4 of group 70 means locked: such a layer is still drawn, so it is used without a
    // warning.
    expect(read(['70 4', '62 7'], ...drawn)).toEqual({ size: 100, names: 'V-1 V-2 P3 P4', hidden: [] });
  });

  // Names and outline fall back on hidden layers separately, and the warning tells which of them
  // did.
  test('tell what nothing else does, and the user hears of it', () => {
    const state = ['70 1', '62 7'];
    const names = numbers('ANTIGO', 'V-');
    const namesOnly = read(state, ...outline('A', 100), ...names);
    expect(namesOnly).toEqual({ size: 100, names: 'V-1 V-2 P3 P4', hidden: told('os nomes') });
    const all = read(state, ...outline('ANTIGO', 100), ...numbers('A', 'M-'));
    expect(all).toEqual({ size: 100, names: 'M-1 M-2 P3 P4', hidden: told('a poligonal') });
  });
});

test('a text with an arrow of its own stands where that points', () => {
  // Group 304 occurs twice, first with the text and then as the opening of the leader line. Only
  // the 10 and 20 behind that opening are the arrow's tip, 500/700; the earlier pairs, 530/540 and
  // 525/540, must be passed over.
  const context = ['300 CONTEXT_DATA{', '40 1', '10 530', '20 540', '41 2', '304 {\\fArial;DHQX-M-0101}'];
  const arrow = [
    '302 LEADER{',
    '10 525',
    '20 540',
    '304 LEADER_LINE{',
    '10 500',
    '20 700',
    '305 }',
    '303 }',
    '301 }',
  ];
  const { texts } = getDxfDrawing(entities('0 MULTILEADER', '8 A', ...context, ...arrow));
  expect(texts).toEqual([{ x: 500, y: 700, content: 'DHQX-M-0101' }]);
});

test.each([
  ['a binary DXF', 'AutoCAD Binary DXF\r\n\x1a\0\0\0SECTION\0'],
  ['another format', 'nome;e;n\nP1;612300;7512400\nP2;612301;7512401\n'],
  ['a file that ends among its entities', entities('0 POINT', '10 1', '20 2').replace(/0\r\nENDSEC.*/s, '')],
  ['a coordinate that is no number', entities('0 POINT', '10 61230a', '20 2')],
  ['an empty coordinate', entities('0 POINT', '10 ', '20 2')],
  ['a vertex without its y', entities('0 LWPOLYLINE', '10 1', '20 2', '10 3', '10 4', '20 5')],
  ['a line lost between two groups', entities('0 POINT', '10 1', '20', '0 POINT', '10 1', '20 2')],
  ['an entity whose type changed by a bit', entities('0 LMNE', '10 1', '20 2', '11 3', '21 4')],
  [
    'an entity swallowed by the one before',
    entities('0 CIRCLE', '8 A', '10 1', '20 2', '1 POINT', '8 A', '10 1', '20 2'),
  ],
])('refuses %s', (_what, text) => {
  expect(() => getDxfDrawing(text)).toThrow(
    new ImportParseError(
      'CORRUPT_FILE',
      'Não foi possível ler o arquivo DXF. Verifique se ele está íntegro (formato ASCII).',
    ),
  );
});

test.each(['perimeter-gdal.dxf', 'lots-gdal.dxf', 'geographic-gdal.dxf'])(
  'damaged copies of %s fail with a code or keep every vertex',
  (name) => {
    // Texts are counted along with the vertices, as the sum starts from their number: a lost name
    // is damage too.
    const countVertices = (drawing: CadDrawing) =>
      drawing.polylines.reduce((sum, { vertices }) => sum + vertices.length, drawing.texts.length);
    const bytes = fixture(name);
    const whole = countVertices(getDxfDrawing(decodeText(bytes)));
    let refused = 0;
    for (const copy of damagedCopies(bytes, 600)) {
      try {
        const drawing = getDxfDrawing(decodeText(copy.bytes));
        expect(findResultFault(parseDxfDrawing(drawing)), copy.label).toBeUndefined();
        expect(countVertices(drawing), copy.label).toBe(whole);
      } catch (error) {
        // A failed expectation inside the try lands here as well. It is no ImportParseError, so it
        // is thrown on and fails the test instead of counting as a refusal.
        if (!(error instanceof ImportParseError)) throw error;
        refused++;
      }
    }
    // Shows that the damage really reaches the checks, and that the copies don't merely pass
    // unchanged.
    expect(refused).toBeGreaterThan(100);
  },
);
