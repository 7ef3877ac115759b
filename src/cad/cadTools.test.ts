/*
 * Drives the tools and commands of the editor without rendering anything. A test starts with
 * work(), which holds one state, hands it to commands and taps, and keeps the state and message of
 * the step that comes back. Places are written in metres from the middle of the view and reach the
 * tools as pixels, as a finger's would. Calls on one editor build on each other, so their order
 * matters and a later expectation sees what the earlier calls did.
 */
import { describe, expect, it } from 'vitest';
import type { CadEntity } from '../core/drawing/drawing';
import { drawingSegments, entityLengthM } from '../core/drawing/drawingGeometry';
import { writeDxf } from '../core/drawing/dxfWriter';
import { formatCadArea } from '../core/format/format';
import type { LatLon } from '../core/records';
import { utmToLatLon } from '../core/systems/utmCoordinates';
import { pixelOf, type SurfaceView } from '../surface/view';
import { findCadTool } from './cadTools';
import { createEmptyDrawing, defaultCadLayers, partByVisibility } from './drawing/cadModel';
import { type CogoMode, parseAzimuth, readCogoEntry } from './screen/cogo';
import { clearDrawing, deleteCadSelection, toggleSolidFill } from './state/editCommands';
import {
  type CadToolId,
  type Command,
  chooseTool,
  createEditorState,
  type EditorState,
  type Step,
  undoCad,
} from './state/editorState';
import { askForLots } from './state/equalLots';
import { changeLayer } from './state/layerCommands';
import { applyOffset, openOffsetSheet } from './state/offsetCommands';
import { addTypedVertex, finishDraft, putFarDraftBy } from './tools/outlineTool';
import { beginSelectDrag, moveSelection, moveVertex, selectInWindow } from './tools/selectTool';
import { withDraft } from './useCadOutputs';

/** 1 px is 0.6 m here; places are metres from the middle of the view. */
const center = utmToLatLon(600_000, 8_300_000, '22S');
/**
 * At this scale the view spans about 230 m by 500 m, so the 100 m square used below fits with room
 * around it.
 */
const view: SurfaceView = { ...center, zoom: 18, width: 390, height: 844 };
const at = (e: number, n: number) => utmToLatLon(600_000 + e, 8_300_000 + n, '22S');
/**
 * A tool gets the view and a pixel, not coordinates, so each tap also passes through the tool's
 * own way back to the ground.
 */
const placeOf = (e: number, n: number) => ({ view, ...pixelOf(view, at(e, n)) });

/** Does one thing after another and keeps the last message. */
function work(start: EditorState = createEditorState()) {
  let state = start;
  let toast: string | undefined;
  // A step without a state leaves the state as it was, but a step without a toast clears the
  // former one: toast() speaks of the last step only.
  const take = (step: Step) => {
    state = step.state ?? state;
    toast = step.toast;
    return step;
  };
  const editor = {
    run: (command: Command) => {
      take(command(state));
      return editor;
    },
    // Choosing the tool is a step of its own and comes before the taps, so without places this
    // only switches tools. Choosing the same tool again lets a draft go on. Each tap gets the
    // state that the previous one left.
    use: (tool: CadToolId, ...places: [e: number, n: number][]) => {
      const { tap } = findCadTool(tool);
      take(chooseTool(tool, '')(state));
      for (const [e, n] of places) take(tap!(state, placeOf(e, n)));
      return editor;
    },
    // Sets parts of the state directly, past the commands, so the last toast remains.
    change: (part: Partial<EditorState>) => {
      state = { ...state, ...part };
      return editor;
    },
    state: () => state,
    toast: () => toast,
    // New entities go to the end of the list. In an empty drawing this is undefined, whatever the
    // type says.
    last: () => state.drawing.entities.at(-1)!,
  };
  return editor;
}

/**
 * Asks for the lots and answers at once, as a single command.
 */
const divide =
  (count: string): Command =>
  (state) => {
    // The answer is a command too and must run on the state of the step that asked. Where there is
    // nothing to divide, no question comes back and the step with its message is passed on.
    const { ask, ...step } = askForLots(view)(state);
    return ask ? ask.answer(count)(step.state!) : step;
  };

/**
 * Adds a vertex by distance and azimuth from the last one of the draft, so a first vertex has to
 * be there already.
 */
