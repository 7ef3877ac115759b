import { createWorkClient } from '../platform/workers/workAside';
import type { measurings } from './measureWorker';

/** Runs one of the functions listed in `measureWorker` in a worker, so that the page keeps answering. */
export const measureAside = createWorkClient<typeof measurings>({
  start: () => new Worker(new URL('./measureWorker.ts', import.meta.url), { type: 'module' }),
  loadWorks: async () => (await import('./measureWorker')).measurings,
});
