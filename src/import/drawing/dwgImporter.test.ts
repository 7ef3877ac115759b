/*
 * Checks, without decoding a file, how getDwgDrawing refuses bytes or a silent worker, and how
 * extractDwgDrawing treats hand-written databases. Those hold just the fields that a case needs,
 * in the order that attributes depend on, and cover paper layouts, hidden layers, damaged records
 * and mirrored planes.
 */
import { expect, test, vi } from 'vitest';
import { extractDwgDrawing } from './dwgDrawing';
import { getDwgDrawing } from './dwgImporter';

/**
 * Begins with "AC" to get past the signature check; the rest is never decoded, as the worker is a
 * stub.
 */
const bytes = () => new TextEncoder().encode('AC1032 …');

// "A" and the empty text have fewer than the two bytes compared, and must fail without an error of
// their own. The expected message has no "Não foi possível ler" before it, which shows that the
// refusal came ahead of the worker call.
test.each(['PK', 'A', ''])('refuses a file that begins with "%s" before any worker starts', async (start) => {
  await expect(getDwgDrawing(new TextEncoder().encode(start))).rejects.toMatchObject({
    code: 'CORRUPT_FILE',
    message: 'O arquivo não parece ser um DWG válido do AutoCAD.',
  });
});

test('a reader that never comes is named, not the file blamed', async () => {
  // Has to come before the call, so that the time limits are set on the fake clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // This worker takes messages and never answers. The importer looks up Worker when it starts one,
  // so a stub put in place after the import still counts.
  vi.stubGlobal(
    'Worker',
    class {
      postMessage() {}
      terminate() {}
    },
  );
  // The expectation is attached before the clock moves; otherwise the promise would reject with
  // nobody listening.
  const refused = expect(getDwgDrawing(bytes())).rejects.toThrow(
    'Não foi possível ler o arquivo DWG: Esta parte do aplicativo não chegou.',
  );
  // Half of the importer's 120 seconds of allowed silence, so its own "tempo esgotado" text cannot
  // be the one that appears.
  await vi.advanceTimersByTimeAsync(60_000);
  await refused;
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('entities of a layout, without a position or of other kinds give nothing', () => {
  const point = { x: 1, y: 2, z: 3 };
  // The attribute with owner 77 follows a reference on paper and stays there, while "nome" follows
  // one in the model and gives the trimmed "V7". "cota" has a value and a place but is no name, so
  // it adds no text.
  expect(
    extractDwgDrawing({
      tables: {
        BLOCK_RECORD: {
          entries: [
            { name: '*Model_Space', handle: '1F' },
            { name: '*Paper_Space0', handle: '5A' },
          ],
        },
      },
      entities: [
        { type: 'POINT', ownerBlockRecordSoftId: '5A', position: point },
        { type: 'INSERT', ownerBlockRecordSoftId: '5A', insertionPoint: point },
        { type: 'ATTRIB', ownerBlockRecordSoftId: '77', tag: 'NOME', text: 'A1', insertionPoint: point },
        { type: 'POINT', isInPaperSpace: true, position: point },
        { type: 'POINT', ownerBlockRecordSoftId: '1F', position: { x: 1 } },
        { type: 'LINE', startPoint: point, endPoint: null },
        { type: 'LWPOLYLINE', vertices: [] },
        { type: 'MTEXT', insertionPoint: point, text: '{\\fArial;}' },
        { type: 'CIRCLE' },
        { type: 'INSERT', ownerBlockRecordSoftId: '1F', insertionPoint: point },
        { type: 'ATTRIB', tag: 'nome', text: ' V7 ', insertionPoint: point },
        { type: 'ATTRIB', tag: 'cota', text: { text: '812,35', startPoint: point } },
      ],
    }),
  ).toEqual({
    polylines: [],
    points: [],
    texts: [{ x: 1, y: 2, content: 'V7' }],
    inserts: [point],
    arcs: [],
    splines: [],
  });
});

test('what lies on hidden layers is marked, and so are attributes of a hidden block', () => {
  const place = { x: 1, y: 2 };
  const name = { type: 'ATTRIB', tag: 'NOME', text: 'V7', insertionPoint: place } as const;
  const { points, texts, inserts } = extractDwgDrawing({
    tables: {
      LAYER: { entries: [{ name: 'ANTIGO', frozen: true }, { name: 'Notas', off: true }, { name: '0' }] },
    },
    entities: [
      { type: 'POINT', layer: 'Antigo', position: place },
      { type: 'POINT', layer: '0', position: place },
      { type: 'POINT', layer: '0', isVisible: false, position: place },
      { type: 'INSERT', layer: 'Notas', insertionPoint: place, attribs: [name] },
      { ...name, layer: '0' },
      { type: 'INSERT', layer: '0', insertionPoint: place, attribs: [{ ...name, layer: 'Notas' }] },
    ],
  });
  // The layer names differ in case and still match; the third point lies on a visible layer but is
  // invisible itself.
  expect(points.map(({ isHidden }) => isHidden)).toEqual([true, undefined, true]);
  // The lone attribute is on the visible layer "0" and inherits its hiddenness from the reference
  // before it.
  expect(texts.map(({ isHidden }) => isHidden)).toEqual([true]);
  // Two references give three inserts: the second is seen, but its name is on a hidden layer, so
  // it yields a visible insert without a name and a hidden one with it.
  expect(inserts.map((insert) => [insert.name, insert.isHidden])).toEqual([
    ['V7', true],
    [undefined, undefined],
    ['V7', true],
  ]);
});

/** Where the plane of what was mirrored points. */
const below = { x: 0, y: 0, z: -1 };

// A lightweight polyline with flag 1 alone must stay open, though the same flag closes the older
// kinds.
test.each([
  { type: 'LWPOLYLINE', flag: 1, closed: false },
  { type: 'LWPOLYLINE', flag: 512 | 1, closed: true },
  { type: 'POLYLINE2D', flag: 1, closed: true },
  { type: 'POLYLINE3D', flag: 1, closed: true },
] as const)('a mirrored $type with the flags $flag: closed is $closed', ({ closed, ...entity }) => {
  const vertices = [
    { x: -1, y: 2 },
    { x: -3, y: 4 },
    { x: -5, y: 2 },
  ];
  const mirrored = { ...entity, vertices, extrusionDirection: below };
  expect(extractDwgDrawing({ entities: [mirrored] }).polylines).toMatchObject([{ closed }]);
});

test('the frame that steers a smoothed outline is no part of it', () => {
  // Of these, the vertex with 16 belongs to the frame and goes; 8 and a missing flag stay.
  const vertices = [
    { x: 0, y: 0, flag: 16 },
    { x: 1, y: 1, flag: 8 },
    { x: 2, y: 0 },
  ];
  const { polylines } = extractDwgDrawing({ entities: [{ type: 'POLYLINE2D', vertices }] });
  expect(polylines[0]?.vertices.map(({ x }) => x)).toEqual([1, 2]);
});

test('a multi-line text runs in its own direction', () => {
  const text = { type: 'MTEXT', text: 'M-01', textHeight: 1 } as const;
  const { texts } = extractDwgDrawing({
    entities: [{ ...text, insertionPoint: { x: 5, y: 2 }, direction: { x: 0, y: 1, z: 0 } }],
  });
  // Four characters at height 1 span 3, from y 2 to 5. Half a height below a line running north is
  // to the east, hence x 5.5; the far end is compared loosely because the cosine of π/2 is not
  // exactly 0 in floating point.
  const [from, to] = texts[0]?.body ?? [];
  expect(from).toEqual({ x: 5.5, y: 2 });
  expect(to?.x).toBeCloseTo(5.5);
  expect(to?.y).toBe(5);
});

// Either plane alone must turn the place once, from x -5 to 5.
test.each([
  ['in the attribute', { extrusionDirection: below, insertionPoint: { x: -5, y: 2 }, text: 'V7' }],
  ['in its text', { text: { text: 'V7', startPoint: { x: -5, y: 2 }, extrusionDirection: below } }],
])('a mirrored lone attribute whose place stands %s', (_where, attribute) => {
  const { texts } = extractDwgDrawing({ entities: [{ type: 'ATTRIB', tag: 'NOME', ...attribute }] });
  expect(texts).toEqual([{ x: 5, y: 2, content: 'V7' }]);
});

test('mirrored entities stand where the drawing shows them', () => {
  const extrusionDirection = below;
  const place = { x: -5, y: 2 };
  const { polylines, texts, inserts, arcs } = extractDwgDrawing({
    entities: [
      { type: 'LWPOLYLINE', vertices: [{ ...place, bulge: 0.5 }], elevation: -7, extrusionDirection },
      { type: 'TEXT', text: 'M-01', startPoint: place, textHeight: 1, extrusionDirection },
      { type: 'INSERT', insertionPoint: { ...place, z: -7 }, extrusionDirection },
      { type: 'ARC', center: place, radius: 1, startAngle: 0, endAngle: Math.PI / 2, extrusionDirection },
    ],
  });
  expect(polylines[0]?.vertices).toEqual([{ x: 5, y: 2, z: 7, bulge: -0.5 }]);
  // The turned text starts at 5 and runs 3 westwards, to 2.
  expect(texts).toMatchObject([{ x: 5, y: 2, body: [{ x: 5 }, { x: 2 }] }]);
  expect(inserts).toMatchObject([{ x: 5, y: 2, z: 7 }]);
  // What ran from the east to the north runs from the north to the west.
  const [from, to] = arcs?.[0]?.vertices ?? [];
  // Around the centre 5, 2 with radius 1, π/2 lies at 5, 3 and π at 4, 2. Rounding to three places
  // hides the error of sine and cosine.
  expect([from?.x, from?.y, to?.x, to?.y].map((metres) => metres?.toFixed(3))).toEqual([
    '5.000',
    '3.000',
    '4.000',
    '2.000',
  ]);
});
