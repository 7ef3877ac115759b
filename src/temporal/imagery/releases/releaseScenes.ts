import { isRecord } from '../../../core/checks';
import type { LatLon } from '../../../core/records';
import { limitTime } from '../../../platform/network/limitTime';
import { serviceUrl } from '../../../platform/settings';
import {
  applyReleaseMetadata,
  defaultAttribution,
  hasReleaseMetadata,
  releaseMetadataSignature,
  type WaybackRelease,
} from './releases';
import { fetchSceneMetadata, raceWithAbort } from './waybackArchive';

/** Asks when, by whom and how sharply the picture of a release was taken at a place. */

/** Thrown when the archive has answered, but knows of no scene there: it needn't be asked again. */
export class UnknownScene extends Error {}

export async function fetchReleaseMetadataAt(
  release: WaybackRelease,
  place: LatLon,
  zoom: number,
  signal?: AbortSignal,
): Promise<WaybackRelease> {
  const { releaseNumber } = release;
  signal?.throwIfAborted();
  const metadata = await raceWithAbort(fetchSceneMetadata(place, zoom, releaseNumber, signal), signal);
  if (!metadata) throw new UnknownScene(`A release ${releaseNumber} não retornou metadados neste ponto.`);
  return applyReleaseMetadata(release, metadata);
}

export async function ensureReleaseMetadata(
  release: WaybackRelease,
  place: LatLon,
  zoom: number,
  signal?: AbortSignal,
): Promise<WaybackRelease> {
  return hasReleaseMetadata(release) ? release : fetchReleaseMetadataAt(release, place, zoom, signal);
}

/** A release with its scene, which is the same at all samples of the property. */
interface UniformRelease {
  release: WaybackRelease;
  sampleCount: number;
}

/** Throws when the scene isn't the same at all samples of the property. */
export async function validateReleaseUniformity(
  release: WaybackRelease,
  samples: readonly LatLon[],
  zoom: number,
  signal?: AbortSignal,
): Promise<UniformRelease> {
  const found = await Promise.all(
    samples.map((sample) => fetchReleaseMetadataAt(release, sample, zoom, signal)),
  );
  const [described] = found;
  if (!described) {
    throw new Error('A geometria não forneceu um ponto interno para validar a imagem histórica.');
  }
  if (new Set(found.map(releaseMetadataSignature)).size > 1) {
    throw new Error(
      `A imagem histórica da release ${release.releaseNumber} reúne datas ou fontes diferentes dentro do imóvel. Escolha outra data ou divida a área antes de anexar a evidência.`,
    );
  }
  return { release: described, sampleCount: samples.length };
}

/** The names that were asked for already, by the release's item. */
const attributions = new Map<string, string>();
const attributionTimeoutMs = 15_000;

export function stripAttributionHtml(html: string): string {
  return html
    .replace(/<[^>]*>/g, ' ')
    .replace(/&copy;/gi, '©')
    .replace(/&amp;/gi, '&')
    .replace(/&nbsp;/gi, ' ')
    .replace(/\s+/g, ' ')
    .trim();
}

/** The names to print beside a release's pictures. It throws only when it is aborted. */
export async function releaseAttribution(itemId: string, signal?: AbortSignal): Promise<string> {
  if (!itemId.trim()) return defaultAttribution;
  const known = attributions.get(itemId);
  if (known) return known;
  try {
    const path = `/sharing/rest/content/items/${encodeURIComponent(itemId)}?f=json`;
    const response = await fetch(serviceUrl('arcgisItems', path), {
      signal: limitTime(attributionTimeoutMs, signal),
    });
    const item: unknown = response.ok ? await response.json() : undefined;
    const html = isRecord(item) ? item.accessInformation : undefined;
    if (typeof html !== 'string' || !html.trim()) return defaultAttribution;
    const makers = stripAttributionHtml(html);
    const text = makers ? `${defaultAttribution} · ${makers}` : defaultAttribution;
    attributions.set(itemId, text);
    return text;
  } catch (error) {
    if (signal?.aborted) throw error;
    return defaultAttribution;
  }
}
