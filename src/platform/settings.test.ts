/*
 * Checks how addresses given at build time override the built-in hosts, loading the settings
 * module with stubbed variables.
 */
import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => vi.unstubAllEnvs());

test('a service, or one of its paths, can have another address', async () => {
  vi.stubEnv('VITE_STAND_IN_WORLD_URL', 'none');
  vi.stubEnv(
    'VITE_SERVICE_HOSTS',
    'nominatim=https://busca.example ibama=https://b.example ibama/old/8=https://c.example/new/0?key=1',
  );
  // The settings are computed while the module loads, so the import must follow both the stubs and
  // this reset.
  vi.resetModules();
  const { serviceUrl } = await import('./settings');
  expect(serviceUrl('nominatim', '/search')).toBe('https://busca.example/search');
  expect(serviceUrl('ibama', '/old/8')).toBe('https://c.example/new/0?key=1');
  // An entry ends at a path segment: the one for 8 must not catch 80.
  expect(serviceUrl('ibama', '/old/80')).toBe('https://b.example/old/80');
  expect(serviceUrl('ibama', '/other')).toBe('https://b.example/other');
  expect(serviceUrl('car', '/geoserver/wms')).toBe('https://geoserver.car.gov.br/geoserver/wms');
});
