import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { createSurface } from '../../surface/surface';
import { useImageryTimeline } from './useImageryTimeline';

afterEach(() => vi.unstubAllGlobals());

test('the date of a picture is asked for again while the service is silent', async () => {
  const release = (year: number) => ({
    itemID: `item${year}`,
    itemTitle: `World Imagery (Wayback ${year}-01-10)`,
    itemURL: `https://tiles/MapServer/tile/${year}/{level}/{row}/{col}`,
    metadataLayerUrl: `https://meta/${year}`,
  });
  let isSilent = true;
  vi.stubGlobal('fetch', async (address: string) => {
    if (address.includes('waybackconfig')) return Response.json({ 1: release(2020), 2: release(2021) });
    if (address.includes('tilemap'))
      return Response.json({ data: [1], size: [address.length + Math.random()] });
    if (!address.includes('meta') || isSilent) return new Response('', { status: 503 });
    return Response.json({ features: [{ attributes: { SRC_DATE2: Date.UTC(2019, 4, 2) } }] });
  });
  const surface = createSurface(
    { lat: -2.48, lon: -48.49, zoom: 15, width: 390, height: 500 },
    { min: 4, max: 20 },
  );
  const { result, act } = await renderHook(() =>
    useImageryTimeline({ surface, isOffline: false, isCovered: false }),
  );
  await act(() => result.current.open());
  const dates = () => result.current.releases.map(({ acquisitionDate }) => acquisitionDate);
  await vi.waitFor(() => expect(dates().filter((date) => !date)).toHaveLength(2));
  isSilent = false;
  await vi.waitFor(() => expect(dates()).toContain('2019-05-02'), { timeout: 15_000 });
});
