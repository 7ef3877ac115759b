import type { LonLatBox } from '../src/core/records';

import { askRegistries } from '../src/registries/askRegistries';
import type { Measurement } from './index';
import { measureTime } from './measuring/measureTime';
import { quantile } from './measuring/quantile';

/** The whole stand-in municipality. */
const area: LonLatBox = [-48.78, -2.72, -48.18, -2.2];

/** A region taken along: its download, how soon it stops, and the search in it. */
export async function run(): Promise<Measurement[]> {
  const cancel = new AbortController();
  let stoppedAt = 0;
  const stopped = await askRegistries('downloadPackage', area, {
    signal: cancel.signal,
    onProgress({ downloadedChunks }) {
      if (downloadedChunks < 10 || stoppedAt) return;
      stoppedAt = performance.now();
      cancel.abort();
    },
  });
  if (stopped.status !== 'partial') throw new Error('The download went on.');
  const stopMs = performance.now() - stoppedAt;

  let steps = 0;
  const download = await measureTime(() =>
    askRegistries('downloadPackage', area, { onProgress: () => void (steps += 1) }),
  );
  const { counts, status } = download.answer;
  if (status !== 'complete' || counts.chunks < 50 || steps < 50)
    throw new Error('The package is incomplete.');

  const { features } = await askRegistries('featuresInView', 'car', 'car-area-imovel', area);
  const codes = features.slice(0, 20).map(({ properties }) => String(properties.cod_imovel));
  const times: number[] = [];
  for (const code of codes) {
    const { ms, answer } = await measureTime(() => askRegistries('search', code, 'all', { offline: true }));
    if (answer.items[0]?.key !== code.replaceAll('-', '')) throw new Error(`${code} was not found.`);
    times.push(ms);
  }
  const { packages } = await askRegistries('heldPackages');
  for (const { id } of packages) await askRegistries('deletePackage', id);
  return [
    { name: 'package download, until it stops', value: stopMs, unit: 'ms', limit: 1000 },
    { name: `package of ${counts.chunks} files, downloaded`, value: download.ms, unit: 'ms', limit: 20_000 },
    {
      name: `search by code among ${counts.features} properties, without a network`,
      value: quantile(times, 0.5),
      unit: 'ms',
      limit: 100,
    },
  ];
}
