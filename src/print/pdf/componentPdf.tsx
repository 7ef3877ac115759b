import { type DocumentProps, Font, Image, type ImageProps, pdf } from '@react-pdf/renderer';
import { createContext, type ReactElement, useContext } from 'react';
import type { PackedImages } from './packImages';
import { type FontName, locateFontFile } from './pdfFonts';

registerFonts();

const PictureAddresses = createContext<ReadonlyMap<string, string>>(new Map());

/**
 * The PDF of a component document, with the same "Arial" as every other document. This file brings the whole
 * renderer: load it with `import()`, as the documents built on it are.
 */
export async function renderComponentPdf(
  document: ReactElement<DocumentProps>,
  images: PackedImages = {},
): Promise<Uint8Array<ArrayBuffer>> {
  // Each picture gets one address, so that the renderer reads and stores it once, however often it is used. The blobs
  // have no type: the renderer finds out from the bytes.
  const addresses = new Map(
    Object.entries(images).map(([name, bytes]) => [name, URL.createObjectURL(new Blob([bytes]))]),
  );
  try {
    const blob = await pdf(<PictureAddresses value={addresses}>{document}</PictureAddresses>).toBlob();
    return new Uint8Array(await blob.arrayBuffer());
  } finally {
    for (const address of addresses.values()) URL.revokeObjectURL(address);
  }
}

/** A picture of a component document, by the name or address that its facts hold. */
export function Picture({ src, ...props }: Omit<ImageProps, 'src' | 'source'> & { src: string }) {
  return <Image {...props} src={useContext(PictureAddresses).get(src) ?? src} />;
}

/**
 * Answers a function that replaces each character that the fonts lack by a box, as in the other documents: this
 * renderer would print a wrong letter.
 */
export async function loadMissingCharacters(): Promise<(text: string) => string> {
  await Font.load({ fontFamily: 'Arial' });
  const font = Font.getFont({ fontFamily: 'Arial' })?.data;
  const hasGlyph = (character: string) => font?.hasGlyphForCodePoint(character.codePointAt(0)!) ?? true;
  return (text) => {
    if (!beyondLatin.test(text)) return text;
    return text
      .normalize('NFC')
      .replace(/[^\S\n]/g, ' ')
      .replace(/[^ \n]/gu, (character) => {
        if (hasGlyph(character)) return character;
        return /[\p{Cc}\p{Cf}\p{M}]/u.test(character) ? '' : '□';
      });
  };
}

const beyondLatin = /[^\n\x20-\x7e\xa0-\xff]/;

function registerFonts(): void {
  const face = (name: FontName, fontWeight: number, fontStyle: 'normal' | 'italic') => ({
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
  Font.register({
    family: 'Velunor Mono',
    fonts: [face('Mono-Regular', 400, 'normal'), face('Mono-Bold', 700, 'normal')],
  });
  // Names and codes are never split.
  Font.registerHyphenationCallback((word) => [word]);
}
