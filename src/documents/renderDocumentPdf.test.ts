/*
 * Prints one line of special characters through four routes, three fonts as text and one SVG, and
 * reads the PDF back to check that each copy survives.
 */
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { expect, test } from 'vitest';
import { renderDocumentPdf } from './renderDocumentPdf';

async function readPdfText(bytes: Uint8Array): Promise<string[]> {
  // pdf.js may take over the buffer it is given, so it gets a copy and the caller's bytes stay
  // usable.
  const pdf = await getDocument({ data: bytes.slice(), verbosity: 0 }).promise;
  const pages: string[] = [];
  for (let number = 1; number <= pdf.numPages; number++) {
    const content = await (await pdf.getPage(number)).getTextContent();
    pages.push(content.items.map((item) => ('str' in item ? item.str : '')).join(''));
  }
  return pages;
}

test('every family prints accents, Greek, arrows, minus signs and rules', async () => {
  const text = 'Área ãõçÇêÊ → γ ─ − · º ª “x” 23°05\'07.25"S';
  const bytes = await renderDocumentPdf({
    content: [
      { text },
      { text, font: 'Arial', bold: true, italics: true },
      { text, font: 'Courier' },
      {
        svg: `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 500 40"><text x="0" y="20" font-family="Arial" font-size="9">${text}</text></svg>`,
        width: 500,
      },
    ],
  });
  const [page] = await readPdfText(bytes);
  // Four occurrences cut the page's text into five pieces.
  expect(page.split(text)).toHaveLength(5);
});
