import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import type { Report } from '../index';
import { longestFrame, moveFingers, watchFrames } from './frames';
import { beginMapAt, slowDown, slowdown } from './setting';

/** A drawing of lots edge to edge, as other CAD programs write it. */
function buildLotsDxf(count: number) {
  const side = Math.ceil(Math.sqrt(count));
  const lines = ['0', 'SECTION', '2', 'ENTITIES'];
  for (let index = 0; index < count; index += 1) {
    const [e, n] = [477_000 + (index % side) * 15, 9_616_000 + Math.floor(index / side) * 25];
    lines.push('0', 'LWPOLYLINE', '8', 'LOTES', '70', '1');
    for (const [x, y] of [
      [0, 0],
      [14, 0],
      [14, 24],
      [0, 24],
    ] as const) {
      lines.push('10', `${e + x}.125`, '20', `${n + y}.250`);
    }
  }
  return [...lines, '0', 'ENDSEC', '0', 'EOF'].join('\r\n');
}

/** Answers how to open it: handing over the file isn't the program's work. */
async function pickDxf(page: Page, count: number) {
  const folder = mkdtempSync(join(tmpdir(), 'velunor-dxf-'));
  const file = join(folder, 'lotes.dxf');
  writeFileSync(file, buildLotsDxf(count));
  await page.getByLabel('Arquivo DXF').setInputFiles(file);
  const start = page.getByRole('button', { name: 'OK', exact: true });
  await start.waitFor();
  return async () => {
    await start.click();
    await page
      .getByText(`DXF importado: ${count.toLocaleString('pt-BR')} entidades`)
      .waitFor({ timeout: 60_000 });
    rmSync(folder, { recursive: true });
  };
}

/** A tract of 200 strips along a road, as an earlier visit left it. */
function buildDivision() {
  const [west, south, east, north] = [-48.02, -15.005, -47.99, -14.995];
  const ring = [
    { lat: north, lon: west },
    { lat: north, lon: east },
    { lat: south, lon: east },
    { lat: south, lon: west },
  ];
  const params = {
    mode: 'areafront',
    parts: 2,
    rows: 1,
    split: 0.5,
    az: 90,
    unit: 'hectare',
    regionId: 'mineiro',
    inputs: [],
    frontEnabled: true,
    frontEdgeIdx: 0,
    areaTarget: 2,
    minFront: 0,
    fillStyle: 'hatch',
    colors: {},
  };
  const lot = { id: 'lt_0', ring, areaM2: 3_566_000, color: '#22c55e', label: 'Lote 1' };
  return { parentVertices: ring, parcels: [lot], params, createdAt: 0 };
}

/** The CAD editor with large drawings. */
export async function measureDrawing(page: Page, url: string, report: Report) {
  const devtools = await page.context().newCDPSession(page);
  await page.goto(url);
  await page.getByRole('button', { name: 'Novo Projeto', exact: true }).click();
  await page.getByRole('button', { name: 'Abrir editor CAD topográfico' }).click();

  await (await pickDxf(page, 5000))();
  await page.getByRole('button', { name: 'Mover', exact: true }).click();
  await page.waitForTimeout(1500);
  await slowDown(devtools, slowdown);
  const pan = await watchFrames(page, async () => {
    for (const [dx, dy] of [
      [3, 2],
      [-3, -3],
      [2, 3],
    ] as const) {
      const lift = await moveFingers(page, devtools, 50, (step) => [
        { x: 190 + dx * step, y: 320 + dy * step },
      ]);
      await lift();
    }
  });
  report({
    name: 'drawing of 5,000 entities, median frame panning',
    value: pan.median,
    unit: 'ms',
    limit: 17,
  });
  report({
    name: 'drawing of 5,000 entities, 95 in 100 frames panning',
    value: pan.late,
    unit: 'ms',
    limit: 34,
  });
  await slowDown(devtools, 1);

  const open = await pickDxf(page, 60_000);
  const started = Date.now();
  const opening = await longestFrame(page, open);
  report({ name: 'DXF of 60,000 lots, opened', value: Date.now() - started, unit: 'ms', limit: 5000 });
  report({ name: 'DXF of 60,000 lots, longest frame opening', value: opening, unit: 'ms', limit: 250 });
}

/** A division of many lots under a finger. */
export async function measureDivision(page: Page, url: string, report: Report) {
  const devtools = await page.context().newCDPSession(page);
  await page.evaluate((layer) => {
    localStorage.setItem('velunor:subdivision:v1', JSON.stringify(layer));
  }, buildDivision());
  await beginMapAt(page, { lat: -15, lon: -48.005, zoom: 14 });
  await page.goto(url);
  await page.getByRole('button', { name: 'Novo Projeto', exact: true }).click();
  await page.getByRole('button', { name: 'Desenhar no satélite' }).click();
  await page
    .getByRole('toolbar', { name: 'Subdivisão aplicada' })
    .getByRole('button', { name: 'Editar' })
    .click();
  // The lots are shown as they were applied until something about them changes.
  await page.getByRole('button', { name: 'Avançado' }).click();
  await page.getByLabel(/^Área\/lote/).fill('1,788');
  await page.keyboard.press('Tab');
  await page.getByText('✓ Aplicar — 200 lotes').waitFor();
  await page.waitForTimeout(1500);
  const handle = await page.locator('[data-cut-handle]').nth(2).boundingBox();
  if (!handle) throw new Error('The division shows no cut to drag.');
  await slowDown(devtools, slowdown);
  const drag = await watchFrames(page, async () => {
    const lift = await moveFingers(page, devtools, 60, (step) => [
      { x: handle.x + handle.width / 2 + 30 * Math.sin(step / 8), y: handle.y + handle.height / 2 },
    ]);
    await lift();
  });
  report({
    name: 'division of 200 lots, median frame dragging a cut',
    value: drag.median,
    unit: 'ms',
    limit: 34,
  });
  await slowDown(devtools, 1);
}
