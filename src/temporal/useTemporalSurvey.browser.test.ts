/*
 * Runs the survey hook in a browser with real storage and checks what survives other windows,
 * closing, reloading and a full device. The map is replaced by a small `ground` object whose
 * functions the tests override where they watch or feed the drawing. A reload is played by
 * unmounting the hook and rendering a new one, so that only stored data can carry over. Saving is
 * delayed by a timer, which is why stored values are polled instead of read once.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import type { PublicFeature } from '../core/earth/publicFeature';
import type { LatLon } from '../core/records';
import { emptyTemporalSurvey } from './review/record/emptySurvey';
import { changeObservation, changeSurvey } from './review/record/surveyChanges';
import { temporalSurveyKey } from './review/record/surveyKey';
import type { TemporalClass } from './review/record/surveyModel';
import { loadTemporalSurvey, saveTemporalSurvey } from './review/store/surveyStore';
import { keepOutline, loadOutline } from './review/store/unfinishedOutline';
import { squareRing, testObservation, testVector } from './review/survey.testkit';
import { useTemporalSurvey } from './useTemporalSurvey';

const nothing = () => {};
/**
 * A map on which nothing is drawn and which ignores what it is told. Tests spread it and replace
 * single functions.
 */
const ground = {
  drawn: () => [],
  borrow: nothing,
  giveBack: nothing,
  replace: nothing,
  undo: nothing,
  tell: nothing,
};
/**
 * Only the longitude varies. The survey key is made from the geometry, so another `west` gives a
 * survey of its own. The cast hides the fields of a PublicFeature that are not filled in.
 */
const propertyAt = (west: number) =>
  ({
    sourceLabel: 'CAR',
    sanitizedProperties: {},
    geometry: { type: 'Polygon', coordinates: [squareRing(west, -2, 0.01)] },
  }) as unknown as PublicFeature;
const feature = propertyAt(-48);

test('what another window adds to the open survey is there when this one writes on', async () => {
  const { result, act } = await renderHook(() => useTemporalSurvey(ground, { surveys: {}, keep: nothing }));
  await act(() => result.current.start(feature));
  const key = temporalSurveyKey(feature.geometry)!;
  // The new survey has to be stored first, because the next step builds the other window's version
  // from it.
  await expect.poll(() => loadTemporalSurvey(key)).toBeTruthy();

  const drawn = changeSurvey((await loadTemporalSurvey(key))!, { vectors: [testVector()] });
  // Two changes at once: a polygon is added and the first observation gets the year 2019. Written
  // straight to the store, they are unknown to the hook.
  const elsewhere = changeObservation(drawn, drawn.observations[0]!.id, () => ({ year: 2019 }));
  await saveTemporalSurvey(key, elsewhere);
  await act(() => {
    // Browsers send the storage event to other windows only, never to the one that wrote, so the
    // test sends it by hand.
    window.dispatchEvent(new StorageEvent('storage', { key: 'velunor:temporal-survey:v1' }));
  });
  await expect.poll(() => result.current.survey.vectors).toHaveLength(1);
  expect(result.current.activeYear).toBe(2019);
  await act(() => result.current.updateCampaign({ reviewer: 'Ana' }));
  await expect.poll(async () => (await loadTemporalSurvey(key))?.campaign.reviewer).toBe('Ana');
  // The hook has now saved the reviewer. One polygon still in the store shows that this save did
  // not write over the other window's work.
  expect((await loadTemporalSurvey(key))!.vectors).toHaveLength(1);
});

test('a polygon under the finger is there again after a slip that closed the survey, and after a reload', async () => {
  // Rings hold [lon, lat] pairs, the drawing holds objects with named coordinates.
  const drawn = squareRing(-48, -2, 0.001).map(([lon, lat]) => ({ lat, lon }));
  const borrow = vi.fn();
  const open = () =>
    renderHook(() =>
      useTemporalSurvey({ ...ground, drawn: () => drawn, borrow }, { surveys: {}, keep: nothing }),
    );
  const { result, act, unmount } = await open();
  await act(() => result.current.start(feature));
  await act(() => result.current.addObservation(2019));
  await act(() => result.current.close());
  await act(() => result.current.start(feature));
  // The first start finds no outline and lends the map an empty one; the second gets back the
  // polygon that was kept on closing.
  expect(borrow.mock.calls).toEqual([[[]], [drawn]]);
  expect(result.current.activeYear).toBe(2019);
  await unmount();

  const later = await open();
  const { start } = later.result.current;
  // Two starts at the same time, as from a double tap. The second must not end with an empty
  // drawing because the first has already fetched the outline, so the last call to `borrow`
  // counts.
  await later.act(() => Promise.all([start(feature), start(feature)]));
  expect(borrow).toHaveBeenLastCalledWith(drawn);
  expect(later.result.current.activeYear).toBe(2019);
});

