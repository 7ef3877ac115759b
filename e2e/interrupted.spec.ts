/*
 * Breaks off work at awkward moments and checks that nothing typed is lost. Windows of one context
 * share their storage, so a second page stands for another window of the same user, and a reload
 * for a page that the phone threw away. Several reloads follow a fill at once, without waiting for
 * it to be stored: that haste is what is being tested. Where a later step needs the stored state,
 * expectStored waits for it first.
 */
import { expect, type Locator, type Page, test } from '@playwright/test';
import {
  expectStored,
  openProgram,
  openProjectList,
  openPropertyInfo,
  signOut,
  signUp,
  startExampleProject,
  tap,
} from './road';

test.use({ serviceWorkers: 'block' });

const wizardDot = (page: Page, name: string) =>
  page.getByRole('navigation', { name: 'Etapas' }).getByRole('button', { name }).click();

/** Types from within the page: the driver's own typing comes late in a busy machine. */
function typeAt(moment: number, field: Locator, text: string) {
  return field.evaluate(
    async (input: HTMLInputElement, [at, typed]) => {
      // Both windows get a moment on the clock and not a delay, so the time the driver takes to
      // reach each of them does not count. A moment that has passed fires at once.
      await new Promise((resolve) => setTimeout(resolve, at - Date.now()));
      // Calls the browser's own setter. A library such as React puts its own value property on the
      // element, and a plain assignment through it would make the event below look like no change.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(input, typed);
      // It has to bubble, since a listener may sit higher up than the input.
      input.dispatchEvent(new InputEvent('input', { bubbles: true }));
    },
    [moment, text] as const,
  );
}

async function reopenExample(page: Page) {
  await openProjectList(page);
  await tap(page, 'Abrir projeto Fazenda Modelo (exemplo)');
}

test('one project open in two windows: each sees the other’s work, and two edits at once both stay', async ({
  page: first,
  context,
}) => {
  await openProgram(first);
  await signUp(first);
  await startExampleProject(first);
  await openPropertyInfo(first);
  // The second window opens the project from storage, so the step must be written before it looks.
  await expectStored(first, '"step":"property-info"');

  const second = await context.newPage();
  await openProgram(second);
  await reopenExample(second);
  await second.getByLabel('Matrícula').fill('99.999');
  await expect(first.getByLabel('Matrícula')).toHaveValue('99.999');
  await first.getByLabel('Comarca').fill('Barreiras');
  await expect(second.getByLabel('Comarca')).toHaveValue('Barreiras');
  // The second window took over the first one's 'Comarca' and must not have lost its own
  // 'Matrícula' in doing so.
  await expect(second.getByLabel('Matrícula')).toHaveValue('99.999');

  // Both type before either is stored; whose write the other sees in time is chance.
  const moment = Date.now() + 1500;
  await Promise.all([
    typeAt(moment, first.getByLabel('Comarca'), 'Altamira'),
    typeAt(moment + 50, second.getByLabel('Comarca'), 'Xingu'),
  ]);
  for (const typed of ['Altamira', 'Xingu']) await expectStored(first, typed);
  // Neither window has its text replaced under the user's hands, although both texts are stored.
  await expect(first.getByLabel('Comarca')).toHaveValue('Altamira');
  await expect(second.getByLabel('Comarca')).toHaveValue('Xingu');
  await first.reload();
  await openProjectList(first);
  // Two texts for one field need at least two projects. Which window saw the other's write in time
  // decides whether there is a third.
  await expect(first.getByText(/[23] projetos salvos/)).toBeVisible();
});

