import { countFitting, fitText, measureText, type TextFont } from './measureText';
import { technicalSupportNotice } from './reportFacts';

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
  anchor?: 'middle' | 'end';
  /** Extra points between words, for justified lines; only drawn sheets have it (`renderPaperSvg`). */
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
  white: '#ffffff',
} as const;

/** Of an upright page, in millimetres. */
export const paperWidth = 210;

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

/** A text in one line, smaller where it would be wider than `width` millimetres. */
export function drawFitted(pen: PaperPen, width: number, text: Omit<PaperText, 'kind'>): void {
  const { size } = fitText(text.text, mmToPoints(width), text);
  pen.draw({ ...text, kind: 'text', size });
}

/** The line that every document carries, and the page's number. */
export function numberPages(pages: PaperPage[], left: number, right: number): PaperPage[] {
  const small = { kind: 'text', y: 289, size: 7, color: paperColors.grey } as const;
  return pages.map((page, i) => [
    ...page,
    { ...small, text: technicalSupportNotice, x: left, italic: true },
    { ...small, text: `Pág. ${i + 1} de ${pages.length}`, x: right, anchor: 'end' },
  ]);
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

/** A4 in points. */
export const a4PortraitSize = { W: 595.28, H: 841.89 } as const;

export const pageSizes = {
  portrait: a4PortraitSize,
  landscape: { W: a4PortraitSize.H, H: a4PortraitSize.W },
} as const;

export type PageOrientation = keyof typeof pageSizes;

export function getPageWidth(orientation: PageOrientation = 'portrait'): number {
  return pageSizes[orientation].W;
}

export function getPageHeight(orientation: PageOrientation = 'portrait'): number {
  return pageSizes[orientation].H;
}

/** What the side margins leave of a page; a number alone is the margin of an upright one. */
export function computeContentWidth(
  orientationOrMargin: PageOrientation | number = 'portrait',
  margin = 42,
): number {
  if (typeof orientationOrMargin === 'number') return a4PortraitSize.W - 2 * orientationOrMargin;
  return getPageWidth(orientationOrMargin) - 2 * margin;
}
