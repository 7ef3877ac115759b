/*
 * Checks through the app state which company and technician a newly started project takes over:
 * those typed last, unless the imported survey names a technician of its own.
 */
import { expect, test } from 'vitest';
import { changeCompany, changePropertyInfo, nameCompany } from '../appState';
import { openHome, survey } from '../openHome.testkit';
import { startImportedProject } from './projectActions';

test('the next project names company and technician as they were typed last, but not those of another’s file', () => {
  const app = openHome();
  app.update((state) => nameCompany(state, '', 'Topografia Beta '));
  startImportedProject(app, survey);
  expect(app.latest().companyInfo.nomeEmpresa).toBe('Topografia Beta');
  app.update((state) =>
    changePropertyInfo(state, { ...state.project.propertyInfo, tecnico: 'Bia Prado', crea: 'BA-123' }),
  );
  startImportedProject(app, survey);
  expect(app.latest().project.propertyInfo).toMatchObject({ tecnico: 'Bia Prado', crea: 'BA-123' });
  // Technician and registration go together: the survey names only Caio, so crea stays empty
  // instead of pairing him with BA-123.
  startImportedProject(app, { ...survey, prefilledInfo: { tecnico: 'Caio' } });
  expect(app.latest().project.propertyInfo).toMatchObject({ tecnico: 'Caio', crea: '' });

  // A name that was typed for the documents outlasts a change of the account.
  app.update((state) => changeCompany(state, { ...state.companyInfo, nomeEmpresa: 'Beta Agrimensura' }));
  // By now the profile holds 'Beta Agrimensura', not the 'Topografia Beta' given here as the
  // earlier name, so 'Outra' must not replace it.
  app.update((state) => nameCompany(state, 'Topografia Beta', 'Outra'));
  expect(app.latest().companyProfile.nomeEmpresa).toBe('Beta Agrimensura');
});
