import { failureText } from '../platform/failureText';
import { loadBasemapFeaturesInView } from './basemap';
import { loadIbgeBoundariesInView } from './ibgeClient';
import {
  deletePackage,
  downloadPackage,
  estimatePackage,
  findOutdatedPackages,
  getPackageCoverage,
  listOfflinePackages,
  type PackageDownloadProgress,
  redownloadPackage,
} from './offlinePackages';
import { resolveSearchHit } from './propertySearch';
import { loadDatasetManifest, type ReadOptions } from './publishedFiles';
import { searchEverywhere } from './searchEverywhere';
import { loadAllFeaturesInBbox, loadFeaturesInView } from './staticDatasets';
import type { DatasetId } from './staticSources';

/** What comes with every request beside its own arguments. */
export interface WorkContext extends Pick<ReadOptions, 'signal'> {
  onProgress?: (progress: PackageDownloadProgress) => void;
}

/** A dataset as the list of layers needs it: the whole manifest names every file of the country. */
async function summarizeDataset(id: DatasetId, options: ReadOptions) {
  const manifest = await loadDatasetManifest(id, options);
  return manifest && { generatedAt: manifest.generatedAt, layerIds: manifest.layers.map(({ id }) => id) };
}

/**
 * Everything that reads or keeps registry data, by name. `askRegistries` runs a row in a worker: files of thousands
 * of parcels are read while the page goes on drawing. Arguments and answers are copied, so they are plain records.
 */
export const registryWork = {
  datasetSummary: (_: WorkContext, id: DatasetId, offline: boolean) => summarizeDataset(id, { offline }),
  featuresInView: (
    context: WorkContext,
    ...[id, layerId, view, options]: Parameters<typeof loadFeaturesInView>
  ) => loadFeaturesInView(id, layerId, view, { ...options, signal: context.signal }),
  featuresInBox: (
    context: WorkContext,
    ...[id, layerId, box, options]: Parameters<typeof loadAllFeaturesInBbox>
  ) => loadAllFeaturesInBbox(id, layerId, box, { ...options, signal: context.signal }),
  basemapInView: (
    context: WorkContext,
    ...[layerId, view, options]: Parameters<typeof loadBasemapFeaturesInView>
  ) => loadBasemapFeaturesInView(layerId, view, { ...options, signal: context.signal }),
  ibgeInView: (context: WorkContext, ...[view, zoom]: Parameters<typeof loadIbgeBoundariesInView>) =>
    loadIbgeBoundariesInView(view, zoom, context.signal),
  search: (_: WorkContext, ...facts: Parameters<typeof searchEverywhere>) => searchEverywhere(...facts),
  resolveHit: (context: WorkContext, ...[hit, options]: Parameters<typeof resolveSearchHit>) =>
    resolveSearchHit(hit, { ...options, signal: context.signal }),
  listPackages: () => listOfflinePackages(),
  estimatePackage: (_: WorkContext, ...facts: Parameters<typeof estimatePackage>) =>
    estimatePackage(...facts),
  downloadPackage: (context: WorkContext, ...[box, options]: Parameters<typeof downloadPackage>) =>
    downloadPackage(box, { ...options, ...context }),
  redownloadPackage: (context: WorkContext, id: string) => redownloadPackage(id, context),
  deletePackage: (_: WorkContext, id: string) => deletePackage(id),
  outdatedPackages: () => findOutdatedPackages(),
  packageCoverage: (_: WorkContext, ...facts: Parameters<typeof getPackageCoverage>) =>
    getPackageCoverage(...facts),
} satisfies Record<string, (context: WorkContext, ...facts: never[]) => Promise<unknown>>;

export type WorkName = keyof typeof registryWork;
export type WorkFacts<Name extends WorkName> =
  Parameters<(typeof registryWork)[Name]> extends [WorkContext, ...infer Facts] ? Facts : [];
export type WorkAnswer<Name extends WorkName> = Awaited<ReturnType<(typeof registryWork)[Name]>>;

export interface WorkRequest {
  name: WorkName;
  facts: readonly unknown[];
}

export type WorkReply =
  | { progress: PackageDownloadProgress }
  /** Some of a long answer's features as JSON, which the page reads twice as fast as copied records. */
  | { features: string }
  | { answer: unknown }
  | { error: { name: string; message: string } };

export function doRegistryWork({ name, facts }: WorkRequest, context: WorkContext): Promise<unknown> {
  const work = registryWork[name] as (context: WorkContext, ...facts: readonly unknown[]) => Promise<unknown>;
  return work(context, ...facts);
}

/** Unpacked on the page in a few milliseconds, also on a slow phone. */
const featuresPerReply = 30;

function sendAnswer(answer: unknown, send: (reply: WorkReply) => void): void {
  const features = (answer as { features?: unknown[] } | undefined)?.features;
  if (!Array.isArray(features)) {
    send({ answer });
    return;
  }
  for (let first = 0; first < features.length; first += featuresPerReply) {
    send({ features: JSON.stringify(features.slice(first, first + featuresPerReply)) });
  }
  send({ answer: { ...(answer as object), features: [] } });
}

// The page loads this file too, where no worker can run.
if (typeof DedicatedWorkerGlobalScope !== 'undefined' && self instanceof DedicatedWorkerGlobalScope) {
  self.onmessage = async ({ data, ports: [port] }: MessageEvent<WorkRequest>) => {
    const send = (reply: WorkReply) => port!.postMessage(reply);
    const cancel = new AbortController();
    port!.onmessage = () => cancel.abort();
    try {
      const context = {
        signal: cancel.signal,
        onProgress: (progress: PackageDownloadProgress) => send({ progress }),
      };
      sendAnswer(await doRegistryWork(data, context), send);
    } catch (error) {
      send({ error: { name: (error as Error)?.name ?? 'Error', message: failureText(error) } });
    }
  };
}
