import { expect, test } from 'vitest';
import type { LonLatBox } from '../../core/records';

import { car, sigef } from '../registries/loadedLayers.testkit';
import { describeMissedBoundary, describeMissedTap } from './pickFeature';

const unread = { count: 0, state: 'failed' } as const;

test.each([
  ['every layer was read there', 14, [car, sigef], 'Nenhum imóvel encontrado neste ponto.'],
  ['a layer is drawn from nearer', 13, [sigef], 'Aproxime o zoom para ver os imóveis.'],
  ['nothing has come yet', 14, undefined, 'Os imóveis desta área ainda estão carregando.'],
  ['one is waited for', 14, [car], 'Os imóveis desta área ainda estão carregando.'],
  ['one failed', 14, [car, { ...sigef, ...unread }], 'Não foi possível ler os imóveis desta área.'],
  [
    'not all were drawn',
    14,
    [{ ...car, tooManyFeatures: true }, sigef],
    'Aproxime o zoom para ver os imóveis.',
  ],
])('a tap on no parcel, when %s', (_, zoom, layers, text) => {
  const on = [
    { id: 'car', minZoom: 14, noun: car.noun },
    { id: 'sigef', minZoom: 12, noun: car.noun },
  ];
  const lastRead = layers && { box: [-48, -3, -47, -2] as LonLatBox, layers };
  const place = { lat: -2.5, lon: -47.5, zoom };
  expect(describeMissedTap(on, place, lastRead)).toBe(text);
  // The map was moved on, and that place is not read yet.
  if (zoom === 14) {
    expect(describeMissedTap(on, { ...place, lon: -49 }, lastRead)).toMatch(/ainda estão carregando/);
  }
});

test.each([
  [
    'in a state whose municipalities were not asked for',
    5,
    'Aproxime o mapa deste ponto para ver o município.',
  ],
  ['in the sea', 20, 'Nenhum município encontrado neste ponto.'],
])('a tap beside all municipalities %s says so', (_, at, text) => {
  const ring = [
    [0, 0],
    [10, 0],
    [10, 10],
    [0, 10],
  ];
  const state = { code: '52', geometry: { type: 'Polygon', coordinates: [ring] } };
  const ibge = {
    active: true,
    status: 'ready',
    message: 'Camada IBGE ativa',
    municipalities: [{}],
    states: [state],
  };
  expect(describeMissedBoundary(ibge as never, { lat: at, lon: at })).toBe(text);
});
