import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { divideEqual } from '../../cad/division/cutting/divideTract';
import { listPreviewLots } from '../../cad/division/lots';
import { defaultDivisionSettings } from '../../cad/division/panel/divisionSettings';
import { saveSubdivisionProjects } from '../../cad/division/projects/lotProjects';
import { emptyPropertyInfo } from '../../core/propertyInfo';
import { emptyCompanyInfo } from '../../core/records';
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
  let vertices = ring;
  const { result, act } = await renderHook(() => useRoomQuestion(() => ({ ...noDrawing, vertices })));
  const work = vi.fn();
  const ask = () => act(() => result.current.makeRoom(work));

  await ask();
  expect(work).not.toHaveBeenCalled();
  await act(() => result.current.roomAsked?.answer(false));

  const lots = listPreviewLots(divideEqual(ring, 0, 2), defaultDivisionSettings);
  const tract = { ring, propertyInfo: emptyPropertyInfo };
  saveSubdivisionProjects({ tract, lots, road: undefined, companyInfo: emptyCompanyInfo });
  await ask();
  expect(work).toHaveBeenCalledOnce();

  vertices = ring.with(0, { lat: -14.999, lon: -50 });
  await ask();
  expect(work).toHaveBeenCalledOnce();
  expect(result.current.roomAsked).toBeDefined();
});
