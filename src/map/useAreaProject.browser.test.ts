/*
 * Calls `begin` with `readElevations` replaced by a promise that the test settles itself, which
 * leaves room to unmount the hook between the call and the answer.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { readElevations } from '../field/elevation';
import { useAreaProject } from './useAreaProject';
import type { DrawnArea } from './useDrawnArea';

vi.mock('../field/elevation', () => ({ readElevations: vi.fn() }));

test.each([
  ['begin a project on the map', false, 1],
  ['call nobody back who went elsewhere', true, 0],
])('heights that come late %s', async (_, isLeft, projects) => {
  // A placeholder until the Promise constructor, which runs its callback at once, puts the real
  // resolver here.
  let answer = (_heights: number[]) => {};
  vi.mocked(readElevations).mockReturnValue(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  // Gives the longitudes 1, 4 and 9, so the three points don't lie on one line.
  const vertices = [1, 2, 3].map((lat) => ({ lat, lon: lat ** 2 }));
  const forgetDraft = vi.fn();
  const area = { latest: () => ({ vertices }), forgetDraft } as unknown as DrawnArea;
  const onImported = vi.fn();
  const { result, unmount } = await renderHook(() => useAreaProject(area, onImported));
  const beginning = result.current.begin();
  if (isLeft) await unmount();
  answer([10, 20, 30]);
  await beginning;
  expect(onImported).toHaveBeenCalledTimes(projects);
  expect(forgetDraft).toHaveBeenCalledTimes(projects);
});
