/*
 * Playwright tests that work the map screen as a finger would, with taps and drags at fixed
 * viewport pixels, and then read back what the page shows. They check that a boundary can be drawn
 * and corrected, that a picture or a file can be laid on the map, and that this work outlives a
 * reload. Movement is measured by comparing an element's box before and after a drag, so the pixel
 * numbers inside a test depend on each other and on the view that the earlier steps left. What
 * arrives late is polled.
 */
import { readFile } from 'node:fs/promises';
import { expect, type Locator, type Page, test } from '@playwright/test';
import { boxOf, cutNetwork, openProgram, signUp, startExampleProject, tap } from './road';

/**
 * The last button is matched exactly, because a name is otherwise matched as a part and "Desenhar
 * no satélite" would do as well, although the map isn't open yet.
 */
async function openMap(page: Page) {
  await tap(page, 'Novo Projeto', true);
  await tap(page, 'Desenhar no satélite');
  await expect(page.getByRole('button', { name: 'Desenhar', exact: true })).toBeVisible();
}

/**
 * Latitude comes first and the comma is the decimal sign, so this means 15.0005° south and
 * 48.0011° west. The KML check further down relies on these degrees.
 */
async function goToField(page: Page) {
  await page.getByLabel('Buscar cidade, rua ou coordenadas').fill('-15,0005 -48,0011');
  await tap(page, /Ir para coordenada/);
}

/**
 * Viewport pixels, not degrees. A place touches different ground once the map has moved.
 */
type Place = [x: number, y: number];

/** One finger from place to place, then up. */
async function drag(page: Page, [from, ...way]: [Place, ...Place[]]) {
  // Playwright's touchscreen can only tap, so a drag is sent as raw touch events through the
  // DevTools protocol, which ties these tests to Chromium.
  const devtools = await page.context().newCDPSession(page);
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', places: Place[]) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: places.map(([x, y]) => ({ x, y })) });
  // The protocol wants at least one point for a start or a move and none for the end, which is why
  // the finger goes up with an empty list.
  await send('touchStart', [from]);
  // Each move is awaited before the next is sent, so the page gets the places in order.
  for (const place of way) await send('touchMove', [place]);
  // A finger that rests doesn't throw the map.
  await page.waitForTimeout(150);
  await send('touchEnd', []);
}

/**
 * Gives the shift in whole pixels, right and down being positive. From 100, 200 to 130.2, 159.8 it
 * yields [30, -40]; without the rounding a fraction of a pixel would fail the comparison.
 */
async function readMove(element: Locator, before: { x: number; y: number }) {
  const { x, y } = await boxOf(element);
  return [Math.round(x - before.x), Math.round(y - before.y)];
}

/** Until the view shows its own tiles everywhere, not coarser ones that stand in. */
const seeGround = (page: Page) =>
  expect
    .poll(
      () =>
        page.locator('[data-tile-source] :is(img, image)').evaluateAll((images) => {
          // Tiles wholly outside the viewport are left out, so one that is still loading out of
          // sight doesn't hold the test up.
          const seen = (images as HTMLImageElement[]).filter((image) => {
            const { left, top, right, bottom } = image.getBoundingClientRect();
            return left < innerWidth && top < innerHeight && right > 0 && bottom > 0;
          });
          // The minimum of six matters because `every` is true for an empty list. An image that
          // hasn't loaded has a natural width of 0, and a tile stretched from another zoom isn't
          // 256 pixels wide.
          return seen.length > 5 && seen.every((image) => image.naturalWidth > 1 && image.width === 256);
        }),
      { timeout: 60_000 },
    )
    .toBe(true);

/**
 * Turns "1.234,56 ha" into 1234.56: the thousands dot goes first, then the comma becomes the
 * decimal point. Only one dot is removed, so this reads areas below a million hectares. A text
 * that doesn't begin with an area gives NaN, which is greater than nothing, so a poll for a larger
 * area goes on.
 */
const readArea = async (page: Page) => {
  const text = await page.getByRole('button', { name: 'Usar esta área como projeto' }).innerText();
  return Number(/^([\d.,]+) ha/.exec(text)?.[1]?.replace('.', '').replace(',', '.'));
};

async function download(page: Page, format: string): Promise<Buffer> {
  await tap(page, 'Baixar desenho');
  // The wait for the download has to begin before the click, or a quick download could be over
  // before anyone listens.
  const [file] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('menuitem', { name: `Baixar ${format}` }).click(),
  ]);
  // `path()` resolves only when the download has finished, so the bytes are complete.
  return readFile(await file.path());
}

// Three minutes for each test, since `seeGround` alone may poll for one minute and the first test
// calls it twice.
test.setTimeout(180_000);