function typeSide(editor: ReturnType<typeof work>, first: string, second: string) {
  const position = readCogoEntry({ mode: 'polar', first, second, zone: '' }, editor.state().draft.at(-1));
  // A string is a refusal; throwing it fails the test here and not at some later expectation.
  if (typeof position === 'string') throw new Error(position);
  editor.run(addTypedVertex(position));
}

/**
 * Sides of 100 m, counter-clockwise from the southwest, so index 2 is the northeast corner, V3.
 */
const square: [number, number][] = [
  [-50, -50],
  [50, -50],
  [50, 50],
  [-50, 50],
];
/**
 * Leaves one closed polygon of 10,000 m² with a perimeter of 400 m, and an empty draft.
 */
const drawSquare = () =>
  work()
    .use('polygon', ...square)
    .run(finishDraft(true));

describe('polygons and lines', () => {
  it('close on their first vertex, with either tool', () => {
    for (const tool of ['polygon', 'line'] as const) {
      // The fifth tap is 1.4 m from the first corner, some 2 px, and closes the figure instead of
      // adding a V5.
      const editor = work().use(tool, ...square, [-49, -49]);
      expect(editor.last()).toMatchObject({ type: 'polygon', closed: true, layerId: 'perimetro' });
      expect(editor.last().vertices.map(({ name }) => name)).toEqual(['V1', 'V2', 'V3', 'V4']);
      expect(editor.state().draft).toEqual([]);
    }
  });

  it('have no second vertex where a finger tapped twice', () => {
    expect(work().use('line', [0, 0], [1, 1]).state().draft).toHaveLength(1);
  });

  it('are meant from their first vertex on, and no longer what was selected before', () => {
    // The tap at (0, 48) is 2 m from the upper side and selects the square; the first vertex of
    // the next polygon then drops that selection.
    const editor = drawSquare().use('select', [0, 48]).use('polygon', [100, 0]);
    expect(editor.state().selection).toEqual([]);
  });

  it('need their points', () => {
    const editor = work().use('polygon', [0, 0], [50, 0]).run(finishDraft(true));
    // The refusal keeps both vertices, so the same draft can still be finished as an open line.
    expect([editor.toast(), editor.state().draft.length]).toEqual(['Mínimo 3 pontos.', 2]);
    expect(editor.run(finishDraft(false)).last()).toMatchObject({ type: 'polyline', closed: false });
    expect(work().use('line', [0, 0]).run(finishDraft(false)).toast()).toBe('Mínimo 2 pontos.');
  });

  it('snap to vertices close by, and only to those when asked', () => {
    const editor = drawSquare();
    // Only coordinates are compared, since a snapped vertex need not share the id or name of the
    // one it snaps to.
    const placeOfFirst = (vertices: readonly LatLon[]) =>
      vertices.slice(0, 1).map(({ lat, lon }) => [lat, lon]);
    const corner = placeOfFirst(editor.last().vertices.slice(2));
    // (44, 52) is about 6 m from the corner (50, 50), some 11 px, and takes over its exact
    // position.
    expect(placeOfFirst(editor.use('line', [44, 52]).state().draft)).toEqual(corner);
    // The middle of the square is some 70 m from its corners, so this tap adds nothing and only
    // brings the message.
    editor.change({ snapOnly: true }).use('line', [0, 0]);
    expect(editor.toast()).toBe('Modo "Só pontos": toque sobre um ponto/vértice existente.');
    // About 11 m from the corner (50, -50): close enough, and the draft grows from one vertex to
    // two.
    expect(editor.use('line', [40, -55]).state().draft).toHaveLength(2);
  });

  it('are closed by the typed side that leads back to the first vertex', () => {
    const editor = work().use('polygon', [0, 0]);
    typeSide(editor, '100,00', '45°10\'12"');
    typeSide(editor, '60,00', '135°10\'12"');
    typeSide(editor, '100,00', '225°10\'12"');
    // The first vertex and three typed sides make four corners. This side ends 1 cm past the
    // start, since 60,01 is typed for 60,00, and still closes the figure without a fifth vertex.
    typeSide(editor, '60,01', '315°10\'12"');
    expect(editor.state().draft).toEqual([]);
    expect(editor.last()).toMatchObject({ type: 'polygon', closed: true });
    expect(editor.last().vertices).toHaveLength(4);
  });

  it('take typed azimuths and distances as they are', () => {
    const editor = work().use('line', [0, 0]);
    typeSide(editor, '100,00', '45°00\'00"');
    // The dot separates thousands and the comma decimals, so the line measures 100 + 1250.5 =
    // 1350.5 m.
    typeSide(editor, '1.250,5', '135');
    expect(entityLengthM({ vertices: editor.state().draft, closed: false })).toBeCloseTo(1350.5, 3);
  });
});

