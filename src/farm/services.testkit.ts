import { vi } from 'vitest';
import { answerService } from '../../dev/world/server';
import { MemoryStorage } from '../platform/store/memoryStorage.testkit';

/** Test support: the stand-in world answers every request that isn't told to fail. */
export function startServices() {
  const requests: { name: string; url: URL; body: string }[] = [];
  const state = { edition: 1, failing: [] as string[], requests };
  vi.stubGlobal('localStorage', new MemoryStorage());
  vi.stubGlobal('fetch', async (address: string, options: RequestInit = {}) => {
    const url = new URL(address);
    const [, , name = '', ...path] = url.pathname.split('/');
    const body = String(options.body ?? '');
    requests.push({ name, url, body });
    // Thrown after the request is noted, so failed attempts show up in `requests` too.
    if (state.failing.includes(name)) throw new TypeError('Failed to fetch');
    const answer = await answerService(name, {
      path: `/${decodeURIComponent(path.join('/'))}`,
      query: url.searchParams,
      method: options.method ?? 'GET',
      body,
      headers: Object.fromEntries(
        Object.entries(options.headers ?? {}).map(([header, value]) => [header.toLowerCase(), value]),
      ),
      edition: state.edition,
    });
    return new Response(answer?.body as BodyInit, { status: answer ? (answer.status ?? 200) : 404 });
  });
  return state;
}

/** A farm of the stand-in municipality. */
export const exampleLot = {
  type: 'Polygon' as const,
  coordinates: [
    [
      [-48.5, -2.47],
      [-48.48, -2.47],
      [-48.48, -2.45],
      [-48.5, -2.45],
      [-48.5, -2.47],
    ] as [number, number][],
  ],
};
