import type { Page } from 'playwright-core';
import type { Report } from '../index';
import { longestFrame } from './frames';
import { beginMapAt, slowDown, slowdown } from './setting';

const parcelCount = 5000;
const place = { lat: -2.4775, lon: -48.486, zoom: 14 };

/** One published file of parcels edge to edge, more of them in the view than the map draws. */
function publishParcels(): Record<string, object> {
  const side = Math.ceil(Math.sqrt(parcelCount));
  const size = 0.001;
  const [west, south] = [place.lon - (side * size) / 2, place.lat - (side * size) / 2];
  const features = Array.from({ length: parcelCount }, (_, index) => {
    const [x, y] = [west + (index % side) * size, south + Math.floor(index / side) * size];
    const ring = Array.from({ length: 40 }, (_, corner) => {
      const angle = (corner / 40) * 2 * Math.PI;
      return [x + (size / 2) * (1 + 0.95 * Math.cos(angle)), y + (size / 2) * (1 + 0.95 * Math.sin(angle))];
    });
    return {
      type: 'Feature',
      geometry: { type: 'Polygon', coordinates: [[...ring, ring[0]]] },
      properties: {
        cod_imovel: `PA-1509998-${index}`,
        nome_imovel: `Sítio ${index}`,
        municipio: 'Porto Sereno',
      },
    };
  });
  const chunk = {
    id: 'all',
    file: 'all.geojson',
    bbox: [west, south, west + side * size, south + side * size],
    count: parcelCount,
  };
  const layer = {
    id: 'car-area-imovel',
    label: 'CAR',
    confidenceLevel: 'declaratory',
    usableAsProject: true,
  };
  return {
    'manifest.json': {
      generatedAt: '2026-01-01T00:00:00Z',
      layers: [{ ...layer, warning: '', chunks: [chunk] }],
    },
    'all.geojson': { type: 'FeatureCollection', features },
  };
}

/** Thousands of public parcels come onto the map while a finger may be on it. */
export async function measureParcels(page: Page, url: string, report: Report) {
  const files = publishParcels();
  await page.route('**/publishedData/car/**', (route) => {
    const file = files[new URL(route.request().url()).pathname.split('/').at(-1) ?? ''];
    return file ? route.fulfill({ json: file }) : route.fulfill({ status: 404 });
  });
  await page.goto(url);
  await beginMapAt(page, place);
  await page.getByRole('button', { name: 'Abrir camada SIGEF' }).click();
  await page.getByRole('button', { name: 'Abrir camadas do mapa' }).click();
  await page.waitForTimeout(4000);
  const devtools = await page.context().newCDPSession(page);
  await slowDown(devtools, slowdown);
  await page.waitForTimeout(1000);
  const frame = await longestFrame(page, async () => {
    await page.getByRole('switch', { name: 'Ativar CAR — Área do Imóvel' }).click();
    await page.getByText('1.500 imóveis carregados (limite atingido)').waitFor();
    await page.waitForTimeout(1500);
  });
  await slowDown(devtools, 1);
  await page.unroute('**/publishedData/car/**');
  const count = parcelCount.toLocaleString('en');
  const name = `file of ${count} parcels, longest frame while it is read and the 1,500 that the map shows are drawn`;
  report({ name, value: frame, unit: 'ms', limit: 50 });
}
