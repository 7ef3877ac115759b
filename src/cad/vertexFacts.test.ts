/*
 * Checks that a vertex keeps its zone, its coordinates and the way it came about while commands,
 * storage, DXF writing and project records pass it on. The tests build editor states by folding
 * commands with `run`, without rendering anything. `print` then turns a ring into a project and
 * gives back what documents would show, which is compared with the file. The land lies just
 * outside the zone in which it was surveyed, so any step that works the zone out from the position
 * alone shows up as 22S instead of 23S.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { utmDistanceAzimuth } from '../core/drawing/drawingGeometry';
import { writeDxf } from '../core/drawing/dxfWriter';
import { valueAround } from '../core/geometry/ring';
import type { LatLon } from '../core/records';
import type { RingVertex } from '../core/survey/ringVertex';
import { buildParsedDataFromLatLon } from '../core/survey/surveyFromRing';
import { vertexSourceOf } from '../core/survey/vertexSources';
import { latLonToUtm, utmToLatLon } from '../core/systems/utmCoordinates';
import { MemoryStorage } from '../platform/store/memoryStorage.testkit';
import { beginProject } from '../project/openProject';
import { pixelOf } from '../surface/view';
import { findCadTool } from './cadTools';
import { toPosition } from './drawing/cadModel';
import { keepDrawing, loadKeptDrawing } from './drawing/keptDrawing';
import { readDxf } from './dxf/readDxf';
import { replaceDrawing } from './dxf/useDxfImport';
import { readCogoEntry } from './screen/cogo';
import { clearDrawing } from './state/editCommands';
import { type CadToolId, type Command, createEditorState, type EditorState } from './state/editorState';
import { askForLots } from './state/equalLots';
import { findOutline } from './state/findOutline';
import { applyOffset, openOffsetSheet } from './state/offsetCommands';
import { addTypedVertex, finishDraft } from './tools/outlineTool';
import { moveSelection, moveVertex } from './tools/selectTool';
import { withDraft } from './useCadOutputs';

/** Of a file in zone 23S; the land lies at 48.1° W, in 22S. */
const corners = [
  ['167000.125', '8250000.500'],
  ['167400.250', '8250010.750'],
  ['167390.001', '8250300.375'],
  ['167010.499', '8250290.000'],
] as const;
/**
 * Group codes and values alternate, one per line. Code 70 with value 1 closes the polyline, and
 * each corner is a pair of codes 10 (easting) and 20 (northing).
 */
const dxf = [
  ...['0', 'SECTION', '2', 'ENTITIES', '0', 'LWPOLYLINE', '8', 'Perimetro', '70', '1'],
  ...corners.flatMap(([e, n]) => ['10', e, '20', n]),
  ...['0', 'ENDSEC', '0', 'EOF', ''],
].join('\n');

/**
 * A step without a state leaves the current one in place, as in the editor.
 */
const run = (state: EditorState, ...commands: Command[]) =>
  commands.reduce((current, command) => command(current).state ?? current, state);
const openFile = () => run(createEditorState(), replaceDrawing(readDxf(dxf, '23S')));
/**
 * The view is centred on the place, so the tap falls in the middle of the screen.
 */
const tapAt =
  (tool: CadToolId, place: LatLon): Command =>
  (state) => {
    const view = { ...place, zoom: 18, width: 390, height: 844 };
    return findCadTool(tool).tap!(state, { view, ...pixelOf(view, place) });
  };

const view = { lat: -15.8, lon: -48.1, zoom: 15, width: 390, height: 844 };
const outlineOf = (state: EditorState) => findOutline(state, view)?.figure.vertices.map(toPosition);
/**
 * Opens the request for lots and answers it with 2 straight away.
 */
const divide: Command = (state) => askForLots(view)(state).ask!.answer('2')(state);

