/*
 * Drives the drawing and dividing tools by touch, from the first corner to the finished memorial.
 * The first test builds a tract from typed sides, sends it out as DXF and reads it back with
 * another zone before making a project of it. The second draws a tract on the map, changes its
 * division mode by mode while reading the areas off the lots' labels, and opens a lot as a
 * project. Both end in finishProperty, which expects the property form to be open with the
 * property already named.
 */
import { readFile } from 'node:fs/promises';
import { expect, type Locator, type Page, test } from '@playwright/test';
import { boxOf, expectStored, openProgram, signUp, tap } from './road';

const touch = (page: Page, x: number, y: number) => page.touchscreen.tap(x, y);

async function typeSide(page: Page, distance: string, azimuth: string) {
  await tap(page, 'COGO');
  await page.getByLabel('Distância (m)').fill(distance);
  await page.getByLabel('Azimute (graus, 0=N horário)').fill(azimuth);
  await tap(page, 'Adicionar vértice');
}

/** A line from a touched place. */
async function drawLine(page: Page, [x, y]: [number, number], distance: string, azimuth: string) {
  await tap(page, 'Linha', true);
  await touch(page, x, y);
  await typeSide(page, distance, azimuth);
  await tap(page, 'Aberta');
}

/** From the named property over its neighbours to the result. */
async function finishProperty(page: Page) {
  // 'Nome' also matches longer labels such as 'Nome do Imóvel', so the second match is taken.
  // Another field with such a label further up would shift the count.
  await page.getByLabel('Nome', { exact: false }).nth(1).fill('Maria Aparecida');
  await page.getByLabel('Município').fill('Água Boa');
  await page.locator('footer').getByRole('button').last().click();
  await expect(page.getByRole('heading', { name: 'Confrontantes' })).toBeVisible();
  await page.locator('footer').getByRole('button').last().click();
}

test('a tract typed by azimuths and distances goes through a DXF file to its memorial', async ({ page }) => {
  await openProgram(page);
  await signUp(page);
  await tap(page, 'Novo Projeto', true);
  await tap(page, /Projeto CAD/);
  await expect(page.getByRole('heading', { name: 'Projeto CAD' })).toBeVisible();

  // From the touched corner the sides run 400 m east, 250 m south and 400 m west. That gives 400 ×
  // 250 = 100,000 m², or 10 ha, and 1,300 m around. The closing side of 250 m is already counted
  // before 'Fechar' is tapped. The notations differ on purpose of the check: whole numbers, a
  // decimal comma, and degrees with minutes and seconds.
  await touch(page, 100, 180);
  await typeSide(page, '400', '90');
  await typeSide(page, '250,00', '180°00\'00"');
  await typeSide(page, '400', '270');
  await expect(page.getByText('10,0000 ha · 1,300 km')).toBeVisible();
  await tap(page, 'Fechar');

  // The first line runs east at height 400, the second crosses that height at x = 280 without
  // being touched by it. From x = 60 that is 220 pixels, which must be the 300 m drawn plus the
  // 200-odd metres of the extension. The last digits are left open, since they hang on the scale
  // of the screen.
  await drawLine(page, [60, 400], '300', '90');
  await drawLine(page, [280, 360], '200', '180');
  await tap(page, 'Estender / Aparar');
  await touch(page, 185, 400);
  await touch(page, 280, 420);
  await expect(page.getByText(/^Estendida 2\d\d,\d m até a interseção\.$/)).toBeVisible();
  await tap(page, 'Offset');
  await page.getByLabel('Distância (m)').fill('12,5');
  await tap(page, 'Confirmar');
  await expect(page.getByText('Paralela a 12,5 m criada.')).toBeVisible();

  // The wait for the download starts together with the tap; begun after it, it could miss the
  // event.
  const [file] = await Promise.all([page.waitForEvent('download'), tap(page, 'Exportar DXF')]);
  const dxf = await readFile(await file.path());
  await tap(page, 'Novo', true);
  // A block attribute with the tag FUSO and the value 23S, put in as the first entity. The array
  // starts with the replaced word and ends with an empty item, so the section's header and its
  // line break are still there afterwards.
  const titleBlock = ['ENTITIES', '0', 'ATTRIB', '2', 'FUSO', '1', '23S', ''].join('\r\n');
  // Latin-1 maps each byte to one character and back, so the rest of the file stays as exported,
  // whatever its encoding.
  const buffer = Buffer.from(dxf.toString('latin1').replace('ENTITIES\r\n', titleBlock), 'latin1');
  // With an empty type only the name and the content tell what the file is.
  await page.getByLabel('Arquivo DXF').setInputFiles({ name: 'gleba.dxf', mimeType: '', buffer });
  const zone = page.getByRole('dialog').getByRole('textbox');
  await expect(zone).toHaveValue('23S');
  // The zone found in the file is just a proposal: the message below must name the one typed over
  // it.
  await zone.fill('22S');
  await tap(page, 'OK', true);
  // Four figures, and the names of their vertices as texts.
  await expect(page.getByText('DXF importado: 12 entidades (UTM 22S).')).toBeVisible();

  await tap(page, 'Memorial', true);
  await expect(page.getByText('Pontos Encontrados')).toBeVisible();
  // Not "Traçado no mapa": they come from the file.
  await expect(page.getByText('Sem dados GNSS', { exact: true })).toHaveCount(4);
  await tap(page, 'Selecionar Pontos do Perímetro');
  await tap(page, 'Todos', true);
  await tap(page, 'Ordenar 4 Vértices');
  await page.locator('footer').getByRole('button').last().click();
  await page.getByLabel('Nome do Imóvel').fill('Gleba 3');
  await finishProperty(page);
  await expect(page.getByText(/10,0000 ha/).first()).toBeVisible();

  // The project took the outline; the drawing goes on.
  await expectStored(page, 'Gleba 3');
  await page.reload();
  await tap(page, 'Novo Projeto', true);
  await tap(page, /Projeto CAD/);
  // Nothing is drawn after the reload, so the points found here come from the kept drawing.
  await tap(page, 'Memorial', true);
  await expect(page.getByText('Pontos Encontrados')).toBeVisible();
});

