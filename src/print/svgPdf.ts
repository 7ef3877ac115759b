import { renderDocumentPdf } from './flowPdf';

/** A4 in points, upright. */
const shortSide = 595.28;
const longSide = 841.89;

/** One A4 page for every text that holds an SVG, the SVG filling it; no bytes when none does. */
export async function renderSvgPagesPdf(
  texts: readonly string[],
  orientation: 'landscape' | 'portrait',
): Promise<Uint8Array<ArrayBuffer>> {
  const svgs = texts.map(findSvgElement).filter((svg) => svg !== undefined);
  if (svgs.length === 0) return new Uint8Array();
  const images: Record<string, string> = {};
  const pages = svgs.map((svg) => nameImages(svg, images));
  const [width, height] = orientation === 'landscape' ? [longSide, shortSide] : [shortSide, longSide];
  return renderDocumentPdf({
    pageSize: 'A4',
    pageOrientation: orientation,
    pageMargins: [0, 0, 0, 0],
    language: 'pt-BR',
    defaultStyle: { font: 'Arial' },
    images,
    content: pages.map((svg, i) => ({
      stack: [{ svg, width, height, absolutePosition: { x: 0, y: 0 } }],
      pageBreak: i > 0 ? 'before' : undefined,
    })),
  });
}

/**
 * Puts the sheet's pictures into the engine's own table and leaves their names: inside the drawing each would be
 * held several times over while it is parsed.
 */
function nameImages(svg: string, images: Record<string, string>): string {
  return svg.replace(/(href=")(data:image\/[^"]+)"/g, (_, attribute: string, picture: string) => {
    const known = Object.keys(images).find((name) => images[name] === picture);
    const name = known ?? `picture-${Object.keys(images).length + 1}`;
    images[name] = picture;
    return `${attribute}${name}"`;
  });
}

/** The first `svg` element of a page or document, with the elements of that name inside it. */
export function findSvgElement(text: string): string | undefined {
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
