/*
 * Checks that projects survive renaming, deletion, offline edits on two sides and a sync cut
 * midway. The second side is either another browser context signed in to the same account or
 * `openCloud`, which calls the server's procedures directly with the headers and payload of an
 * upload that the page made. Tests take the network away, change both sides, give it back and
 * compare the list on the device with what was expected or with the cloud. Where both sides
 * changed one project, both versions must remain, one of them marked "conflito".
 */
import { expect, type Page, test } from '@playwright/test';
import {
  cutNetwork,
  expectProjects,
  expectStored,
  openProgram,
  openProjectList,
  signIn,
  signUp,
  startExampleProject,
  syncProjects,
  tap,
} from './road';

// Each device would first put the whole program by, and that takes the machine's time.
test.use({ serviceWorkers: 'block' });

/** Gives the device its network back and waits until it has synced. */
async function reconnect(device: Page) {
  const readSyncTime = () =>
    device.evaluate(() =>
      Object.entries(localStorage).find(([key]) => key.startsWith('velunor:projects:last-sync:')),
    );
  // Has to be read before the network returns, since a sync that ended sooner would leave no
  // difference to wait for.
  const before = await readSyncTime();
  // A device that is still online is first taken offline, so that it too goes through the change
  // that starts a sync.
  await device.context().setOffline(true);
  await device.context().setOffline(false);
  await expect.poll(readSyncTime).not.toEqual(before);
}

test('the list renames and deletes the project that is still open behind it', async ({ page }) => {
  // Leaves by the steps of the project instead of the home screen, so that the project stays open
  // while its card is renamed or deleted.
  const openListBehindProject = async () => {
    await page.getByRole('navigation', { name: 'Etapas' }).getByRole('button', { name: 'Pontos' }).click();
    await tap(page, 'Voltar');
    await tap(page, 'Voltar');
    await tap(page, 'Abrir projeto salvo no dispositivo');
  };
  const returnToProject = async () => {
    await tap(page, 'Voltar');
    await tap(page, 'Voltar');
    await tap(page, 'Abrir conta');
    await tap(page, 'Voltar ao app');
  };
  await openProgram(page);
  await signUp(page);
  await startExampleProject(page);
  await openListBehindProject();
  await renameProject(page, 'Fazenda Modelo', 'Outro nome');
  await returnToProject();
  await expect(page.getByRole('heading', { name: 'Exportar Documentos' })).toBeVisible();
  await openListBehindProject();
  await expectProjects(page, ['Outro nome']);
  await deleteProject(page, 'Outro nome');
  await returnToProject();
  // An empty list here shows that going back to the open project did not save the deleted one
  // again.
  await openProjectList(page);
  await expect(page.getByText('Nenhum projeto salvo ainda')).toBeVisible();
});

test('two devices that edit one project offline both keep their work, and the open one its photos', async ({
  page: phone,
  browser,
}) => {
  const registryCode = (device: Page) => device.getByLabel('CNS do Cartório');
  await openProgram(phone);
  const email = await signUp(phone);
  await startExampleProject(phone);
  await tap(phone, 'Exportar Documentos');
  await tap(phone, /Continuar para exportação/);
  await tap(phone, 'Adicionar Fotos aos Vértices');
  await phone.getByRole('button', { name: 'Adicionar foto' }).first().click();
  // Listening starts before the tap that opens the chooser, so the event can't be missed.
  const chooser = phone.waitForEvent('filechooser');
  await tap(phone, /álbum/);
  await (await chooser).setFiles('public/icon-192.png');
  await tap(phone, 'Concluir com 1 foto');
  // An edit takes the step along to the cloud; a look alone doesn't.
  await registryCode(phone).fill('654321');
  await expectStored(phone, '"step":"export"', '654321', '"syncStatus":"synced"');

  // A new context has its own storage, so it acts as a second device and gets the project through
  // the account.
  const tablet = await (await browser.newContext()).newPage();
  await openProgram(tablet);
  await signIn(tablet, email);
  await openProjectList(tablet);
  await tap(tablet, 'Abrir projeto Fazenda Modelo (exemplo)');
  await registryCode(tablet).waitFor();
  await tablet.context().setOffline(true);
  await registryCode(tablet).fill('222222');

  // Work goes on while its sync is under way: nothing on the screen may move.
  await registryCode(phone).fill('100000');
  // Holds the first upload while another value is typed. The body of that request was fixed before
  // 111111 was entered, so the answer to it must not put an older value back on the screen. With
  // `times: 1` later uploads pass untouched.
  await phone.route(
    /upsert_user_project/,
    async (route) => {
      await registryCode(phone).fill('111111');
      await expectStored(phone, '111111');
      await route.continue();
    },
    { times: 1 },
  );
  await reconnect(phone);
  await expect(registryCode(phone)).toHaveValue('111111');
  const photos = phone.getByRole('button', { name: 'Gerenciar Fotos (1)' });
  await expect(photos).toBeVisible();

  // The tablet now sends 222222, edited from the state before the phone's 111111. The tablet keeps
  // its value, the phone then takes 222222 into the open project, and 111111 lives on in the copy
  // marked as a conflict, which is opened at the end.
  await reconnect(tablet);
  await expect(registryCode(tablet)).toHaveValue('222222');
  await reconnect(phone);
  await expect(registryCode(phone)).toHaveValue('222222');
  await expect(photos).toBeVisible();
  await tap(phone, 'Novo Projeto');
  await tap(phone, 'Sair do projeto');
  await openProjectList(phone);
  await expect(phone.getByText('2 projetos salvos')).toBeVisible();
  await tap(phone, /Fazenda Modelo .* — conflito/);
  await expect(registryCode(phone)).toHaveValue('111111');
});