test('whoever leaves the wizard at once, or is thrown out of it, finds all that was typed', async ({
  page,
  context,
}) => {
  await openProgram(page);
  await signUp(page);
  await startExampleProject(page);
  await openPropertyInfo(page);
  await page.getByLabel('Matrícula').fill('12.345');
  // Leaves the form straight after typing, with no wait for it to be stored.
  await wizardDot(page, 'Importar');
  await tap(page, 'Voltar');
  await tap(page, 'Abrir projeto salvo no dispositivo');
  await tap(page, 'Abrir projeto Fazenda Modelo (exemplo)');
  await expect(page.getByLabel('Matrícula')).toHaveValue('12.345');
  await wizardDot(page, 'Pontos');
  await tap(page, 'Renomear P1', true);
  await page.getByLabel('Editar nome do ponto').fill('Marco da porteira');
  // The name is still being edited and was not confirmed. Going back has to store it all the same.
  await page.goBack();
  await expect(page.getByRole('heading', { name: 'Abrir projeto salvo' })).toBeVisible();
  await expectStored(page, 'Marco da porteira');

  await tap(page, 'Voltar');
  await tap(page, 'Criar projeto manual digitando vértices');
  await page.getByLabel('E (m)').fill('421500');
  await page.getByLabel('N (m)').fill('8449800');
  // Enter adds the first vertex. A memorial needs three, so after the reload two are missing, and
  // the half-typed 4216 must be back in its field as well.
  await page.keyboard.press('Enter');
  await page.getByLabel('E (m)').fill('4216');
  await page.reload();
  await tap(page, 'Novo Projeto', true);
  await tap(page, 'Criar projeto manual digitando vértices');
  await expect(page.getByText('Memorial: faltam 2')).toBeVisible();
  await expect(page.getByLabel('E (m)')).toHaveValue('4216');

  const second = await context.newPage();
  await openProgram(second);
  await startExampleProject(second);
  // Typed in the first window while the second has another project open. When the second leaves
  // that project for the manual one, it has to find this text and the vertex added before.
  await page.getByLabel('N (m)').fill('8449');
  await tap(second, 'Início');
  await tap(second, 'Sair do projeto');
  await tap(second, 'Novo Projeto', true);
  await tap(second, 'Criar projeto manual digitando vértices');
  await expect(second.getByLabel('N (m)')).toHaveValue('8449');
  await expect(second.getByText('Memorial: faltam 2')).toBeVisible();
});

test('photos and their notes outlast a page that the phone throws away', async ({ page }) => {
  await openProgram(page);
  await signUp(page);
  await startExampleProject(page);
  await tap(page, 'Exportar Documentos');
  await tap(page, /Continuar para exportação/);
  await tap(page, 'Adicionar Fotos aos Vértices');
  await page.getByRole('button', { name: 'Adicionar foto' }).first().click();
  // The wait starts before the tap that opens the chooser, or the event could be missed.
  const chooser = page.waitForEvent('filechooser');
  await tap(page, /álbum/);
  // The path is relative to the directory from which the tests are run.
  await (await chooser).setFiles('public/icon-192.png');
  await page.getByLabel('Observação').first().fill('Marco de concreto');
  await page.reload();
  await reopenExample(page);
  await expect(page.getByLabel('Observação').first()).toHaveValue('Marco de concreto');

  // Opened once more from the list while it is still open.
  await tap(page, 'Voltar', true);
  await wizardDot(page, 'Importar');
  await tap(page, 'Voltar', true);
  await tap(page, 'Abrir projeto salvo no dispositivo');
  await tap(page, 'Abrir projeto Fazenda Modelo (exemplo)');
  // One photo after opening the project twice: it was neither lost nor doubled.
  await expect(page.getByRole('button', { name: 'Gerenciar Fotos (1)' })).toBeVisible();
});