test('a boundary is drawn, corrected, taken along and made a project, without a network', {
  tag: '@oldest',
}, async ({ page }) => {
  await openProgram(page);
  await signUp(page);
  await openMap(page);
  await goToField(page);
  // Every tile of this view has to arrive before the network is cut. The later visit uses the same
  // coordinates and so needs the same tiles.
  await seeGround(page);
  await cutNetwork(page);
  // The reload empties the page's memory, so the program and the ground must now come from what
  // the device has kept.
  await page.reload();

  // The ground that was looked at before is there.
  await openMap(page);
  await goToField(page);
  await seeGround(page);

  // A tap beside an open list only folds it.
  await page.getByLabel('Buscar cidade, rua ou coordenadas').tap();
  await page.touchscreen.tap(200, 420);
  await expect(page.getByRole('button', { name: 'Limpar busca' })).toBeHidden();
  await tap(page, 'Ver todas as ferramentas');
  await page.touchscreen.tap(200, 420);
  await expect(page.getByRole('button', { name: 'Ver todas as ferramentas' })).toBeVisible();

  // Clockwise from the top left. The corners are numbered as they are tapped, so P1 stands at 110,
  // 300 and P3 at 260, 470; the drags below count on it.
  for (const [x, y] of [
    [110, 300],
    [250, 290],
    [260, 470],
    [120, 480],
  ] as const) {
    await page.touchscreen.tap(x, y);
  }
  // Exactly four: had the two taps at 200, 420 also drawn, this would read 6.
  await expect(page.getByText(/· 4 vért$/)).toBeVisible();
  const drawn = await readArea(page);

  // The drawing goes with the ground, and back.
  const pin = page.getByText('P1', { exact: true });
  const before = await boxOf(pin);
  await drag(page, [
    [200, 400],
    [215, 380],
    [230, 360],
  ]);
  // The finger went from 200, 400 to 230, 360, which is 30 to the right and 40 up.
  await expect.poll(() => readMove(pin, before)).toEqual([30, -40]);
  // Only the view moved, so the area must be the same to the last digit shown.
  expect(await readArea(page)).toBe(drawn);

  // A corner pulled outwards makes the area larger; a tap on the free ground lets it go.
  await tap(page, 'Editar');
  // The ground has moved by 30, -40 since P3 was set at 260, 470, so P3 is now at 290, 430, where
  // this drag begins. It ends further right and down, away from the other corners.
  await drag(page, [
    [290, 430],
    [300, 440],
    [310, 470],
  ]);
  await expect(page.getByText('P3 selecionado')).toBeVisible();
  await expect.poll(() => readArea(page)).toBeGreaterThan(drawn);

  const kml = (await download(page, 'KML')).toString();
  // KML writes longitude before latitude and closes a ring by repeating its first point, so four
  // corners give at least five pairs.
  expect(kml.match(/-48\.0\d+,-1\d\.\d+/g)?.length).toBeGreaterThanOrEqual(5);
  expect((await download(page, 'DXF')).toString()).toContain('POLYLINE');
  // A shapefile is a set of files and comes as one ZIP archive, whose first two bytes are "PK".
  expect((await download(page, 'SHP')).subarray(0, 2).toString()).toBe('PK');

  // A call or an empty battery costs no boundary.
  await page.reload();
  await openMap(page);
  await expect(page.getByText(/· 4 vért$/)).toBeVisible();

  await tap(page, 'Usar esta área como projeto');
  await expect(page.getByText('Pontos Encontrados')).toBeVisible();
  // The network is still cut, so heights can't be fetched. The project is made all the same and
  // says what it lacks.
  await expect(page.getByText('o relevo não foi lido')).toBeVisible();
  await tap(page, 'Voltar');
  await expect(page.getByText('1 imóvel importado')).toBeVisible();
  await tap(page, 'Editar geometria importada');
  await expect(page.getByText(/· 4 vért$/)).toBeVisible();
});

test('letters twice as large leave the words on the map’s buttons apart', async ({ page }) => {
  await openProgram(page);
  await signUp(page);
  await openMap(page);
  // Stands in for a phone set to large letters. `!important` lets it win over a rule of the page
  // itself.
  await page.addStyleTag({ content: 'html { -webkit-text-size-adjust: 200% !important }' });
  const modes = page.getByRole('toolbar', { name: 'Modo do mapa' });
  // Measures the words and not the buttons, whose boxes may stay apart while their texts run into
  // each other. The range around a button's last child gives the box of its text.
  const readGapsPx = () =>
    modes.getByRole('button').evaluateAll((buttons) => {
      const words = buttons.map((button) => {
        const word = document.createRange();
        word.selectNodeContents(button.lastChild!);
        return word.getBoundingClientRect();
      });
      // `slice(1)` shifts the index by one, so `words[i]` is the left neighbour. A word ending at
      // 80 and the next starting at 86 give a gap of 6; an overlap gives a negative number.
      return words.slice(1).map(({ left }, i) => left - words[i]!.right);
    });
  await expect.poll(async () => Math.min(...(await readGapsPx()))).toBeGreaterThan(0);
  // Accepts computed sizes from 10 to under 20 pixels that have a decimal part, such as 13.5px. A
  // size of 24px would fail.
  await expect(page.getByRole('button', { name: /Gravar trilha/ }).locator('span')).toHaveCSS(
    'font-size',
    /^1\d\./,
  );
});

