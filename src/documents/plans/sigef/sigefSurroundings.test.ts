import { beforeEach, expect, it, vi } from 'vitest';
import { buildMemorialModel } from '../../../core/memorial/memorialModel';
import { readCoordinateSystem } from '../../../core/systems/coordinateSystem';
import { latLonToUtm } from '../../../core/systems/utmCoordinates';
import { buildSatelliteImage } from '../../../platform/pictures/satelliteCapture';
import { pictureWaitMs } from '../../../platform/pictures/waitForPicture';
import { captureProjectSatelliteImage } from '../../exportPlans';
import {
  buildTestCapture,
  buildTestModel,
  buildTestOutline,
  testCoordinateSystem,
} from '../../surveys.testkit';
import { planSheetGeometry } from '../planLayout';
import { fitToSheet } from '../upright/sheetFit';
import { buildSigefPlanBackground } from './sigefSurroundings';

vi.mock('../../../platform/pictures/satelliteCapture', async (importOriginal) => ({
  ...(await importOriginal<typeof import('../../../platform/pictures/satelliteCapture')>()),
  buildSatelliteImage: vi.fn(),
}));

const capture = vi.mocked(buildSatelliteImage);
const model = buildTestModel(6);
beforeEach(() => {
  capture.mockReset();
});

it.each([0.2, 1, 6])(
  'the picture fills the sheet around a property %d times as tall as wide',
  async (flatness) => {
    const { vertices } = buildTestModel(6, { flatness });
    const picture = buildTestCapture(vertices);
    capture.mockResolvedValue(picture);
    const polygon = buildMemorialModel(vertices, []);
    expect(await buildSigefPlanBackground(polygon, testCoordinateSystem, false)).toEqual({
      ...picture,
      imgW: 900,
      imgH: 1100,
    });
    await buildSigefPlanBackground(polygon, testCoordinateSystem, true);
    const { scale } = fitToSheet(vertices, readCoordinateSystem(testCoordinateSystem));
    const [alone, withNeighbours] = capture.mock.calls.map(([coordinates]) => {
      const positions = coordinates.map(([lon, lat]) => latLonToUtm(lat, lon, '22S'));
      const spanOf = (values: number[]) => Math.max(...values) - Math.min(...values);
      return { e: spanOf(positions.map(({ e }) => e)), n: spanOf(positions.map(({ n }) => n)) };
    });
    // A picture reaches beyond its coordinates by a quarter.
    expect(alone!.e / 0.8).toBeGreaterThan(0.99 * (planSheetGeometry.drawingWidth / scale));
    expect(alone!.n / 0.8).toBeGreaterThan(0.99 * (planSheetGeometry.drawingHeight / scale));
    const height = Math.max(...vertices.map(({ n }) => n)) - Math.min(...vertices.map(({ n }) => n));
    expect(withNeighbours!.n).toBeGreaterThan(1.43 * height);
  },
);

it('gives nothing when no picture can be had', async () => {
  capture.mockResolvedValue(null);
  expect(await buildSigefPlanBackground(model, testCoordinateSystem, true)).toBeUndefined();
});

it("takes no picture of a place that a total station's own grid only seems to name", async () => {
  capture.mockResolvedValue(buildTestCapture(model.vertices));
  const corners = [
    [1000, 5000],
    [1090, 5005],
    [1080, 5070],
  ] as const;
  const local = buildTestOutline(corners);
  const system = 'SIRGAS 2000 / UTM zone 20N';
  expect(await buildSigefPlanBackground(local, system, false)).toBeUndefined();
  expect(await captureProjectSatelliteImage(local, system)).toBeNull();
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
