/*
 * Renders OpenProjectScreen over the real project store in localStorage and checks deleting,
 * renaming and following the store. Each test fills the store with save and then reads either the
 * cards on the page or the store itself.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { emptyPropertyInfo } from '../../../core/memorial/propertyInfo';
import { emptyCompanyInfo } from '../../../core/records';
import { listProjects, loadProject, saveProject } from '../../../project/projectStore';
import { OpenProjectScreen } from './OpenProjectScreen';

beforeEach(() => localStorage.clear());

/**
 * Stores a project with only the name, id and time that matter to the list; no syncStatus is set,
 * which the card shows as 'Neste aparelho'.
 */
function save(id: string, name: string, updatedAt: number) {
  saveProject({
    id,
    name,
    autoName: false,
    origin: 'subdivision',
    createdAt: 1,
    updatedAt,
    pointCount: 4,
    snapshot: {
      parsedData: {
        info: { name, coordinateSystem: 'SIRGAS 2000 / UTM zone 22S', distanceUnit: 'm' },
        points: [],
        format: 'LS7',
      },
      propertyInfo: emptyPropertyInfo,
      companyInfo: emptyCompanyInfo,
      confrontantes: [],
      selectedIds: [],
      orderedVertices: [],
      step: 'result',
    },
  });
}

async function showList() {
  const actions = { onOpen: vi.fn(), onBack: vi.fn(), onProjectsChanged: vi.fn() };
  await render(<OpenProjectScreen {...actions} />);
  return actions;
}

const card = (name: string) => page.getByRole('listitem').filter({ hasText: name });

test('a project is deleted by a second tap on the same button', async () => {
  save('a', 'Gleba A', 2);
  save('b', 'Gleba B', 1);
  const { onProjectsChanged } = await showList();
  await expect.element(page.getByText('2 projetos salvos')).toBeVisible();
  await card('Gleba A').getByRole('button', { name: 'Excluir' }).click();
  // Arming B disarms A, so one project at a time can be confirmed. The quick second click of a
  // double click doesn't confirm: both projects are still stored.
  await card('Gleba B').getByRole('button', { name: 'Excluir' }).dblClick();
  await expect.element(card('Gleba A').getByRole('button', { name: 'Excluir' })).toBeVisible();
  expect(listProjects()).toHaveLength(2);

  await card('Gleba B').getByRole('button', { name: 'Confirmar' }).click();
  await expect.element(page.getByText('1 projeto salvo')).toBeVisible();
  expect(listProjects().map(({ id }) => id)).toEqual(['a']);
  expect(onProjectsChanged).toHaveBeenCalledOnce();
  // The deleted card takes its focused button with it, so the focus has to move to a project that
  // is left.
  expect(document.activeElement).toBe(page.getByRole('button', { name: 'Abrir projeto Gleba A' }).element());
});

test('Enter saves a new name, and a blank one changes nothing', async () => {
  save('a', 'Gleba A', 1);
  const { onOpen } = await showList();
  for (const [typed, name] of [
    ['Fazenda Santa Rita', 'Fazenda Santa Rita'],
    ['   ', 'Fazenda Santa Rita'],
  ] as const) {
    await page.getByRole('button', { name: 'Renomear' }).click();
    // Typed without clicking a field first: the rename field must have the focus, and the typing
    // must replace the old name.
    await userEvent.keyboard(`${typed}{Enter}`);
    await page.getByRole('button', { name: `Abrir projeto ${name}` }).click();
    // Opening reads the project asynchronously, so the call is waited for.
    await expect.poll(() => onOpen.mock.lastCall?.[0].name).toBe(name);
    // Both rounds expect the same name. Without clearing, the call of the first round would
    // satisfy the second.
    onOpen.mockClear();
  }
});

test('the list follows what the store announces', async () => {
  await showList();
  await expect.element(page.getByText('Nenhum projeto salvo ainda')).toBeVisible();
  save('a', 'Gleba A', 1);
  await expect.element(card('Gleba A')).toHaveTextContent('Neste aparelho');
  // Stored again under the same id: the card has to change in place without any action on the
  // screen.
  saveProject({ ...loadProject('a')!, syncStatus: 'synced' });
  await expect.element(card('Gleba A')).toHaveTextContent('Sincronizado');
});
