/*
 * Follows one correction of a typed project through the form hook, rendered in a browser. The
 * removed vertex leaves the project at once, while its photo and the zone of one digit wait for
 * finish().
 */
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { buildManualSurvey } from '../../core/survey/manualSurvey';
import { beginProject } from '../../project/openProject';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { type AppState, emptyAppState } from '../appState';
import { useTypedVertices } from './useTypedVertices';

/**
 * Gives (421500, 8449800), (421900, 8449900) and (421700, 8450000), three corners that are not on
 * one line.
 */
const typed = [421_500, 421_900, 421_700].map((e, i) => ({ e, n: 8_449_800 + 100 * i }));

test('a removed vertex can be restored with its photo until the form is left, and a zone of one digit counts then', async () => {
  const project = beginProject(buildManualSurvey(typed, 23, 'S'), 'manual');
  const ids = project.parsedData!.points.map(({ id }) => id);
  const photos = new Map(ids.map((pointId) => [pointId, { pointId, dataUrl: 'data:,', note: '' }]));
  const { result, act } = await renderHook(() => {
    const app = useLatestState<AppState>(() => ({ ...emptyAppState, project, photos }));
    return { app, form: useTypedVertices(app) };
  });
  const zoneOf = () => result.current.app.latest().project.parsedData?.info.coordinateSystem;
  const whole = zoneOf();
  await act(() =>
    result.current.form.change((draft) => ({ ...draft, zoneText: '8', vertices: draft.vertices.slice(1) })),
  );
  // Read once and used after finish() too, so latest() has to give the current state, not that of
  // one render.
  const { app } = result.current;
  expect(app.latest().project.parsedData?.points.map(({ id }) => id)).toEqual(ids.slice(1));
  // Two points but still three photos; the zone stays, as 8 may be the first of two digits.
  expect([app.latest().photos.size, zoneOf()]).toEqual([3, whole]);

  await act(() => result.current.form.finish());
  expect([...app.latest().photos.keys()]).toEqual(ids.slice(1));
  expect(zoneOf()).toBe(whole?.replace('23', '8'));
});
