/*
 * Checks that a shortcut leads to the right step and is stored whole in the state.
 */
import { expect, test } from 'vitest';
import { openHome } from '../openHome.testkit';
import { type MapShortcut, openShortcut } from './mapShortcut';

// The two 'navigate' rows differ only in saved projects; the 'cad' row shows that projects alone
// change nothing.
test.each<[MapShortcut, boolean, string]>([
  [{}, true, 'satellite-draw'],
  [{ layer: 'car' }, true, 'satellite-draw'],
  [{ tool: 'cad' }, true, 'satellite-draw'],
  [{ tool: 'navigate' }, true, 'open-project'],
  [{ tool: 'navigate' }, false, 'satellite-draw'],
])('the shortcut %o, with saved projects: %s, leads to %s', (shortcut, hasProjects, step) => {
  const app = openHome();
  openShortcut(app, shortcut, hasProjects);
  expect(app.latest()).toMatchObject({ step, tools: { map: shortcut } });
});
