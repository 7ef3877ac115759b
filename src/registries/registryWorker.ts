import { serveWorks } from '../platform/workers/serveWorks';
import type { Works } from '../platform/workers/workAside';
import { loadDatasetManifest } from './datasets/datasetManifests';
import type { DatasetId } from './datasets/datasets';
import type { ReadOptions } from './datasets/publishedFiles';
import { loadAllFeaturesInBbox, loadFeaturesInView } from './datasets/staticDatasets';
import { loadBasemapFeaturesInView } from './ibge/basemap';
import { loadIbgeBoundariesInView } from './ibge/ibgeClient';
import { downloadPackage, redownloadPackage } from './offline/downloadPackage';
import {
  deletePackage,
  findOutdatedPackages,
  getPackageCoverage,
  readHeldPackages,
} from './offline/offlinePackages';
import { estimatePackage } from './offline/packageEstimate';
import { resolveSearchHit } from './search/resolveSearchHit';
import { searchEverywhere } from './search/searchEverywhere';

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
  heldPackages: readHeldPackages,
  estimatePackage,
  downloadPackage,
  redownloadPackage,
  deletePackage,
  outdatedPackages: findOutdatedPackages,
  packageCoverage: getPackageCoverage,
} satisfies Works;

serveWorks(registryWork, 'features');
