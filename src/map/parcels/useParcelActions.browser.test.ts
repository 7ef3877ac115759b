/*
 * Calls the hook's two outline actions with a degenerate polygon and checks that each ends in a
 * notice and hands nothing on.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { useParcelActions } from './useParcelActions';

test('an area without a usable outline says so, and begins nothing', async () => {
  // The last corner closes the ring on the first, which leaves two distinct corners and no area.
  const ring = [
    [-48, -2],
    [-47, -2],
    [-48, -2],
  ];
  const sliver = { id: 'a', sourceId: 'car-area-imovel', geometry: { type: 'Polygon', coordinates: [ring] } };
  const [tell, onImported, makeRoom] = [vi.fn(), vi.fn(), vi.fn()];
  const groups = { notices: { tell }, area: { makeRoom } } as unknown as Parameters<
    typeof useParcelActions
  >[0];
  const { result } = await renderHook(() => useParcelActions(groups, onImported));
  for (const act of [result.current.use, result.current.edit]) {
    act({ ...sliver, properties: {} } as unknown as PublicFeature);
    expect(tell).toHaveBeenLastCalledWith('selection', expect.stringContaining('não tem um contorno'));
    // Cleared so that the second action can't pass on the first one's notice.
    tell.mockClear();
  }
  expect([onImported, makeRoom].flatMap(({ mock }) => mock.calls)).toEqual([]);
});
