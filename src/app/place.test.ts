/*
 * Checks the way of a place through storage: placeOf notes it, checkPlace accepts or refuses what
 * is read back, and leadToPlace turns it into a state. Both projects are saved anew before each
 * test, since checkPlace asks the store whether a project is still kept.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { MemoryStorage } from '../platform/store/memoryStorage.testkit';
import { setUserScope } from '../platform/store/userScope';
import { reopenProject } from '../project/openProject';
import { saveProject } from '../project/projectStore';
import { buildTestProject } from '../project/savedProject.testkit';
import { type AppState, emptyAppState, noToolStarts } from './appState';
import { checkPlace, leadToPlace, placeOf } from './place';

const farm = buildTestProject('farm');
const lot = buildTestProject('lot', { parentId: 'tract' });

beforeEach(() => {
  vi.stubGlobal('localStorage', new MemoryStorage());
  setUserScope(null);
  saveProject(farm);
  saveProject(lot);
});

/** What the page notes before the phone throws it away. */
const store = (change: Partial<AppState>) =>
  JSON.parse(JSON.stringify(placeOf({ ...emptyAppState, ...change })));

/**
 * Runs while the module loads, before beforeEach has replaced the storage or saved anything.
 */
const { project } = reopenProject(farm);
const onMap = (map: AppState['tools']['map']) => ({ ...noToolStarts, map });

test('the user returns to the screen, also to the one from which the map showed the project', () => {
  const returnTo = (change: Partial<AppState>) => {
    const place = checkPlace(store(change));
    return place && leadToPlace({ ...emptyAppState, project }, place, farm).step;
  };
  expect(returnTo({ step: 'confrontantes', project })).toBe('confrontantes');
  expect(returnTo({ step: 'satellite-draw', project, tools: onMap({}) })).toBe('satellite-draw');
  // placeOf notes `back` as shownFrom, which leadToPlace prefers to the step of the map itself.
  expect(returnTo({ step: 'satellite-draw', project, tools: onMap({ back: 'result' }) })).toBe('result');
  // Home is noted as null, which is no record.
  expect(returnTo({ step: 'home', project })).toBeUndefined();
});

test('a place that is gone is not returned to', () => {
  const gone = { ...project, meta: project.meta && { ...project.meta, id: 'deleted' } };
  expect(checkPlace(store({ step: 'result', project: gone }))).toBeUndefined();
  expect(checkPlace(store({ step: 'parcels' }))).toBeUndefined();
  expect(checkPlace({ user: null, step: 'a screen of another version', parcelsOf: null })).toBeUndefined();
  // Noted with user null, so it no longer matches once 'ana' is the user.
  const ofAnonymous = store({ step: 'result', project });
  setUserScope('ana');
  expect(checkPlace(ofAnonymous)).toBeUndefined();
});

test('from a lot "Voltar" leads to the list that it was opened from', () => {
  const tools = { ...noToolStarts, parcelsOf: 'tract' };
  const opened = reopenProject(lot).project;
  const place = checkPlace(store({ step: 'points-list', project: opened, tools }))!;
  const state = { ...emptyAppState, project: opened };
  expect(leadToPlace(state, place, lot)).toMatchObject({ step: 'points-list', pointsListBack: 'parcels' });
  // The parent of this project is not 'tract', so the way back stays as the state had it.
  expect(leadToPlace(state, place, farm).pointsListBack).toBe(emptyAppState.pointsListBack);
});
