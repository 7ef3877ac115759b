/*
 * Runs the layout engine for real: one test reads the printed text back from the PDF, the other
 * expects a picture given by its web address to be refused.
 */
import { expect, test } from 'vitest';
import { readPdf } from '../../documents/pdf.testkit';
import { renderDocumentPdf } from './flowPdf';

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
  const [page] = await readPdf(bytes);
  // Four copies of the text, three as paragraphs and one inside the SVG, split the page into five
  // pieces.
  expect(page!.text.split(text)).toHaveLength(5);
});

test('no address in a definition is ever fetched', async () => {
  const definition = { content: [{ image: 'logo' }], images: { logo: 'http://localhost:1/logo.png' } };
  await expect(renderDocumentPdf(definition)).rejects.toThrow(/denied by resource access policy/);
});