const openMap = async (page: Page) => {
  await tap(page, 'Novo Projeto', true);
  await tap(page, 'Desenhar no satélite');
  // A fixed place makes the same touches cover the same ground in each run. The decimal commas are
  // part of what the search has to understand.
  await page.getByLabel('Buscar cidade, rua ou coordenadas').fill('-15,0005 -48,0011');
  await tap(page, /Ir para coordenada/);
};

/** The areas that stand on the lots, in hectares. */
const lotAreas = (page: Page) =>
  page
    .locator('[data-parcel-label] text:last-of-type')
    .evaluateAll((labels) =>
      labels.map((label) => Number(/([\d,]+) ha/.exec(label.textContent ?? '')?.[1]?.replace(',', '.'))),
    );

/** How much of the divided tract its first lot has. */
async function readFirstShare(page: Page) {
  // Two lots of 3 ha give 3 / (3 + 3) = 0.5. Without labels, or with one that shows no area, the
  // result is NaN, which fails the comparisons, so a poll asks again instead of passing too early.
  const [first = Number.NaN, ...others] = await lotAreas(page);
  return first / others.reduce((sum, area) => sum + area, first);
}

const dragCut = (page: Page, dx: number, dy: number) =>
  dragFrom(page, page.locator('[data-cut-handle]').first(), dx, dy);

/**
 * Playwright's touchscreen can only tap, so the drag is sent through the DevTools protocol, which
 * ties these tests to Chromium. The finger starts in the middle of the element and moves in eight
 * equal steps: a dx of -40 goes 5 pixels at a time and ends exactly at -40.
 */
async function dragFrom(page: Page, start: Locator, dx: number, dy: number) {
  const { x, y, width, height } = await boxOf(start);
  const [fromX, fromY] = [x + width / 2, y + height / 2];
  const devtools = await page.context().newCDPSession(page);
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints });
  await send('touchStart', [{ x: fromX, y: fromY }]);
  for (let step = 1; step <= 8; step++) {
    await send('touchMove', [{ x: fromX + (dx * step) / 8, y: fromY + (dy * step) / 8 }]);
  }
  await send('touchEnd', []);
}