test('a survey stays open while the device has no room for the polygon under the finger', async () => {
  const drawn = squareRing(-46, -2, 0.001).map(([lon, lat]) => ({ lat, lon }));
  const tell = vi.fn();
  const { result, act, unmount } = await renderHook(() =>
    useTemporalSurvey({ ...ground, drawn: () => drawn, tell }, { surveys: {}, keep: nothing }),
  );
  await act(() => result.current.start(propertyAt(-46)));
  // Taken before the spy is set, since the mock needs the real function to pass the other writes
  // on.
  const { setItem } = Storage.prototype;
  const fullStore = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (
    this: Storage,
    key,
    value,
  ) {
    // Only the outline finds the store full. The survey itself can still be saved, so the refusal
    // to close is due to the polygon alone.
    if (key.includes('temporal-outline')) throw new DOMException('full', 'QuotaExceededError');
    setItem.call(this, key, value);
  });
  await act(() => result.current.close());
  // Closing would have lost the polygon, so the property stays open and the user is told once,
  // with `isDone` false.
  expect(result.current.feature).toBeDefined();
  expect(tell).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('não tem espaço'), false);
  fullStore.mockRestore();
  // With room again, the same call closes the survey.
  await act(() => result.current.close());
  expect(result.current.feature).toBeUndefined();
  await unmount();
});

test('a flat battery leaves the polygon under the finger, and so does the review of another property', async () => {
  const key = temporalSurveyKey(feature.geometry)!;
  let drawn: LatLon[] = [];
  const { result, act, rerender, unmount } = await renderHook(() =>
    useTemporalSurvey({ ...ground, drawn: () => drawn }, { surveys: {}, keep: nothing }),
  );
  await act(() => result.current.start(feature));
  // Two points do not make a ring yet, but they are kept all the same.
  drawn = [
    { lat: -2, lon: -48 },
    { lat: -2.001, lon: -48 },
  ];
  // Assigning the variable renders nothing. The hook calls `drawn()` while rendering, so it needs
  // this to notice the new points.
  await rerender();
  // Nothing was closed or unmounted so far: the timer alone has stored the points, as it must when
  // the power fails.
  await expect.poll(async () => (await loadOutline(key))?.drawn).toEqual(drawn);

  await act(() => result.current.close());
  drawn = [];
  await act(() => result.current.start(propertyAt(-49)));
  await act(() => result.current.close());
  await unmount();
  // The other property was opened and closed with an empty drawing, which must not remove the
  // outline stored under the first key.
  expect((await loadOutline(key))?.drawn).toHaveLength(2);
});

test('a correction whose year is gone leaves no polygon to be overwritten by the next one', async () => {
  const other = propertyAt(-51);
  const drawn = [{ lat: -2, lon: -51 }];
  // The outline names an observation that the survey does not have, so there is no year to which
  // the correction could return.
  keepOutline(temporalSurveyKey(other.geometry)!, { observationId: 'gone', reshapedId: 'old', drawn });
  const borrow = vi.fn();
  const { result, act } = await renderHook(() =>
    useTemporalSurvey({ ...ground, borrow }, { surveys: {}, keep: nothing }),
  );
  await act(() => result.current.start(other));
  // Only an empty drawing is lent. Were `reshapedId` restored without its points, the next polygon
  // drawn would replace the old one.
  expect(borrow).toHaveBeenCalledExactlyOnceWith([]);
  expect(result.current.reshapedId).toBeUndefined();
});

