/*
 * Checks the wording of the map's notices about its layers. Most cases are rows of one table that
 * pass through describeLoad; two more tests cover the notice during a load and the one for layers
 * drawn only from nearer. The sample layers hold three features each and were read whole, so a row
 * overrides just what it is about.
 */
import { expect, test } from 'vitest';
import { car, sigef } from './loadedLayers.testkit';
import { describeLoad, describeLoading, describeTooFar, type LoadedLayer } from './loadNotice';

/**
 * Keeps the id and the count of 3 from car, but its noun makes areProperties false, which leads to
 * the general wording.
 */
const clearings: LoadedLayer = {
  ...car,
  label: 'PRODES',
  base: 'ambiental',
  noun: ['desmatamento', 'desmatamentos'],
};
const none = { count: 0 };
/**
 * The const assertion keeps 'failed' a literal type, as the layer's state requires; a plain string
 * wouldn't fit.
 */
const unread = { count: 0, state: 'failed' } as const;
const offline = { count: 0, state: 'offline' } as const;
/**
 * Coverage is given only without a network, so rows with undefined here stand for being online.
 */
const whole = { kind: 'full', partialPackage: false } as const;
const outside = { kind: 'none', partialPackage: false } as const;

// Each row holds layers, zoom, coverage and text. The order of the checks in describeLoad decides
// many of them: SIGEF with 3 parcels gets the light mode text at zoom 13 but is counted at 14. A
// registry's label follows its count only if another layer with features shares the noun, so an
// empty SIGEF leaves "3 imóveis" bare.
test.each([
  [[car], 14, undefined, '3 imóveis carregados nesta área.'],
  [[{ ...car, count: 1 }], 14, undefined, '1 imóvel carregado nesta área.'],
  [[car, sigef], 14, undefined, 'Nesta área: 3 imóveis (CAR), 3 imóveis (SIGEF).'],
  [[car, { ...sigef, ...none }], 14, undefined, '3 imóveis carregados nesta área.'],
  [
    [car, { ...sigef, ...none }, { ...clearings, count: 1 }],
    14,
    undefined,
    'Nesta área: 3 imóveis, 1 desmatamento.',
  ],
  [
    [{ ...clearings, ...none }],
    14,
    undefined,
    'As camadas ativas não têm nada nesta área. Mova o mapa ou afaste o zoom.',
  ],
  [[{ ...car, ...none }], 14, undefined, 'Nenhum imóvel nesta área. Mova o mapa ou afaste o zoom.'],
  [
    [{ ...car, ...none }],
    17,
    undefined,
    'Nenhum imóvel visível neste zoom. Afaste (−) para ver os da região.',
  ],
  [[sigef], 13, undefined, 'SIGEF em modo leve — aproxime para mais detalhes.'],
  [
    [{ ...car, count: 1500, tooManyFeatures: true }],
    14,
    undefined,
    '1.500 imóveis carregados (limite atingido). Aproxime o zoom para ver mais.',
  ],
  [[{ ...car, ...unread }], 14, undefined, 'Não foi possível ler os imóveis desta área.'],
  [[car, { ...sigef, ...unread }], 14, undefined, 'Não foi possível ler tudo nesta área: SIGEF.'],
  [
    [{ ...car, ...offline }],
    14,
    outside,
    'Você está fora da área baixada — sem internet, aparecem só os pacotes salvos.',
  ],
  [[{ ...car, ...none }], 16, whole, 'Nenhum imóvel nesta área. Mova o mapa ou afaste o zoom.'],
  [
    [{ ...clearings, ...none }],
    14,
    whole,
    'As camadas ativas não têm nada nesta área. Mova o mapa ou afaste o zoom.',
  ],
  [[car, { ...sigef, ...offline }], 14, whole, 'Sem internet, não há dados de: SIGEF.'],
  [
    [{ ...car, state: 'partial' as const }],
    14,
    { kind: 'edge', partialPackage: false } as const,
    'Parte desta área está fora do pacote baixado — alguns imóveis podem não aparecer.',
  ],
  [[car], 14, whole, '3 imóveis carregados nesta área.'],
])('says of %j at zoom %i, covered %j: %s', (layers, zoom, coverage, text) => {
  // Compares the text alone; the outcome isn't checked here.
  expect(describeLoad(layers, { zoom, coverage }).text).toBe(text);
});

// One layer of clearings among the properties is enough for the general wording.
test('only properties are called so while they load', () => {
  expect(
    [
      [car, sigef],
      [car, clearings],
    ].map(describeLoading),
  ).toEqual(['Carregando imóveis…', 'Carregando as camadas ativas…']);
});

// A far layer is named only if the layers that were read are whole and empty: with 3 clearings
// found, their count is told instead. The SIGEF wording needs every far layer to be SIGEF.
test('names who is seen from nearer', () => {
  const ofNone = [{ ...clearings, ...none }];
  expect(describeLoad(ofNone, { zoom: 13, far: [car] }).text).toBe('Aproxime o zoom para ver os imóveis.');
  expect(describeLoad([clearings], { zoom: 13, far: [car] }).text).toBe('Nesta área: 3 desmatamentos.');
  expect(describeTooFar([sigef]).text).toBe('Aproxime para visualizar parcelas SIGEF/INCRA.');
  expect(describeTooFar([sigef, car]).text).toBe('Aproxime o zoom para ver os imóveis.');
});
