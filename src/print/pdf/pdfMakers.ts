import type { DocumentProps } from '@react-pdf/renderer';
import type { TDocumentDefinitions } from 'pdfmake/interfaces';
import type { ReactElement } from 'react';
import { changeTexts, leaveOutImages, type PackedFacts, type PackedImages } from './packImages';

/*
 * Every PDF of the program is made in one worker, beside the page's own work. To add a document:
 * 1. Write its builder in the room that it belongs to, as a function of plain records, lists, maps and texts that
 *    answers a layout definition (`flowDocument`), drawn sheets (`sheetDocument`) or components
 *    (`componentDocument`; such a file is named …Pdf). It runs in the worker and uses nothing of the
 *    page (document, window, localStorage): fetch pictures, settings and the profile's signature before, and pass
 *    them along.
 * 2. Give it a row in the room's table of makers: that of `reports/` is `reportMakers.ts`. The row loads the builder
 *    with `import()`, so that no document brings the others along. Its name is its own among all rooms. A room's
 *    first table joins the others in `makeRequestedPdf.ts`.
 * 3. Call `pdfMakerFor<typeof roomMakers>()` once in the file that the screens use (import the table as a type), and
 *    what it answers with the document's name and facts.
 *
 * Pictures are passed as data URLs, anywhere in the facts; the builder receives a short name in the place of each
 * and puts it where the picture goes. A damaged picture counts as none.
 */

type Bytes = Promise<Uint8Array<ArrayBuffer>>;

/**
 * Makes one kind of document. Its facts hold short names in the place of pictures, whose bytes are passed separately.
 */
export type PdfMaker<Facts extends unknown[]> = (facts: Facts, images: PackedImages) => Bytes;

export type PdfMakers = Record<string, PdfMaker<never>>;

export interface PdfRequest extends PackedFacts<unknown[]> {
  name: string;
}

/** What makes any document of these tables by its name. */
export function joinMakers(tables: readonly PdfMakers[]): (request: PdfRequest) => Bytes {
  const names = tables.flatMap((table) => Object.keys(table));
  const twice = names.find((name, i) => names.indexOf(name) < i);
  if (twice) throw new Error(`Two documents are called "${twice}".`);
  return ({ name, facts, images }) => {
    const [make] = tables.flatMap((table) => table[name] ?? []);
    if (!make) throw new Error(`No document is called "${name}".`);
    return runMaker(make, { facts: changeTexts(facts, boxEmoji) as never, images });
  };
}

const emoji = /[\u{10000}-\u{10FFFF}](?:\uFE0F|\u200D|[\u{10000}-\u{10FFFF}])*/gu;

/**
 * Emoji become boxes: no font of the documents has them, and the layout engine measures them wrongly and prints the
 * next words over them.
 */
const boxEmoji = (text: string) => text.replace(emoji, '□');

/** A document that flows over its pages, from a layout definition. */
export function flowDocument<Facts extends unknown[]>(
  load: () => Promise<(...facts: Facts) => TDocumentDefinitions>,
): PdfMaker<Facts> {
  return async (facts, images) => {
    const [build, { renderDocumentPdf }] = await Promise.all([load(), import('./flowPdf')]);
    // The engine takes pictures as bytes too; its types only know addresses.
    return renderDocumentPdf({ ...build(...facts), images: images as never });
  };
}

/** Drawn sheets: every text with an SVG fills a page. */
export function sheetDocument<Facts extends unknown[]>(
  orientation: 'landscape' | 'portrait',
  load: () => Promise<(...facts: Facts) => readonly string[]>,
): PdfMaker<Facts> {
  return async (facts, images) => {
    const [draw, { renderSvgPagesPdf }] = await Promise.all([load(), import('./svgPdf')]);
    return renderSvgPagesPdf(draw(...facts), orientation, images);
  };
}

/** A document written as components; its pictures stand in `Picture`. */
export function componentDocument<Facts extends unknown[]>(
  load: () => Promise<(...facts: Facts) => ReactElement<DocumentProps>>,
): PdfMaker<Facts> {
  return async (facts, images) => {
    const [build, engine] = await Promise.all([load(), import('./componentPdf')]);
    const replaceMissing = await engine.loadMissingCharacters();
    return engine.renderComponentPdf(build(...changeTexts(facts, replaceMissing)), images);
  };
}

/** One damaged picture makes an engine refuse a whole document: then it is made again without such pictures. */
async function runMaker<Facts extends unknown[]>(
  make: PdfMaker<Facts>,
  { facts, images }: PackedFacts<Facts>,
): Bytes {
  try {
    return await make(facts, images);
  } catch (error) {
    const damaged = await findDamagedImages(images);
    if (damaged.size === 0) throw error;
    return make(leaveOutImages(facts, damaged), images);
  }
}

async function findDamagedImages(images: PackedImages): Promise<Set<string>> {
  const { renderDocumentPdf } = await import('./flowPdf');
  const damaged = new Set<string>();
  for (const image of Object.keys(images)) {
    try {
      await renderDocumentPdf({ content: { image, width: 1, height: 1 }, images: images as never });
    } catch {
      damaged.add(image);
    }
  }
  return damaged;
}
