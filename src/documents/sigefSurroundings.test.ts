import { beforeEach, expect, it, vi } from 'vitest';
import { latLonToUtm } from '../core/coordinates';
import { buildSatelliteImage } from '../platform/satelliteCapture';
import { pictureWaitMs } from '../platform/waitForPicture';
import { captureProjectSatelliteImage } from './documentExports';
import { buildSigefPlanBackground } from './sigefSurroundings';
import { buildTestCapture, buildTestModel, testCoordinateSystem } from './testSurveys';

vi.mock('../platform/satelliteCapture', async (importOriginal) => ({
  ...(await importOriginal<typeof import('../platform/satelliteCapture')>()),
  buildSatelliteImage: vi.fn(),
}));

const capture = vi.mocked(buildSatelliteImage);
const model = buildTestModel(6);
beforeEach(() => {
  capture.mockReset();
});

it('captures the property, with neighbours 22 % more on every side', async () => {
  const picture = buildTestCapture(model.vertices);
  capture.mockResolvedValue(picture);
  expect(await buildSigefPlanBackground(model, testCoordinateSystem, false)).toEqual({
    ...picture,
    imgW: 900,
    imgH: 1100,
  });
  await buildSigefPlanBackground(model, testCoordinateSystem, true);
  const [alone, withNeighbours] = capture.mock.calls.map(([coordinates]) => {
    const eastings = coordinates.map(([lon, lat]) => latLonToUtm(lat, lon, '22S').e);
    return Math.max(...eastings) - Math.min(...eastings);
  });
  expect(withNeighbours / alone).toBeCloseTo(1.44, 6);
  expect(capture.mock.calls[1].slice(1)).toEqual([900, 1100]);
});

it('gives nothing when no picture can be had', async () => {
  capture.mockResolvedValue(null);
  expect(await buildSigefPlanBackground(model, testCoordinateSystem, true)).toBeUndefined();
});

it.each([
  ['the SIGEF sheet', () => buildSigefPlanBackground(model, testCoordinateSystem, false)],
  ['plans and memorials', () => captureProjectSatelliteImage(model, testCoordinateSystem)],
])('a connection that never answers does not hold up %s', async (_, takePicture) => {
  vi.useFakeTimers();
  capture.mockReturnValue(new Promise(() => {}));
  const picture = takePicture();
  await vi.advanceTimersByTimeAsync(pictureWaitMs);
  vi.useRealTimers();
  expect(await picture).toBeFalsy();
});
