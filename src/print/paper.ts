import { isImageDataUrl, technicalSupportNotice } from './companyIdentity';
import { countFitting, measureText, type TextFont } from './measureText';
import { a4PortraitSize } from './pageUtils';
import { escapeSheetText, formatUnits } from './sheetText';

/** Pages laid out by hand: positions in millimetres from the top left corner, text sizes in points. */

export interface PaperText {
  kind: 'text';
  text: string;
  x: number;
  /** Baseline. */
  y: number;
  size: number;
  color: string;
  bold?: boolean;
  italic?: boolean;
  mono?: boolean;
  anchor?: 'middle';
  /** Extra points between words, for justified lines. */
  wordSpacing?: number;
}

interface PaperRect {
  kind: 'rect';
  x: number;
  y: number;
  width: number;
  height: number;
  fill?: string;
  stroke?: string;
}

interface PaperLine {
  kind: 'line';
  x1: number;
  x2: number;
  y: number;
  color: string;
  width?: number;
}

export interface PaperImage {
  kind: 'image';
  x: number;
  y: number;
  width: number;
  height: number;
  dataUrl: string;
}

export type PaperItem = PaperText | PaperRect | PaperLine | PaperImage;
export type PaperPage = PaperItem[];

/** Of the documents laid out by hand. */
export const paperColors = {
  blue: '#1e40af',
  navy: '#0f2040',
  grey: '#64748b',
  light: '#f0f4ff',
} as const;

/** The text area of an upright page, in millimetres. */
export const paperFrame = { left: 20, right: 190, width: 170, top: 20, bottom: 277, middle: 105 } as const;

/** The width of the lines and outlines that state none, in millimetres. */
export const paperLineWidth = 0.2;

const pointsPerMm = 72 / 25.4;
export const mmToPoints = (mm: number): number => mm * pointsPerMm;
export const pointsToMm = (points: number): number => points / pointsPerMm;

/** A pen that goes down the page and over to the next: `y` is where it stands. */
export interface PaperPen {
  pages: PaperPage[];
  y: number;
  draw(...items: PaperItem[]): void;
  newPage(): void;
  /** Begins a new page unless `height` millimetres are free below the pen. */
  makeRoom(height: number): void;
}

export function createPaperPen(top: number, bottom: number): PaperPen {
  const pen: PaperPen = {
    pages: [[]],
    y: top,
    draw(...items) {
      pen.pages.at(-1)!.push(...items);
    },
    newPage() {
      pen.pages.push([]);
      pen.y = top;
    },
    makeRoom(height) {
      if (pen.y + height > bottom) pen.newPage();
    },
  };
  return pen;
}

/** The line that every document carries, and the page's number. */
export function numberPages(pages: PaperPage[], left: number, right: number): PaperPage[] {
  const small = { kind: 'text', y: 289, size: 7, color: paperColors.grey } as const;
  return pages.map((page, i) => {
    const number = `Pág. ${i + 1} de ${pages.length}`;
    const numberX = right - pointsToMm(measureText(number, small));
    return [
      ...page,
      { ...small, text: technicalSupportNotice, x: left, italic: true },
      { ...small, text: number, x: numberX },
    ];
  });
}

/** Lines no wider than `width` millimetres, ending at blanks alone: a vertex code is never parted at its hyphens. */
export function wrapToWidth(text: string, width: number, font: TextFont): string[] {
  const points = mmToPoints(width);
  const lines: string[] = [];
  let line = '';
  for (const word of text.trimEnd().split(/(?<=\s)(?=\S)/)) {
    if (line && measureText((line + word).trimEnd(), font) > points) {
      lines.push(...breakWideLine(line.trimEnd(), points, font));
      line = '';
    }
    line += word;
  }
  return [...lines, ...breakWideLine(line.trimEnd(), points, font)];
}

/** A single word wider than the page goes on in the next line. */
function breakWideLine(line: string, width: number, font: TextFont): string[] {
  const lines: string[] = [];
  let rest = [...line];
  while (rest.length > 1 && measureText(rest.join(''), font) > width) {
    const count = countFitting(rest, width, font);
    lines.push(rest.slice(0, count).join(''));
    rest = rest.slice(count);
  }
  return [...lines, rest.join('')];
}

/** The space between words that fills a line of `width` millimetres. */
export function computeJustifiedSpacing(line: string, width: number, font: TextFont): number {
  const gaps = line.split(' ').length - 1;
  return gaps > 0 ? Math.max(0, (mmToPoints(width) - measureText(line, font)) / gaps) : 0;
}

/** The page as an SVG of A4, upright, in points. */
export function renderPaperSvg(page: PaperPage): string {
  const { W: width, H: height } = a4PortraitSize;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}" font-family="Arial">${page.map(renderItem).join('')}</svg>`;
}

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
      return isImageDataUrl(item.dataUrl)
        ? `<image x="${at(item.x)}" y="${at(item.y)}" width="${at(item.width)}" height="${at(item.height)}" href="${escapeSheetText(item.dataUrl)}"/>`
        : '';
  }
}

function renderPaperText(item: PaperText): string {
  const { text, x, y, size, color, bold, italic, mono, anchor, wordSpacing } = item;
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