/** The account's projects in the cloud, as another device writes them: all with the data of one that `page` sent. */
async function openCloud(page: Page) {
  // Must be listening before the page uploads a project, so callers start this function without
  // awaiting it and await the result after the upload was set off.
  const upload = await page.waitForRequest(/upsert_user_project_rpc/);
  const { authorization = '', apikey = '' } = await upload.allHeaders();
  const pattern = upload.postDataJSON();
  const call = async (procedure: string, data: object) => {
    const address = upload.url().replace('upsert_user_project_rpc', procedure);
    // Sent by the test's own request client and not by the page, so the cloud can still be changed
    // while the page is offline and these calls are not counted by its routes.
    const answer = await page.request.post(address, { headers: { authorization, apikey }, data });
    return answer.json();
  };
  return {
    // Without a revision the save stands for a new project and sends null. The tests pass 1 to
    // edit a project that was saved once.
    save(id: string, name: string, expectedRevision?: number) {
      const project = { ...pattern.p_data.project, id, name, autoName: false };
      return call('upsert_user_project_rpc', {
        ...pattern,
        p_client_project_id: id,
        p_name: name,
        p_data: { ...pattern.p_data, project },
        p_expected_revision: expectedRevision ?? null,
      });
    },
    remove: (id: string) =>
      call('delete_user_project_rpc', { p_client_project_id: id, p_expected_revision: 1 }),
    async listNames(): Promise<string[]> {
      const rows: { name: string; deleted_at: string | null }[] = await call('list_user_projects_rpc', {});
      // Deleted projects still come back as rows with a date of deletion, so they are left out
      // here.
      return rows.filter((row) => !row.deleted_at).map((row) => row.name);
    },
  };
}

async function renameProject(page: Page, name: string, newName: string) {
  // The text is matched as a part of the card, so the name given must fit one card alone: "1 lá"
  // does not occur in "1 apagado lá".
  const card = page.getByRole('listitem').filter({ hasText: name });
  await card.getByRole('button', { name: 'Renomear' }).click();
  await page.getByLabel('Nome do projeto').fill(newName);
  await page.keyboard.press('Enter');
}

async function deleteProject(page: Page, name: string) {
  const card = page.getByRole('listitem').filter({ hasText: name });
  await card.getByRole('button', { name: 'Excluir' }).click();
  await card.getByRole('button', { name: 'Confirmar' }).click();
}

/** Runs a sync as the network comes back, cut once at one of its calls; tells whether there was such a call. */
async function syncWithCut(page: Page, cutCall: number, place: 'before' | 'after'): Promise<boolean> {
  // Covers the check of the user and the procedures that list, save and delete projects, so each
  // of them can be the call that is cut.
  const syncCalls = /auth\/v1\/user$|user_projects?_rpc/;
  let calls = 0;
  await page.route(syncCalls, async (route) => {
    calls += 1;
    if (calls !== cutCall) return route.continue();
    // Lets the server carry out the call, then drops the answer. The page sees the same failure as
    // with "before", though the change was made.
    if (place === 'after') await route.fetch();
    return route.abort();
  });
  const started = page.waitForRequest(syncCalls);
  await page.context().setOffline(false);
  // Without this wait the button could be found enabled before the sync had begun.
  await started;
  await expect(page.getByRole('button', { name: 'Sincronizar projetos' })).toBeEnabled();
  await page.unroute(syncCalls);
  return calls >= cutCall;
}

