import type { TDocumentDefinitions } from 'pdfmake/interfaces';
import { getPageHeight, getPageWidth } from '../paper';
import { renderDocumentPdf } from './flowPdf';
import type { PackedImages } from './packImages';

/** One A4 page for every text that holds an SVG, the SVG filling it; no bytes when none does. */
export async function renderSvgPagesPdf(
  texts: readonly string[],
  orientation: 'landscape' | 'portrait',
  images: PackedImages = {},
): Promise<Uint8Array<ArrayBuffer>> {
  const svgs = texts.map(findSvgElement).filter((svg) => svg !== undefined);
  if (svgs.length === 0) return new Uint8Array();
  const width = getPageWidth(orientation);
  const height = getPageHeight(orientation);
  const definition: TDocumentDefinitions = {
    pageSize: 'A4',
    pageOrientation: orientation,
    pageMargins: [0, 0, 0, 0],
    language: 'pt-BR',
    defaultStyle: { font: 'Arial' },
    // Pictures are passed beside the drawing: inside it each would be copied several times while it is parsed.
    images: images as never,
    content: svgs.map((svg, i) => ({
      stack: [drawnSheet(svg, width, height)],
      pageBreak: i > 0 ? 'before' : undefined,
    })),
  };
  // No cache of laid-out texts: hardly any text of a plan comes twice, and for 2,000 vertices the cache took some 70
  // MB.
  return renderDocumentPdf(definition, { fontLayoutCache: false });
}

const wide = /[^\0-\xff]/gu;

/**
 * The engine parses a drawing twice only to learn its size. It gets just the first element for that, until it assigns
 * `svg` once with the size that it found: from then on it reads the whole drawing. Wide characters are written as
 * numbers, which halves the memory that a drawing takes.
 */
function drawnSheet(text: string, width: number, height: number) {
  const start = text.indexOf('>') + 1;
  const sized = text.slice(0, start).replace(/ (?:width|height)="[^"]*"/g, '');
  const head = sized.replace('<svg', `<svg width="${width}" height="${height}"`);
  const rest = text.slice(start).replace(wide, (character) => `&#${character.codePointAt(0)};`);
  let svg = head.replace(/>$/, '/>');
  return {
    width,
    height,
    absolutePosition: { x: 0, y: 0 },
    get svg() {
      return svg;
    },
    set svg(_) {
      svg = head + rest;
    },
  };
}

/** The first `svg` element of a page or document, with the elements of that name inside it. */
function findSvgElement(text: string): string | undefined {
  let start = -1;
  let depth = 0;
  for (const tag of text.matchAll(/<svg(?=[\s>])|<\/svg>/g)) {
    if (tag[0] === '</svg>') depth -= 1;
    else {
      if (start < 0) start = tag.index;
      depth += 1;
    }
    if (start >= 0 && depth === 0) return text.slice(start, tag.index + tag[0].length);
  }
  return undefined;
}
