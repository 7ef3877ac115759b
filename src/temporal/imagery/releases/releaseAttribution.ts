/*
 * Fetches the credits of a release's item, strips them to plain text and puts the default
 * attribution before them. Texts made from an answer are kept by item for later calls; failures
 * and empty answers give the default and aren't kept, so the next call asks again.
 */
import { isRecord } from '../../../core/isRecord';
import { limitTime } from '../../../platform/limitTime';
import { serviceUrl } from '../../../platform/settings';
import { defaultAttribution } from './releases';

/** The names that were asked for already, by the release's item. */
const attributions = new Map<string, string>();
const attributionTimeoutMs = 15_000;

export function stripAttributionHtml(html: string): string {
  // Tags become spaces so that words beside them don't run together: `A<br>B &copy; C` gives `A B
  // © C`.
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
    // Only the caller's own abort is passed on; other failures end in the default.
    if (signal?.aborted) throw error;
    return defaultAttribution;
  }
}
