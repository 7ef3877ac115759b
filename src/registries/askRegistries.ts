import { featureBox } from '../core/earth/featureGeometry';
import type { FeatureGeometry } from '../core/earth/publicFeature';
import { createWorkClient } from '../platform/workers/workAside';
import type { registryWork } from './registryWorker';

/**
 * Does one of the works listed in `registryWorker` beside the page:
 *
 *   const { features, state } = await askRegistries('featuresInBox', 'car', 'car-area-imovel', box, { offline, signal });
 *
 * One worker lives on with what it read, for the next view and without a network.
 */
export const askRegistries = createWorkClient<typeof registryWork>({
  start: () => new Worker(new URL('./registryWorker.ts', import.meta.url), { type: 'module' }),
  loadWorks: async () => (await import('./registryWorker')).registryWork,
  isKept: true,
  takeItems: measureBoxes,
});

/** Measures the features as they come in, because drawing needs the boxes of all at once. */
function measureBoxes(features: unknown[]): void {
  for (const { geometry } of features as { geometry?: FeatureGeometry }[]) {
    if (geometry?.type.endsWith('Polygon')) featureBox(geometry);
  }
}
