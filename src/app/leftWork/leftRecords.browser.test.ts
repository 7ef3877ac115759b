import { expect, test, vi } from 'vitest';
import { userDrawingKey } from '../../cad/drawing/keptDrawing';
import { writeText } from '../../platform/store/keyValueStore';
import { findLeftRecords } from './leftRecords';

test('a window’s own drawing is no other one, also where the browser can’t tell windows apart', async () => {
  localStorage.clear();
  sessionStorage.clear();
  // As on a page that doesn't come over a secure address.
  vi.spyOn(navigator, 'locks', 'get').mockReturnValue(undefined as never);
  writeText(userDrawingKey(), '{}');
  expect(await findLeftRecords(['cad'])).toEqual([]);
});
