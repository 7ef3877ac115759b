/*
 * Checks how changes to a project's ring of vertices carry the neighbour texts along. The text at
 * an index belongs to the side that begins at the vertex of that index, and the last side closes
 * the ring. Most cases start from the ring ABCD with the texts ab, bc, cd and da, take vertices
 * out, reorder or return them, and compare the names and texts that result.
 */
import { describe, expect, test } from 'vitest';
import type { SurveyPoint } from '../core/records';
import { beginProject, type OpenProject, reopenProject, toSavedProject } from './openProject';
import { a, b, c, company, d, e, ringProject, survey } from './openProject.testkit';
import {
  changePerimeterSelection,
  changePoints,
  changeVertexOrder,
  dropRepeatedVertex,
  matchConfrontantesToRing,
} from './surveyChanges';

const ids = (...points: SurveyPoint[]) => new Set(points.map(({ id }) => id));
/**
 * Joined without a separator, so a ring reads as one word such as ACD.
 */
const names = (project: OpenProject) => project.orderedVertices.map(({ name }) => name).join('');

describe('the perimeter', () => {
  test('keeps its order when a point leaves, takes new ones at the end, and texts follow their sides', () => {
    // Without B, the sides AB and BC are gone; the new side AC has no neighbour yet, while CD and
    // DA keep theirs.
    const without = changePerimeterSelection(ringProject(), ids(a, c, d));
    expect(names(without)).toBe('ACD');
    expect(without.confrontantes).toEqual(['', 'cd', 'da']);
    expect(names(changePerimeterSelection(without, ids(a, c, d, e)))).toBe('ACDE');
  });

  // Side 1 runs from B to C: C leaves with the text bc, and cd now stands for B to D. Side 3
  // closes the ring from D to A, yet D leaves, so the ring still begins at A.
  test.each([
    [1, 'ABD', ['ab', 'cd', 'da']],
    [3, 'ABC', ['ab', 'bc', 'cd']],
  ])('loses with the side %i only the vertex that ends it, and no other neighbour', (side, left, texts) => {
    const project = dropRepeatedVertex(ringProject(), side);
    expect(names(project)).toBe(left);
    expect(project.confrontantes).toEqual(texts);
    expect(project.selectedIds.size).toBe(3);
  });

  test('takes several points at once between those that stand as surveyed', () => {
    const some = changePerimeterSelection(beginProject(survey, 'manual'), ids(a, c, e));
    expect(names(changePerimeterSelection(some, ids(a, b, c, d, e)))).toBe('ABCDE');
    // Out of survey order there is no place between neighbours for B and D, which were never in
    // this ring, so they go to the end.
    const reordered = changeVertexOrder(some, [a, e, c]);
    expect(names(changePerimeterSelection(reordered, ids(a, b, c, d, e)))).toBe('AECBD');
  });

  test('takes vertices back to their place, with the neighbours of their sides', () => {
    const project = ringProject();
    const all = ids(a, b, c, d);
    const without = changePerimeterSelection(project, ids(a, c, d));
    // Of the texts typed while B was away, novo must survive because side DA still stands; ac must
    // go, as its side is split again into AB and BC.
    const retyped = { ...without, confrontantes: ['ac', 'cd', 'novo'] };
    const back = changePerimeterSelection(retyped, all);
    expect([names(back), back.confrontantes]).toEqual(['ABCD', ['ab', 'bc', 'cd', 'novo']]);

    const emptied = changePerimeterSelection(project, new Set());
    const refilled = changePerimeterSelection(emptied, all);
    expect([names(refilled), refilled.confrontantes]).toEqual(['ABCD', ['ab', 'bc', 'cd', 'da']]);
  });

  // Unlike points new to the ring, a returning vertex has a former place. The expected orders are
  // ABCD walked backwards: A returns between B and D, B between C and A, D between A and C.
  test.each([
    ['first', [b, d, c], 'BADC'],
    ['second', [a, d, c], 'ADCB'],
    ['last', [a, c, b], 'ADCB'],
  ])('takes its %s vertex back to its place also when it was turned round since', (_, turned, order) => {
    const without = changePerimeterSelection(ringProject(), ids(...turned));
    const back = changePerimeterSelection(changeVertexOrder(without, turned), ids(a, b, c, d));
    expect(names(back)).toBe(order);
  });

  test('walked the other way round, each side keeps its neighbour', () => {
    const turned = changeVertexOrder(ringProject(), [a, d, c, b]);
    expect(turned.confrontantes).toEqual(['da', 'cd', 'bc', 'ab']);
  });

  test('takes over renamed points and keeps the names given to its other vertices', () => {
    // Only the vertex is called V3; the point list passed next still has the old name of C, which
    // must not overwrite it.
    const project = changeVertexOrder(ringProject(), [a, b, { ...c, name: 'V3' }, d]);
    const renamed = changePoints(project, [{ ...a, name: 'M-01' }, b, c, d]);
    expect(names(renamed)).toBe('M-01BV3D');
    expect(renamed.parsedData?.points[0]?.name).toBe('M-01');
  });

  test('keeps a neighbour cleared whose side leaves and comes back', () => {
    const boundaries = [
      { fromPointId: a.id, toPointId: b.id, confrontante: 'ab' },
      { fromPointId: b.id, toPointId: c.id, confrontante: 'bc' },
    ];
    const all = ids(a, b, c, d);
    const named = changePerimeterSelection(beginProject({ ...survey, boundaries }, 'import'), all);
    expect(named.confrontantes).toEqual(['ab', 'bc', '', '']);
    // The first text is emptied although the imported boundary names ab, so an emptied text must
    // not be filled from the import when B returns.
    const cleared = { ...named, confrontantes: ['', 'bc', '', 'novo'] };
    const without = changePerimeterSelection(cleared, ids(a, c, d));
    expect(changePerimeterSelection(without, all).confrontantes).toEqual(['', 'bc', '', 'novo']);

    // Stored with fewer texts than sides: the others were never filled.
    const saved = toSavedProject({ ...named, confrontantes: ['xy'] }, company, 'result')!;
    // Here the missing second text is filled with bc from the import, unlike an empty one that was
    // stored.
    expect(reopenProject(saved).project.confrontantes).toEqual(['xy', 'bc', '', '']);
  });

  test('gets one blank neighbour a side only when the counts differ', () => {
    const project = ringProject();
    // With equal counts the very same object comes back, not a copy.
    expect(matchConfrontantesToRing(project)).toBe(project);
    expect(matchConfrontantesToRing({ ...project, confrontantes: ['ab'] }).confrontantes).toEqual([
      '',
      '',
      '',
      '',
    ]);
  });
});
