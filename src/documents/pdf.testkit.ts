import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';

/** Reads a PDF back as its reader sees it, for the tests of documents. */

export interface PrintedText {
  text: string;
  x: number;
  /** Baseline, from the top of the page. */
  y: number;
  width: number;
  size: number;
}

export interface PrintedPage {
  /** Every text in the order of printing, runs of blanks as one. */
  text: string;
  items: PrintedText[];
  width: number;
  height: number;
}

export async function readPdf(bytes: Uint8Array): Promise<PrintedPage[]> {
  const pdf = await getDocument({ data: bytes.slice(), verbosity: 0 }).promise;
  const pages: PrintedPage[] = [];
  for (let number = 1; number <= pdf.numPages; number += 1) {
    const page = await pdf.getPage(number);
    const { width, height } = page.getViewport({ scale: 1 });
    const content = await page.getTextContent();
    const parts: string[] = [];
    const items: PrintedText[] = [];
    for (const item of content.items) {
      if (!('str' in item)) continue;
      parts.push(item.str, item.hasEOL ? ' ' : '');
      const [a, b, , , x, y] = item.transform as number[];
      if (item.str.trim() && b === 0) {
        items.push({ text: item.str, x: x!, y: height - y!, width: item.width, size: Math.abs(a!) });
      }
    }
    pages.push({ text: parts.join('').replace(/\s+/g, ' ').trim(), items, width, height });
  }
  await pdf.destroy();
  return pages;
}

/** Justified lines and spaced letters read back with blanks of their own. */
export const dropBlanks = (text: string): string => text.replace(/\s/g, '');

export function joinPages(pages: PrintedPage[]): string {
  return pages.map((page) => page.text).join(' ');
}

/** What no page may have: texts that lie over each other, and texts that leave the paper. */
export function findTextFaults({ items, width, height }: PrintedPage): string[] {
  const boxes = items.map((item) => ({
    text: item.text,
    left: item.x,
    right: item.x + item.width,
    top: item.y - 0.68 * item.size,
    bottom: item.y,
  }));
  const faults = boxes
    .filter((box) => box.left < 0 || box.right > width + 0.5 || box.top < 0 || box.bottom > height)
    .map((box) => `off the paper: ${box.text}`);
  boxes.sort((a, b) => a.top - b.top);
  boxes.forEach((box, i) => {
    for (let other = i + 1; other < boxes.length && boxes[other]!.top < box.bottom - 0.3; other += 1) {
      const next = boxes[other]!;
      if (Math.min(box.right, next.right) - Math.max(box.left, next.left) > 0.5) {
        faults.push(`over each other: ${box.text} | ${next.text}`);
      }
    }
  });
  return faults;
}
