/*
 * Runs drawings through readDxf in two ways: those of the editor are written, encoded, decoded and
 * read back, and hand-made lists of group codes and values are read directly. Results are compared
 * as layers, entity types and distances on the ground. The last tests hand whole texts to
 * findDxfZone, which needs no zone beforehand.
 */
import { expect, it } from 'vitest';
import type { CadEditorDrawing, CadEntity, CadVertex } from '../../core/drawing/drawing';
import { utmDistanceAzimuth } from '../../core/drawing/drawingGeometry';
import { encodeDxf, writeDxf } from '../../core/drawing/dxfWriter';
import { decodeText } from '../../core/files/decodeText';
import { computeRingArea } from '../../core/geometry/ringMeasures';
import { latLonToUtm, utmToLatLon } from '../../core/systems/utmCoordinates';
import { addEntity, createEmptyDrawing, newId } from '../drawing/cadModel';
import { findDxfZone, readDxf } from './readDxf';

const vertex = (e: number, n: number, name?: string): CadVertex => ({
  ...utmToLatLon(e, n, '22S'),
  id: newId('v'),
  ...(name && { name }),
});
const corners = () => [
  vertex(600_000, 8_999_900),
  vertex(600_100, 8_999_900),
  vertex(600_100, 9_000_000.125),
];

function drawingOf(...entities: Omit<CadEntity, 'id'>[]): CadEditorDrawing {
  return entities.reduce<CadEditorDrawing>(
    (drawing, entity) => addEntity(drawing, { id: newId(), ...entity }),
    createEmptyDrawing(),
  );
}

/**
 * Goes through bytes rather than handing the string over, so that the text encoding is tested too:
 * ã and ≥ must survive it.
 */
const reread = (drawing: CadEditorDrawing) => {
  const { dxf, zone } = writeDxf(drawing);
  return readDxf(decodeText(encodeDxf(dxf)), zone).drawing;
};

it('reads what the editor wrote, with layers, texts, closed outlines and positions', () => {
  const drawing = drawingOf(
    { type: 'polygon', layerId: 'perimetro', vertices: corners(), closed: true },
    { type: 'polyline', layerId: 'vias', vertices: corners().slice(0, 2), closed: false },
    { type: 'line', layerId: 'divisas', vertices: corners().slice(0, 2) },
    { type: 'circle', layerId: 'edificacoes', vertices: corners().slice(0, 1), radiusM: 12.5 },
    {
      type: 'text',
      layerId: 'textos',
      vertices: corners().slice(0, 1),
      text: 'Talhão 2: ≥ 5 ha',
      textHeightM: 3,
    },
  );
  const { entities, layers } = reread(drawing);
  expect(layers).toEqual(drawing.layers);
  expect(
    entities.map(({ type, layerId, closed, radiusM, text, textHeightM }) => [
      type,
      layerId,
      closed ?? radiusM ?? text,
      textHeightM,
    ]),
  ).toEqual([
    ['polygon', 'perimetro', true, undefined],
    ['polyline', 'vias', false, undefined],
    ['line', 'divisas', undefined, undefined],
    ['circle', 'edificacoes', 12.5, undefined],
    ['text', 'textos', 'Talhão 2: ≥ 5 ha', 3],
  ]);
  for (const [i, entity] of entities.entries()) {
    for (const [k, { lat, lon }] of entity.vertices.entries()) {
      expect(utmDistanceAzimuth(drawing.entities[i]!.vertices[k]!, { lat, lon }).distM).toBeLessThan(0.001);
    }
  }
});

// Five entities become four: the named point gives a point and a text, while the arc of two
// vertices and the polyline of one give nothing. The line break in the text comes back as a space.
it('writes names as texts, arcs as lines that come back as arcs, and nothing for what lacks its vertices', () => {
  const [a, b, c] = corners();
  const { entities } = reread(
    drawingOf(
      { type: 'point', layerId: 'pontos', vertices: [vertex(600_000, 9_000_000, 'P1')] },
      { type: 'arc', layerId: 'vias', vertices: [a!, b!, c!] },
      { type: 'arc', layerId: 'vias', vertices: [a!, b!] },
      { type: 'polyline', layerId: 'vias', vertices: [a!] },
      { type: 'text', layerId: 'textos', vertices: [a!], text: 'Duas\r\nlinhas' },
    ),
  );
  expect(entities.map(({ type, vertices, text }) => text ?? `${type} ${vertices.length}`)).toEqual([
    'point 1',
    'P1',
    'arc 3',
    'Duas linhas',
  ]);
});

/**
 * Codes and values must alternate through all the records, as each takes a line of its own; an odd
 * count would shift every pair after it.
 */