// The last column is the zone, 22S where it is left out. Among the refused are a letter O in place
// of a zero, 75 minutes, a latitude marked W, and zone 61, where UTM ends at 60. A southern
// northing of 312.000 lies far beyond 80° S, the limit of UTM.
it.each<[CogoMode, string, string, string, string?]>([
  ['polar', '10', '400x', 'Distância e azimute inválidos.'],
  ['polar', '', '90', 'Distância e azimute inválidos.'],
  ['geographic', '123', '-50', 'Latitude/longitude inválidas.'],
  ['utm', '500000', '', 'E/N inválidos.'],
  ['utm', '5000000', '9000000', 'E/N inválidos.'],
  ['utm', '500000', '8.894.000,25', 'Não foi possível converter as coordenadas.', '61S'],
  ['utm', '500000', '312.000', 'Não foi possível converter as coordenadas.', '20S'],
  ['polar', '0', '90', 'Distância e azimute inválidos.'],
  ['polar', '1O0', '90', 'Distância e azimute inválidos.'],
  ['utm', '512345', '8O00000', 'E/N inválidos.'],
  ['geographic', "15°75'S", '51W', 'Latitude/longitude inválidas.'],
  ['geographic', '51 W', '15 S', 'Latitude/longitude inválidas.'],
])('refuses the typed position %s %s %s', (mode, first, second, message, zone = '22S') => {
  expect(readCogoEntry({ mode, first, second, zone }, center)).toBe(message);
  // Distance and azimuth need a vertex to start from; without one the message asks for the first
  // point.
  expect(readCogoEntry({ mode: 'polar', first: '1', second: '1', zone }, undefined)).toContain('1º ponto');
});

// Quadrant bearings turn from north or south towards east or west: S 10°30' E is 180 - 10.5 =
// 169.5, SO 10-30 is 180 + 10.5 = 190.5, and N 45,25° W is 360 - 45.25 = 314.75. L and O are the
// Portuguese letters for east and west. NaN stands for text that is no azimuth.
it.each([
  ['45,5', 45.5],
  ["45°30'", 45.5],
  ['45 30 36', 45.51],
  ['45°30´36´´', 45.51],
  [`123°27'24,5"`, 123.4568],
  ['170-30-00', 170.5],
  ["S 10°30' E", 169.5],
  ["10°30' SE", 169.5],
  ['N 45 E', 45],
  ['n45l', 45],
  ['SO 10-30', 190.5],
  ['N 45,25° W', 314.75],
  ['45°75', Number.NaN],
  ['N 95 E', Number.NaN],
  ['N 45', Number.NaN],
  ['E 45 N', Number.NaN],
  ['N 45 S', Number.NaN],
  ['NE', Number.NaN],
])('reads the azimuth %s', (text, expected) => {
  // 123°27'24,5" is 123 + 27/60 + 24.5/3600, which rounds to 123.4568. NaN survives the rounding,
  // and toBe holds it equal to itself.
  expect(Number(parseAzimuth(text).toFixed(4))).toBe(expected);
});

it.each([
  ['-15,5', '-51.25'],
  [`-15°30'00"`, "-51°15'"],
  ['15 30 0 S', '51 15 0 O'],
  ['S 15°30,0′', '51,25° W'],
])('reads the latitude %s and the longitude %s', (first, second) => {
  // Each row is the same place, as 30 minutes are 0.5° and 15 minutes 0.25°. South and west come
  // out negative, whether a sign or a letter says so, and no earlier vertex is needed.
  const place = readCogoEntry({ mode: 'geographic', first, second, zone: '' }, undefined);
  expect(place).toMatchObject({ lat: -15.5, lon: -51.25 });
});

