/*
 * Playwright tests of searching registered properties and embargoes and of the map layers that
 * show them. Apart from the embargo test, each one first reads a property's code out of the
 * published data and hands it to the search. The search brings the property to the middle of the
 * view, and several tests then tap fixed pixels there, so the search has to come before those
 * taps. One test also switches faults on and off in the data source to see what is said and
 * whether a new try works.
 */
import { readFileSync } from 'node:fs';
import { expect, type Page, test } from '@playwright/test';
import { joinPages, readPdf } from '../src/documents/pdf.testkit';
import { cutNetwork, openProgram, signUp, tap } from './road';

interface Parcel {
  code: string;
  name: string;
  /**
   * Longitude and latitude, in degrees, of the first point of the property's outline, not of its
   * middle.
   */
  lon: number;
  lat: number;
}

/** Somewhere on the farm of the example. */
const farm = { lat: -2.4775, lon: -48.486 };

/** A property as the published data have it. */
async function findParcel(page: Page, wanted: string): Promise<Parcel> {
  // Asks for the data directly instead of through the page's own code, so the tests need no code
  // written into them.
  const read = async (file: string) => (await page.request.get(`/world/publishedData/car/${file}`)).json();
  const { layers } = await read('manifest.json');
  for (const { file, bbox } of layers[0].chunks) {
    // A box is west, south, east, north. Chunks whose box doesn't hold the farm are skipped
    // without being fetched: at longitude -48.486 a box that begins at -48.4 is passed over.
    if (farm.lon < bbox[0] || farm.lon > bbox[2] || farm.lat < bbox[1] || farm.lat > bbox[3]) continue;
    for (const { properties, geometry } of (await read(file)).features) {
      if (properties.nome_imovel !== wanted) continue;
      // The first ring of a polygon is its outer one, and each position has longitude first.
      const [lon, lat] = geometry.coordinates[0][0];
      return { code: properties.cod_imovel, name: properties.nome_imovel, lon, lat };
    }
  }
  // Fails here with the name that is missing, which says more than a later search without results.
  throw new Error(`${wanted} is not published`);
}

async function openMap(page: Page) {
  await tap(page, 'Abrir camada CAR');
  await expect(page.getByRole('toolbar', { name: 'Modo do mapa' })).toBeVisible();
}

/**
 * Returns the locator of the sheet, not a snapshot of it. It is looked up anew at each use, so a
 * caller can go on reading it after the results have changed.
 */
async function search(page: Page, text: string, filter = 'Todos') {
  await tap(page, 'Buscar imóvel CAR ou SIGEF');
  const sheet = page.getByRole('dialog', { name: 'Localizar imóvel' });
  await sheet.getByRole('button', { name: filter, exact: true }).click();
  await sheet.getByLabel('Buscar imóvel').fill(text);
  await page.keyboard.press('Enter');
  return sheet;
}

const card = (page: Page) => page.getByRole('region', { name: /Declaratório|Certificado/ });
/**
 * Viewport pixels. `beside` lies 140 pixels straight below this point.
 */
const middle = { x: 195, y: 420 };
/** A neighbour of the property that the search shows in the middle. */
const beside = { x: 195, y: 560 };

test('a property is found by its code, its neighbours are seen, and one becomes a project', async ({
  page,
}) => {
  await openProgram(page);
  await signUp(page);
  await openMap(page);
  const { code, name } = await findParcel(page, 'Fazenda Modelo');
  const sheet = await search(page, code, 'SIGEF');
  await expect(sheet.getByText('Código CAR detectado — busquei em Todos.')).toBeVisible();
  await sheet.getByRole('button', { name: `${name} CAR` }).click();
  await expect(card(page)).toContainText(name);
  await expect(card(page)).toContainText('Área (fonte)');
  await tap(page, 'Fechar ficha de feição');

  // A tap beside the property means its neighbour, as soon as the parcels of the view are there, and draws nothing.
  await expect(async () => {
    await page.touchscreen.tap(beside.x, beside.y);
    await expect(card(page)).toBeVisible({ timeout: 1000 });
  }).toPass();
  await expect(card(page)).not.toContainText(name);

  // The card opens under the finger, which touches nothing on it.
  await tap(page, 'Fechar ficha de feição');
  await page.touchscreen.tap(middle.x, middle.y);
  await expect(card(page)).toContainText(name);
  await page.waitForTimeout(500);
  await expect(page.getByText(/Dossiê da fazenda|Montando o relatório/)).toHaveCount(0);
  await tap(page, 'Fechar ficha de feição');
  await page.touchscreen.tap(beside.x, beside.y);
  const neighbour = await card(page).getByRole('heading').first().innerText();
  await tap(page, 'Usar esta geometria como projeto');
  await expect(page.getByText('Pontos Encontrados')).toBeVisible();
  // The heading ends with the kind of registration, which the project's name lacks: "X
  // Declaratório" is looked for as "X".
  await expect(page.getByText(neighbour.replace(/ Declaratório$/, ''))).toBeVisible();
});

