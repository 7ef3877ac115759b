import { type DocumentProps, Font, pdf } from '@react-pdf/renderer';
import type { ReactElement } from 'react';
import { locateFontFile } from './pdfFonts';

registerFonts();

/**
 * The PDF of a component document, with the same "Arial" as every other document. This file brings the whole
 * renderer: load it with `import()`, as the documents built on it are.
 */
export async function renderComponentPdf(
  document: ReactElement<DocumentProps>,
): Promise<Uint8Array<ArrayBuffer>> {
  const blob = await pdf(document).toBlob();
  return new Uint8Array(await blob.arrayBuffer());
}

function registerFonts(): void {
  const face = (name: string, fontWeight: number, fontStyle: 'normal' | 'italic') => ({
    src: locateFontFile(name),
    fontWeight,
    fontStyle,
  });
  Font.register({
    family: 'Arial',
    fonts: [
      face('Sans-Regular', 400, 'normal'),
      face('Sans-Bold', 700, 'normal'),
      face('Sans-Italic', 400, 'italic'),
      face('Sans-BoldItalic', 700, 'italic'),
    ],
  });
  Font.register({ family: 'Velunor Mono', fonts: [face('Mono-Regular', 400, 'normal')] });
  // Names and codes are never split.
  Font.registerHyphenationCallback((word) => [word]);
}
