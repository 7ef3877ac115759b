import { LRUCache } from 'lru-cache';
import { limitTime } from '../../platform/network/limitTime';
import { getOfflineStore } from '../offline/offlineStore';
import { type DatasetId, type DatasetManifest, datasetFolder } from './datasets';
import { offlineEntryKey, type ReadOptions } from './publishedFiles';

const manifestTtlMs = 60_000;
const manifestMissTtlMs = 5000;
const manifestTimeoutMs = 12_000;

const publishedManifests = keepAnswers(fetchManifest, manifestTtlMs, manifestMissTtlMs);

/** The manifest as it is published now; none when it can't be read. */
export const loadPublishedManifest = publishedManifests.get;

/** Has the next search or view soon ask for the manifest anew. */
export const expireManifestSoon = publishedManifests.expireSoon;

async function fetchManifest(id: DatasetId): Promise<DatasetManifest | undefined> {
  const folder = datasetFolder(id);
  const logTag = `[${id.toUpperCase()}]`;
  try {
    const response = await fetch(`${folder}/manifest.json`, {
      cache: 'no-store',
      signal: limitTime(manifestTimeoutMs),
    });
    // Known not to be published: it has nothing, and that is an answer.
    if (response.status === 404) return { generatedAt: '', layers: [] };
    const text = await response.text();
    const fault = describeFault(folder, response, text);
    if (!fault) return readManifest(text);
    console.warn(`${logTag} ${fault}`);
  } catch (error) {
    console.warn(`${logTag} Falha ao carregar manifest.json:`, error);
  }
  return undefined;
}

/** For whoever publishes the data: why an answer is no manifest. */
function describeFault(folder: string, { ok, status }: Response, text: string): string | undefined {
  if (ok) {
    return /^\s*\{/.test(text)
      ? undefined
      : `${folder}/manifest.json retornou conteúdo não-JSON (provável página de login).`;
  }
  const advice =
    status === 401 || status === 403
      ? 'Deploy protegido — use o domínio de produção, não o preview.'
      : `Gere a base e confirme que ${folder}/ foi publicado.`;
  return `manifest.json inacessível (HTTP ${status}). ${advice}`;
}

function readManifest(text: string): DatasetManifest {
  const manifest = JSON.parse(text) as DatasetManifest;
  if (!Array.isArray(manifest.layers)) throw new Error('manifest without layers');
  return manifest;
}

const heldManifests = new LRUCache<string, DatasetManifest>({ max: 12 });

/** The manifest that a package brought along. */
export async function loadHeldManifest(id: DatasetId, version: string): Promise<DatasetManifest | undefined> {
  const key = offlineEntryKey(id, version, 'manifest.json');
  const known = heldManifests.get(key);
  if (known) return known;
  const entry = await getOfflineStore().getEntry(key);
  const manifest = entry && readManifest(new TextDecoder().decode(entry.body));
  if (manifest) heldManifests.set(key, manifest);
  return manifest;
}

/** The published manifest, else that of the newest package. */
export async function loadDatasetManifest(
  id: DatasetId,
  { offline }: ReadOptions = {},
): Promise<DatasetManifest | undefined> {
  const published = offline ? undefined : await loadPublishedManifest(id);
  if (published) return published;
  for (const { sources } of await getOfflineStore().listPackages()) {
    const version = sources.find(({ baseId }) => baseId === id)?.generatedAt;
    const held = version === undefined ? undefined : await loadHeldManifest(id, version);
    if (held) return held;
  }
  return undefined;
}

/**
 * Remembers what was loaded for each key: an answer for `lifeMs`, a failure for `missLifeMs`; `load` answers nothing then
 * and never throws. Callers at the same time share one request.
 */
export function keepAnswers<Key, Answer>(
  load: (key: Key) => Promise<Answer | undefined>,
  lifeMs: number,
  missLifeMs: number,
) {
  const kept = new Map<Key, { answer: Promise<Answer | undefined>; expiresAt: number }>();
  return {
    get(key: Key): Promise<Answer | undefined> {
      const known = kept.get(key);
      if (known && known.expiresAt > Date.now()) return known.answer;
      const own = { answer: load(key), expiresAt: Number.POSITIVE_INFINITY };
      kept.set(key, own);
      void own.answer.then((answer) => {
        own.expiresAt = Date.now() + (answer ? lifeMs : missLifeMs);
      });
      return own.answer;
    },
    /** Has the next caller soon ask anew. */
    expireSoon(key: Key, withinMs = missLifeMs): void {
      const known = kept.get(key);
      if (known) known.expiresAt = Math.min(known.expiresAt, Date.now() + Math.max(0, withinMs));
    },
  };
}
