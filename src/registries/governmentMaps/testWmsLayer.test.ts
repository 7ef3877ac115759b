/*
 * Checks the service test and the tile addresses without a network. `TestWeb` stands in for the
 * web and a stubbed `Image` for the browser's picture loading, with `isDrawn` deciding whether
 * pictures arrive. Both are set anew before each test, so a case may switch them freely.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { TestWeb } from '../datasets/datasets.testkit';
import { testWmsLayer } from './testWmsLayer';
import { wmsOverlayLayers } from './wmsOverlays';
import { buildWmsTileUrl, describeTileBox } from './wmsRequests';

/**
 * A real overlay: its name `snirh:trecho_drenagem` and its `EPSG:4326` are what the answers below
 * match or miss.
 */
const layer = wmsOverlayLayers.find(({ id }) => id === 'ana-hidrografia')!;
/**
 * Only a fragment of a capabilities document, which is enough because the reader works by
 * patterns.
 */
const capabilities = (name: string, srs = 'EPSG:4326') =>
  new Response(`<Layer><Name>${name}</Name><SRS>${srs}</SRS></Layer>`);

let web: TestWeb;
let isDrawn: boolean;
beforeEach(() => {
  web = new TestWeb();
  isDrawn = true;
  class Picture {
    onload = () => {};
    onerror = () => {};
    /**
     * Setting the address starts the load, as in a browser, and the outcome comes later through a
     * timer. The empty address is ignored because the probe clears `src` when it is done.
     */
    set src(address: string) {
      if (address) setTimeout(() => (isDrawn ? this.onload() : this.onerror()));
    }
  }
  vi.stubGlobal('Image', Picture);
});

it.each([
  ['a layer of that name', capabilities('snirh:trecho_drenagem'), 'available', undefined],
  ['the name in other letters', capabilities('SNIRH:Trecho_Drenagem'), 'available', undefined],
  ['the name in another group', capabilities('x:trecho_drenagem_2'), 'available', undefined],
  ['other layers', capabilities('rios'), 'error_layer_not_found', 'Disponíveis: rios'],
  [
    'other reference systems',
    capabilities('snirh:trecho_drenagem', 'EPSG:3857'),
    'error_crs_unsupported',
    'Suportados: EPSG:3857',
  ],
  ['an HTTP error', 404, 'error_url', 'HTTP 404 '],
  [
    'an exception',
    new Response('<ServiceException code="x"> Fora do ar </ServiceException>'),
    'error_invalid_response',
    'Fora do ar',
  ],
])('tells a service with %s', async (_, answer, status, detail) => {
  web.files.set(layer.wmsUrl, answer);
  // `detail` is compared only where the row names one.
  expect(await testWmsLayer(layer)).toMatchObject({ status, ...(detail && { detail }) });
});

it('tries the picture when the service does not let itself be read', async () => {
  web.isDown = true;
  expect(await testWmsLayer(layer)).toEqual({
    status: 'available',
    message: 'Camada disponível (GetCapabilities bloqueado por CORS)',
  });
  isDrawn = false;
  // With the service unreadable and no picture either, nothing is left that speaks for the layer.
  expect((await testWmsLayer(layer)).status).toBe('unavailable');
  // An aborted signal has to be told as a cancelled test, not as a service that can't be read.
  expect((await testWmsLayer(layer, AbortSignal.abort())).message).toBe('Teste cancelado');
});

it('covers the same ground in metres and degrees', () => {
  const half = Math.PI * 6378137;
  expect(describeTileBox('EPSG:3857', 0, 0, 0)).toBe([-half, -half, half, half].join(','));
  // Tile 1/1 at zoom 1 is the south-eastern quarter of the world: longitude 0 to 180, and latitude
  // from the Mercator limit up to the equator.
  expect(describeTileBox('EPSG:4674', 1, 1, 1)).toBe('0,-85.05112877980659,180,0');
  expect(buildWmsTileUrl({ ...layer, wmsUrl: 'https://x/wms?map=1' }, 1, 1, 1)).toBe(
    'https://x/wms?map=1&SERVICE=WMS&VERSION=1.1.1&REQUEST=GetMap&LAYERS=snirh%3Atrecho_drenagem&FORMAT=image%2Fpng&TRANSPARENT=true&WIDTH=256&HEIGHT=256&SRS=EPSG%3A4326&BBOX=0%2C-85.05112877980659%2C180%2C0&STYLES=',
  );
});
