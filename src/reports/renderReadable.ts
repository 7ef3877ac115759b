/*
 * Renders a document from a builder and its facts, and tries a second time when the first attempt
 * fails. Only then does it walk the facts for image data URLs, print each one in a tiny document
 * of its own, and put an empty address in place of those that fail before it builds again.
 * Pictures are matched by their whole string, so the collecting and the replacing walk must reach
 * the same values.
 */
import type { TDocumentDefinitions } from 'pdfmake/interfaces';
import { isImageDataUrl } from '../documents/companyIdentity';
import { renderDocumentPdf } from '../documents/renderDocumentPdf';

/**
 * The PDF of a definition built from these facts. One damaged picture makes the engine refuse a whole document:
 * then it is made again with an address that holds nothing in the place of every such picture.
 */
export async function renderReadable<Facts extends unknown[]>(
  build: (...facts: Facts) => TDocumentDefinitions,
  ...facts: Facts
): Promise<Uint8Array<ArrayBuffer>> {
  try {
    return await renderDocumentPdf(build(...facts));
  } catch (error) {
    const damaged = await findDamagedImages(facts);
    // With no damaged picture the failure has another cause, so the first error goes on to the
    // caller.
    if (damaged.size === 0) throw error;
    return renderDocumentPdf(build(...(withoutImages(facts, damaged) as Facts)));
  }
}

const emptyDataUrl = 'data:,';

async function findDamagedImages(facts: unknown): Promise<Set<string>> {
  const damaged = new Set<string>();
  for (const image of collectImages(facts)) {
    try {
      await renderDocumentPdf({ content: { image, width: 1, height: 1 } });
    } catch {
      damaged.add(image);
    }
  }
  return damaged;
}

function collectImages(value: unknown, images = new Set<string>()): Set<string> {
  if (typeof value === 'string') {
    if (isImageDataUrl(value)) images.add(value);
  } else if (value instanceof Map) {
    // `Object.values` finds nothing in a Map, so without this branch its pictures would go
    // untested.
    for (const entry of value.values()) collectImages(entry, images);
  } else if (value && typeof value === 'object') {
    for (const entry of Object.values(value)) collectImages(entry, images);
  }
  return images;
}

function withoutImages(value: unknown, damaged: ReadonlySet<string>): unknown {
  if (typeof value === 'string') return damaged.has(value) ? emptyDataUrl : value;
  if (value instanceof Map) {
    return new Map([...value].map(([key, entry]) => [key, withoutImages(entry, damaged)]));
  }
  if (Array.isArray(value)) return value.map((entry) => withoutImages(entry, damaged));
  if (!value || typeof value !== 'object') return value;
  // The object is rebuilt from its own entries and keeps no prototype, so facts have to be plain
  // data.
  return Object.fromEntries(
    Object.entries(value).map(([key, entry]) => [key, withoutImages(entry, damaged)]),
  );
}