it('makes points, circles, arcs and texts', () => {
  const editor = work().use('point', [0, 0], [60, 60]);
  expect(editor.last().vertices[0]?.name).toBe('P2');
  // Counted alone it would be a second P2.
  editor.use('select', [0, 0]).run(deleteCadSelection).use('point', [-60, -60]);
  expect(editor.last().vertices[0]?.name).toBe('P3');
  // The second tap on the centre makes no circle of radius 0. The third is 30 m east and 40 m
  // north of it, which gives a radius of 50 m.
  expect(editor.use('circle', [0, 100], [0, 100], [30, 140]).last().radiusM).toBeCloseTo(50, 3);
  expect(editor.use('arc', [0, -100], [30, -90], [60, -100]).last()).toMatchObject({ type: 'arc' });
  // A circle of which only the centre was set is dropped when another tool is chosen.
  expect(editor.use('circle', [0, 0]).use('arc').state()).toMatchObject({ begun: undefined });
  // The tap is called directly because the question is in its step, which the editor here does not
  // keep.
  const { ask } = findCadTool('text').tap!(editor.state(), placeOf(20, 20));
  // A blank answer adds no text, so the arc is still the last entity. The same question can be
  // answered again below, as each answer is just a command.
  expect(editor.run(ask!.answer('  ')).last().type).toBe('arc');
  expect(editor.run(ask!.answer('Cota 12')).last()).toMatchObject({ layerId: 'textos', text: 'Cota 12' });
});

describe('lines made to end at another', () => {
  // A limit along easting 0 and a 60 m line that stops 40 m short of it.
  const draw = () =>
    work()
      .use('line', [0, -80], [0, 80])
      .run(finishDraft(false))
      .use('line', [-100, 10], [-40, 10])
      .run(finishDraft(false));

  it('grow or shrink to the crossing', () => {
    // The first tap picks the end to move, the second the line that it should reach.
    const editor = draw().use('trimext', [-40, 10], [0, 60]);
    expect(editor.toast()).toBe('Estendida 40,0 m até a interseção.');
    // 60 m and the missing 40 m make 100 m. The line is still the last entity, so it was changed
    // in place and not drawn anew.
    expect(entityLengthM(editor.last())).toBeCloseTo(100, 2);
    editor.run(undoCad);
    expect(entityLengthM(editor.last())).toBeCloseTo(60, 2);
  });

  it('end at the crossing even where that lies behind the next corner', () => {
    const editor = work()
      .use('line', [0, -80], [0, 80])
      .run(finishDraft(false))
      .use('line', [-90, 0], [-40, 0], [30, 0], [70, 0])
      .run(finishDraft(false))
      .use('trimext', [70, 0], [0, 60]);
    // Only the last vertex moves, from easting 70 to 0, though the corner before it is at 30. The
    // last side thus goes from 40 m to 30 m, which is the 10 m of the message.
    expect(editor.toast()).toBe('Aparada 10,0 m até a interseção.');
    // Easting 0 is the middle of the view, half its width in pixels.
    const { x } = pixelOf(view, editor.last().vertices[3]!);
    expect(x).toBeCloseTo(view.width / 2, 1);
  });

  it('stay when nothing fits', () => {
    expect(draw().use('trimext', [100, 100]).toast()).toBe(
      'Toque na PONTA de uma linha/polilinha a ajustar.',
    );
    const missed = draw().use('trimext', [-40, 10], [100, 100]);
    expect(missed.toast()).toBe('Toque numa linha/borda que sirva de limite.');
    // A missed limit keeps the chosen end, so another limit can be tapped right away.
    expect(missed.state().begun).toBeDefined();
    // A limit at northing 60 beside the line at northing 10: they never meet, and here the chosen
    // end is given up as well.
    const parallel = draw().use('line', [-100, 60], [-40, 60]).run(finishDraft(false));
    parallel.use('trimext', [-40, 10], [-70, 60]);
    expect([parallel.toast(), parallel.state().begun]).toEqual([
      'Retas paralelas — sem interseção.',
      undefined,
    ]);
  });
});

it('leads to a corner only where the drawing has a place on the ground', () => {
  const drawn = work().use('polygon', [0, 0], [60, 0], [60, 60]).run(finishDraft(true));
  const { drawing } = drawn.state();
  // Eight decimals of a degree are about a millimetre on the ground.
  expect(drawn.use('stakeout', [60, 0]).state().stakeoutTarget?.lat).toBeCloseTo(at(60, 0).lat, 8);

  // The same drawing and the same tap; unplacedAt alone makes the difference.
  const unplaced = work(createEditorState({ ...drawing, unplacedAt: center })).use('stakeout', [60, 0]);
  expect(unplaced.state().stakeoutTarget).toBeUndefined();
  expect(unplaced.toast()).toContain('ainda não tem lugar no terreno');
});

