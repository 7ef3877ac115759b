/*
 * Checks how a drawn area becomes a project while slow steps are still under way: reading heights,
 * handing over the survey and storing the project. The tests hold one of these steps back and then
 * change something, such as leaving the map, moving a vertex or tapping again. A stub stands for
 * the drawn area and returns whatever vertices are current.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { buildParsedDataFromLatLon } from '../../core/survey/surveyFromRing';
import { readElevations } from '../../field/elevation/elevation';
import { saveProject } from '../../project/projectStore';
import { buildTestProject } from '../../project/savedProject.testkit';
import { loadDrawingDraft, saveDrawingDraft } from './drawingDraft';
import { useAreaProject } from './useAreaProject';
import type { DrawnArea } from './useDrawnArea';

// Vitest lifts this above the imports, so the hook gets the mock too. Each test sets its own
// answer.
vi.mock('../../field/elevation/elevation', () => ({ readElevations: vi.fn() }));

test.each([
  ['begin a project on the map', false, 1],
  ['call nobody back who went elsewhere', true, 0],
])('heights that come late %s', async (_, isLeft, projects) => {
  // Replaced as soon as the promise below is made, so the test decides when the heights arrive.
  let answer = (_heights: number[]) => {};
  vi.mocked(readElevations).mockReturnValue(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  // The same array comes back on each call. The hook compares by identity, so a fresh array each
  // time would make it read heights without end.
  const vertices = [1, 2, 3].map((lat) => ({ lat, lon: lat ** 2 }));
  const area = { latest: () => ({ vertices }) } as unknown as DrawnArea;
  const onImported = vi.fn();
  const { result, unmount } = await renderHook(() => useAreaProject(area, onImported));
  const beginning = result.current.begin();
  if (isLeft) await unmount();
  answer([10, 20, 30]);
  await beginning;
  expect(onImported).toHaveBeenCalledTimes(projects);
});

test('a vertex that is corrected while heights are read is the one that counts', async () => {
  const draw = (lon: number) => [1, 2, 3].map((lat) => ({ lat: -lat, lon: lat === 3 ? lon : -48 }));
  let vertices = draw(-47);
  // The first read swaps in a new array with the third vertex at -46. The second sees -46 and
  // changes nothing, so the hook's loop ends after two reads.
  vi.mocked(readElevations).mockImplementation(async (places) => {
    vertices = places === vertices && places[2]!.lon === -47 ? draw(-46) : vertices;
    return places.map(() => 5);
  });
  const area = { latest: () => ({ vertices }) } as unknown as DrawnArea;
  const onImported = vi.fn();
  const { result } = await renderHook(() => useAreaProject(area, onImported));
  await result.current.begin();
  expect(onImported.mock.calls[0]![0].points[2].e).toBeCloseTo(
    buildParsedDataFromLatLon(draw(-46)).points[2]!.e,
  );
});

test('the kept drawing goes once the project made of it is stored, and not before', async () => {
  const vertices = [1, 2, 3].map((lat) => ({ lat, lon: lat ** 2 }));
  vi.mocked(readElevations).mockResolvedValue([5, 5, 5]);
  saveDrawingDraft(vertices);
  const area = { latest: () => ({ vertices }) } as unknown as DrawnArea;
  const { result } = await renderHook(() => useAreaProject(area, async () => {}));
  await result.current.begin();
  // Created at 0, before the project was begun, so storing it must not release the drawing.
  saveProject({ ...buildTestProject('old'), createdAt: 0 });
  expect(loadDrawingDraft()).toEqual(vertices);
  saveProject({ ...buildTestProject('new'), createdAt: Date.now() });
  await expect.poll(loadDrawingDraft).toEqual([]);
});

test('a second tap begins no second project while the first waits for what is known of its land', async () => {
  const vertices = [1, 2, 3].map((lat) => ({ lat, lon: lat ** 2 }));
  vi.mocked(readElevations).mockResolvedValue([5, 5, 5]);
  const area = { latest: () => ({ vertices }) } as unknown as DrawnArea;
  // Never settles, so the first run stays unfinished and keeps its lock. For that reason the calls
  // to begin aren't awaited.
  const onImported = vi.fn(() => new Promise<void>(() => {}));
  const { result } = await renderHook(() => useAreaProject(area, onImported));
  void result.current.begin();
  await expect.poll(() => onImported.mock.calls.length).toBe(1);
  await new Promise((resolve) => setTimeout(resolve));
  void result.current.begin();
  // Leaves a second run time to read its heights and show up as another call; checking at once
  // would pass too early.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(onImported).toHaveBeenCalledOnce();
});
