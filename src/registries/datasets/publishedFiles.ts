import { isRecord } from '../../core/checks';
import { limitTime } from '../../platform/network/limitTime';
import { getOfflineStore } from '../offline/offlineStore';
import { type DatasetChunk, type DatasetId, datasetFolder } from './datasets';

/**
 * How much of what was asked was answered: everything, a part, nothing because a service failed, or nothing because
 * there is no network. Only after "complete" may a screen say that something does not exist.
 */
export type ReadState = 'complete' | 'partial' | 'failed' | 'offline';

export interface ReadOptions {
  /** Read from the device alone. */
  offline?: boolean;
  /**
   * Take a source, a layer or a file that is not published for one that could not be read: for papers that say what
   * does not exist.
   */
  isStrict?: boolean;
  signal?: AbortSignal;
}

export interface GeoJsonFeature {
  geometry?: { type?: string; coordinates?: unknown } | null;
  properties?: Record<string, unknown> | null;
}

/** A file of thousands of parcels over a slow phone connection. */
const fileTimeoutMs = 40_000;

/** Files belong to a publication: packages of different ages keep their own copies. */
export function offlineEntryKey(prefix: string, version: string, file: string): string {
  return `${prefix}/${version || 'legacy'}/${file}`;
}

/** The JSON object of an answer. A login page or an error fails. */
export async function readJsonObject(response: Response): Promise<Record<string, unknown>> {
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  const content: unknown = await response.json();
  if (!isRecord(content)) throw new Error('not a JSON object');
  return content;
}

interface FileFeatures {
  features: GeoJsonFeature[];
  /** Every item that the publication counts was read. */
  isWhole: boolean;
}

/** With its version, so that no older publication's file is taken from a cache. */
export function publishedFileUrl(id: DatasetId, file: string, version: string): string {
  return `${datasetFolder(id)}/${file}${version && `?v=${encodeURIComponent(version)}`}`;
}

/** A file's features. One that the publication lists and doesn't have fails like any other. */
export async function readChunkFeatures(
  id: DatasetId,
  version: string,
  { file, count }: DatasetChunk,
  options: ReadOptions,
): Promise<FileFeatures> {
  const address = publishedFileUrl(id, file, version);
  const response = await offlineFirstFetch(address, offlineEntryKey(id, version, file), options);
  const read = await readFeatures(response, count);
  if (options.isStrict && !read.isWhole) throw new Error('fewer features than were published');
  return read;
}

/** The copy on the device, else the network's answer. */
async function offlineFirstFetch(
  address: string,
  entryKey: string,
  { offline, signal }: ReadOptions = {},
): Promise<Response> {
  const store = getOfflineStore();
  const entry = (await store.hasAnyEntries()) ? await store.getEntry(entryKey) : undefined;
  if (entry) return new Response(entry.body, { headers: { 'content-type': entry.contentType } });
  if (offline) throw new Error(`${entryKey} is not on the device`);
  return fetch(address, { signal: limitTime(fileTimeoutMs, signal) });
}

/** The features of a file. An error that was sent as an answer fails, and so does nothing in place of many. */
export async function readFeatures(response: Response, publishedCount: number): Promise<FileFeatures> {
  const { type, features = [] } = await readJsonObject(response);
  if (type !== 'FeatureCollection' || !Array.isArray(features)) throw new Error('not a feature collection');
  if (features.length === 0 && publishedCount > 0) throw new Error('no features where some were published');
  return { features, isWhole: features.length >= publishedCount };
}