describe('selecting', () => {
  it('takes what is tapped, touched or held', () => {
    const editor = drawSquare().use('point', [0, 100]);
    const [polygon, point] = editor.state().drawing.entities.map(({ id }) => id);
    expect(editor.use('select', [0, 48]).state().selection).toEqual([polygon]);
    // The middle is 50 m from each side, so the tap hits nothing and also empties the selection.
    expect(editor.use('select', [0, 0]).state().selection).toEqual([]);
    const window = (from: [number, number], to: [number, number]) =>
      selectInWindow(editor.state(), view, placeOf(...from), placeOf(...to));
    // Dragged this way, the window takes the polygon that it merely touches. The same rectangle
    // dragged from the opposite corner takes only the point, which lies wholly inside.
    expect(window([-80, 120], [20, 20]).state!.selection).toEqual([polygon, point]);
    expect(window([20, 20], [-80, 120]).state!.selection).toEqual([point]);
    expect(window([60, 60], [80, 80]).toast).toBe('Nada na janela.');
    const { drawing } = editor.state();
    const layers = drawing.layers.map((layer) => ({ ...layer, visible: false }));
    // With each layer hidden, the window that took both figures before finds neither.
    editor.change({ drawing: { ...drawing, layers } });
    expect(window([-80, 120], [20, 20]).state!.selection).toEqual([]);
  });

  it('takes what is on a hidden layer only where nothing visible is within reach', () => {
    // The tract and the lot have three corners in common. Only the tract's fourth, (-50, 80),
    // stands apart, 30 m from the nearest corner of the lot.
    const editor = work().use('polygon', [-50, -50], [50, -50], [50, 50], [-50, 80]).run(finishDraft(true));
    editor
      .change({ activeLayerId: 'vias' })
      .use('polygon', ...square)
      .run(finishDraft(true));
    const [tract, lot] = editor.state().drawing.entities.map(({ id }) => id);
    editor.run(changeLayer('perimetro', { visible: false }));
    const grab = (e: number, n: number) => beginSelectDrag(editor.state(), placeOf(e, n));
    // The corner is common to both, and the tract was drawn first.
    expect(grab(49, 49)).toMatchObject({ kind: 'vertex', vertex: { entityId: lot } });
    // This side belongs to both figures, and the one on the visible layer wins.
    expect(editor.use('select', [0, -50]).state().selection).toEqual([lot]);
    // Nothing visible is within reach here, so the corner of the hidden tract can be taken.
    expect(grab(-50, 80)).toMatchObject({ kind: 'vertex', vertex: { entityId: tract } });
    expect(editor.use('select', [-50, 80]).state().selection).toEqual([tract]);
  });

  it('moves a vertex or the whole, undone as one', () => {
    const editor = drawSquare().use('select', [0, 48]);
    const before = editor.state();
    // What lies under the finger decides the kind of drag: a corner moves that vertex, a side of
    // the selected figure moves the selection, and empty ground opens a window.
    const grab = beginSelectDrag(before, placeOf(49, 49));
    expect(grab).toMatchObject({ kind: 'vertex', vertex: { index: 2 } });
    expect(beginSelectDrag(before, placeOf(0, 49)).kind).toBe('selection');
    expect(beginSelectDrag(before, placeOf(0, 0)).kind).toBe('window');
    const moved = moveVertex(before, { entityId: editor.last().id, index: 2 }, at(80, 80));
    // The vertex keeps its name when it moves.
    expect(moved.drawing.entities[0]?.vertices[2]).toMatchObject({ ...at(80, 80), name: 'V3' });
    const shifted = moveSelection(before, at(0, 0), at(10, 0));
    const firstLon = ({ drawing }: EditorState) => Number(drawing.entities[0]?.vertices[0]?.lon);
    expect(firstLon(shifted) - firstLon(before)).toBeCloseTo(at(10, 0).lon - center.lon, 9);
    // The very same object comes back, so moving must build a new drawing and leave the former one
    // untouched.
    expect(undoCad(shifted).state!.drawing).toBe(before.drawing);
  });

  it('moves figures without changing their size', () => {
    const { drawing, ...editor } = drawSquare().use('select', [0, 48]).state();
    const [polygon] = drawing.entities;
    const corners = [at(0, 0), at(500, 0), at(500, 500), at(0, 500)];
    const vertices = corners.map((corner, i) => ({ ...corner, id: `v${i}` }));
    const before = { ...editor, drawing: { ...drawing, entities: [{ ...polygon!, vertices }] } };
    // Meridians converge towards the poles, so adding the same degrees to each corner would change
    // a 500 m side by about 0.2 m over these 10 km. The sides may differ by micrometres only.
    const moved = moveSelection(before, at(0, 0), at(0, 10_000)).drawing.entities[0]!;
    for (const { distM } of drawingSegments(moved)) expect(distM).toBeCloseTo(500, 5);
  });
});