test('a region downloaded before driving out answers the same without a network', async ({ page }) => {
  test.slow(); // the whole program is put by first
  await openProgram(page);
  await signUp(page);
  await openMap(page);
  const { code, name } = await findParcel(page, 'Fazenda Modelo');
  await (await search(page, code)).getByRole('button', { name: `${name} CAR` }).click();
  await tap(page, 'Fechar ficha de feição');
  await tap(page, 'Abrir pacotes offline');
  // The package covers the area in sight, so the property has to be found and centred first.
  await tap(page, 'Baixar área visível');
  // What stops the download comes under the second of two taps.
  await page.getByRole('button', { name: 'Confirmar download' }).dblclick();
  await expect(page.getByText(/^Pacote baixado — .* imóveis/)).toBeVisible();

  await cutNetwork(page);
  await page.reload();
  await openMap(page);
  await expect(page.getByText('Sem internet — usando dados disponíveis no aparelho')).toBeVisible();
  // Words instead of the code this time, answered from the downloaded package.
  const sheet = await search(page, 'modelo porto');
  // An answer without a network has to name the sources that it couldn't ask, so that no result
  // isn't taken for no embargo.
  await expect(sheet.getByText('Não verificado agora: embargos do IBAMA, glebas do Pará.')).toBeVisible();
  await sheet.getByRole('button', { name: `${name} CAR` }).click();
  await expect(card(page)).toContainText(name);
  await tap(page, 'Fechar ficha de feição');
  // The search has put the property on the map as an imported feature. It is taken off so that the
  // tap below can only be answered by the parcels of the package.
  await tap(page, 'Remover feições importadas');
  await tap(page, 'Selecionar');
  // The parcels of the view are read anew.
  await expect(async () => {
    await page.touchscreen.tap(middle.x, middle.y);
    await expect(card(page)).toBeVisible({ timeout: 1000 });
  }).toPass();
  await expect(card(page)).toContainText(name);
  await tap(page, 'Usar esta geometria como projeto');
  await expect(page.getByText('Pontos Encontrados')).toBeVisible();
});

test('a parcel takes the place of a drawing only when the user agrees, and a shown project leaves it there', async ({
  page,
}) => {
  await openProgram(page);
  await signUp(page);
  await openMap(page);
  const { code, name } = await findParcel(page, 'Fazenda Modelo');
  await tap(page, 'Desenhar', true);
  for (const [x, y] of [
    [120, 330],
    [280, 340],
    [250, 500],
  ] as const) {
    await page.touchscreen.tap(x, y);
    await page.waitForTimeout(400); // two taps in a row mean something else
  }
  const drawing = page.getByRole('button', { name: 'Usar esta área como projeto' });
  // The first press only asks. The second half of a double tap must not count as the answer, so
  // the question is still open and the three corners are still there.
  await page.getByRole('button', { name: 'Limpar todos os pontos' }).dblclick();
  await expect(page.getByRole('button', { name: 'Confirmar limpeza' })).toBeVisible();
  await expect(drawing).toContainText('3 vért');
  await (await search(page, code)).getByRole('button', { name: `${name} CAR` }).click();
  await tap(page, /Editar a geometria/);
  await tap(page, 'Manter o desenho');
  // Other work has taken the question of the first press back.
  await expect(page.getByRole('button', { name: 'Limpar todos os pontos' })).toBeVisible();

  await tap(page, 'Usar esta geometria como projeto');
  await expect(page.getByText('Pontos Encontrados')).toBeVisible();
  await tap(page, 'Voltar');
  // The button means the project in sight. The drawing is still there, or nobody would be asked for its room.
  await expect(drawing).toContainText('14 vért');
  await tap(page, 'Editar geometria importada');
  // The property now takes the place of the drawing: the imported feature is gone, but its 14
  // vertices remain as the drawing.
  await tap(page, 'Substituir');
  await expect(page.getByText('1 imóvel importado')).toBeHidden();
  await expect(drawing).toContainText('14 vért');
});

