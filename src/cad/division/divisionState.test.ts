import { expect, test } from 'vitest';
import type { LatLon } from '../../core/records';
import { utmToLatLon } from '../../core/utmCoordinates';
import { buildSubdivisionLayer } from './appliedLots';
import { defaultDivisionSettings, setAzimuth, setParts } from './divisionSettings';
import {
  buildNextLayer,
  changeDivision,
  type DivisionState,
  findLoss,
  openForArea,
  openForLayer,
  openForLot,
} from './divisionState';
import { recomputeDivision } from './recomputeDivision';

const at = (e: number, n: number): LatLon => utmToLatLon(600_000 + e, 8_300_000 + n, '22S');
const tract = [at(0, 0), at(300, 0), at(300, 200), at(0, 200)];
const corrected = tract.with(2, at(300, 210));
const otherLand = [at(900, 0), at(950, 0), at(950, 80)];

const settings = setParts(3)(defaultDivisionSettings, tract);
const layer = buildSubdivisionLayer(tract, recomputeDivision(tract, settings).preview, settings);
const closed: DivisionState = { settings, layer };
const reopened = openForLayer(closed, layer, tract);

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
  expect(buildNextLayer(painted, tract, recomputeDivision(tract, settings).preview)).toEqual({
    ...layer,
    params: { ...layer.params, fillStyle: 'solid' },
  });
  expect(changeDivision(reopened, setAzimuth(30), tract).ground?.kind).toBe('tract');
});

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
