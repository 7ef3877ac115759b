/*
 * Checks the azimuth in `describeWay`'s text: a bearing just under 360° rounds to 360°, not 0°.
 */
import { expect, test } from 'vitest';
import { describeWay } from './FieldLayers';

test.each([
  ['north', -14, -48, '0°'],
  ['just west of it', -14, -48.001, '360°'],
  ['west', -15, -49, '270°'],
])('a way leads %s', (_, lat, lon, azimuth) => {
  expect(describeWay({ lat: -15, lon: -48 }, { lat, lon }).split(' · ')[1]).toBe(azimuth);
});
