/*
 * Follows a review of a farm's past imagery: finding the farm on the map, playing and comparing
 * dated pictures, drawing or importing cleared areas, and reopening the work later. The helpers
 * lean on each other's place on the screen: `openMap` starts from home and ends at the farm's
 * card, `openSurvey` goes on from there, and the form is opened and closed around work on the map.
 * One test carries the review to a second device, and the other two check which screen comes back
 * after a reload. Taps that draw use fixed screen positions, so they depend on the layout of the
 * page.
 */
import { expect, type Page, test } from '@playwright/test';
import {
  boxOf,
  openProgram,
  openProjectList,
  signIn,
  signUp,
  startExampleProject,
  syncProjects,
  tap,
} from './road';

// Each device would first put the whole program by, and that takes the machine's time.
test.use({ serviceWorkers: 'block', actionTimeout: 20_000 });

const farm = 'Fazenda Modelo';

/**
 * Opens the layer and goes straight on to the search, so callers end with the farm's card shown,
 * from which `openSurvey` can follow.
 */
async function openMap(page: Page) {
  await tap(page, 'Abrir camada CAR');
  await findFarm(page);
}

/** Shows its card. */
async function findFarm(page: Page) {
  await tap(page, 'Buscar imóvel CAR ou SIGEF');
  const sheet = page.getByRole('dialog', { name: 'Localizar imóvel' });
  await sheet.getByRole('button', { name: 'CAR', exact: true }).click();
  await sheet.getByLabel('Buscar imóvel').fill(farm);
  await page.keyboard.press('Enter');
  // More than one result may carry this label, and the first is taken.
  await sheet
    .getByRole('button', { name: `${farm} CAR` })
    .first()
    .click();
}

/**
 * The button stands on the card of a selected property, so a property has to be chosen first.
 */
const openSurvey = (page: Page) => tap(page, 'Abrir levantamento temporal para laudo de exploração seletiva');
const drawing = (page: Page) => page.getByRole('region', { name: 'Desenho do levantamento' });
/** The page with all that is written of the review. */
const form = (page: Page) => page.getByRole('dialog', { name: farm });
const openForm = (page: Page) => tap(page, 'Expandir painel do levantamento');
const closeForm = (page: Page) => tap(page, 'Recolher painel do levantamento');
const timeline = (page: Page) => page.getByRole('dialog', { name: 'Linha do tempo de imagens históricas' });
/**
 * Names the acquisition date of the picture on the map. The tests read it to know which picture is
 * shown, and not merely which one was asked for.
 */
const badge = (page: Page) => page.getByText(/^Imagem histórica · aquisição/);

async function openTimeline(page: Page) {
  await tap(page, 'Abrir linha do tempo de imagens históricas');
  // The total of 22 is part of the pattern, so the wait ends once the full list of pictures has
  // been counted.
  await expect(timeline(page).getByText(/^Imagem \d+ de 22$/)).toBeVisible({ timeout: 40_000 });
}

async function show(page: Page, release: number, date: string) {
  // The escaped dot closes the number: without it, a search for release 12 would also match
  // release 120.
  await timeline(page)
    .getByRole('button', { name: new RegExp(`^Release ${release}\\.`) })
    .click();
  await expect(badge(page)).toContainText(date, { timeout: 30_000 });
}

/**
 * Corners are pixels from the top left of the window, not coordinates on the ground. The polygon
 * stays open; finishing it is left to the caller.
 */
async function drawPolygon(page: Page, corners: [x: number, y: number][]) {
  for (const [x, y] of corners) {
    // Two quick taps are one of another kind, and one just after the review was opened belongs to its button.
    await page.waitForTimeout(500);
    await page.touchscreen.tap(x, y);
  }
}

/**
 * One polygon with its own year and class, and one point. An import of it must take the first and
 * report the second as ignored. The ring ends on its first corner, as GeoJSON demands.
 */
