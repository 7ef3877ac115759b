/*
 * Tests the property screen in a browser against a real app state: a logo that arrives after a
 * change of project must not touch the new company, and a detour from the export must end there
 * again.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { emptyCompanyInfo } from '../../core/records';
import { beginProject } from '../../project/openProject';
import { openHome, survey } from '../openHome.testkit';
import { Screen } from './property-info';

/**
 * vi.mock is moved above the imports, so the promise its factory uses has to be created in a
 * hoisted block too. The test decides when the logo is ready by calling finishLogo.
 */
const { promise: logo, resolve: finishLogo } = vi.hoisted(() => Promise.withResolvers<string>());
vi.mock('../../workflow/pickCompanyImage', () => ({ pickCompanyImage: () => logo }));

test("a logo that is ready late doesn't bring its company into the next project", async () => {
  const open = (nomeEmpresa: string) => ({
    project: beginProject(survey, 'import'),
    companyInfo: { ...emptyCompanyInfo, nomeEmpresa },
  });
  const app = openHome(open('Topo Norte'));
  const screen = await render(<Screen app={app} />);
  await page.getByRole('button', { name: 'Enviar logo' }).click();
  // The screen is gone before the logo arrives, yet its pending handler still holds the app and
  // the first project.
  await screen.unmount();
  app.update((state) => ({ ...state, ...open('Topo Sul') }));
  finishLogo('data:image/png;base64,AA');
  await logo;
  // The screen's own continuation may run later than this test's await; without the pause the
  // check could pass before a late write happens.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(app.latest().companyInfo).toMatchObject({ nomeEmpresa: 'Topo Sul', logoDataUrl: '' });
});

test('who came from the export for one field goes back there by the main button', async () => {
  const project = beginProject(survey, 'import');
  const propertyInfo = {
    ...project.propertyInfo,
    nomeImovel: 'Sítio',
    proprietario: 'Ana',
    municipio: 'Belém',
  };
  // The detour names the field that was missing and the step to return to; 'as const' keeps the
  // step a literal type.
  const detour = { field: 'matricula', back: 'export' as const };
  const app = openHome({ project: { ...project, propertyInfo }, step: 'property-info', detour });
  await render(<Screen app={app} />);
  await page.getByRole('button', { name: 'Voltar à Exportação' }).click();
  expect(app.latest()).toMatchObject({ step: 'export', detour: null });
});
