/*
 * Exercises the division panel's state as plain values, with no stored data: a rectangle is cut
 * into three lots, applied as a layer, and then opened, changed or replaced through the state
 * functions. The cases turn on the kind of ground the panel holds, which decides whether applied
 * lots are kept or cut anew and whether applying them loses anything. The fixtures are shared by
 * the tests, which works because each change returns a new object.
 */
import { expect, test } from 'vitest';
import type { LatLon } from '../../core/records';
import { utmToLatLon } from '../../core/systems/utmCoordinates';
import { buildSubdivisionLayer, surroundingsOf, tractOfLot } from './appliedLots';
import { divideEqual } from './cutting/divideTract';
import { recomputeDivision } from './cutting/recomputeDivision';
import type { SubdivisionLayer } from './divisionRecords';
import {
  buildNextLayer,
  changeDivision,
  type DivisionState,
  findLoss,
  openForArea,
  openForLayer,
  openForLot,
} from './divisionState';
import { listPreviewLots, nameLots } from './lots';
import { defaultDivisionSettings, setAzimuth, setParts } from './panel/divisionSettings';
import { replaceLot } from './replaceLot';

const at = (e: number, n: number): LatLon => utmToLatLon(600_000 + e, 8_300_000 + n, '22S');
const tract = [at(0, 0), at(300, 0), at(300, 200), at(0, 200)];
/**
 * One of four corners moves 10 m north. Three still match exactly, and 2 × 3 > 4, so this counts
 * as the same tract, though not an unchanged one.
 */
const corrected = tract.with(2, at(300, 210));
const otherLand = [at(900, 0), at(950, 0), at(950, 80)];

const settings = setParts(3)(defaultDivisionSettings, tract);
const layer = buildSubdivisionLayer(tract, recomputeDivision(tract, settings).preview, settings);
const closed: DivisionState = { settings, layer };
const reopened = openForLayer(closed, layer, tract);

// An undefined ring means the drawn area is used; the stored outline stands in when fewer than
// three points are drawn or too few corners match.
test.each([
  ['as it is drawn', tract, { kind: 'applied', ring: undefined }],
  ['with a corner corrected since', corrected, { kind: 'tract' }],
  ['gone from the map', [], { kind: 'applied', ring: tract }],
  ['replaced by other land', otherLand, { kind: 'applied', ring: tract }],
])('opened again, the division has its tract %s', (_, area, ground) => {
  expect(openForLayer(closed, layer, area)).toMatchObject({ ground });
});

test('the applied lots stay until they are cut in another way', () => {
  const painted = changeDivision(reopened, (current) => ({ ...current, fillStyle: 'solid' }), tract);
  expect(painted.ground?.kind).toBe('applied');
  // Equality covers lot ids and the creation time too, so it holds only if the layer is repainted,
  // not rebuilt from the preview.
  expect(buildNextLayer(painted, tract, recomputeDivision(tract, settings).preview)).toEqual({
    ...layer,
    params: { ...layer.params, fillStyle: 'solid' },
  });
  expect(changeDivision(reopened, setAzimuth(30), tract).ground?.kind).toBe('tract');
});

test('lots that are cut anew keep the colours that were chosen, and take none of lots that are no more', () => {
  const settings = setParts(4)(defaultDivisionSettings, tract);
  const four = buildSubdivisionLayer(tract, recomputeDivision(tract, settings).preview, settings);
  const listColors = (layer: SubdivisionLayer) => {
    const { settings: next } = openForLayer({ settings, layer }, layer, corrected);
    return listPreviewLots(recomputeDivision(corrected, next).preview, next).map(({ color }) => color);
  };
  const colors = four.parcels.map(({ color }) => color);
  const painted = four.parcels.with(1, { ...four.parcels[1]!, color: '#123456' });
  // Only index 1 differs from its automatic colour, so only that choice is carried over to the
  // corrected tract.
  expect(listColors({ ...four, parcels: painted })).toEqual(colors.with(1, '#123456'));
  // Splitting one of four lots leaves five, while the stored settings still give four. That
  // mismatch marks later work, so no colours are carried over.
  const again = divideEqual(tractOfLot(four, 0), 90, 2, surroundingsOf(four, 0));
  expect(listColors(replaceLot(four, 0, again, settings))).toEqual(colors);
});

test('lots that remain have a name each', () => {
  const remainder = { label: 'Lote 1', remanescente: true };
  const lot = { label: 'Lote 2' };
  expect(nameLots([remainder, lot])).toEqual(['Remanescente', 'Lote 2']);
  expect(nameLots([remainder, lot, { ...remainder }])).toEqual([
    'Remanescente 1',
    'Lote 2',
    'Remanescente 2',
  ]);
});

/**
 * The mark alone counts as later work, as the number of lots still agrees with the settings.
 */
const marked = { ...layer, parcels: layer.parcels.with(0, { ...layer.parcels[0]!, remanescente: true }) };

test.each([
  ['nothing, as they were applied', openForArea(closed, tract), tract, undefined],
  ['the lots of another tract', openForArea(closed, otherLand), otherLand, 'another tract'],
  ['that one was marked since', openForArea({ ...closed, layer: marked }, tract), tract, 'later work'],
  ['nothing, when only a lot is divided', openForLot(closed, marked, 1), tract, undefined],
  ['nothing, while the panel is closed', { ...closed, layer: marked }, tract, undefined],
])('applying the new lots loses %s', (_, state, ring, loss) => {
  expect(findLoss(state, ring)?.what).toBe(loss);
});
