/*
 * Checks the hints of the modes and what a finger does to vertices and lots. Stubs stand for the
 * parts of the map that these paths touch, so a handler that reaches for another group needs it
 * added here. The gestures are played as on the screen: a press returns a drag, whose move and tap
 * are then called.
 */
import { expect, test, vi } from 'vitest';
import type { Travel } from '../../surface/gestures';
import type { MapGroups } from '../groups';
import type { MapMode } from '../useMapMode';
import { modes, pressMap } from './modes';

function hint(mode: MapMode, count = 0, selected?: number, name?: string) {
  // Vertices without a name are told by their place in the row: index 1 reads as P2.
  const vertices = Array.from({ length: count }, () => ({ lat: 0, lon: 0, name }));
  return modes[mode].hint({ area: { vertices, selected } } as unknown as MapGroups);
}

test.each([
  [hint('draw'), 'Toque no mapa para adicionar o primeiro vértice'],
  [hint('draw', 1), 'Adicione 2 pontos para fechar o polígono'],
  [hint('draw', 2), 'Adicione 1 ponto para fechar o polígono'],
  [hint('draw', 2, 0), 'Adicione 1 ponto para fechar o polígono'],
  [hint('draw', 3, 1), 'Inserindo a partir de P2 — toque na lateral desejada'],
  [hint('draw', 3, 1, 'M7'), 'Inserindo a partir de M7 — toque na lateral desejada'],
  [hint('draw', 5), '5 vértices — toque para adicionar mais (ou toque num vértice p/ inserir a partir dele)'],
  [hint('edit'), 'Adicione pontos no modo Desenhar primeiro'],
  [hint('edit', 1), 'Toque em um vértice para selecioná-lo e arrastá-lo'],
  [hint('edit', 3, 2), 'P3 selecionado — arraste para ajustar'],
])('tells what to do next: %s', (text, expected) => {
  expect(text).toBe(expected);
});

test('a double tap draws a vertex and does not choose it', () => {
  const select = vi.fn();
  // The only vertex lies at the centre of the view, which is pixel (195, 422) of 390 × 844, so the
  // press below hits it.
  const map = {
    area: { latest: () => ({ vertices: [{ lat: 0, lon: 0 }] }), select },
    surface: { latest: () => ({ lat: 0, lon: 0, zoom: 17, width: 390, height: 844 }) },
    survey: {},
  } as unknown as MapGroups;
  const finger = modes.draw.press!(map, { x: 195, y: 422 })!;
  finger.tap!(true);
  expect(select).not.toHaveBeenCalled();
  // A single tap on a vertex that is not yet selected does choose it, which shows that the press
  // had found it.
  finger.tap!(false);
  expect(select).toHaveBeenCalledWith(0);
});

test.each<[string, MapMode, number, 'corner' | 'lot' | 'target']>([
  ['on a corner of the tract moves the corner', 'edit', 200, 'corner'],
  ['beside the corner opens the lot', 'edit', 240, 'lot'],
  ['on a corner opens the lot while the map is only moved', 'pan', 200, 'lot'],
  ['chooses the target on the way to a corner', 'navigate', 200, 'target'],
])("a finger on a lot's label %s", (_, current, x, expected) => {
  const [select, move, selectLot] = [vi.fn(), vi.fn(), vi.fn()];
  // The vertex is again at x = 195: a finger at 200 is 5 pixels from it and grabs it, one at 240
  // is 45 away and misses.
  const map = {
    mode: { current },
    plan: { grab: () => undefined },
    area: { latest: () => ({ vertices: [{ lat: 0, lon: 0 }] }), select, move, cancelClearing: () => {} },
    division: { applied: { selectLot } },
    surface: { latest: () => ({ lat: 0, lon: 0, zoom: 17, width: 390, height: 844 }) },
  } as unknown as MapGroups;
  // Stands for the element under the finger: it finds itself as the label of a lot, whose index is
  // read from the attribute as text.
  const label = {
    closest: (mark: string) => (mark === '[data-layer-parcel]' ? label : null),
    getAttribute: () => '2',
  };
  const finger = pressMap(map, { x, y: 422 }, label as unknown as Element);
  // While navigating no grip takes the finger and the mode has no press, so there is no drag and
  // both calls are skipped.
  finger?.move?.({ x: x + 30, y: 422 }, { dx: 30, dy: 0, reach: 30 } as Travel);
  finger?.tap?.(false);
  const chosen = {
    corner: [0, 0, undefined],
    lot: [undefined, undefined, 2],
    target: [undefined, undefined, undefined],
  };
  // Compares the first argument of the first call of `select`, `move` and `selectLot`; undefined
  // where there was none.
  expect([select, move, selectLot].map(({ mock }) => mock.calls[0]?.[0])).toEqual(chosen[expected]);
});
