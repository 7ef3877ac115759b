/*
 * Checks when a drawing may be replaced at once and when the user has to be asked. One hook lives
 * through the whole test while the drawing behind it changes, and the number of times the work ran
 * tells which way each request went. The steps build on each other, so their order matters.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { divideEqual } from '../../cad/division/cutting/divideTract';
import { listPreviewLots } from '../../cad/division/lots';
import { defaultDivisionSettings } from '../../cad/division/panel/divisionSettings';
import { saveSubdivisionProjects } from '../../cad/division/projects/lotProjects';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { emptyPropertyInfo } from '../../core/memorial/propertyInfo';
import { emptyCompanyInfo } from '../../core/records';
import type { RingVertex } from '../../core/survey/ringVertex';
import { buildParsedDataFromLatLon } from '../../core/survey/surveyFromRing';
import { outlineOfFeature } from '../../registries/card/featureOutline';
import { buildSurveyFeature, shownSurveyId } from '../../registries/imported/surveyFeature';
import { noDrawing } from './drawnArea';
import { useRoomQuestion } from './useDrawnArea';

const ring = [
  { lat: -15, lon: -50 },
  { lat: -15, lon: -49.99 },
  { lat: -15.01, lon: -49.99 },
  { lat: -15.01, lon: -50 },
];

test('a drawing is replaced without a question only once it is a project', async () => {
  localStorage.clear();
  // The hook reads these variables at each request, so assigning them changes the drawing without
  // a new render.
  let vertices: readonly RingVertex[] = ring;
  let takenFrom: PublicFeature | undefined;
  const { result, act } = await renderHook(() =>
    useRoomQuestion(() => ({ ...noDrawing, vertices, takenFrom })),
  );
  const work = vi.fn();
  const ask = () => act(() => result.current.makeRoom(work));

  await ask();
  expect(work).not.toHaveBeenCalled();
  await act(() => result.current.roomAsked?.answer(false));

  const survey = buildParsedDataFromLatLon(ring);
  const shown = buildSurveyFeature(survey, survey.info.coordinateSystem, '')!;
  // Both the id and an equal outline are needed to count as a project already; dropping one corner
  // below brings the question back.
  takenFrom = { ...shown, id: shownSurveyId };
  vertices = outlineOfFeature(takenFrom);
  await ask();
  expect(work).toHaveBeenCalledOnce();
  vertices = vertices.slice(1);
  await ask();
  expect(work).toHaveBeenCalledOnce();
  await act(() => result.current.roomAsked?.answer(false));
  // Without an origin, only the stored tract can now let the ring go unasked.
  [vertices, takenFrom] = [ring, undefined];

  const lots = listPreviewLots(divideEqual(ring, 0, 2), defaultDivisionSettings);
  const tract = { ring, propertyInfo: emptyPropertyInfo };
  saveSubdivisionProjects({ tract, lots, road: undefined, companyInfo: emptyCompanyInfo });
  await ask();
  expect(work).toHaveBeenCalledTimes(2);

  // Moving one corner by 0.001 degrees, some 110 m, makes it differ from the stored tract, so the
  // count stays at two and a question is left open.
  vertices = ring.with(0, { lat: -14.999, lon: -50 });
  await ask();
  expect(work).toHaveBeenCalledTimes(2);
  expect(result.current.roomAsked).toBeDefined();
});