test('what could not be read is said, and read at the next try', async ({ page }) => {
  await openProgram(page);
  await signUp(page);
  await openMap(page);
  const { code, name } = await findParcel(page, 'Fazenda Modelo');
  // Takes a comma-separated list of path and kind of fault, joined by a colon. A call replaces the
  // list of the one before: the index answers again once only the chunks are set.
  const fail = (faults: string) => page.request.get(`/world/control?set=${faults}`);
  // Set before the search, which is when the index is asked for.
  await fail('publishedData/car/car-lookup-index:fail,ibama:nonsense');
  const sheet = await search(page, code);
  await expect(
    sheet.getByText('A busca não está disponível agora. Tente de novo com internet.'),
  ).toBeVisible();
  await expect(sheet.getByText(/^Não verificado agora: CAR\. Embargos não têm este código/)).toBeVisible();

  // Now the index can be read but the outlines can't, so the property is found and only its
  // geometry is missing.
  await fail('publishedData/car/chunks:nonsense');
  await page.waitForTimeout(5000); // a failed index is asked for again after this time
  await tap(page, 'Localizar');
  await sheet.getByRole('button', { name: `${name} CAR` }).click();
  await expect(sheet.getByText('Não foi possível carregar a geometria deste imóvel.')).toBeVisible();

  await fail('');
  // The same button without a reload: a failed read must not be remembered as the answer.
  await sheet.getByRole('button', { name: `${name} CAR` }).click();
  await tap(page, 'Fechar ficha de feição');
  await fail('publishedData/sigef/chunks:fail');
  await tap(page, 'Abrir camadas do mapa');
  await page.getByRole('switch', { name: 'Ativar SIGEF — Parcela' }).click();
  await tap(page, 'Fechar painel de camadas');
  const notice = page.getByRole('button', { name: 'Não foi possível ler tudo nesta área: SIGEF — Parcela.' });
  await expect(notice).toBeVisible();
  await fail('');
  // The notice is itself the button for another try, and the counts appear once both registries
  // have been read.
  await notice.click();
  await expect(page.getByText(/^Nesta área: \d+ imóveis \(CAR\), \d+ imóveis \(SIGEF\)/)).toBeVisible();
});

test('the deforestation report of a property names it and the years in which it was cleared', async ({
  page,
}) => {
  await openProgram(page);
  await signUp(page);
  await openMap(page);
  const { code, name } = await findParcel(page, 'Fazenda Modelo');
  await (await search(page, code)).getByRole('button', { name: `${name} CAR` }).click();
  // Not awaited here, since the download begins only with the tap below and the test would wait
  // for it in vain.
  const download = page.waitForEvent('download');
  await tap(page, 'Gerar relatório de desmatamento e embargos em PDF');
  const file = await download;
  expect(file.suggestedFilename()).toMatch(/^relatorio-desmatamento-\d{4}-\d\d-\d\d\.pdf$/);
  const pages = await readPdf(new Uint8Array(readFileSync(await file.path())));
  // The name has to be on the first page, while the passage about clearing after 2008 may stand on
  // any page.
  expect(pages[0]?.text).toContain(name);
  expect(joinPages(pages)).toContain('Passivo ambiental posterior a 2008');
});

test('an embargo found by a name is outlined, a tap on it draws nothing, and its dossier is the farm’s', async ({
  page,
}) => {
  await openProgram(page);
  await signUp(page);
  await tap(page, 'Abrir mapa e satélite');
  // A name together with a number. The number isn't searched and the sheet says so, but the name
  // must still find the embargo.
  const sheet = await search(page, 'João Seabra 529.982.247-25');
  await expect(sheet.getByText(/^CPF e CNPJ não são buscados/)).toBeVisible();
  await sheet.getByRole('button', { name: /JOÃO SEABRA/ }).click();
  const embargo = page.getByRole('region', { name: 'Embargo TAD 155696' });
  await expect(embargo).toContainText('Geometria apenas de referência');
  // Closes the card that the search opened, so that the one seen next can only come from the tap
  // on the outline.
  await page.keyboard.press('Escape');
  await expect(embargo).toBeHidden();
  await expect(async () => {
    await page.touchscreen.tap(195, 422);
    await expect(embargo).toBeVisible({ timeout: 1000 });
  }).toPass();
  await tap(page, 'Abrir dossiê completo da fazenda');
  // The dialog bears the name of the farm, not that of the person or the number of the embargo.
  await expect(page.getByRole('dialog', { name: 'Sítio Água Branca' })).toBeVisible();
});
