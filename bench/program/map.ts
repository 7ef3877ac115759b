import type { Page } from 'playwright-core';
import type { Report } from '../index';
import { moveFingers, watchFrames } from './frames';
import { beginMapAt, slowDown, slowdown } from './setting';

const parcelCount = 2000;
const start = { lat: -15.0005, lon: -48.0011, zoom: 16 };

/** Parcels edge to edge around the place where the map opens, as a file that is laid over the imagery. */
function buildParcels() {
  const side = Math.ceil(Math.sqrt(parcelCount));
  const size = 0.0006;
  const features = Array.from({ length: parcelCount }, (_, index) => {
    const x = start.lon + ((index % side) - side / 2) * size;
    const y = start.lat + (Math.floor(index / side) - side / 2) * size;
    const ring = [
      [x, y],
      [x + size / 2, y + size / 9],
      [x + size, y],
      [x + size, y + size],
      [x + size / 2, y + size * 1.1],
      [x, y + size],
      [x, y],
    ];
    return {
      type: 'Feature',
      properties: { name: `Lote ${index + 1}` },
      geometry: { type: 'Polygon', coordinates: [ring] },
    };
  });
  return JSON.stringify({ type: 'FeatureCollection', features });
}

async function openMap(page: Page) {
  await beginMapAt(page, start);
  await page.getByRole('button', { name: 'Desenhar no satélite' }).click();
}

/** Until the view shows its own tiles everywhere, not coarser ones that stand in. */
const waitForTiles = (page: Page) =>
  page.waitForFunction(() => {
    const seen = [
      ...document.querySelectorAll<HTMLImageElement>('[data-tile-source] :is(img, image)'),
    ].filter((image) => {
      const { left, top, right, bottom } = image.getBoundingClientRect();
      return left < innerWidth && top < innerHeight && right > 0 && bottom > 0;
    });
    return seen.length > 4 && seen.every((image) => image.width === 256 && image.complete);
  });

/** The satellite map under a finger, and how fast it opens with what the device holds. */
export async function measureMap(page: Page, url: string, report: Report) {
  const context = page.context();
  const devtools = await context.newCDPSession(page);

  await page.goto(url);
  await page.getByRole('button', { name: 'Novo Projeto', exact: true }).click();
  await openMap(page);
  await waitForTiles(page);
  await page.getByRole('button', { name: 'Voltar' }).click();
  await context.setOffline(true);
  await slowDown(devtools, slowdown);
  const started = Date.now();
  await openMap(page);
  await waitForTiles(page);
  report({
    name: 'map without a network, every tile shown',
    value: Date.now() - started,
    unit: 'ms',
    limit: 1000,
  });
  await slowDown(devtools, 1);
  await context.setOffline(false);

  await page.locator('input[type=file][accept*=".geojson"]').setInputFiles({
    name: 'lotes.geojson',
    mimeType: 'application/geo+json',
    buffer: Buffer.from(buildParcels()),
  });
  await page.getByText(`${parcelCount.toLocaleString('pt-BR')} imóveis importados`).waitFor();
  await page.waitForTimeout(2000);
  await slowDown(devtools, slowdown);
  const name = `map of ${parcelCount.toLocaleString('en')} parcels`;
  const pan = await watchFrames(page, async () => {
    for (const [dx, dy] of [
      [4, 3],
      [-5, -4],
      [3, -3],
    ] as const) {
      const lift = await moveFingers(page, devtools, 50, (step) => [
        { x: 190 + (dx * step) / 2, y: 420 + dy * step },
      ]);
      await lift();
    }
  });
  report({ name: `${name}, median frame panning`, value: pan.median, unit: 'ms', limit: 17 });
  report({ name: `${name}, 95 in 100 frames panning`, value: pan.late, unit: 'ms', limit: 34 });
  report({ name: `${name}, drawn shapes touched by panning`, value: pan.touched, unit: '', limit: 0 });
  let lift = async () => {};
  const pinch = await watchFrames(page, async () => {
    lift = await moveFingers(page, devtools, 40, (step) => [
      { x: 180 - step, y: 400 },
      { x: 220 + step, y: 420 },
    ]);
  });
  await lift();
  report({ name: `${name}, drawn shapes touched by a pinch`, value: pinch.touched, unit: '', limit: 0 });
  await slowDown(devtools, 1);
}
