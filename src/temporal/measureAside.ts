import { createWorkClient } from '../platform/workAside';
import type { measurings } from './measureWorker';

/** Does one of the works listed in `measureWorker` beside the page. */
export const measureAside = createWorkClient<typeof measurings>({
  start: () => new Worker(new URL('./measureWorker.ts', import.meta.url), { type: 'module' }),
  loadWorks: async () => (await import('./measureWorker')).measurings,
});