describe('editing', () => {
  it('deletes a vertex, and the figure that lacks one', () => {
    const editor = drawSquare();
    // Aims at the first vertex of the last entity each time. The first call turns the square into
    // a triangle; the second would leave two corners, so the whole figure goes.
    const remove = () =>
      editor.change({ selectedVertex: { entityId: editor.last().id, index: 0 } }).run(deleteCadSelection);
    expect(remove().last().vertices).toHaveLength(3);
    expect(remove().state().drawing.entities).toHaveLength(0);
    // Nothing is left to delete, and the message asks for a selection.
    expect(editor.run(deleteCadSelection).toast()).toMatch(/^Selecione/);
  });

  it('fills polygons only', () => {
    const editor = drawSquare().use('line', [0, 70], [60, 80]).run(finishDraft(false));
    const ids = editor.state().drawing.entities.map(({ id }) => id);
    // The line alone is selected, which leaves nothing to fill.
    expect(
      editor
        .change({ selection: ids.slice(1) })
        .run(toggleSolidFill)
        .toast(),
    ).toMatch(/^Selecione/);
    editor.change({ selection: ids }).run(toggleSolidFill);
    // With both selected, the polygon is filled and the line passed over without a value of its
    // own.
    expect(editor.state().drawing.entities.map(({ filled }) => filled)).toEqual([true, undefined]);
  });

  it('draws a parallel beside the last outline', () => {
    const editor = drawSquare().run(openOffsetSheet);
    // Kept aside, so that each attempt below starts from the values with which the sheet opened.
    const offset = editor.state().offset!;
    expect(
      editor
        .change({ offset: { ...offset, distanceText: '0' } })
        .run(applyOffset)
        .toast(),
    ).toBe('Distância inválida.');
    // Side -1 is outward here: each side grows by 2.5 m at both ends, so the perimeter is 4 × 105
    // = 420 m.
    editor.change({ offset: { ...offset, distanceText: '2,5', side: -1 } }).run(applyOffset);
    expect(editor.toast()).toBe('Paralela a 2,5 m criada.');
    expect(entityLengthM(editor.last())).toBeCloseTo(420, 2);
    // Success closes the sheet.
    expect(editor.state().offset).toBeUndefined();
    expect(work().run(openOffsetSheet).toast()).toMatch(/^Desenhe/);
  });

  // The side that the sheet opens with is the inner one. At 30 m a square of 100 - 60 = 40 m a
  // side remains. At 80 m and 200 m the sides would pass each other and the square turn inside
  // out, which must not pass for a figure.
  it.each([
    ['30', 40 * 4],
    ['80', 'Distância grande demais: a paralela não cabe dentro da figura.'],
    ['200', 'Distância grande demais: a paralela não cabe dentro da figura.'],
  ])('draws no parallel %s m inside that the figure has no room for', (distanceText, expected) => {
    const editor = drawSquare().run(openOffsetSheet);
    editor.change({ offset: { ...editor.state().offset!, distanceText } }).run(applyOffset);
    const { entities } = editor.state().drawing;
    // The count of 1 shows that the refusal added no entity to the square.
    if (typeof expected === 'string') expect([editor.toast(), entities.length]).toEqual([expected, 1]);
    else expect(entityLengthM(editor.last())).toBeCloseTo(expected, 2);
  });

  it('draws no parallel inside a strip that is narrower', () => {
    const editor = work()
      .use('polygon', [0, 0], [100, 0], [100, 20], [0, 20])
      .run(finishDraft(true))
      .run(openOffsetSheet);
    // The strip is 20 m wide, and 15 m from both long sides would take 30 m.
    editor.change({ offset: { ...editor.state().offset!, distanceText: '15' } }).run(applyOffset);
    expect(editor.state().drawing.entities).toHaveLength(1);
  });

  it('draws no corner twice where a parallel has no room for a side', () => {
    const editor = work()
      .use('polygon', [-60, -60], [60, -60], [60, 45], [45, 60], [-60, 60])
      .run(finishDraft(true))
      .run(openOffsetSheet);
    // The cut corner has no side left at 30 m: its parallel falls outside the corner where the two
    // neighbours already meet, at (30, 30). What remains is a square of 60 m with four vertices.
    editor.change({ offset: { ...editor.state().offset!, distanceText: '30' } }).run(applyOffset);
    expect(editor.toast()).toBe('Paralela a 30 m criada.');
    expect(editor.last().vertices).toHaveLength(4);
    expect(entityLengthM(editor.last())).toBeCloseTo(60 * 4, 2);
  });

  it('says when the sides of a parallel cross, as in a narrow neck', () => {
    const eastings = [0, 40, 41, 80, 81, 120, 120, 80, 81, 40, 41, 0];
    const northings = [0, 0, 18, 18, 0, 0, 50, 50, 28, 28, 50, 50];
    // Doubled, the numbers give two blocks of 80 m by 100 m joined by a neck 20 m wide. 12 m from
    // both its sides takes 24 m, so the parallels cross there; the figure is still made, with a
    // warning.
    const editor = work()
      .use('polygon', ...eastings.map((e, i): [number, number] => [2 * e - 120, 2 * northings[i]!]))
      .run(finishDraft(true))
      .run(openOffsetSheet);
    editor.change({ offset: { ...editor.state().offset!, distanceText: '12' } }).run(applyOffset);
    expect(editor.toast()).toBe('Paralela a 12 m criada. ⚠ Os lados dela se cruzam.');
  });

  it.each<[string, string, [e: number, n: number][]]>([
    [
      'whose sharp bends have no room for it',
      'Paralela a 40 m criada. ⚠ Os lados dela se cruzam.',
      [
        [0, 0],
        [60, 10],
        [62, 14],
        [63, 18],
        [62, 25],
        [100, 120],
        [180, 60],
        [182, 58],
        [185, 57],
        [300, 80],
        [120, 155],
        [110, 240],
        [250, 260],
      ],
    ],
    [
      'that only a side from its end to its start would cross',
      'Paralela a 40 m criada.',
      [
        [0, 0],
        [400, 0],
        [0, 400],
        [400, 400],
      ],
    ],
  ])('tells of crossing sides beside an open line %s', (_, toast, corners) => {
    const editor = work()
      .use('line')
      .change({ draft: corners.map(([e, n], i) => ({ ...at(e, n), id: `v${i}` })) })
      .run(finishDraft(false))
      .run(openOffsetSheet);
    editor.change({ offset: { ...editor.state().offset!, distanceText: '40' } }).run(applyOffset);
    // In the second case a side from (400, 400) back to (0, 0) would cross the middle one. An open
    // line has no such side, so no warning may appear.
    expect(editor.toast()).toBe(toast);
  });

  it('undoes at most 80 changes, a cleared drawing too', () => {
    const editor = drawSquare();
    const drawn = editor.state().drawing;
    // Undoing gives back the very drawing that was cleared, not a copy.
    expect(editor.run(clearDrawing()).run(undoCad).state().drawing).toBe(drawn);
    for (let i = 0; i < 81; i++) editor.use('point', [i, 0]);
    for (let i = 0; i < 90; i++) editor.run(undoCad);
    // The square and 81 points are 82 entities. 80 steps can be undone, which leaves the square
    // and the first point; the remaining undos change nothing.
    expect(editor.state().drawing.entities).toHaveLength(2);
    expect(work().run(clearDrawing()).toast()).toBe('Nada para limpar.');
  });

  it('ends no circle in a new drawing that was begun in the former one', () => {
    const editor = drawSquare().use('circle', [0, 0]).run(clearDrawing());
    const { tap } = findCadTool('circle');
    // The tap runs without choosing the tool again, which could itself drop a begun circle. Had
    // the old centre survived, this would be the second tap and finish a circle.
    expect(editor.run((state) => tap!(state, placeOf(30, 0))).state().drawing.entities).toEqual([]);
  });

  it('adjusts no line whose drawing was taken back', () => {
    const editor = work().use('line', [0, 0], [50, 0]).run(finishDraft(false)).use('trimext', [50, 0]);
    expect(editor.state().begun).toBeDefined();
    // The chosen end belonged to the line that the undo removes, so it must not outlive it.
    expect(editor.run(undoCad).state().begun).toBeUndefined();
  });
});

