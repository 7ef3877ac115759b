/*
 * Runs the timeline hook in a browser against a stubbed fetch, to check what its list, dates and
 * error do when the service fails, stays silent or the place changes. Each test passes
 * openTimeline the functions that answer scene and list requests. They are called anew for each
 * request, so flipping a local flag changes the service halfway through a test. State is read
 * through functions, because the hook's result is replaced at each render, and is polled with
 * waitFor, as loading involves delays and retries.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { createSurface } from '../../surface/surface';
import { useImageryTimeline } from './useImageryTimeline';

afterEach(() => vi.unstubAllGlobals());

const release = (year: number) => ({
  itemID: `item${year}`,
  itemTitle: `World Imagery (Wayback ${year}-01-10)`,
  itemURL: `https://tiles/MapServer/tile/${year}/{level}/{row}/{col}`,
  metadataLayerUrl: `https://meta/${year}`,
});

/** With the archive's two pictures; `describe` answers of which day they are. */
async function openTimeline(
  describe: () => Response | Promise<Response>,
  listChanges: () => Response | Promise<Response> = () => Response.json({ data: [1], size: [Math.random()] }),
) {
  // Requests are told apart by parts of their address. Whatever matches none of them gets a 503,
  // so nothing reaches the network.
  vi.stubGlobal('fetch', async (address: string) => {
    if (address.includes('waybackconfig')) return Response.json({ 1: release(2020), 2: release(2021) });
    if (address.includes('tilemap')) return listChanges();
    return address.includes('meta') ? describe() : new Response('', { status: 503 });
  });
  const surface = createSurface(
    { lat: -2.48, lon: -48.49, zoom: 15, width: 390, height: 500 },
    { min: 4, max: 20 },
  );
  const { result, act } = await renderHook(() =>
    useImageryTimeline({ surface, isOffline: false, isCovered: false }),
  );
  await act(() => result.current.open());
  // Only numbers above zero are kept, which leaves the two archive pictures; one without a date
  // stays in the list as undefined.
  const dates = () =>
    result.current.releases.flatMap(({ releaseNumber, acquisitionDate }) =>
      releaseNumber > 0 ? [acquisitionDate] : [],
    );
  const look = (lon: number) => act(() => result.current.lookAt({ lat: -2.48, lon }));
  const current = () => result.current;
  return { surface, dates, look, current };
}

/**
 * Months count from zero in Date.UTC, so 4 is May and the day reads 2019-05-02.
 */
const scene = () => Response.json({ features: [{ attributes: { SRC_DATE2: Date.UTC(2019, 4, 2) } }] });
const day = '2019-05-02';

test('the date of a picture is asked for again while the service fails', async () => {
  let isDown = true;
  const { dates } = await openTimeline(() => (isDown ? new Response('', { status: 503 }) : scene()));
  // Two undefined entries, unlike an empty list, prove that the pictures are listed before the
  // service recovers.
  await vi.waitFor(() => expect(dates()).toEqual([undefined, undefined]));
  isDown = false;
  await vi.waitFor(() => expect(dates()).toEqual([day, day]));
});

test('a picture of which the archive knows no scene isn’t asked about for ever', async () => {
  const { current } = await openTimeline(() => Response.json({ features: [] }));
  // An entry in scenePlaces is what takes a picture off the list of those to ask about at this
  // place.
  await vi.waitFor(() => expect(Object.keys(current().scenePlaces)).toEqual(['1', '2']));
});

test('a timeline that is closed while its list loads waits for nothing', async () => {
  // The promise never settles, so only closing can end the wait.
  const { look, current } = await openTimeline(scene, () => new Promise<Response>(() => {}));
  await vi.waitFor(() => expect(current().playback.targetReleaseNumber).toBe(2));
  await look(-48.4);
  await vi.waitFor(() => expect(current().isCatalogBusy).toBe(true));
  current().close();
  await vi.waitFor(() => expect(current().isCatalogBusy).toBe(false));
});

test('a date doesn’t go along to another place of which the service says nothing yet', async () => {
  let isSilent = false;
  const { surface, dates } = await openTimeline(() => (isSilent ? new Promise(() => {}) : scene()));
  await vi.waitFor(() => expect(dates()).toEqual([day, day]));
  isSilent = true;
  surface.show({ lat: -2.48, lon: -48.4 });
  // The new requests never settle, so the former dates must go by the hook's own timer, after 1500
  // ms.
  await vi.waitFor(() => expect(dates()).toEqual([undefined, undefined]));
});

test('pictures are dated where the panel leaves the ground free, not under it', async () => {
  let isSilent = false;
  const { dates, look } = await openTimeline(() => (isSilent ? new Promise(() => {}) : scene()));
  await vi.waitFor(() => expect(dates()).toEqual([day, day]));
  isSilent = true;
  // The surface stays where it is: the place looked at takes precedence over the map's view while
  // the timeline is open.
  await look(-48.4);
  await vi.waitFor(() => expect(dates()).toEqual([undefined, undefined]));
});

test('a list that was broken off is no known one: when it can’t be completed, that is told', async () => {
  let isDown = false;
  const listChanges = () => (isDown ? new Response('', { status: 503 }) : new Promise<Response>(() => {}));
  const { look, current } = await openTimeline(scene, listChanges);
  // The newest picture is known before the others.
  await vi.waitFor(() => expect(current().playback.targetReleaseNumber).toBe(2));
  await look(-48.4);
  isDown = true;
  // The first load here was aborted before its list could be stored as known, so the place is
  // loaded anew and the failure shows.
  await look(-48.49);
  await vi.waitFor(() => expect(current().error).toContain('Não foi possível consultar'));
});