test('an old plan is laid over the ground and traced', async ({ page }) => {
  await openProgram(page);
  await signUp(page);
  await openMap(page);
  await goToField(page);
  const plan = await page.evaluate(() => {
    const canvas = document.createElement('canvas');
    [canvas.width, canvas.height] = [400, 200];
    // Cuts off everything up to the comma of the data URL, which leaves the bare base64 that
    // `Buffer.from` decodes below.
    return canvas.toDataURL('image/png').replace(/^.*,/, '');
  });
  const picker = page.getByLabel('Imagem da planta');
  // Name and type say PNG but the bytes don't, so the refusal has to come from reading the
  // content. The same picker must still take a proper file afterwards.
  await picker.setInputFiles({
    name: 'ata.png',
    mimeType: 'image/png',
    buffer: Buffer.from('not a picture'),
  });
  await expect(page.getByText('Não foi possível abrir "ata.png"')).toBeVisible();
  const planFile = { name: 'planta.png', mimeType: 'image/png', buffer: Buffer.from(plan, 'base64') };
  await picker.setInputFiles(planFile);

  const picture = page.locator('img[src^="data:image/png"]');
  const width = async () => Math.round((await boxOf(picture)).width);
  await expect.poll(width).toBe(195);
  await tap(page, 'Aumentar escala');
  // One press widens the picture by about 8 percent: 211 / 195 is roughly 1.08.
  await expect.poll(width).toBe(211);
  await tap(page, 'Arrastar imagem com o dedo');
  const before = await boxOf(picture);
  await drag(page, [
    [180, 300],
    [190, 310],
    [200, 330],
  ]);
  // From 180, 300 to 200, 330 is 20 right and 30 down. The finger now moves the picture.
  await expect.poll(() => readMove(picture, before)).toEqual([20, 30]);

  await tap(page, 'Concluir ajuste');
  await page.touchscreen.tap(200, 330);
  // An area needs three corners. Two are still wanted, so this one tap went through to the drawing
  // instead of moving the picture.
  await expect(page.getByText('Adicione 2 pontos', { exact: true })).toBeVisible();

  // The fitting is kept until the plan is taken off.
  await page.waitForTimeout(600);
  await page.reload();
  await openMap(page);
  await expect(page.getByRole('button', { name: 'Remover imagem georreferenciada' })).toBeVisible();
  const kept = await picture.evaluate((image) => image.style.opacity);
  expect(kept).toBe('0.6');
  await tap(page, 'Remover imagem georreferenciada');
  // The removal needs the same moment, or the plan could be back after the reload.
  await page.waitForTimeout(300);
  await page.reload();
  await openMap(page);
  await expect(page.getByRole('button', { name: /Georreferenciar imagem/ })).toBeVisible();

  // On a small phone, too, its panel leaves all of it in sight.
  await page.setViewportSize({ width: 360, height: 640 });
  await picker.setInputFiles(planFile);
  // Distance from the picture's lower edge to the panel's upper edge. With a picture at y 100 and
  // 98 high and a panel at y 250 it is 52; zero or less means that they touch or overlap.
  const roomBelow = async () => {
    const { y, height } = await boxOf(picture);
    return (await boxOf(page.getByRole('region', { name: 'Planta sobreposta' }))).y - y - height;
  };
  await expect.poll(roomBelow).toBeGreaterThan(0);
});