const file = (...records: (string | number)[]) =>
  ['0', 'SECTION', '2', 'ENTITIES', ...records, '0', 'ENDSEC', '0', 'EOF'].join('\n');
const place = [10, '600000', 20, '9000000'];

it('takes layers by name and gives the others a colour in turn', () => {
  const { drawing, entityCount } = readDxf(
    file(
      0,
      'POINT',
      8,
      'PERIMETRO',
      ...place,
      0,
      'POINT',
      8,
      'Lotes',
      ...place,
      0,
      'POINT',
      8,
      'lotes',
      ...place,
    ),
    '22S',
  );
  expect(entityCount).toBe(3);
  // Layer names are compared in lower case. The number in imp_1 counts the layers met before it,
  // here only perimetro, and picks the second colour of the palette.
  expect(drawing.entities.map(({ layerId }) => layerId)).toEqual(['perimetro', 'imp_1', 'imp_1']);
  expect(drawing.layers.slice(7)).toEqual([
    { id: 'imp_1', name: 'Lotes', color: '#22c55e', visible: true, locked: false },
  ]);
});

// The third corner of the outline has an easting but no northing and is dropped, which leaves two.
// The arc runs from 350° to 10°, so its middle lies at 0°, 50 m east of the centre; a plain mean
// of the angles would give 180° and the western side.
it('reads outlines of newer files and arcs over the zero angle', () => {
  const { drawing } = readDxf(
    file(
      ...[0, 'LWPOLYLINE', 8, '0', 70, 1, ...place, 10, '600100', 20, '9000000', 10, '600100'],
      ...[0, 'ARC', 8, '0', ...place, 40, 50, 50, 350, 51, 10],
      ...[0, 'POLYLINE', 8, 'vazia', 0, 'VERTEX', ...place, 0, 'SEQEND', 0, 'HATCH', 8, '0'],
    ),
    '22S',
  );
  const [outline, arc] = drawing.entities;
  expect(drawing.entities).toHaveLength(2);
  expect([outline!.type, outline!.vertices.length]).toEqual(['polygon', 2]);
  expect(utmDistanceAzimuth(vertex(600_050, 9_000_000), arc!.vertices[1]!).distM).toBeLessThan(0.001);
});

// A bulge (group 42) of 1 bends the first side into half a circle. Group 67 with 1 puts the
// outline of 420 by 297 on the sheet, so it is skipped and leftOut doesn't mention it. In the
// curve, the vertex at 9, 9 has flag 16, a point of the spline's frame, and is passed over.
it("draws the arcs of an outline as short chords, and nothing of the sheet or of a curve's frame", () => {
  const { drawing, leftOut } = readDxf(
    file(
      ...[0, 'LWPOLYLINE', 8, '0', 70, 1, ...place, 42, 1, 10, '600100', 20, '9000000'],
      ...[10, '600100', 20, '9000100', 10, '600000', 20, '9000100'],
      ...[0, 'LWPOLYLINE', 8, '0', 67, 1, 70, 1, 10, 0, 20, 0, 10, 420, 20, 0, 10, 420, 20, 297],
      ...[0, 'POLYLINE', 8, '0', 70, 4, 0, 'VERTEX', ...place, 70, 8, 0, 'VERTEX', 10, 9, 20, 9, 70, 16],
      ...[0, 'VERTEX', 10, '600050', 20, '9000000', 70, 8, 0, 'SEQEND', 0, 'HATCH', 8, '0', 0, 'INSERT'],
    ),
    '22S',
  );
  const [outline, curve] = drawing.entities;
  expect(drawing.entities).toHaveLength(2);
  // A square of 1 ha with half a circle of 50 m below its southern side.
  const circle = Math.PI * 50 ** 2;
  // Half the circle is about 3,927 m², so about 13,927 is expected; a precision of -1 allows less
  // than 5 m² either way, room for what the chords cut off.
  expect(computeRingArea(outline!.vertices)).toBeCloseTo(10_000 + circle / 2, -1);
  const lowest = vertex(600_050, 8_999_950);
  expect(outline!.vertices.some((corner) => utmDistanceAzimuth(lowest, corner).distM < 1)).toBe(true);
  expect(curve!.vertices).toHaveLength(2);
  expect(leftOut).toEqual(['hachuras', 'blocos']);
});