it('an arc that lost one of its points is a line, in the file too', () => {
  const editor = work().use('arc', [0, 0], [50, 30], [100, 0]);
  const selectedVertex = { entityId: editor.last().id, index: 1 };
  editor.change({ selectedVertex }).run(deleteCadSelection);
  // An arc needs three points. toMatchObject also compares the lengths of arrays, so this asks for
  // exactly two vertices.
  expect(editor.last()).toMatchObject({ type: 'polyline', vertices: [{}, {}] });
  // Counts the lines that consist of VERTEX alone, one for each vertex in the file.
  expect(writeDxf(editor.state().drawing).dxf.match(/^VERTEX$/gm)).toHaveLength(2);
});

it('joins no figure begun at another property to what is drawn here', () => {
  const begun = work()
    .use('polygon', ...square.slice(0, 2))
    .state();
  // 2 km away is still the same place of work, and the state comes back as the same object.
  expect(putFarDraftBy(begun, at(2000, 0))).toBe(begun);
  const elsewhere = work(putFarDraftBy(begun, at(20_000, 0)));
  expect(elsewhere.state().draft).toEqual([]);
  // At 20 km the draft is put into the drawing as an open line, so nothing is lost and the next
  // tap begins afresh.
  expect(elsewhere.last()).toMatchObject({ type: 'polyline', vertices: begun.draft });
  // One undo turns that line back into the draft it was.
  expect(elsewhere.run(undoCad).state().draft).toBe(begun.draft);
  const strayTap = work().use('polygon', [0, 0]).state();
  // A single vertex makes no line, so it is dropped and the drawing stays as it was.
  expect(putFarDraftBy(strayTap, at(20_000, 0))).toMatchObject({ draft: [], drawing: strayTap.drawing });
});

