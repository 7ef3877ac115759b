import { buildCompleteZip } from '../src/reports/completeZip';
import { listExportRows } from '../src/reports/exportRows';
import type { Measurement } from './index';
import { describeProject, sigef } from './packages';

declare global {
  function startMemoryWatch(): Promise<void>;
  /** The most megabytes since the start. */
  function stopMemoryWatch(): Promise<number>;
}

async function measurePeakMb(work: () => Promise<unknown>): Promise<number> {
  await startMemoryWatch();
  await work();
  return stopMemoryWatch();
}

/** What the page and its workers take at most: a cheap phone ends a page that asks for more. */
export async function run(): Promise<Measurement[]> {
  const limit = 400;
  const large = describeProject(2000, 0);
  const { coordinateSystem } = large.parsedData.info;
  const single = await measurePeakMb(async () => {
    for (const row of listExportRows(0)) await row.make(large, coordinateSystem, () => {});
  });
  const largeZip = await measurePeakMb(() => buildCompleteZip(large, sigef));
  const photographed = describeProject(300, 60);
  const photoZips = await measurePeakMb(async () => {
    for (let turn = 0; turn < 3; turn += 1) await buildCompleteZip(photographed, sigef);
  });
  return [
    { name: 'each document of 2,000 vertices, memory', value: single, unit: 'MB', limit },
    { name: 'complete ZIP of 2,000 vertices, memory', value: largeZip, unit: 'MB', limit },
    { name: 'three ZIPs with 60 photos each, memory', value: photoZips, unit: 'MB', limit },
  ];
}
