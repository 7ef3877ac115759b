/*
 * Checks which outline is taken as the meant one, and whether the user should be asked to look at
 * it, for sessions made of a few squares around the middle of one view. A session keeps apart what
 * was there at the opening and what came later, as the choice depends on it. The table covers the
 * order of preference, and two further tests cover changed figures and repeated taps.
 */
import { expect, it } from 'vitest';
import type { CadEntity, CadVertex } from '../../core/drawing/drawing';
import { utmToLatLon } from '../../core/systems/utmCoordinates';
import type { SurfaceView } from '../../surface/view';
import { createEmptyDrawing } from '../drawing/cadModel';
import { createEditorState, type EditorState } from './editorState';
import { chooseOutlineAt, findOutline } from './findOutline';

/** Places are metres from the middle of the view, which shows some 230 m to each side. */
const at = (e: number, n: number) => utmToLatLon(600_000 + e, 8_300_000 + n, '22S');
/**
 * Centred on at(0, 0), so the offsets of a square are also its offsets from the middle of the
 * view.
 */
const view: SurfaceView = { ...at(0, 0), zoom: 17, width: 390, height: 844 };

/**
 * Corners run anticlockwise from the south-west one, and the first isn't repeated at the end.
 * Their ids are the name with 0 to 3, which lets a test replace a given corner.
 */
function ring(name: string, e: number, n: number, sizeM: number): CadVertex[] {
  const half = sizeM / 2;
  const corners = [
    [-half, -half],
    [half, -half],
    [half, half],
    [-half, half],
  ];
  return corners.map(([de, dn], i) => ({ ...at(e + de!, n + dn!), id: `${name}${i}` }));
}

function square(id: string, e: number, n: number, sizeM: number, layerId = 'perimetro'): CadEntity {
  return { id, type: 'polygon', layerId, closed: true, vertices: ring(id, e, n, sizeM) };
}

/**
 * The farm reaches 100 m to each side and so covers the middle. The neighbour begins 130 m to the
 * east: in view, but farther from the middle.
 */
const farm = square('farm', 0, 0, 200);
const neighbour = square('neighbour', 180, 0, 100);
const farFarm = square('far', 3000, 0, 400);
const house = square('house', 40, 40, 20, 'edificacoes');
/**
 * Begins 200 m north of the middle, clear of the farm's edge at 100 m, so it isn't a part of the
 * farm.
 */
const fencedTract = square('fenced', 150, 250, 100, 'divisas');
const pond = square('pond', 5000, 0, 30, 'hidrografia');

interface Session {
  /** There when the editor opened. */
  old?: CadEntity[];
  /** Drawn since. */
  added?: CadEntity[];
  draft?: CadVertex[];
  change?: Partial<EditorState>;
  hidden?: string;
}

function openSession({ old = [], added = [], draft = [], change, hidden }: Session): EditorState {
  const empty = createEmptyDrawing();
  const layers = empty.layers.map((layer) => ({ ...layer, visible: layer.id !== hidden }));
  // The state is created with the old figures alone; the added ones are put in afterwards, so they
  // don't count as there at the opening. The old objects are passed on uncopied, since they are
  // recognised by identity.
  const state = createEditorState({ ...empty, layers, entities: old });
  return { ...state, drawing: { ...state.drawing, entities: [...old, ...added] }, draft, ...change };
}

// A row without the last value expects no doubt. Doubt has two sources: "better" is doubtful
// because the old farm is in view too, "far" because it lies 2,800 m away and can't be seen
// itself.
it.each<[what: string, Session, meant: string | undefined, isDoubtful?: boolean]>([
  ['the selected one', { old: [farm, neighbour], change: { selection: ['neighbour'] } }, 'neighbour'],
  ['a selected house', { old: [farm, house], change: { selection: ['house'] } }, 'house'],
  ['the second property, not the first', { old: [farFarm], added: [farm] }, 'farm'],
  ['the one that is being drawn', { old: [farFarm], draft: ring('d', 0, 0, 90) }, 'draft'],
  [
    'the one that is being drawn with another tool in hand',
    { old: [farFarm], draft: ring('d', 0, 0, 90), change: { tool: 'pan' } },
    'draft',
  ],
  [
    'the one that is being drawn beside another new one',
    { added: [farm], draft: ring('d', 180, 0, 90) },
    'draft',
    true,
  ],
  ['the land drawn again', { old: [farm], added: [square('better', 5, 0, 220)] }, 'better', true],
  ['the one in the middle', { old: [farFarm, neighbour, farm] }, 'farm', true],
  ['the farm around a new house', { old: [farm], added: [house] }, 'farm'],
  [
    'the farm before a fence that is being drawn',
    {
      added: [farm],
      draft: ring('d', 0, 0, 90),
      change: { tool: 'line' },
    },
    'farm',
    true,
  ],
  [
    'a tract of another layer, where the perimeters are hidden',
    { old: [farm, fencedTract], hidden: 'perimetro' },
    'fenced',
  ],
  ['none that is hidden', { old: [farm], hidden: 'perimetro', change: { selection: ['farm'] } }, undefined],
  ['one out of sight, which has to be shown first', { old: [farFarm, pond] }, 'far', true],
  ['none of two corners', { draft: ring('d', 0, 0, 90).slice(0, 2) }, undefined],
])('means %s', (_, session, meant, isDoubtful = false) => {
  const found = findOutline(openSession(session), view);
  expect(found?.figure.id).toBe(meant);
  if (found) expect(found.isDoubtful).toBe(isDoubtful);
});

it('knows what was changed since the editor opened', () => {
  const state = openSession({ old: [farm, neighbour] });
  // Moves the south-west corner by 10 m each way. The copy is a new object and counts as changed,
  // while the farm stays the same object and stays old, so the neighbour wins though the farm is
  // nearer.
  const moved = { ...neighbour, vertices: neighbour.vertices.with(0, { ...at(120, -60), id: 'n0' }) };
  const changed = { ...state, drawing: { ...state.drawing, entities: [farm, moved] } };
  expect(findOutline(state, view)).toMatchObject({ figure: { id: 'farm' }, isOld: true });
  expect(findOutline(changed, view)).toMatchObject({ figure: { id: 'neighbour' }, isOld: false });
});

it('goes from the smallest area under a finger to those around it', () => {
  const state = openSession({ old: [farm, house] });
  // The house has 400 m² and the farm 40,000 m², so the house comes first although the farm is
  // listed before it.
  const first = chooseOutlineAt(state, at(40, 40));
  expect(first.selection).toEqual(['house']);
  expect(chooseOutlineAt(first, at(40, 40)).selection).toEqual(['farm']);
  // Nothing lies 300 m north, and the very same state object has to come back, not an equal copy.
  expect(chooseOutlineAt(state, at(0, 300))).toBe(state);
});