test('a tract is divided in every way, and each lot becomes a project with its own memorial', async ({
  page,
}) => {
  await openProgram(page);
  await signUp(page);
  await openMap(page);
  for (const [x, y] of [
    [70, 230],
    [290, 230],
    [290, 400],
    [70, 400],
  ] as const) {
    await touch(page, x, y);
  }
  await tap(page, 'Dividir a área em partes iguais');
  await tap(page, 'Avançado');
  await tap(page, 'Hectare', true);
  expect(await readFirstShare(page)).toBe(0.5);

  const azimuth = page.getByLabel('Azimute das linhas de corte');
  await azimuth.scrollIntoViewIfNeeded();
  await dragFrom(page, azimuth, 0, -80);
  await expect(azimuth).toHaveValue('0'); // the thumb only scrolled
  // The tract was touched 220 pixels wide. At that scale the cut moves the first lot from 110 to
  // 70 pixels, a share of about 0.32.
  await dragCut(page, -40, 0);
  await expect.poll(() => readFirstShare(page)).toBeLessThan(0.4);

  await tap(page, '%', true);
  await page.getByLabel('L1').fill('75');
  await page.getByLabel('L2').fill('25');
  // One digit of precision allows a difference of just under 0.05, enough for the rounding of the
  // labels.
  await expect.poll(() => readFirstShare(page)).toBeCloseTo(0.75, 1);

  await tap(page, 'Área+frente', true);
  await page.getByLabel('Área/lote').fill('0,001');
  await expect(page.getByText('Informe uma área alvo válida.')).toBeVisible();
  // A target that is refused must also block applying, not merely show its message.
  await expect(page.getByRole('button', { name: /Aplicar a subdivisão/ })).toBeDisabled();

  await tap(page, 'Fixa', true);
  await page.getByLabel('L1').fill('2');
  // These 2 ha are what the memorial of the first lot has to state at the end of the test.
  await expect.poll(async () => (await lotAreas(page))[0]).toBe(2);
  await tap(page, /Aplicar a subdivisão/);

  await tap(page, 'Planta', true);
  await expect(page.getByRole('form', { name: 'Dados da planta' })).toBeVisible();
  // Going back closes the form alone; the map with its division stays, so the plan can be opened
  // again.
  await page.goBack();
  await expect(page.getByRole('form', { name: 'Dados da planta' })).toHaveCount(0);
  await tap(page, 'Planta', true);
  await page.getByLabel('Denominação do imóvel').fill('Loteamento Água Boa');
  const [plan] = await Promise.all([page.waitForEvent('download'), tap(page, 'Gerar planta →')]);
  expect((await readFile(await plan.path())).subarray(0, 5).toString()).toBe('%PDF-');

  // The division outlasts the program, with its outline and what was typed for its plan. A phone that lay when the map
  // opened has room for the bar's buttons once it is held upright.
  await page.setViewportSize({ width: 844, height: 390 });
  await page.reload();
  await openMap(page);
  await page.setViewportSize({ width: 390, height: 844 });
  await tap(page, 'Planta', true);
  await expect(page.getByLabel('Denominação do imóvel')).toHaveValue('Loteamento Água Boa');
  await page.goBack();
  await page
    .getByRole('toolbar', { name: 'Subdivisão aplicada' })
    .getByRole('button', { name: 'Editar' })
    .click();
  // Listening starts before the tap, since the request may go out before the heading is visible.
  const upload = page.waitForRequest(/upsert_user_project_rpc/);
  await tap(page, /Abrir no fluxo/);
  await expect(page.getByRole('heading', { name: 'Parcelas da subdivisão' })).toBeVisible();
  await upload;
  await tap(page, 'Abrir Lote 1');

  await expect(page.getByLabel('Nome do Imóvel')).toHaveValue('Lote 1');
  // Leaving a lot leads back to the list of lots, and opening it a second time has to work as
  // well.
  await tap(page, 'Voltar');
  await tap(page, 'Abrir Lote 1');
  await finishProperty(page);
  await expect(page.getByText(/2,0000 ha/).first()).toBeVisible();
});
