import type { TFontDictionary } from 'pdfmake/interfaces';

interface DocumentFonts {
  /** Font files by the names that `families` uses. */
  files: Record<string, Uint8Array>;
  families: TFontDictionary;
}

// Written out one by one: the bundler finds a shipped file only by a literal address.
const fontFileUrls = {
  'Sans-Regular': new URL(
    '../../../node_modules/pdfjs-dist/standard_fonts/LiberationSans-Regular.ttf',
    import.meta.url,
  ),
  'Sans-Bold': new URL(
    '../../../node_modules/pdfjs-dist/standard_fonts/LiberationSans-Bold.ttf',
    import.meta.url,
  ),
  'Sans-Italic': new URL(
    '../../../node_modules/pdfjs-dist/standard_fonts/LiberationSans-Italic.ttf',
    import.meta.url,
  ),
  'Sans-BoldItalic': new URL(
    '../../../node_modules/pdfjs-dist/standard_fonts/LiberationSans-BoldItalic.ttf',
    import.meta.url,
  ),
  'Mono-Regular': new URL('./fonts/VelunorMono-Regular.ttf', import.meta.url),
  'Mono-Bold': new URL('./fonts/VelunorMono-Bold.ttf', import.meta.url),
};

export type FontName = keyof typeof fontFileUrls;

const sans = {
  normal: 'Sans-Regular',
  bold: 'Sans-Bold',
  italics: 'Sans-Italic',
  bolditalics: 'Sans-BoldItalic',
};

const mono = { normal: 'Mono-Regular', bold: 'Mono-Bold', italics: 'Mono-Regular', bolditalics: 'Mono-Bold' };

/**
 * The families a PDF definition or a sheet may name. All hold the accents, Greek, "→", "−" and "─".
 * "Roboto" is what the layout engine asks for when a definition names no font.
 */
const documentFontFamilies: TFontDictionary = { Arial: sans, Courier: mono, Roboto: sans };

let loading: Promise<DocumentFonts> | undefined;

/** The embedded fonts of every PDF, read once from the program's own address. */
export function resolveDocumentFonts(): Promise<DocumentFonts> {
  loading ??= loadFonts().catch((error) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

async function loadFonts(): Promise<DocumentFonts> {
  const reading = Object.entries(fontFileUrls).map(async ([name, url]) => [name, await readFontFile(url)]);
  return { files: Object.fromEntries(await Promise.all(reading)), families: documentFontFamilies };
}

/** Where a font file stands, for an engine that reads it itself: an address, in Node a path. */
export function locateFontFile(name: FontName): string {
  const url: URL = fontFileUrls[name];
  return url.protocol === 'file:' ? process.getBuiltinModule('node:url').fileURLToPath(url) : url.href;
}

async function readFontFile(url: URL): Promise<Uint8Array> {
  if (url.protocol === 'file:') {
    return new Uint8Array(process.getBuiltinModule('node:fs').readFileSync(url));
  }
  const response = await fetch(url);
  if (!response.ok) {
    throw new Error('Não foi possível carregar as letras do documento. Tente de novo com internet.');
  }
  return new Uint8Array(await response.arrayBuffer());
}