// `chosen` is a class picked during the correction, before the reload. `isOld` stands for an
// outline that was stored without a class; the polygon then falls back on the class it has in the
// survey.
test.each([
  { west: -52, name: 'keeps its class', expected: 'exploracao_seletiva' },
  { west: -53, name: 'gets the class chosen before', chosen: 'degradacao', expected: 'degradacao' },
  { west: -54, name: 'keeps its class after an update', isOld: true, expected: 'exploracao_seletiva' },
] as const)('a polygon corrected across a reload $name', async ({ west, expected, ...before }) => {
  // The rows have different keys, so TypeScript allows the read only after the `in` check.
  const chosen = 'chosen' in before ? before.chosen : undefined;
  const property = propertyAt(west);
  const key = temporalSurveyKey(property.geometry)!;
  const polygon = (year: number, classe: TemporalClass) =>
    testVector({
      id: `v${year}`,
      year,
      classe,
      observationId: `o${year}`,
      rings: [squareRing(west, -2, (year - 2000) / 10_000)],
    });
  await saveTemporalSurvey(key, {
    ...emptyTemporalSurvey(),
    observations: [2018, 2021].map((year) => testObservation({ id: `o${year}`, year })),
    vectors: [polygon(2018, 'exploracao_seletiva'), polygon(2021, 'corte_raso')],
  });
  let drawn: readonly LatLon[] = [];
  // Serves as both `borrow` and `replace`, so the points that the hook hands to the map come back
  // through `drawn()`, as on a real map.
  const take = (points: readonly LatLon[]) => {
    drawn = points;
  };
  const open = () =>
    renderHook(() =>
      useTemporalSurvey(
        { ...ground, drawn: () => drawn, borrow: take, replace: take },
        { surveys: {}, keep: nothing },
      ),
    );
  const { result, act, unmount } = await open();
  await act(() => result.current.start(property));
  await act(() => result.current.reshapeVector('v2018'));
  await expect.poll(async () => (await loadOutline(key))?.reshapedId).toBe('v2018');
  if (chosen) {
    await act(() => result.current.setClass(chosen));
    await expect.poll(async () => (await loadOutline(key))?.classe).toBe(chosen);
  }
  await unmount();
  // Done after unmounting, when the first hook no longer follows the drawing and the second has
  // not read the outline yet.
  if ('isOld' in before) keepOutline(key, { ...(await loadOutline(key))!, classe: undefined });

  const later = await open();
  await later.act(() => later.result.current.start(property));
  await later.act(() => later.result.current.commitPolygon());
  expect(later.result.current.reshapedId).toBeUndefined();
  const classes = later.result.current.survey.vectors.map(({ id, classe }) => [id, classe]);
  // The second polygon is a control: a correction must change the class of its own polygon only.
  expect(classes).toEqual([
    ['v2018', expected],
    ['v2021', 'corte_raso'],
  ]);
});

test('a picture that is being attached belongs to the year for which it was chosen', async () => {
  // A tiny JPEG made on the spot, so that the test needs no picture file.
  const canvas = new OffscreenCanvas(4, 3);
  canvas.getContext('2d')!.fillRect(0, 0, 4, 3);
  const picture = new File([await canvas.convertToBlob({ type: 'image/jpeg' })], 'antes.jpg', {
    type: 'image/jpeg',
  });
  const { result, act } = await renderHook(() => useTemporalSurvey(ground, { surveys: {}, keep: nothing }));
  await act(() => result.current.start(propertyAt(-50)));
  await act(() => result.current.setYear(2019));
  // Deliberately not awaited: the year changes while the picture is still being processed.
  const attaching = result.current.attachEvidence('anterior', picture);
  await act(() => result.current.setYear(2021));
  await act(() => attaching);
  const years = result.current.survey.observations.map(({ year, scenes }) => [year, scenes.length]);
  // The scene is counted under 2019, the year that was active when attaching began, and not under
  // 2021, the active one when it ended.
  expect(years).toEqual([
    [2019, 1],
    [2021, 0],
  ]);
});

test('a review that came to this device with its project is there when the property is opened without it', async () => {
  const reviewed = propertyAt(-44);
  const survey = changeSurvey(emptyTemporalSurvey(), {
    observations: [testObservation({ year: 2016, notes: 'Ramal novo.' })],
  });
  // Answers for this property's key alone. The survey was never saved here, so its notes can only
  // come from the project.
  const findInProjects = (key: string) => (key === temporalSurveyKey(reviewed.geometry) ? [survey] : []);
  const { result, act } = await renderHook(() =>
    useTemporalSurvey(ground, { surveys: {}, keep: nothing, findInProjects }),
  );
  await act(() => result.current.start(reviewed));
  expect(result.current.activeObservation).toMatchObject({ year: 2016, notes: 'Ramal novo.' });
});
