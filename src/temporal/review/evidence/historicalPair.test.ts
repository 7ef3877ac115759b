/*
 * Runs the capture of a historical pair with the real evidence store on an in-memory IndexedDB,
 * while the archive's answer and the picture taking are replaced. A test sets the scene days in
 * `sceneDates` and the captures on `buildSatelliteImage`, calls `storeHistoricalPair`, then reads
 * back what was stored. Observation ids differ between these tests because the database isn't
 * emptied in between.
 */
import 'fake-indexeddb/auto';
import { beforeEach, expect, test, vi } from 'vitest';
import { buildSatelliteImage, type SatelliteCapture } from '../../../platform/pictures/satelliteCapture';
import { landsatRelease } from '../../imagery/releases/releases';
import { testRelease } from '../../imagery/timeline.testkit';
import { squareRing } from '../survey.testkit';
import { checkHistoricalPair, storeHistoricalPair } from './historicalPair';
import { readVerifiedEvidence } from './verifiedEvidence';

/**
 * The shortest JPEG that the evidence check accepts: start, two segments without content, and the
 * end marker.
 */
const jpeg = `data:image/jpeg;base64,${btoa('\xff\xd8\xff\xe0\0\x02\xff\xda\0\x02\xff\xd9')}`;

/** What the archive says of each release at the zoom of the capture. */
const sceneDates = new Map<number, string | undefined>();

vi.mock(import('../../imagery/releases/releaseScenes'), async (original) => ({
  ...(await original()),
  // Vitest moves the mock above the imports, but `sceneDates` is read only when a release is
  // validated, so it exists by then. A release without an entry comes back undated.
  validateReleaseUniformity: async (release) => ({
    release: { ...release, acquisitionDate: sceneDates.get(release.releaseNumber) },
    sampleCount: 1,
  }),
}));
vi.mock(import('../../../platform/pictures/satelliteCapture'), async (original) => ({
  ...(await original()),
  buildSatelliteImage: vi.fn(),
}));

const geometry = { type: 'Polygon' as const, coordinates: [squareRing(0, 0, 0.01)] };
/**
 * These days are one earlier than those in `sceneDates`, so a result shows which of the two was
 * used.
 */
const request = { geometry, before: testRelease(14, '2013-08-01'), after: testRelease(18, '2017-08-01') };
const capture: SatelliteCapture = {
  dataUrl: jpeg,
  centerLat: 0,
  centerLon: 0,
  zoom: 15,
  bbox: [0, 0, 1, 1],
};

// Resetting also drops one-time captures and the call count, on which the check for no calls
// depends.
beforeEach(() => {
  sceneDates.clear();
  sceneDates.set(14, '2013-08-02').set(18, '2017-08-02');
  vi.mocked(buildSatelliteImage).mockReset().mockResolvedValue(capture);
});

const listStored = async (observationId: string) => {
  const place = { surveyKey: 't2_a', observationId };
  const stored = await Promise.all([
    readVerifiedEvidence({ ...place, role: 'before' }),
    readVerifiedEvidence({ ...place, role: 'after' }),
  ]);
  // A picture that isn't stored adds nothing, so an empty list means that neither role has one.
  return stored.flatMap((picture) => picture?.metadata.fileName ?? []);
};

test('stores both pictures under the days of the scenes that they show', async () => {
  const scenes = await storeHistoricalPair(request, { surveyKey: 't2_a', observationId: 'whole' });
  expect(scenes.anterior).toMatchObject({ acquisitionDate: '2013-08-02', attachmentBox: [0, 0, 1, 1] });
  expect(scenes.posterior).toMatchObject({ acquisitionDate: '2017-08-02' });
  expect(await listStored('whole')).toEqual([
    scenes.anterior.attachmentFileName,
    scenes.posterior.attachmentFileName,
  ]);
});

test.each([
  ['undated', undefined, /não está disponível no zoom/],
  ['later', '2018-01-01', /data de aquisição menor/],
])('takes no picture when the earlier scene is %s at the capture’s zoom', async (name, date, reason) => {
  // The release itself still has a valid day, so the first check passes and only the second, at
  // the capture's zoom, refuses.
  sceneDates.set(14, date);
  await expect(storeHistoricalPair(request, { surveyKey: 't2_a', observationId: name })).rejects.toThrow(
    reason,
  );
  expect(buildSatelliteImage).not.toHaveBeenCalled();
});

test('stores none when only one picture could be taken', async () => {
  // The earlier picture succeeds and the later one gives null, so the message names 02/08/2017,
  // the later scene's day.
  vi.mocked(buildSatelliteImage).mockResolvedValueOnce(capture).mockResolvedValueOnce(null);
  await expect(storeHistoricalPair(request, { surveyKey: 't2_a', observationId: 'half' })).rejects.toThrow(
    /^Não foi possível capturar a imagem de 02\/08\/2017/,
  );
  expect(await listStored('half')).toEqual([]);
});

/**
 * One part more than the eight that a single piece of evidence may have.
 */
const nineParts = {
  type: 'MultiPolygon' as const,
  coordinates: Array.from({ length: 9 }, (_, index) => [squareRing(index, 0, 0.01)]),
};

test.each([
  [
    testRelease(15, '2014-01-01'),
    testRelease(15, '2014-01-01'),
    geometry,
    /^Escolha duas imagens diferentes/,
  ],
  [testRelease(15), testRelease(16, '2014-01-01'), geometry, /data real de aquisição/],
  [testRelease(15, '2015-01-01'), testRelease(16, '2014-01-01'), geometry, /data de aquisição menor/],
  [landsatRelease(1990), testRelease(16, '2014-01-01'), geometry, /mosaico anual Landsat/],
  [testRelease(15, '2013-01-01'), testRelease(16, '2014-01-01'), nineParts, /mais de oito partes/],
])('refuses a pair before any picture is taken (%#)', (before, after, property, reason) => {
  // `checkHistoricalPair` throws at once instead of returning a promise, hence the wrapping
  // function and no `rejects`.
  expect(() => checkHistoricalPair({ geometry: property, before, after })).toThrow(reason);
});
