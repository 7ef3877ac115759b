import type { TDocumentDefinitions } from 'pdfmake/interfaces';
import { isImageDataUrl } from '../documents/companyIdentity';
import { renderDocumentPdf } from '../documents/renderDocumentPdf';

/**
 * The PDF of a definition built from these facts. One damaged picture makes the engine refuse a whole document:
 * then it is made again with every such picture given as an empty text, which documents take for none.
 */
export async function renderReadable<Facts extends unknown[]>(
  build: (...facts: Facts) => TDocumentDefinitions,
  ...facts: Facts
): Promise<Uint8Array<ArrayBuffer>> {
  try {
    return await renderDocumentPdf(build(...facts));
  } catch (error) {
    const damaged = await findDamagedImages(facts);
    if (damaged.size === 0) throw error;
    return renderDocumentPdf(build(...(blankTexts(facts, damaged) as Facts)));
  }
}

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
    for (const entry of value.values()) collectImages(entry, images);
  } else if (value && typeof value === 'object') {
    for (const entry of Object.values(value)) collectImages(entry, images);
  }
  return images;
}

/** A copy of plain facts in which these texts are empty. */
function blankTexts(value: unknown, texts: ReadonlySet<string>): unknown {
  if (typeof value === 'string') return texts.has(value) ? '' : value;
  if (value instanceof Map) return new Map([...value].map(([key, entry]) => [key, blankTexts(entry, texts)]));
  if (Array.isArray(value)) return value.map((entry) => blankTexts(entry, texts));
  if (!value || typeof value !== 'object') return value;
  return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, blankTexts(entry, texts)]));
}