const clearing = {
  type: 'FeatureCollection',
  features: [
    {
      type: 'Feature',
      properties: { ano: 2016, classe: 'Corte raso', nome: 'Talhão 4' },
      geometry: {
        type: 'Polygon',
        coordinates: [
          [
            [-48.487, -2.479],
            [-48.484, -2.479],
            [-48.484, -2.476],
            [-48.487, -2.476],
            [-48.487, -2.479],
          ],
        ],
      },
    },
    { type: 'Feature', properties: {}, geometry: { type: 'Point', coordinates: [-48, -2] } },
  ],
};

test('an expert plays ten years over a farm, and keeps what was cleared, when, and the pictures that show it', {
  tag: '@long',
}, async ({ page, browser }) => {
  test.setTimeout(240_000);
  await openProgram(page);
  const email = await signUp(page);
  await openMap(page);
  await openSurvey(page);
  await expect(page.getByRole('heading', { name: farm })).toBeVisible();

  // Ten years, each picture wholly there before it is called shown.
  await openTimeline(page);
  await tap(page, 'Detalhes e comparação');
  await show(page, 120, '08/08/2014');
  // Keeps the picture of 2014 as the earlier side of the comparison that is opened after the
  // playback.
  await tap(page, 'Usar como anterior');
  await page.getByLabel('Velocidade da sequência temporal').selectOption('Rápida');
  await tap(page, 'Recolher', true);
  // Notes each year named by the badge while the sequence plays, since looking from outside at
  // intervals could miss a short one. "08/08/2014" is kept as "2014". A set drops repeats but
  // keeps the order of first sight, and the window holds it until it is read below. The observer
  // must be in place before playback starts.
  await page.evaluate(() => {
    const seen = new Set<string>();
    Object.assign(window, { seen });
    new MutationObserver(() => {
      const text = /aquisição (\d\d\/\d\d\/\d{4})/.exec(document.body.textContent ?? '')?.[1];
      if (text) seen.add(text.slice(-4));
    }).observe(document.body, { subtree: true, childList: true, characterData: true });
  });
  await tap(page, 'Reproduzir sequência temporal');
  // The longer limit covers most of the sequence, and the last year then gets a wait of its own.
  await expect(badge(page)).toContainText('2024', { timeout: 90_000 });
  await expect(badge(page)).toContainText('2025', { timeout: 30_000 });
  const years = await page.evaluate(() => [...(window as unknown as { seen: Set<string> }).seen]);
  // Twelve years from 2014 + 0 to 2014 + 11, which is 2025. The order counts too, so a skipped
  // year or a jump back fails.
  expect(years).toEqual(Array.from({ length: 12 }, (_, index) => String(2014 + index)));
  // The play button is back, so the sequence stopped by itself at its end.
  await expect(timeline(page).getByRole('button', { name: 'Reproduzir sequência temporal' })).toBeVisible();

  // Two dates side by side, named also when the panel is gone.
  await tap(page, 'Detalhes e comparação');
  await tap(page, 'Comparar antes/depois');
  await expect(page.locator('[data-comparison-ready=true]')).toBeVisible();
  const comparisonWidth = () =>
    page
      .locator('[data-comparison-ready] > :first-child')
      .evaluate((element) => getComputedStyle(element).clipPath);
  // The picture on top is clipped from the right by what the slider leaves over: at 50 half is
  // hidden, at 80 only 20% is.
  await expect.poll(comparisonWidth).toBe('inset(0px 50% 0px 0px)');
  await page.getByLabel('Divisão da comparação').fill('80');
  await expect.poll(comparisonWidth).toBe('inset(0px 20% 0px 0px)');
  await tap(page, 'Fechar imagens históricas');
  await expect(page.getByText('08/08/2014')).toBeVisible();
  await openTimeline(page);

  // The pair becomes the evidence of the newest year that has one, dated.
  await tap(page, /^Revisar 2025/);
  await tap(page, /^Salvar par no levantamento 2025: 18\/08\/2024/);
  await expect(drawing(page)).toBeVisible({ timeout: 60_000 });
  await openForm(page);
  // A locator is looked up anew at each use, so this one also serves after the reload further
  // down.
  const before = form(page).getByRole('img', { name: /^Cena anterior/ });
  await expect(before).toBeVisible({ timeout: 60_000 });
  await expect(form(page).getByText('Comparação antes/depois pronta')).toBeVisible();
  await form(page).getByText('Metadados da cena anterior · identificada').click();
  // A date field holds its value as year, month and day, so 18/08/2024 from the button reads
  // 2024-08-18 here.
  await expect(form(page).getByLabel('Data de aquisição').first()).toHaveValue('2024-08-18');
  await form(page).getByLabel('Cobertura de nuvens (%)').first().fill('130');
  // Moving to another field ends the entry of 130, and the message about the range is expected
  // after that.
  await form(page).getByLabel('Notas da cena').first().focus();
  await expect(form(page).getByText('Informe uma porcentagem de 0 a 100.')).toBeVisible();
  await closeForm(page);

  // What was cleared, drawn on the map and brought from another program.
  await drawing(page).getByLabel('Ano ativo da vetorização').fill('2020');
  await drawing(page).getByLabel('Classe da intervenção').selectOption('Corte raso');
  // Choosing the class must not set the year back, or the polygon would be filed under another
  // one.
  await expect(drawing(page).getByLabel('Ano ativo da vetorização')).toHaveValue('2020');
  await drawPolygon(page, [
    [150, 250],
    [230, 250],
    [230, 330],
  ]);
  await tap(page, 'Concluir o polígono desenhado e adicionar ao ano ativo');
  await expect(drawing(page)).toContainText('1 polígono');
  // Another year is chosen for what comes next: nothing drawn gets another date.
  await tap(page, 'Próximo ano');
  await expect(drawing(page)).toContainText('Ficha de 2021');
  await expect(drawing(page)).not.toContainText('polígono');
  // And the ground is seen as it was then.
  await expect(badge(page)).toContainText('17/08/2021');
  await tap(page, 'Ano anterior');
  await expect(drawing(page)).toContainText('1 polígono');
  await openForm(page);
  // Listening and tapping start together, so the chooser can't open before somebody waits for it.
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    tap(page, 'Importar vetorização pronta (GeoJSON ou KML)'),
  ]);
  await chooser.setFiles({
    name: 'corte.geojson',
    mimeType: 'application/geo+json',
    buffer: Buffer.from(JSON.stringify(clearing)),
  });
  await expect(page.getByText(/^1 polígono\(s\) importado\(s\); 1 item\(ns\) ignorado\(s\)/)).toBeVisible();
  // 2020 is the polygon drawn by hand and 2016 the imported one. The file's own `ano` decides its
  // year, although 2020 was the active year at the import.
  const leftOut = /^2 polígonos ficam fora do relatório: 2016 e 2020/;
  await expect(form(page).getByText(leftOut)).toBeVisible();

  // The last word typed is there after the program was closed at once.
  await form(page).getByLabel('Nome da campanha *').fill('Série do laudo');
  // Follows the typing with no wait between, so the text must already be stored when the page goes
  // away.
  await page.reload();
  await openMap(page);
  await openSurvey(page);
  await openForm(page);
  await expect(form(page).getByText(leftOut)).toBeVisible();
  await expect(form(page).getByLabel('Nome da campanha *')).toHaveValue('Série do laudo');
  // Picks the observation again after the reload, to see that its earlier picture is still found
  // on this device.
  await form(page).getByLabel('Selecionar observação temporal').selectOption({ index: 0 });
  await expect(before).toBeVisible();
  await closeForm(page);

  // It goes with the project to another device; the pictures stay here.
  await tap(page, 'Fechar levantamento temporal');
  await findFarm(page);
  // Turns the farm into a project, which gives the review something to travel with when the list
  // is synced.
  await tap(page, 'Usar esta geometria como projeto');
  await expect(page.getByText('Pontos Encontrados')).toBeVisible();
  await page.reload();
  await openProjectList(page);
  await syncProjects(page);

  const tablet = await (await browser.newContext({ serviceWorkers: 'block' })).newPage();
  await openProgram(tablet);
  await signIn(tablet, email);
  await openProjectList(tablet);
  await tap(tablet, `Abrir projeto ${farm}`);
  await expect(tablet.getByText('Pontos Encontrados')).toBeVisible();
  // Three steps back lead from the opened project to the home screen, where `openMap` begins.
  await tap(tablet, 'Voltar');
  await tap(tablet, 'Voltar');
  await tap(tablet, 'Voltar');
  await openMap(tablet);
  await openSurvey(tablet);
  await openForm(tablet);
  await expect(form(tablet).getByText(leftOut)).toBeVisible();
  // The polygons arrived with the project but the image files did not, and the form has to say so.
  await expect(form(tablet).getByText(/os arquivos não estão neste aparelho/)).toBeVisible();
});

