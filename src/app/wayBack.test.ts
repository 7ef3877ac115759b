/*
 * Checks where each "Voltar" leads: every row gives a leave function, a part of the app's state
 * and the step that must follow. One test body opens an app in that state, leaves, and reads step
 * and map from its latest state.
 */
import { expect, test } from 'vitest';
import { testPoint } from '../core/survey/surveyPoint.testkit';
import { beginProject } from '../project/openProject';
import { type App, type AppState, noToolStarts } from './appState';
import { openHome, survey } from './openHome.testkit';
import { leaveAccount, leaveMap, leaveProjectList, leavePropertyInfo, leaveVertexForm } from './wayBack';

const begun = beginProject(survey, 'satellite');
/**
 * The points are (500000, 8250000), (500100, 8250100) and (500200, 8250400); the square in the
 * second number keeps them off one straight line.
 */
const triangle = [0, 1, 2].map((i) => testPoint(500_000 + 100 * i, 8_250_000 + 100 * i * i));
const openMapWith = (map: AppState['tools']['map']) => ({ tools: { ...noToolStarts, map } });

test.each<[string, (app: App) => void, Partial<AppState>, AppState['step']]>([
  ['the map', leaveMap, {}, 'new-project'],
  ['the map that a result opened', leaveMap, openMapWith({ back: 'result' }), 'result'],
  ['the map that a preview opened', leaveMap, openMapWith({ checked: {} as never }), 'import'],
  ['the saved projects', leaveProjectList, {}, 'new-project'],
  ['the choice for a stakeout', leaveProjectList, openMapWith({ tool: 'navigate' }), 'home'],
  ['the form about a property', leavePropertyInfo, { project: begun }, 'order-vertices'],
  ['a field that the export led to', leavePropertyInfo, { detour: { back: 'export' } }, 'export'],
  ['the vertices of a new project', leaveVertexForm, { pointsListBack: 'edit-vertices' }, 'new-project'],
  ['the vertices of a saved one', leaveVertexForm, { pointsListBack: 'open-project' }, 'points-list'],
  ['the account', leaveAccount, { project: begun }, 'home'],
  [
    'the account beside a perimeter',
    leaveAccount,
    { project: { ...begun, orderedVertices: triangle } },
    'export',
  ],
])('"Voltar" leads from %s to the right place', (_, leave, state, step) => {
  // No row expects 'onboarding', so a leave function that goes nowhere fails.
  const app = openHome({ step: 'onboarding', ...state });
  leave(app);
  expect(app.latest().step).toBe(step);
  // Matters for the rows that open a map: leaving must also put it away.
  expect(app.latest().tools.map).toBeNull();
});