// The piece under group 3 comes before the end under group 1, and \P becomes a space. The height
// "nan" is no number, so the text gets the usual 2 m.
it('reads long and formatted texts whole, and names all that it leaves out', () => {
  const { drawing, leftOut } = readDxf(
    file(
      ...[0, 'MTEXT', 8, '0', ...place, 40, 'nan', 3, '{\\fArial|b1;Gleba A\\PProprietária: ', 1, 'Maria}'],
      ...[0, 'TEXT', 8, '0', ...place, 1, "45%%d30'"],
      ...[0, 'CIRCLE', 8, '0', ...place, 40, 'x', 0, 'DIMENSION', 0, 'LEADER', 0, 'WIPEOUT', 0, 'ATTRIB'],
    ),
    '22S',
  );
  expect(drawing.entities.map(({ text, textHeightM }) => [text, textHeightM])).toEqual([
    ['Gleba A Proprietária: Maria', 2],
    ["45°30'", 2],
  ]);
  expect(leftOut).toEqual(['círculos e arcos sem raio', 'cotas', 'chamadas', 'outros objetos']);
});

it('takes nothing of a file that was cut off or is binary', () => {
  // Cutting 30 characters takes the end marks and the second point's northing, and stops inside
  // its easting, at 60. The first point is still whole, yet it isn't taken either.
  const whole = file(0, 'POINT', 8, '0', ...place, 0, 'POINT', 8, '0', ...place);
  const cutOff = readDxf(whole.slice(0, -30), '22S');
  expect([cutOff.entityCount, cutOff.problem]).toEqual([0, expect.stringContaining('incompleto')]);
  expect(readDxf('AutoCAD Binary DXF\r\n\x1a\0', '22S').problem).toContain('binário');
});

// An outline is handed over when the next entity arrives; the last one has none behind it, so it
// is handed over after the scan.
it('keeps the last outline of a file without its SEQEND', () => {
  const corner = (e: number, n: number) => [0, 'VERTEX', 8, '0', 10, 600_000 + e, 20, 9_000_000 + n];
  const { drawing, entityCount } = readDxf(
    file(0, 'POLYLINE', 8, '0', 70, 1, ...corner(0, 0), ...corner(100, 0), ...corner(100, 80)),
    '22S',
  );
  expect(entityCount).toBe(1);
  expect(drawing.entities[0]).toMatchObject({ type: 'polygon', closed: true, vertices: { length: 3 } });
});

it('takes an outline that ends where it began for a closed one', () => {
  // The slice repeats the first easting and northing with their codes. Five corners are written
  // and the repeated one is dropped, although group 70 doesn't mark the outline as closed.
  const ring = [0, 100, 100, 0].flatMap((e, i) => [10, 600_000 + e, 20, 9_000_000 + (i < 2 ? 0 : 80)]);
  const { drawing } = readDxf(file(0, 'LWPOLYLINE', 8, '0', 70, 0, ...ring, ...ring.slice(0, 4)), '22S');
  expect(drawing.entities[0]).toMatchObject({ type: 'polygon', closed: true, vertices: { length: 4 } });
});

// One bad corner drops its whole outline: 1e999 overflows to Infinity. A decimal comma is read as
// a point, so 600010,75 less 600000,25 gives 10.5 m.
it('leaves out only the figures of coordinates that are no numbers, and says so', () => {
  const { drawing, leftOut } = readDxf(
    file(
      ...[0, 'POINT', 8, '0', ...place, 0, 'POINT', 8, '0', 10, 'x', 20, '9000000'],
      ...[0, 'LWPOLYLINE', 8, '0', 70, 1, ...place, 10, '1e999', 20, '9000000', 10, '600100', 20, '9000100'],
      ...[0, 'LINE', 8, '0', 10, '600000,25', 20, '9000000,5', 11, '600010,75', 21, '9000000,5'],
    ),
    '22S',
  );
  expect(drawing.entities.map(({ type }) => type)).toEqual(['point', 'line']);
  expect(leftOut).toEqual(['objetos com coordenadas ilegíveis']);
  const [from, to] = drawing.entities[1]!.vertices;
  expect(utmDistanceAzimuth(from!, to!).distM).toBeCloseTo(10.5, 3);
});

// Coordinates and radius are multiplied by 0.001, so 2500 becomes 2.5 m. The text has no height,
// and its default of 2 is already in metres and must not be scaled.
it('reads a survey that was drawn in millimetres', () => {
  const { drawing, unit } = readDxf(
    file(
      ...[0, 'CIRCLE', 8, '0', 10, '600000000', 20, '9000000000', 40, '2500'],
      ...[0, 'TEXT', 8, '0', 10, '600000000', 20, '9000000000', 1, 'Casa'],
    ),
    '22S',
  );
  expect(unit).toBe('milímetros');
  expect(drawing.entities).toMatchObject([{ radiusM: 2.5 }, { textHeightM: 2 }]);
  expect(
    utmDistanceAzimuth(vertex(600_000, 9_000_000), drawing.entities[0]!.vertices[0]!).distM,
  ).toBeLessThan(0.001);
});