test('opening a project of another company leaves the user’s own alone', async ({ page }) => {
  const company = page.getByLabel('Nome da empresa');
  await openProgram(page);
  await signUp(page);
  await startExampleProject(page);
  await openPropertyInfo(page);
  // An example that nobody changed would give way to the next one.
  await page.getByLabel('Matrícula').fill('12.345');
  await expectStored(page, '12.345');
  await page.reload();
  await startExampleProject(page);
  await openPropertyInfo(page);
  // The first project was stored without a company, while this one gets a name that the user's
  // next projects should start with.
  await company.fill('Topografia Beta');
  await page.reload();
  await openProjectList(page);
  // Both projects match the name. The last in the list is the older one, as its empty company
  // shows. Opening it must not empty what the user keeps, which the next example proves.
  await page
    .getByRole('button', { name: /^Abrir projeto Fazenda/ })
    .last()
    .click();
  await expect(company).toHaveValue('');
  await page.reload();
  await startExampleProject(page);
  await openPropertyInfo(page);
  await expect(company).toHaveValue('Topografia Beta');
});

test('a page that the phone throws away goes on where it was, for the same user only', async ({ page }) => {
  await openProgram(page, true);
  await signUp(page);
  await startExampleProject(page);
  await openPropertyInfo(page);
  await page.getByLabel('Matrícula').fill('12.345');
  // No project is opened from the list afterwards: the page itself must return to the form.
  await page.reload();
  await expect(page.getByLabel('Matrícula')).toHaveValue('12.345');
  await page.getByLabel('Município').fill('Barreiras');
  await tap(page, 'Adicionar Confrontantes');
  await page.getByRole('combobox').first().fill('Estrada');
  await page.reload();
  await expect(page.getByRole('combobox').first()).toHaveValue('Estrada');
  // The step back has to work even though the page was loaded anew in between.
  await page.goBack();
  await expect(page.getByLabel('Matrícula')).toBeVisible();

  // The program that its user starts anew, here in another window, begins at home.
  const another = await page.context().newPage();
  await another.goto('/');
  await expect(another.getByRole('button', { name: 'Ver um exemplo pronto' })).toBeVisible();
  // The sign-out happens in the other window. The first page still has its place in the form, but
  // after the reload it belongs to a different user and must begin at home.
  await signOut(another);
  await signUp(another);
  await page.reload();
  await expect(page.getByRole('button', { name: 'Ver um exemplo pronto' })).toBeVisible();
  await expect(page.getByLabel('Matrícula')).toHaveCount(0);
});

test('the window that is left can go on with the drawing of one that was closed', async ({
  page: first,
  context,
}) => {
  const openEditor = async (page: Page) => {
    await tap(page, 'Novo Projeto', true);
    await tap(page, /Projeto CAD/);
    await expect(page.getByRole('heading', { name: 'Projeto CAD' })).toBeVisible();
  };
  // Counts the drawings in the storage that the windows share, so either page can be asked.
  const expectKept = (page: Page, count: number) =>
    expect
      .poll(() =>
        page.evaluate(() => Object.keys(localStorage).filter((key) => /:cad:drawing:/.test(key)).length),
      )
      .toBe(count);
  await openProgram(first);
  await signUp(first);
  await openEditor(first);
  await first.touchscreen.tap(100, 180);
  // Waits until the first drawing is stored, so that the second window has one to leave alone.
  await expectKept(first, 1);

  const second = await context.newPage();
  await openProgram(second);
  await openEditor(second);
  // Three corners are enough for an area. The first window has a single point, so an area
  // appearing there later can only come from this drawing.
  for (const [x, y] of [
    [100, 180],
    [300, 180],
    [300, 400],
  ] as const)
    await second.touchscreen.tap(x, y);
  await expect(second.getByText(/ ha · /)).toBeVisible();
  // A second entry means that the new window began a drawing of its own and did not write over the
  // open one.
  await expectKept(second, 2);
  await second.close();

  await first.bringToFront();
  await tap(first, 'Voltar');
  await tap(first, /Projeto CAD/);
  // The choice is offered once the window that held the other drawing is closed.
  await tap(first, 'Abrir o outro');
  await expect(first.getByText(/ ha · /)).toBeVisible();
  // Changing to the other drawing removes neither: the single point is still kept beside it.
  await expectKept(first, 2);
});
