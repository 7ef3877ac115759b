/*
 * Follows a farm from the search to its dossier and on to the list of watched farms. Both tests
 * put the farm on that list through openDossier and reload before they look at it, so the list
 * must have been kept. The first then brings news, cuts the network and ends on the map. The
 * second connects an alert account and hands the phone to another user.
 */
import { expect, type Page, test } from '@playwright/test';
import { openProgram, signOut, signUp, tap } from './road';

async function openDossier(page: Page) {
  await tap(page, 'Abrir camada CAR');
  await tap(page, 'Buscar imóvel CAR ou SIGEF');
  const search = page.getByRole('dialog', { name: 'Localizar imóvel' });
  await search.getByLabel('Buscar imóvel').fill('Fazenda Modelo');
  await page.keyboard.press('Enter');
  await search
    .getByRole('button', { name: /Fazenda Modelo/ })
    .first()
    .click();
  await tap(page, 'Abrir dossiê completo da fazenda');
}

test('a property is watched from its dossier, and its news are told and shown on the map', async ({
  page,
}) => {
  await openProgram(page);
  await signUp(page);
  await openDossier(page);
  await expect(page.getByText('EXTRAÇÃO AUTORIZADA (lavra ativa)')).toBeVisible();
  await tap(page, 'Monitorar esta fazenda');
  await tap(page, 'Fechar dossiê');

  await page.reload();
  const tile = page.getByRole('button', { name: 'Abrir monitoramento das minhas fazendas' });
  await expect(tile).toContainText('1 fazenda vigiada');
  await tile.click();
  await tap(page, '⟳ Verificar agora');
  // Either wording will do, as long as the check covered the one farm.
  await expect(page.getByText(/em 1 fazenda\(s\)|1 fazenda\(s\) verificada/)).toBeVisible();

  // The next day's news: what the device keeps is old by then.
  await page.request.get('/world/control?set=anm:edition:2');
  await page.evaluate(() => {
    // Object.keys returns a finished array, so removing entries during the loop skips none.
    for (const key of Object.keys(localStorage)) {
      if (key.startsWith('velunor:dossie:')) localStorage.removeItem(key);
    }
  });
  await tap(page, '⟳ Verificar agora');
  await expect(page.getByText(/Novo processo minerário/)).toBeVisible();
  // Offline the check must admit that it failed, while the dossier still opens from what the check
  // before stored, with the date of its consultation. The order matters: the kept dossiers were
  // removed above, and only a check with a network brings one back.
  await page.context().setOffline(true);
  await tap(page, '⟳ Verificar agora');
  await expect(page.getByText('Não foi possível verificar agora — tente com internet.')).toBeVisible();
  await tap(page, /^Abrir dossiê de Fazenda Modelo/);
  await expect(page.getByText('EXTRAÇÃO AUTORIZADA (lavra ativa)').first()).toBeVisible();
  await expect(page.getByText(/consultado \d\d\/\d\d\/\d{4}/).first()).toBeVisible();
  await page.goBack();
  await page.context().setOffline(false);
  await tap(page, '🛰 VER NO MAPA');
  await expect(page.getByRole('toolbar', { name: 'Modo do mapa' })).toBeVisible();
});

test('a refused login is said to be one, and the next user of the phone inherits neither login nor farms', async ({
  page,
}) => {
  await openProgram(page);
  await signUp(page);
  await openDossier(page);
  await tap(page, 'Monitorar esta fazenda');
  await tap(page, 'Fechar dossiê');
  await page.reload();
  const centre = 'Abrir monitoramento das minhas fazendas';
  await tap(page, centre);
  await tap(page, /Ativar alertas de DESMATAMENTO/);
  await page.getByRole('textbox', { name: 'E-mail' }).fill('ana@exemplo.br');
  await page.getByRole('textbox', { name: 'Senha' }).fill('errada');
  await tap(page, 'Conectar', true);
  await expect(page.getByText('não aceitou este e-mail com esta senha')).toBeVisible();
  // Only the password is typed again: the form has to keep the e-mail after a refusal.
  await page.getByRole('textbox', { name: 'Senha' }).fill('certa');
  await tap(page, 'Conectar', true);
  await expect(page.getByText('MapBiomas Alerta conectado')).toBeVisible();
  await tap(page, 'Fechar central de alertas');

  // The same browser storage serves both users. An empty list and the renewed offer to connect
  // show that neither the farm nor the login was passed on.
  await signOut(page);
  await signUp(page);
  await tap(page, centre);
  await expect(page.getByText('Nenhuma fazenda vigiada ainda')).toBeVisible();
  await expect(page.getByText(/Ativar alertas de DESMATAMENTO/)).toBeVisible();
  await tap(page, 'Abrir o satélite');
  await expect(page.getByText('Toque em “Buscar imóvel”, marcado acima')).toBeVisible();
});