test('a review that the phone throws away opens again, with the polygon that was being drawn', async ({
  page,
}) => {
  // With `true` the stored last place is kept at each load. The default would remove it, and every
  // reload would begin at home.
  await openProgram(page, true);
  await signUp(page);
  await openMap(page);
  await openSurvey(page);
  await drawPolygon(page, [
    [150, 250],
    [230, 250],
    [230, 330],
    [150, 330],
  ]);
  // The offer to finish shows that enough corners are set. It must appear again after the reload,
  // which proves that the open polygon was stored before it was completed.
  await expect(drawing(page)).toContainText('Concluir polígono');
  await page.reload();
  await expect(page.getByRole('heading', { name: farm })).toBeVisible();
  await expect(drawing(page)).toContainText('Concluir polígono');
  await tap(page, 'Concluir o polígono desenhado e adicionar ao ano ativo');
  await expect(drawing(page)).toContainText('1 polígono');
  // With nothing under the finger the next tap still draws, and of the same year.
  await tap(page, 'Ano anterior');
  const year = page.getByLabel('Ano ativo da vetorização');
  // The year is read instead of written down, so the test compares the state before and after the
  // reload without fixing a value.
  const chosen = await year.inputValue();
  await page.reload();
  await expect(year).toHaveValue(chosen);
  // A single corner is enough to show that drawing is still on: the button then counts 1 of the 3
  // that a polygon needs.
  await drawPolygon(page, [[250, 250]]);
  await expect(drawing(page).getByRole('button', { name: 'Toque no mapa — 1/3 pontos' })).toBeVisible();
  await tap(page, 'Fechar levantamento temporal');
  // As when the card was opened: the next tap draws no corner.
  await expect(page.getByRole('button', { name: 'Selecionar', pressed: true })).toBeVisible();
  await page.reload();
  // Waits for the map to be there first. On a page that is still loading, the absence of the
  // review below would prove nothing.
  await expect(page.getByRole('button', { name: 'Buscar imóvel CAR ou SIGEF' })).toBeVisible();
  await expect(drawing(page)).toHaveCount(0);
});

test('a review of the open project opens again after a reload', async ({ page }) => {
  await openProgram(page, true);
  await signUp(page);
  await startExampleProject(page);
  await tap(page, 'Ver no satélite');
  await expect(page.getByText('1 imóvel importado')).toBeVisible();
  // Once the view shows all of it, its middle lies between these corners.
  const corner = (name: string) => boxOf(page.getByText(name, { exact: true }));
  // Compares the heights of two corner labels until they lie over 150 pixels apart, which means
  // the view has closed in on the property. The positions are read again afterwards for the tap.
  await expect.poll(async () => (await corner('P11')).y - (await corner('P1')).y).toBeGreaterThan(150);
  const [from, to] = [await corner('P1'), await corner('P11')];
  // The point halfway between the labels selects the property: with corners at (100, 200) and
  // (200, 400) the tap lands on (150, 300).
  await page.touchscreen.tap((from.x + to.x) / 2, (from.y + to.y) / 2);
  await openSurvey(page);
  await expect(drawing(page)).toBeVisible();
  // Unlike the other reviews, this one belongs to the open project, and it too must come back
  // without being opened again.
  await page.reload();
  await expect(drawing(page)).toBeVisible();
});