it('reads a survey north of the equator that was drawn in millimetres', () => {
  const house = [0, 'POINT', 8, '0', 10, '750000000', 20, '310000000'];
  const { drawing, leftOut, unit } = readDxf(file(...house), '20N');
  expect([unit, leftOut]).toEqual(['milímetros', []]);
  expect(
    utmDistanceAzimuth(utmToLatLon(750_000, 310_000, '20N'), drawing.entities[0]!.vertices[0]!).distM,
  ).toBeLessThan(0.001);
  const inMetres = readDxf(file(0, 'POINT', 8, '0', 10, '750000', 20, '310000'), '20N');
  expect(inMetres.unit).toBeUndefined();
  expect(inMetres.drawing.entities[0]!.vertices[0]).toMatchObject({
    lat: expect.closeTo(drawing.entities[0]!.vertices[0]!.lat, 9),
  });
});

// The line from 0 to 297,000 tells no unit by itself, so it takes the millimetres found from the
// outline and measures 297 m.
it.each([
  ['22S', 9_000_000],
  ['20N', 310_000],
])("reads a sheet's frame at the origin in the unit of its survey, in zone %s", (zone, northing) => {
  const corner = (e: number, n: number) => [10, (600_000 + e) * 1000, 20, (northing + n) * 1000];
  const { drawing } = readDxf(
    file(
      ...[0, 'LINE', 8, '0', 10, 0, 20, 0, 11, 297_000, 21, 0],
      ...[0, 'LWPOLYLINE', 8, '0', 70, 1, ...corner(0, 0), ...corner(100, 0), ...corner(100, 80)],
    ),
    zone,
  );
  const [from, to] = drawing.entities[0]!.vertices.map(({ lat, lon }) => latLonToUtm(lat, lon, zone));
  // Converting back from so far beside its zone costs some metres.
  expect(Math.abs(to!.e - from!.e - 297)).toBeLessThan(5);
});

// A text without SECTION counts as empty, not as cut off. The zone is checked before the text, so
// even an empty text throws: 61 and 0 lie outside 1 to 60, and X is no hemisphere.
it('finds nothing in a file without entities, and reads in no other zone than there is', () => {
  expect(readDxf('any text', '22S').entityCount).toBe(0);
  for (const zone of ['61S', '0S', '22', '22X', 'S22', ''])
    expect(() => readDxf('', zone)).toThrow(RangeError);
});

const write = (...groups: string[]) => groups.map((group) => group.replace(' ', '\r\n')).join('\r\n');
/**
 * Group 70 with 1 freezes the layer. It is Antigo here but ANTIGO in the title on it, so the match
 * must ignore case.
 */
const frozenLayer = ['0 SECTION', '2 TABLES', '0 LAYER', '2 Antigo', '70 1', '0 ENDSEC'];
const point = (northing: number) => ['0 POINT', '8 A', '10 633000', `20 ${northing}`];
const title = (text: string, layer = 'A') => ['0 TEXT', `8 ${layer}`, '10 0', '20 0', `1 ${text}`];

// Zone 21 has its central meridian at 21 × 6 − 183 = −57, which is MC 57, and the point's northing
// of 210,268 settles the N. Without such a point, FUSO 24 becomes 24S. LOTE 23S numbers a lot, so
// it names no zone.
it.each([
  ['in one text', title('SIRGAS 2000 - UTM 23S'), '23S'],
  ['in a text of its own', [...title('DATUM: SIRGAS 2000'), ...title('FUSO 24')], '24S'],
  ['by its meridian', [...point(210_268), ...title('UTM, MC 57')], '21N'],
  ['on a sheet of paper', ['0 MTEXT', '8 A', '67 1', '1 {\\fArial;FUSO} 25S'], '25S'],
  ['in a title block', ['0 INSERT', '8 A', '66 1', '0 ATTRIB', '8 A', '1 23S', '2 FUSO', '0 SEQEND'], '23S'],
  ['behind an old one on a frozen layer', [...title('FUSO 21S', 'ANTIGO'), ...title('FUSO 22S')], '22S'],
  ['nowhere', [...title('LOTE 23S'), ...title('DATUM SIRGAS 2000')], undefined],
])("the drawing's texts name its zone %s", (_, drawn, zone) => {
  const text = write(...frozenLayer, '0 SECTION', '2 ENTITIES', ...drawn, '0 ENDSEC', '0 EOF');
  expect(findDxfZone(text)).toBe(zone);
});
