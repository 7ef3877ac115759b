/*
 * Works out, before any data file is fetched, which published datasets can go into a package and
 * how much of them a box would take. The manifests alone are enough for that: the chunks that each
 * layer has in the box are picked, and their published feature counts are added up into totals and
 * a size. The pairs of dataset and manifest listed here are also what the storing of a package's
 * files starts from.
 */
import type { LonLatBox } from '../../core/records';
import { loadPublishedManifest } from '../datasets/datasetManifests';
import { chunksInBbox, type DatasetId, type DatasetManifest, isPropertyBase } from '../datasets/datasets';
import { packageBases } from './offlinePackages';
import { validatePackageBbox } from './offlineRecords';

export interface PackageEstimate {
  bbox: LonLatBox;
  sources: {
    baseId: DatasetId;
    layers: { layerId: string; chunkCount: number; featureCount: number }[];
  }[];
  totalChunks: number;
  totalFeatures: number;
  estimatedSizeBytes: number;
}

/**
 * One factor for the features of every dataset: 500 features are estimated at 600,000 bytes,
 * whatever their files really weigh.
 */
const packageFeatureBytes = 1200;

export interface DownloadableBase {
  baseId: DatasetId;
  manifest: DatasetManifest;
}

/** What is published, and the datasets that could not be read: a package without them is not whole. */
export async function listDownloadableBases(): Promise<{ bases: DownloadableBase[]; unread: DatasetId[] }> {
  const manifests = await Promise.all(packageBases.map(loadPublishedManifest));
  const bases = packageBases.flatMap((baseId, index) => {
    const manifest = manifests[index];
    // A manifest without layers gives nothing to download, but it was read, so its dataset is not
    // listed as unread either.
    return manifest?.layers.length ? [{ baseId, manifest }] : [];
  });
  if (!bases.some(({ baseId }) => isPropertyBase(baseId))) {
    throw new Error('Nenhuma base de dados (CAR/SIGEF) disponível para download agora.');
  }
  return { bases, unread: packageBases.filter((_, index) => !manifests[index]) };
}

const unreadText = 'Parte das bases não pôde ser lida agora. Tente de novo em instantes.';

export async function estimatePackage(bbox: LonLatBox): Promise<PackageEstimate> {
  // Comes first, so that an unusable box throws before a manifest is loaded.
  validatePackageBbox(bbox);
  const { bases, unread } = await listDownloadableBases();
  const sources = bases.map(({ baseId, manifest }) => ({
    baseId,
    layers: manifest.layers.map((layer) => {
      const chunks = chunksInBbox(layer, bbox);
      const featureCount = chunks.reduce((sum, { count }) => sum + count, 0);
      return { layerId: layer.id, chunkCount: chunks.length, featureCount };
    }),
  }));
  const layers = sources.flatMap((source) => source.layers);
  const totalFeatures = layers.reduce((sum, { featureCount }) => sum + featureCount, 0);
  const totalChunks = layers.reduce((sum, { chunkCount }) => sum + chunkCount, 0);
  // An area counts as empty only when everything was read.
  if (totalChunks === 0 && unread.length > 0) throw new Error(unreadText);
  return {
    bbox,
    sources,
    totalChunks,
    totalFeatures,
    estimatedSizeBytes: totalFeatures * packageFeatureBytes,
  };
}