it('shows of a hidden layer only what was drawn on it since', () => {
  const editor = drawSquare()
    .run(changeLayer('perimetro', { visible: false }))
    .use('point', [0, 0]);
  const visibleTypes = () => partByVisibility(editor.state().drawing).visible.map(({ type }) => type);
  // Both are on the hidden layer, but the point was drawn after the hiding and so stays in sight.
  expect(visibleTypes()).toEqual(['point']);
  editor.run(changeLayer('perimetro', { visible: true }));
  expect(visibleTypes()).toEqual(['polygon', 'point']);
  // Showing the layer ends that exception: hidden once more, it takes the point along with the
  // polygon.
  editor.run(changeLayer('perimetro', { visible: false }));
  expect(visibleTypes()).toEqual([]);
});

it('undoes what was drawn, not how its layer is called', () => {
  const editor = drawSquare()
    .run(changeLayer('perimetro', { name: 'Cerca' }))
    .run(undoCad);
  // The undo passes over the renaming and takes back the polygon, while the new name stays.
  expect(editor.state().drawing.entities).toEqual([]);
  expect(editor.state().drawing.layers[0]?.name).toBe('Cerca');
  // The lots brought the layer that is active here. Once they are undone, the active layer falls
  // back to a default one.
  const lotted = drawSquare().run(divide('2')).change({ activeLayerId: 'parcelas' }).run(undoCad);
  expect(lotted.state().activeLayerId).toBe('perimetro');
});

describe('what leaves the editor', () => {
  it('has what is being drawn, too', () => {
    const drafted = work().use('line', ...square.slice(0, 3));
    // Three vertices of a draft count as a closed polygon, even when drawn with the line tool.
    expect(withDraft(drafted.state()).entities[0]).toMatchObject({ type: 'polygon', closed: true });
  });

  it('can be divided into numbered lots on a layer of their own', () => {
    // The second division takes the square again and not one of the lots, as the area in the
    // message below shows.
    const editor = drawSquare().run(divide('4')).run(divide('3'));
    const { entities, layers } = editor.state().drawing;
    // The square comes first and is skipped. Each division numbers its lots from L1.
    expect(entities.slice(1).map(({ vertices }: CadEntity) => vertices[0]?.name)).toEqual([
      'L1',
      'L2',
      'L3',
      'L4',
      'L1',
      'L2',
      'L3',
    ]);
    // Two divisions share one added layer.
    expect(layers).toHaveLength(defaultCadLayers.length + 1);
    expect(editor.toast()).toBe(`3 lotes de ~${formatCadArea(10_000 / 3)} criados.`);
    expect(work().run(divide('4')).toast()).toContain('Feche um polígono');
    // From 2 to 1,000 lots are accepted; the values just outside are refused, each with its own
    // message.
    expect(editor.run(divide('1')).toast()).toBe('Informe 2 ou mais lotes.');
    expect(editor.run(divide('1001')).toast()).toBe('Informe no máximo 1.000 lotes.');
    // The added layer belongs to that one drawing and must not have slipped into the defaults of
    // new ones.
    expect(createEmptyDrawing().layers).toHaveLength(defaultCadLayers.length);
  });
});
