/*
 * Runs loadExampleProject on a plain object instead of the hook's state. Both tests rest on its
 * check, after loading, that the step is still the one it began from.
 */
import { expect, test } from 'vitest';
import { emptyCompanyInfo } from '../core/records';
import { noProject } from '../project/openProject';
import { type AppState, emptyManualDraft } from './appState';
import { loadExampleProject } from './projectActions';

function openHome() {
  let state: AppState = {
    step: 'home',
    project: noProject,
    companyInfo: emptyCompanyInfo,
    pointsListBack: 'import',
    manualDraft: emptyManualDraft,
  };
  // Collects the id after each update, so a second project would leave a second id.
  const projectIds = new Set<string | undefined>();
  return {
    projectIds,
    value: state,
    latest: () => state,
    update: (change: (current: AppState) => AppState) => {
      state = change(state);
      projectIds.add(state.project.meta?.id);
    },
  };
}

test('two taps on the example begin one project', async () => {
  const app = openHome();
  // Both calls note 'home' before either has loaded; the first to finish goes to 'result', so the
  // other gives up.
  await Promise.all([loadExampleProject(app), loadExampleProject(app)]);
  expect(app.latest()).toMatchObject({ step: 'result', project: { propertyInfo: { uf: 'PA' } } });
  expect(app.projectIds.size).toBe(1);
});

test('the example stays away when another way was taken while it was loaded', async () => {
  const app = openHome();
  const loading = loadExampleProject(app);
  app.update((state) => ({ ...state, step: 'import' }));
  await loading;
  expect(app.latest()).toMatchObject({ step: 'import', project: { meta: null } });
});
