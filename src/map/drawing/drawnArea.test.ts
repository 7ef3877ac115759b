/*
 * Checks the steps of drawing on a square with sides of 100 pixels: adding, inserting, moving,
 * removing, finding and undoing. The functions return a new drawing and leave the given one alone,
 * so the tests share `square` and chain results. Most compare the order of vertices as a string of
 * their names.
 */
import { expect, test } from 'vitest';
import type { PublicFeature } from '../../core/earth/publicFeature';
import type { LatLon } from '../../core/records';
import {
  type AreaDrawing,
  addVertex,
  canUndo,
  findVertexAt,
  insertVertex,
  moveVertex,
  removeSelectedVertex,
  undoStep,
} from './drawnArea';

/** One degree is one pixel, north is up. */
const pixelOf = ({ lat, lon }: LatLon) => ({ x: lon, y: -lat });
/**
 * The inverse of `pixelOf`, so that tests can speak in pixels with y downwards.
 */
const place = (x: number, y: number) => ({ lat: -y, lon: x });

const square: AreaDrawing = {
  vertices: [place(0, 0), place(100, 0), place(100, 100), place(0, 100)].map((at, i) => ({
    ...at,
    name: 'ABCD'[i],
  })),
  isClearing: false,
};
/**
 * A plus stands for a vertex without a name, whether it was added or moved.
 */
const names = ({ vertices }: AreaDrawing) => vertices.map(({ name }) => name ?? '+').join('');

test('a tap goes to the end, or onto the nearer side of the selected vertex', () => {
  expect(names(addVertex(square, place(50, 50), pixelOf))).toBe('ABCD+');
  const fromC = { ...square, selected: 2 };
  // C lies at (100, 100). The tap is 10 pixels from side CD and about 51 from BC, so the vertex
  // goes behind C, at index 3.
  expect(addVertex(fromC, place(50, 110), pixelOf)).toMatchObject({ selected: 3 });
  expect(names(addVertex(fromC, place(50, 110), pixelOf))).toBe('ABC+D');
  // Now BC is the nearer side: the new vertex takes C's index, 2, and pushes C on.
  expect(addVertex(fromC, place(110, 50), pixelOf)).toMatchObject({ selected: 2 });
  expect(names(addVertex(fromC, place(110, 50), pixelOf))).toBe('AB+CD');
  // The closing side too.
  expect(names(addVertex({ ...square, selected: 0 }, place(-5, 50), pixelOf))).toBe('+ABCD');
  // With two vertices both neighbours of A are B, so the distances are equal, and the tie goes to
  // the side that follows.
  const line = { ...square, vertices: square.vertices.slice(0, 2), selected: 0 };
  expect(names(addVertex(line, place(50, 9), pixelOf))).toBe('A+B');
});

test.each([
  [50, 10, 'A+BCD'],
  [95, 50, 'AB+CD'],
  [50, 90, 'ABC+D'],
  [-9, 50, 'ABCD+'],
])('a tap at %i, %i on a finished outline goes to its nearest side', (x, y, expected) => {
  // The selection of C has no say here: all four sides are measured. At (-9, 50) the closing side
  // DA wins, which puts the vertex at the end, index 4.
  const changed = insertVertex({ ...square, selected: 2 }, place(x, y), pixelOf);
  expect(names(changed)).toBe(expected);
  expect(changed.selected).toBe(expected.indexOf('+'));
});

test('a vertex is meant within 22 pixels, the nearest one first', () => {
  // The reach of 22 pixels includes its limit.
  expect(findVertexAt(square.vertices, { x: 100, y: 22 }, pixelOf)).toBe(1);
  expect(findVertexAt(square.vertices, { x: 100, y: 23 }, pixelOf)).toBeUndefined();
  const close = [place(0, 0), place(15, 0)];
  // Both are within reach, at 9 and 6 pixels.
  expect(findVertexAt(close, { x: 9, y: 0 }, pixelOf)).toBe(1);
});

test('a moved vertex gives its name up, a removed one takes the selection with it', () => {
  expect(names(moveVertex(square, 1, place(9, 9)))).toBe('A+CD');
  const surveyed = { ...square, vertices: [{ ...place(0, 0), name: 'M1', zone: '23S' }] };
  expect(moveVertex(surveyed, 0, place(9, 9)).vertices).toEqual([{ ...place(9, 9), zone: '23S' }]);
  expect(removeSelectedVertex({ ...square, selected: 1 })).toMatchObject({ selected: undefined });
  expect(names(removeSelectedVertex({ ...square, selected: 1 }))).toBe('ACD');
});

test('a vertex that is deleted under the finger leaves the next one in its place', () => {
  const before = square.vertices;
  const dragged = moveVertex(square, 1, place(90, 9), before);
  // The drag may not have moved anything yet, or may already be a step. In both cases the vertices
  // are no longer those the drag knows, and the very same drawing comes back.
  for (const held of [square, dragged]) {
    const deleted = removeSelectedVertex({ ...held, selected: 1 });
    expect(moveVertex(deleted, 1, place(80, 9), before)).toBe(deleted);
  }
});

test('each step is taken back by itself: what was moved or deleted returns, and no other vertex goes', () => {
  const before = square.vertices;
  // Both moves pass the same `before`, so they make one step and a single undo returns B to its
  // place.
  const dragged = moveVertex(moveVertex(square, 1, place(90, 9), before), 1, place(80, 9), before);
  const deleted = removeSelectedVertex({ ...dragged, selected: 3 });
  const added = addVertex(deleted, place(50, 150), pixelOf);
  const back = [added];
  // Three undos use up the steps for adding, deleting and dragging. The fourth finds none and
  // drops the last vertex, D.
  for (let step = 0; step < 4; step++) back.push(undoStep(back.at(-1)!));
  expect(back.map(names)).toEqual(['A+C+', 'A+C', 'A+CD', 'ABCD', 'ABC']);
});

test('with nothing left to take back, the outline of a property keeps its corners', () => {
  const property = { ...square, takenFrom: {} as PublicFeature };
  const deleted = removeSelectedVertex({ ...property, selected: 1 });
  expect(names(undoStep(deleted))).toBe('ABCD');
  expect(names(undoStep(undoStep(deleted)))).toBe('ABCD');
  // `canUndo` compares the arrays by identity: without steps a property keeps its own array, while
  // `square` would get a shorter one.
  expect([property, deleted, undoStep(deleted), square].map(canUndo)).toEqual([false, true, false, true]);
});
