/*
 * Writes a page laid out by hand as one SVG string. The viewBox is in points, so `at` converts
 * each position from millimetres, while text sizes and word spacing are in points already. Items
 * are joined in their order, pictures included, so a later one covers an earlier one.
 */
import {
  a4PortraitSize,
  mmToPoints,
  type PaperItem,
  type PaperPage,
  type PaperText,
  paperLineWidth,
} from './paper';
import { isImageDataUrl } from './reportFacts';
import { escapeSheetText, formatUnits } from './sheetText';

/** The page as an SVG of A4, upright, in points. */
export function renderPaperSvg(page: PaperPage): string {
  const { W: width, H: height } = a4PortraitSize;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}" font-family="Arial">${page.map(renderItem).join('')}</svg>`;
}

/**
 * For example, the left margin of 20 mm comes to about 56.69 points.
 */
const at = (mm: number) => formatUnits(mmToPoints(mm), 2);

function renderItem(item: PaperItem): string {
  switch (item.kind) {
    case 'text':
      return renderPaperText(item);
    case 'rect':
      return `<rect x="${at(item.x)}" y="${at(item.y)}" width="${at(item.width)}" height="${at(item.height)}" fill="${item.fill ?? 'none'}"${item.stroke ? ` stroke="${item.stroke}" stroke-width="${at(paperLineWidth)}"` : ''}/>`;
    case 'line':
      return `<line x1="${at(item.x1)}" y1="${at(item.y)}" x2="${at(item.x2)}" y2="${at(item.y)}" stroke="${item.color}" stroke-width="${at(item.width ?? paperLineWidth)}"/>`;
    case 'image':
      // An address that isn't accepted as a picture leaves no element at all, and the rest of the
      // page is still drawn.
      return isImageDataUrl(item.dataUrl)
        ? `<image x="${at(item.x)}" y="${at(item.y)}" width="${at(item.width)}" height="${at(item.height)}" href="${escapeSheetText(item.dataUrl)}"/>`
        : '';
  }
}

function renderPaperText(item: PaperText): string {
  const { text, x, y, size, color, bold, italic, mono, anchor, wordSpacing } = item;
  // Unset options, and a word spacing of 0, give falsy entries that the filter drops. The mono
  // family overrides the Arial set on the root element.
  const attributes = [
    `x="${at(x)}" y="${at(y)}" font-size="${formatUnits(size, 2)}" fill="${color}"`,
    bold && 'font-weight="700"',
    italic && 'font-style="italic"',
    mono && 'font-family="Courier"',
    // Runs of blanks would shrink to one.
    text.includes('  ') && 'xml:space="preserve"',
    anchor && `text-anchor="${anchor}"`,
    wordSpacing && `word-spacing="${formatUnits(wordSpacing, 3)}"`,
  ].filter(Boolean);
  return `<text ${attributes.join(' ')}>${escapeSheetText(text)}</text>`;
}
