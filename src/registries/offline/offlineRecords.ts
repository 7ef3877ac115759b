import { isRecord } from '../../core/checks';
import { formatDecimal } from '../../core/format/format';
import type { LonLatBox } from '../../core/records';
import type { DatasetId } from '../datasets/datasets';

/** A stored file of the published registry data. */
export interface OfflineEntry {
  key: string;
  body: ArrayBuffer;
  sizeBytes: number;
  savedAt: number;
  contentType: string;
  /** A record lives as long as one package names it. */
  packageIds: string[];
}

export interface OfflinePackageSource {
  baseId: DatasetId;
  /** The publication that the package's files belong to. */
  generatedAt: string;
  layers: { layerId: string; chunkIds: string[]; featureCount: number }[];
  /** A file of this dataset is missing. */
  incomplete: boolean;
}

/** A copy of everything published for one rectangle of the map. */
export interface OfflinePackage {
  version: 1;
  id: string;
  label: string;
  kind: 'viewport';
  bbox: LonLatBox;
  createdAt: number;
  /** "interrupted" is never stored: so a list calls a download that no program runs any more. */
  status: 'downloading' | 'complete' | 'partial' | 'interrupted';
  sources: OfflinePackageSource[];
  /** Files of every dataset, but only the features of properties. */
  counts: { chunks: number; features: number };
  sizeBytes: number;
  lookupEntries: number;
}

/** What the device holds. */
export interface HeldPackages {
  /** Those that this version can read, the newest first. */
  packages: OfflinePackage[];
  /** The others take room, and can be deleted. */
  unreadableIds: string[];
}

/** One code of one property in a package. */
export interface LookupEntry {
  code: string;
  baseId: DatasetId;
  layerId: string;
  chunkId: string;
  /** Place of the feature in its file. */
  featureIndex: number;
  nome?: string;
  municipio?: string;
  uf?: string;
}

/** Another version of the program, or a damaged store, may have left records of another form. */
export function isOfflinePackage(value: unknown): value is OfflinePackage {
  if (!isRecord(value) || value.version !== 1) return false;
  const { bbox, sources, counts, createdAt } = value;
  return (
    Array.isArray(bbox) &&
    bbox.length === 4 &&
    bbox.every(Number.isFinite) &&
    Array.isArray(sources) &&
    sources.every((source) => isRecord(source) && typeof source.baseId === 'string') &&
    isRecord(counts) &&
    Number.isFinite(createdAt)
  );
}

/** A region for offline use is at most so wide and so high. */
export const maxPackageDegrees = 1;
const roundingDegrees = 1e-9;

/** Names the error for an area too large to download: of an error, the worker passes on its name and its message. */
export const areaTooLarge = 'AreaTooLarge';

/** Throws a sentence for the user when the area can't be downloaded. */
export function validatePackageBbox([west, south, east, north]: LonLatBox): void {
  if (![west, south, east, north].every(Number.isFinite)) {
    throw new Error('Área inválida: coordenadas não numéricas.');
  }
  if (east <= west || north <= south) throw new Error('Área inválida: limites fora de ordem.');
  const [width, height] = [east - west, north - south];
  if (Math.max(width, height) > maxPackageDegrees + roundingDegrees) {
    const limit = `${formatDecimal(maxPackageDegrees, 1)}°`;
    const message =
      `Área grande demais para download (${formatDecimal(width, 2)}° × ${formatDecimal(height, 2)}°). ` +
      `O limite atual é ${limit} × ${limit} — aproxime o zoom.`;
    throw Object.assign(new Error(message), { name: areaTooLarge });
  }
}
