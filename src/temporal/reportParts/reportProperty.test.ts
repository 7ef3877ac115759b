/*
 * Checks with plain attribute objects how a property's declared area, name and place are read from
 * the differing keys of the registries.
 */
import { expect, test } from 'vitest';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { identifyProperty, readDeclaredAreaHa } from './reportProperty';

// A zero counts as not stated, so the next key wins; a lone point is a decimal mark, but with a
// later comma it groups thousands.
test.each([
  [{ num_area: 0, area_ha: '12,5 ha' }, 12.5],
  [{ 'Área (ha)': '1.234,5' }, 1234.5],
  [{ area_ha: '1.234' }, 1.234],
  [{ area_ha: '1,234.56' }, 1234.56],
  [{ area: 'n/d' }, null],
  [null, null],
])('the declared area of %j is %s', (properties, area) => {
  expect(readDeclaredAreaHa(properties)).toBe(area);
});

// Places of digits alone come out empty, and without a CAR code nothing else fills in the state.
test.each([
  [
    { nome_area: 'Fazenda Modelo', municipio_: 'Porto Sereno', uf_id: 'PA' },
    'Fazenda Modelo',
    'Porto Sereno',
    'PA',
  ],
  [{ nome_area: 'Fazenda Modelo', municipio_: 1500800, uf_id: 15 }, 'Fazenda Modelo', '', ''],
  [
    { no_ti: 'Rio das Pedras', no_municipio: 'Porto Sereno', sg_uf: 'PA' },
    'Rio das Pedras',
    'Porto Sereno',
    'PA',
  ],
  [{ nome_proje: 'PA Boa Vista', municipio: 'Porto Sereno' }, 'PA Boa Vista', 'Porto Sereno', ''],
])('the registry attributes %j name the property', (properties, label, municipio, uf) => {
  // Without a `sourceId` the feature counts as a registry's, so `titleOfFeature` isn't called.
  const feature = { properties, sourceLabel: 'CAR' } as unknown as PublicFeature;
  expect(identifyProperty(feature)).toMatchObject({ label, municipio, uf });
});