/** What a project made of the ring prints. */
function print(ring: readonly RingVertex[] | undefined) {
  // Three decimals, as in `corners`, so a shift of a millimetre makes the comparison fail.
  const { info, points } = beginProject(buildParsedDataFromLatLon(ring!), 'satellite').parsedData!;
  return {
    system: info.coordinateSystem,
    places: points.map(({ e, n }) => [e.toFixed(3), n.toFixed(3)]),
    sources: points.map(vertexSourceOf),
  };
}
const asInFile = {
  system: 'SIRGAS 2000 / UTM zone 23S',
  places: corners,
  sources: ['file', 'file', 'file', 'file'],
};

// New storage for each test, so that no drawing kept by one is found by the next.
beforeEach(() => vi.stubGlobal('localStorage', new MemoryStorage()));

test('a file surveyed in the zone beside its land keeps its coordinates in documents and files, also after a reload', async () => {
  const opened = openFile();
  expect(print(outlineOf(opened))).toEqual(asInFile);
  // Goes through storage and back, as a reload would, and starts a new editor state from what was
  // read.
  await keepDrawing({ ...opened, center: { lat: -15.8, lon: -48.1 }, zoom: 17 });
  const { drawing } = loadKeptDrawing()!;
  expect(print(outlineOf(createEditorState(drawing)))).toEqual(asInFile);

  const written = writeDxf(drawing);
  expect(written.zone).toBe('23S');
  // The written file must show the very digits of the one that was read, as pairs of code and
  // value with CRLF line ends.
  for (const [e, n] of corners) expect(written.dxf).toContain(`10\r\n${e}\r\n20\r\n${n}\r\n`);
});

test('lots and parallels of such a file stand in its zone', () => {
  const { entities } = run(openFile(), divide, openOffsetSheet, applyOffset).drawing;
  // The file's outline, two lots and one parallel, in this order; hence the slice from 1 to 3 for
  // the lots.
  expect(entities).toHaveLength(4);
  const lots = entities.slice(1, 3).map(({ vertices }) => print(vertices));
  expect(lots.map(({ system }) => system)).toEqual([asInFile.system, asInFile.system]);
  // Taken together, the lots still have all four corners of the file, unmoved by the division.
  expect(lots.flatMap(({ places }) => places)).toEqual(expect.arrayContaining([...corners]));
  expect(print(entities[3]?.vertices).system).toBe(asInFile.system);
});

test('what is drawn beside a file is measured like it, what is drawn elsewhere in the zone of its land', () => {
  const place = (e: number, n: number) => utmToLatLon(e, n, '23S');
  const draw = (state: EditorState, e: number, n: number) =>
    run(
      state,
      ...[place(e, n), place(e + 90, n), place(e, n + 90)].map((corner) => tapAt('polygon', corner)),
    );
  // Three taps leave a draft, which `withDraft` adds as the last entity.
  const systemOf = (state: EditorState) => print(withDraft(state).entities.at(-1)!.vertices).system;
  const opened = openFile();
  // 200 m east of the file's corner at 167 400, near enough to take over its zone.
  expect(systemOf(draw(opened, 167_600, 8_250_000))).toBe(asInFile.system);
  // No file's zone applies here: the first figure lies 50 km north of the file, the second is
  // drawn after the file was cleared away, the third on an empty drawing.
  for (const state of [
    draw(opened, 167_600, 8_300_000),
    draw(run(opened, clearDrawing()), 167_600, 8_250_000),
    draw(createEditorState(), 167_600, 8_250_000),
  ]) {
    expect(systemOf(state)).toBe('SIRGAS 2000 / UTM zone 22S');
  }
});

