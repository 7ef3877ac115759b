import type { PDFDocumentLoadingTask, PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { neverCameText, patientStartMs, WorkerLost } from '../../platform/workers/openWorker';
import { ImportParseError } from '../results';

/** One text run of a page, in page units at scale 1; y grows upwards. */
export interface PdfTextItem {
  str: string;
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface PdfTextLine {
  /** 1-based. */
  page: number;
  pageWidth: number;
  xMin: number;
  y: number;
  text: string;
}

const maxPages = 100;
const maxTextItems = 250_000;
const minTextCharacters = 20;

/** How far the baselines of one line's runs may lie apart. */
const lineReach = 3.1;
/** Runs farther apart than this have a blank between them. */
const smallestGap = 0.6;
const gapPerHeight = 0.08;

/** The lines of each page. Throws an ImportParseError for a PDF too large or without text. */
export async function readPdfLines(bytes: Uint8Array): Promise<PdfTextLine[][]> {
  // The build for older browsers: phones in the field lack what the other one asks for.
  const { getDocument, PDFWorker, VerbosityLevel } = await import('pdfjs-dist/legacy/build/pdf.mjs');
  const port = new Worker(new URL('pdfjs-dist/legacy/build/pdf.worker.min.mjs', import.meta.url), {
    type: 'module',
  });
  const worker = PDFWorker.create({ port, verbosity: VerbosityLevel.ERRORS });
  let task: PDFDocumentLoadingTask | undefined;
  let startTimer: ReturnType<typeof setTimeout> | undefined;
  try {
    task = getDocument({
      data: bytes.slice(),
      worker,
      stopAtErrors: true,
      verbosity: VerbosityLevel.ERRORS,
    });
    // Without its script the worker would leave the document waiting for ever.
    const workerFailure = new Promise<never>((_, reject) => {
      port.addEventListener('error', (event) => reject(new Error(event.message)));
      startTimer = setTimeout(() => reject(new WorkerLost(neverCameText)), patientStartMs);
      port.addEventListener('message', () => clearTimeout(startTimer), { once: true });
    });
    return await Promise.race([task.promise.then(extractPdfText), workerFailure]);
  } finally {
    clearTimeout(startTimer);
    // Not awaited: a worker that broke down never answers.
    task?.destroy().catch(() => undefined);
    worker.destroy();
    port.terminate();
  }
}

export async function extractPdfText(document: PDFDocumentProxy): Promise<PdfTextLine[][]> {
  if (document.numPages > maxPages) {
    throw new ImportParseError(
      'PDF_LIMIT_EXCEEDED',
      'O PDF SIGEF ultrapassa o limite seguro de 100 páginas.',
    );
  }
  const pages: PdfTextLine[][] = [];
  let itemCount = 0;
  let characterCount = 0;
  for (let number = 1; number <= document.numPages; number++) {
    const page = await document.getPage(number);
    try {
      const items = await readTextItems(page);
      itemCount += items.length;
      if (itemCount > maxTextItems) {
        throw new ImportParseError(
          'PDF_LIMIT_EXCEEDED',
          'O PDF ultrapassa o limite seguro de 250.000 itens de texto.',
        );
      }
      characterCount += items.reduce((sum, { str }) => sum + str.trim().length, 0);
      pages.push(groupTextLines(items, number, page.getViewport({ scale: 1 }).width));
    } finally {
      page.cleanup();
    }
  }
  if (characterCount < minTextCharacters) {
    throw new ImportParseError(
      'PDF_TEXT_LAYER_REQUIRED',
      'O PDF não possui camada de texto. Use o memorial digital original do SIGEF; PDF escaneado exige OCR.',
    );
  }
  return pages;
}

type TextContent = Awaited<ReturnType<PDFPageProxy['getTextContent']>>;
type TextItem = Extract<TextContent['items'][number], { str: string }>;

/** The library's own `getTextContent` loops over the stream, which Safari can't before its version 26.4. */
async function readTextItems(page: PDFPageProxy): Promise<PdfTextItem[]> {
  const reader = page.streamTextContent().getReader();
  const items: PdfTextItem[] = [];
  for (;;) {
    const { done, value } = await reader.read();
    if (done) return items;
    for (const item of (value as TextContent).items) {
      if ('str' in item && item.str.trim() !== '') items.push(placeItem(item));
    }
  }
}

/** How a text run is scaled, turned and moved; the library only says that these are numbers. */
type TextTransform = [scaleX: number, skewY: number, skewX: number, scaleY: number, x: number, y: number];

function placeItem({ str, transform, width, height }: TextItem): PdfTextItem {
  const [, , , scaleY, x, y] = transform as TextTransform;
  return { str, x, y, width: Math.abs(width), height: Math.abs(height) || Math.abs(scaleY) || 1 };
}

/** Text runs joined into the lines they stand on, from top to bottom. */
export function groupTextLines(
  items: readonly PdfTextItem[],
  page: number,
  pageWidth: number,
): PdfTextLine[] {
  const groups: { items: PdfTextItem[]; y: number }[] = [];
  for (const item of [...items].sort((a, b) => b.y - a.y || a.x - b.x)) {
    const group = groups.slice(-3).findLast(({ y }) => Math.abs(y - item.y) <= lineReach);
    if (group) {
      group.items.push(item);
      group.y += (item.y - group.y) / group.items.length;
    } else {
      groups.push({ items: [item], y: item.y });
    }
  }
  return groups
    .map(({ items, y }) => {
      const text = joinLineItems(items.sort((a, b) => a.x - b.x));
      return { page, pageWidth, xMin: items.reduce((least, { x }) => Math.min(least, x), Infinity), y, text };
    })
    .filter(({ text }) => text !== '')
    .sort((a, b) => b.y - a.y || a.xMin - b.xMin);
}

function joinLineItems(fromLeft: readonly PdfTextItem[]): string {
  let text = '';
  let previous: PdfTextItem | undefined;
  for (const item of fromLeft) {
    if (previous) {
      const gap = item.x - (previous.x + previous.width);
      const blankGap = Math.max(smallestGap, gapPerHeight * Math.min(previous.height, item.height));
      if (gap > blankGap) text += ' ';
    }
    text += item.str.trim();
    previous = item;
  }
  return text.replace(/\s+/g, ' ').trim();
}
