/*
 * Paints four named points on a fake canvas context that records each filled text, to check which
 * names are left when labels compete for room.
 */
import { expect, it } from 'vitest';
import { boardFor, shownArea } from '../../surface/board';
import { groundAt } from '../../surface/view';
import { createEmptyDrawing } from './cadModel';
import { paintEntities } from './paintEntities';

const view = { lat: -15, lon: -50, zoom: 17, width: 390, height: 844 };

/** The names that are written of points at these places of the view. */
function writeNames(points: readonly [name: string, x: number, y: number][]): string[] {
  const written: string[] = [];
  const context = new Proxy({} as CanvasRenderingContext2D, {
    get: (_, name) => {
      if (name === 'measureText') return (text: string) => ({ width: 7 * text.length });
      return name === 'fillText' ? (text: string) => written.push(text) : () => {};
    },
    // Assignments such as `font` are dropped, but the trap must return true: in a module a falsy
    // answer throws a TypeError.
    set: () => true,
  });
  const entities = points.map(([name, x, y]) => ({
    id: name,
    type: 'point' as const,
    layerId: 'pontos',
    vertices: [{ ...groundAt(view, x, y), id: name, name }],
  }));
  const board = boardFor(view);
  const look = { layers: createEmptyDrawing().layers, vertices: 'none' } as const;
  // Nothing is painted until the generator is run.
  for (const _ of paintEntities(context, entities, { board, area: shownArea(board, view, 0) }, look));
  return written;
}

// At 7 px a character the first name is 140 px wide, so M2, 90 px further right, falls within it;
// M3 begins 200 px on and M4 stands 40 px lower.
it('writes no name over another, however long they are', () => {
  expect(
    writeNames([
      ['Marco da cerca velha', 100, 100],
      ['M2', 190, 100],
      ['M3', 300, 100],
      ['M4', 190, 140],
    ]),
  ).toEqual(['Marco da cerca velha', 'M3', 'M4']);
});