test('a traverse from typed coordinates goes on in their zone', () => {
  // The zone is typed in lower case on purpose; the result must still read 23S.
  const entry = { first: '167000.125', second: '8250000.5', zone: '23s' };
  const first = readCogoEntry({ ...entry, mode: 'utm' }, undefined) as RingVertex;
  // In polar mode the first value is the distance and the second the azimuth: 100 m at 90° adds
  // 100 to the easting (167100.125), then 50 m at 0° adds 50 to the northing (8250050.500).
  const second = readCogoEntry({ ...entry, mode: 'polar', first: '100', second: '90' }, first) as RingVertex;
  const third = readCogoEntry({ ...entry, mode: 'polar', first: '50', second: '0' }, second) as RingVertex;
  const state = run(createEditorState(), ...[first, second, third].map(addTypedVertex));
  expect(print(outlineOf(state))).toEqual({
    ...asInFile,
    places: [
      ['167000.125', '8250000.500'],
      ['167100.125', '8250000.500'],
      ['167100.125', '8250050.500'],
    ],
    sources: ['typed', 'typed', 'typed'],
  });
  // Stripped to latitude and longitude, the first vertex falls in 22S. The azimuth still comes out
  // as the typed 90°, because the second vertex brings its zone along.
  const { lat, lon } = first;
  expect(latLonToUtm(lat, lon).zone).toBe('22S');
  expect(utmDistanceAzimuth({ lat, lon }, second).azimuthDeg).toBeCloseTo(90, 6);
});

const at = (e: number, n: number) => utmToLatLon(e, n, '23S');
/**
 * The first corner varies, so that a triangle can begin on a corner of the file or on free ground;
 * the other two are free.
 */
const drawTriangle = (state: EditorState, first: LatLon) =>
  run(
    state,
    ...[first, at(167_600, 8_250_100), at(167_700, 8_250_000)].map((corner) => tapAt('polygon', corner)),
    finishDraft(true),
  );
const lastOf = ({ drawing }: EditorState) => drawing.entities.at(-1)!;
const firstCorner = () => valueAround(lastOf(openFile()).vertices, 0);

// The expected text has one word per vertex, in ring order. Dragging the corner with index 1
// changes that word alone, while moving the figure changes all four. A parallel of file corners is
// computed, but one of traced corners stays traced. A lot keeps two corners of the file and gets
// two from the dividing line. The trimmed line loses its last vertex to a computed crossing with
// the side.
test.each<[string, () => EditorState, string]>([
  [
    'a corner that was dragged',
    () => {
      const opened = openFile();
      // Index 1 is the second corner, which leaves the other three as the file gave them.
      return moveVertex(opened, { entityId: lastOf(opened).id, index: 1 }, at(167_500, 8_250_000));
    },
    'file traced file file',
  ],
  [
    'a figure that was dragged',
    () => {
      const opened = openFile();
      // A shift of 5 m to the east: no corner is where the file put it any more.
      return moveSelection(
        { ...opened, selection: [lastOf(opened).id] },
        at(167_000, 8_250_000),
        at(167_005, 8_250_000),
      );
    },
    'traced traced traced traced',
  ],
  [
    'a figure begun on a corner of the file',
    () => drawTriangle(openFile(), firstCorner()),
    'file traced traced',
  ],
  [
    'a parallel of the file',
    () => run(openFile(), openOffsetSheet, applyOffset),
    'computed computed computed computed',
  ],
  [
    'a parallel of what was traced',
    () => run(drawTriangle(openFile(), at(167_600, 8_250_000)), openOffsetSheet, applyOffset),
    'traced traced traced',
  ],
  ['a lot', () => run(openFile(), divide), 'file file divided divided'],
  [
    'a line trimmed at a side of the file',
    () =>
      run(
        openFile(),
        ...[at(167_200, 8_249_900), at(167_200, 8_249_950), at(167_200, 8_250_100)].map((corner) =>
          tapAt('line', corner),
        ),
        finishDraft(false),
        tapAt('trimext', at(167_200, 8_250_100)),
        tapAt('trimext', at(167_250, 8_250_002.6)),
      ),
    'traced traced computed',
  ],
])('documents say of %s how each vertex came about', (_, draw, sources) => {
  // The figure in question is the last entity in each case, as new ones are added at the end.
  expect(print(lastOf(draw()).vertices).sources.join(' ')).toBe(sources);
});
