/*
 * Checks what a tap on the map chooses and what the user is told when it finds nothing. The
 * message tests call `describeMissedTap` and `describeMissedBoundary` with made-up reading
 * results; the choice tests lay squares over each other, group them with `sortByLayer` and tap on
 * them through `chooseTapped`.
 */
import { expect, test } from 'vitest';
import type { PublicFeature } from '../../core/earth/publicFeature';
import type { LonLatBox } from '../../core/records';
import type { IbgeBoundary } from '../../registries/ibge/ibgeBoundaries';
import { car, sigef } from '../registries/loadedLayers.testkit';
import { chooseTapped, describeMissedBoundary, describeMissedTap, sortByLayer } from './pickFeature';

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
  // The two layers start at different zooms: at 13 the first is still too far away, and that alone
  // decides the message, before any reading result is looked at.
  const on = [
    { id: 'car', minZoom: 14, noun: car.noun },
    { id: 'sigef', minZoom: 12, noun: car.noun },
  ];
  // West, south, east, north: the tap at -47.5, -2.5 is in the middle, and the later one at -49 is
  // west of it.
  const lastRead = layers && { box: [-48, -3, -47, -2] as LonLatBox, layers };
  const place = { lat: -2.5, lon: -47.5, zoom };
  expect(describeMissedTap(on, place, lastRead)).toBe(text);
  // The map was moved on, and that place is not read yet.
  if (zoom === 14) {
    // Being outside the box that was read outweighs a failed or incomplete layer. Zoom 13 is left
    // out, as its message comes before this check.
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
  // One empty municipality is enough: with `ready` it makes the list count as read, so `message`
  // is not returned, and only the states are searched.
  const ibge = {
    active: true,
    status: 'ready',
    message: 'Camada IBGE ativa',
    municipalities: [{}],
    states: [state],
  };
  expect(describeMissedBoundary(ibge as never, { lat: at, lon: at })).toBe(text);
});

/** Squares in a world where a degree is a hundred pixels. */
function square(id: string, west: number, south: number, side: number): PublicFeature {
  const [east, north] = [west + side, south + side];
  const ring: [number, number][] = [
    [west, south],
    [east, south],
    [east, north],
    [west, north],
  ];
  // Without a `sourceId` a square counts as the user's own import, not as a registry's property.
  return { id, geometry: { type: 'Polygon', coordinates: [ring] } } as unknown as PublicFeature;
}
/**
 * Pixels grow downwards while latitude grows upwards, hence the minus. The reach of 14 pixels is
 * 0.14 degrees here.
 */
const pixelOf = ({ lat, lon }: { lat: number; lon: number }) => ({ x: lon * 100, y: -lat * 100 });
const tapAt = (lat: number, lon: number) => ({ place: { lat, lon }, at: pixelOf({ lat, lon }), pixelOf });

function nameOf(choice: ReturnType<typeof chooseTapped>): string | undefined {
  if (choice.kind === 'nothing') return undefined;
  return choice.kind === 'feature' ? choice.feature.id : choice.boundary.code;
}

/**
 * On the diagonal, the farm spans 1 to 2, the lot 1.2 to 1.4, the parcel 1 to 3 and the reserve 0
 * to 3.
 */
const farm = square('farm', 1, 1, 1);
const lot = square('lot', 1.2, 1.2, 0.2);
const parcel = square('parcel', 1, 1, 2);
const reserve = square('reserve', 0, 0, 3);
const embargo = square('embargo', 2.2, 2.2, 0.5);
const innerEmbargo = square('inner', 2.3, 2.3, 0.1);
const municipality = { ...square('', 0, 0, 10), code: 'municipality' } as unknown as IbgeBoundary;

// At 1.8 the parcel has about four times the farm's area, so the farm comes first; at 1.65 the
// clearing has about a hundredth of it and wins. At 2.05 the tap is outside the farm, but its
// corner at 2, 2 is some 7 pixels away.
test.each([
  ['the smaller of two nested', 1.3, 1.3, 'lot'],
  ['what was imported before a registry', 1.8, 1.8, 'farm'],
  ['an imported one whose vertex is near', 2.05, 2.05, 'farm'],
  ['the topmost layer', 2.6, 2.6, 'embargo'],
  ['the smaller of two in one layer', 2.35, 2.35, 'inner'],
  ['a layer below, beside what lies on it', 2.9, 2.9, 'parcel'],
  ['the lowest layer', 0.5, 0.5, 'reserve'],
  ['a municipality beside all', 5, 5, 'municipality'],
  ['nothing', 20, 20, undefined],
  ['what lies on an imported one', 1.65, 1.65, 'clearing'],
  ['a found property as one of its registry, below what is drawn on it', 3.25, 3.25, 'found embargo'],
  ['a found property where nothing lies on it', 3.8, 3.8, 'found'],
])('chooses %s', (_, lon, lat, id) => {
  // Its layer has no entry in `loaded`, as if switched off, yet its `sourceId` puts it into that
  // layer's list.
  const found = { ...square('found', 3.1, 3.1, 0.8), sourceId: 'car-area-imovel' };
  const loaded: Record<string, PublicFeature[]> = {
    'ibama-embargo': [embargo, innerEmbargo, square('found embargo', 3.1, 3.1, 0.3)],
    'prodes-desmatamento': [square('clearing', 1.6, 1.6, 0.1)],
    'sigef-parcela': [parcel],
    'funai-ti': [reserve],
  };
  const shown = {
    ...sortByLayer([farm, lot, found], (id) => loaded[id]),
    municipalities: [municipality],
  };
  expect(nameOf(chooseTapped(shown, tapAt(lat, lon)))).toBe(id);
});

test('tells everything that lies where it was tapped', () => {
  // As large as the embargo and in the same place, so the order expected below comes from the
  // layers, not from size.
  const clearing = square('clearing', 2.2, 2.2, 0.5);
  const shown = { imported: [], registries: [[embargo], [clearing], [parcel]], municipalities: [] };
  expect(chooseTapped(shown, tapAt(2.6, 2.6))).toEqual({
    kind: 'feature',
    feature: embargo,
    tapped: [embargo, clearing, parcel],
  });
});
