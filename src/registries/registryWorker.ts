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
  listUnreadablePackages,
  type PackageDownloadProgress,
  redownloadPackage,
} from './offlinePackages';
import { resolveSearchHit } from './propertySearch';
import { loadDatasetManifest, type ReadOptions } from './publishedFiles';
import { searchEverywhere } from './searchEverywhere';
import { loadAllFeaturesInBbox, loadFeaturesInView } from './staticDatasets';
import type { DatasetId } from './staticSources';

/** A dataset as the list of layers needs it: the whole manifest names every file of the country. */
async function summarizeDataset(id: DatasetId, options: ReadOptions) {
  const manifest = await loadDatasetManifest(id, options);
  return (
    manifest && { generatedAt: manifest.generatedAt, layerIds: manifest.layers.map((layer) => layer.id) }
  );
}

/**
 * Everything that reads or keeps registry data, by name. `askRegistries` runs a row in a worker: files of thousands
 * of parcels are read while the page goes on drawing. Arguments and answers are copied, so they are plain records; of
 * the options that come last, a signal and a report of progress work all the same.
 */
export const registryWork = {
  datasetSummary: summarizeDataset,
  featuresInView: loadFeaturesInView,
  featuresInBox: loadAllFeaturesInBbox,
  basemapInView: loadBasemapFeaturesInView,
  ibgeInView: loadIbgeBoundariesInView,
  search: searchEverywhere,
  resolveHit: resolveSearchHit,
  listPackages: listOfflinePackages,
  listUnreadablePackages,
  estimatePackage,
  downloadPackage,
  redownloadPackage,
  deletePackage,
  outdatedPackages: findOutdatedPackages,
  packageCoverage: getPackageCoverage,
} satisfies Record<string, (...facts: never[]) => Promise<unknown>>;

export type WorkName = keyof typeof registryWork;
export type WorkFacts<Name extends WorkName> = Parameters<(typeof registryWork)[Name]>;
export type WorkAnswer<Name extends WorkName> = Awaited<ReturnType<(typeof registryWork)[Name]>>;

/** What of the last argument can't be copied. */
export interface LiveOptions {
  signal?: AbortSignal;
  onProgress?: (progress: PackageDownloadProgress) => void;
}

export interface WorkRequest {
  name: WorkName;
  facts: readonly unknown[];
  /** The last fact had live options: it gets the worker's own. */
  isLive: boolean;
}

export type WorkReply =
  | { progress: PackageDownloadProgress }
  /** Some of a long answer's features as JSON, which the page reads twice as fast as copied records. */
  | { features: string }
  | { answer: unknown }
  | { error: { name: string; message: string } };

function doWork({ name, facts, isLive }: WorkRequest, live: LiveOptions): Promise<unknown> {
  const work = registryWork[name] as (...facts: readonly unknown[]) => Promise<unknown>;
  return isLive ? work(...facts.slice(0, -1), { ...(facts.at(-1) as object), ...live }) : work(...facts);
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
    const onProgress = (progress: PackageDownloadProgress) => send({ progress });
    try {
      sendAnswer(await doWork(data, { signal: cancel.signal, onProgress }), send);
    } catch (error) {
      send({ error: { name: (error as Error)?.name ?? 'Error', message: failureText(error) } });
    }
  };
  self.postMessage('ready');
}