test.describe('a connection cut at any call of a sync loses and doubles nothing', () => {
  // Odd and even positions run as separate tests, and together they reach each call of a sync. If
  // a sync made four calls, the odd test would cut 1 and 3 and stop after trying 5; the even one
  // would cut 2 and 4 and stop after 6.
  for (const [place, firstCall] of [
    ['before', 1],
    ['before', 2],
    ['after', 1],
    ['after', 2],
  ] as const) {
    const calls = firstCall === 1 ? 'first, third and so on' : 'second, fourth and so on';
    test(`${place} the server acts, ${calls}`, { tag: '@long' }, async ({ page }) => {
      test.slow();
      // Long lists draw only what the window shows.
      await page.setViewportSize({ width: 390, height: 12_000 });
      await openProgram(page);
      await signUp(page);
      const opening = openCloud(page);
      await startExampleProject(page);
      const cloud = await opening;
      await page.reload();
      await openProjectList(page);
      // Removes the example, so the expected names can start from an empty list.
      await deleteProject(page, 'Fazenda Modelo');

      const expected: string[] = [];
      let wasCut = true;
      for (let call = firstCall; wasCut; call += 2) {
        // The number of the round in front keeps its names apart from those of earlier rounds,
        // whose projects stay in the list.
        const id = (name: string) => `${call} ${name}`;
        const names = ['aqui', 'nos dois', 'lá', 'apagado aqui', 'apagado lá'];
        await Promise.all(names.map((name) => cloud.save(id(name), id(name))));
        // Brings the five projects to the device before the network goes, so that both sides edit
        // from the same revision.
        await syncProjects(page);
        await page.context().setOffline(true);
        await cloud.save(id('nos dois'), id('nos dois, editado lá'), 1);
        await cloud.save(id('lá'), id('lá, editado'), 1);
        await cloud.remove(id('apagado lá'));
        await renameProject(page, id('aqui'), id('aqui, editado'));
        await renameProject(page, id('nos dois'), id('nos dois, editado aqui'));
        await renameProject(page, id('apagado lá'), id('apagado lá, editado aqui'));
        await deleteProject(page, id('apagado aqui'));

        wasCut = await syncWithCut(page, call, place);
        if (place === 'after') {
          // After a lost answer the page also starts afresh, so recovery must rest on what the
          // device stored, not on memory.
          await page.reload();
          await openProjectList(page);
        }
        // An undisturbed sync has to finish what the cut one left half done.
        await syncProjects(page);
        // Five names are added per round. "apagado aqui" is missing because its deletion holds,
        // while "apagado lá" returns as a conflict because it was edited here after being deleted
        // there.
        expected.push(
          id('aqui, editado'),
          id('apagado lá, editado aqui — conflito'),
          id('lá, editado'),
          id('nos dois, editado aqui'),
          id('nos dois, editado lá — conflito'),
        );
        const cloudNames = await cloud.listNames();
        // Cuts off what follows the word "conflito" in a name, so the comparison doesn't depend on
        // it.
        expect(cloudNames.map((name) => name.replace(/(conflito) .*/, '$1')).sort()).toEqual(
          expected.toSorted(),
        );
        await expectProjects(page, cloudNames);
        await expect(page.getByText('Sincronizado', { exact: true })).toHaveCount(cloudNames.length);
      }
    });
  }
});

test.describe(() => {
  // `cutNetwork` waits for a service worker that controls the page, so the block set for the other
  // tests is lifted in this group.
  test.use({ serviceWorkers: 'allow' });

  test('a start without a network keeps the user and the projects until the user signs out', async ({
    page,
  }) => {
    await openProgram(page);
    await expect(page.getByRole('heading', { name: 'Entrar no Velunor' })).toBeVisible();
    await signUp(page);
    await startExampleProject(page);
    await cutNetwork(page);
    await page.reload();
    await openProjectList(page);
    await expectProjects(page, ['Fazenda Modelo (exemplo)']);
    await syncProjects(page);
    await expect(page.getByText('Sem internet. Os projetos continuam salvos neste aparelho.')).toBeVisible();
    await page.context().setOffline(false);
    // Nobody taps the button this time: the return of the network must start the sync by itself.
    await expect(page.getByText('Projetos sincronizados.')).toBeVisible();
    await tap(page, 'Voltar');
    await tap(page, 'Voltar');
    await expect(page.getByText('Minha Conta')).toBeVisible();

    await page.context().setOffline(true);
    await tap(page, 'Abrir conta');
    await tap(page, /Sair da conta/);
    await expect(page.getByRole('heading', { name: 'Entrar no Velunor' })).toBeVisible();
    // Reloading while still offline shows that the sign-out was kept on the device and did not
    // need the server.
    await page.reload();
    await expect(page.getByRole('heading', { name: 'Entrar no Velunor' })).toBeVisible();
  });
});