test('lots of a CAD drawing stand on the map, and a tap presses nothing of the card that it opens', async ({
  page,
}) => {
  await openProgram(page);
  await signUp(page);
  await tap(page, 'Novo Projeto', true);
  await tap(page, /Importar arquivo da/);
  await page.locator('input[type=file]').setInputFiles('src/import/fixtures/lots-gdal.dxf');
  // A DXF file doesn't say which coordinate system its numbers belong to, so datum, zone and
  // hemisphere have to be chosen before the lots can be placed.
  await page.getByLabel('Datum').selectOption('SIRGAS 2000');
  await page.getByLabel('Fuso UTM').selectOption('22');
  await page.getByLabel('Hemisfério').selectOption({ label: 'Sul' });
  await tap(page, /Ver todos os lotes/);
  await expect(page.getByText('4 imóveis importados')).toBeVisible();
  // A look at them costs neither the list nor what was chosen for it.
  await tap(page, 'Voltar');
  await expect(page.getByRole('button', { name: /^Perímetro completo/ })).toBeVisible();
  await tap(page, /Ver todos os lotes/);
  await expect(page.getByText('4 imóveis importados')).toBeVisible();
  const label = page.getByText('Lote 1', { exact: true });
  // The labels are drawn anew once the view is known.
  await expect.poll(() => label.boundingBox()).not.toBeNull();
  const lot = await boxOf(label);
  // The box is the label's, not the lot's. The point 50 pixels below the label's top edge must
  // still lie inside the lot for its card to open.
  await page.touchscreen.tap(lot.x + lot.width / 2, lot.y + 50);
  await expect(page.getByRole('heading', { name: 'Lote 1' })).toBeVisible();
  // The browser's own click would come now, and open a review through the years.
  await page.waitForTimeout(500);
  await expect(page.getByRole('heading', { name: 'Lote 1' })).toBeVisible();
  await tap(page, 'Usar esta geometria como projeto');
  // A UTM value in the millions can only be a northing. It is shown to the millimetre, so the
  // drawing's coordinates weren't rounded to metres on the way.
  await expect(page.getByText('7.512.400,505')).toBeVisible();
});

test('a tap on a file that came onto the map opens its area and draws nothing, also after a reload', async ({
  page,
}) => {
  await openProgram(page, true);
  await signUp(page);
  await openMap(page);
  // GeoJSON order, longitude before latitude. The fifth entry repeats the first to close the ring,
  // so the area counts as 4 vertices.
  const corners = [
    [-48, -15],
    [-47.996, -15],
    [-47.996, -14.996],
    [-48, -14.996],
    [-48, -15],
  ];
  const feature = {
    type: 'Feature',
    properties: { nome: 'Gleba do Buriti' },
    geometry: { type: 'Polygon', coordinates: [corners] },
  };
  await page.getByLabel('Arquivo para o mapa').setInputFiles({
    name: 'gleba.geojson',
    mimeType: 'application/geo+json',
    buffer: Buffer.from(JSON.stringify({ type: 'FeatureCollection', features: [feature] })),
  });
  await expect(page.getByText('1 imóvel importado')).toBeVisible();
  // Once the view shows all of it, its middle lies between two corners.
  const corner = (name: string) => boxOf(page.getByText(name, { exact: true }));
  // P1 and P3 are opposite corners of a ring of four, so the point halfway between them is inside.
  // The distance grows past 150 pixels only when the view has come close enough.
  await expect.poll(async () => (await corner('P3')).x - (await corner('P1')).x).toBeGreaterThan(150);
  const [from, to] = [await corner('P1'), await corner('P3')];
  await page.touchscreen.tap((from.x + to.x) / 2, (from.y + to.y) / 2);
  await expect(page.getByRole('heading', { name: 'Gleba do Buriti' })).toBeVisible();
  await tap(page, 'Fechar ficha de feição');
  // No corner was drawn: the area in sight is the file's own.
  await expect(page.getByRole('button', { name: 'Usar esta área como projeto' })).toContainText('4 vért');
  await tap(page, 'Abrir camadas do mapa');
  await page.getByRole('switch', { name: 'Ativar SIGEF — Parcela' }).click();
  await tap(page, 'Fechar painel de camadas');

  // The phone throws the page away while another program is looked at.
  await page.reload();
  await expect(page.getByText('1 imóvel importado')).toBeVisible();
  await expect(page.getByTitle('1 camada ativa')).toBeVisible();
  // Holds the place of P1, the south-west corner in the file, so going 60 right and 40 up leads
  // into the area.
  const middle = await corner('P1');
  await page.touchscreen.tap(middle.x + 60, middle.y - 40);
  await expect(page.getByRole('heading', { name: 'Gleba do Buriti' })).toBeVisible();
});

test('a file laid beside the open project is there again after a reload, and the project once', async ({
  page,
}) => {
  await openProgram(page, true);
  await signUp(page);
  await startExampleProject(page);
  await tap(page, 'Ver no satélite');
  // The ring below is a right triangle with legs of 0.002 degrees and its right angle in the
  // south-east.
  const [west, south, side] = [-48.49, -2.49, 0.002];
  const ring = [
    [west, south],
    [west + side, south],
    [west + side, south + side],
    [west, south],
  ];
  await page.getByLabel('Arquivo para o mapa').setInputFiles({
    name: 'gleba.geojson',
    mimeType: 'application/geo+json',
    buffer: Buffer.from(JSON.stringify({ type: 'Polygon', coordinates: [ring] })),
  });
  await expect(page.getByText('2 imóveis importados')).toBeVisible();
  await page.reload();
  // The project's own area and the file make two. One would mean that the file was lost, three
  // that the project was added again.
  await expect(page.getByText('2 imóveis importados')).toBeVisible();
});
