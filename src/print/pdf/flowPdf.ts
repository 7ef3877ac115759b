import type { BufferOptions, TDocumentDefinitions } from 'pdfmake/interfaces';
import { resolveDocumentFonts } from './pdfFonts';

type Engine = typeof import('pdfmake/build/pdfmake');

/**
 * The PDF of a layout definition, as bytes of its own. The engine writes its measures into the
 * definition: build a new one for each call.
 */
export async function renderDocumentPdf(
  definition: TDocumentDefinitions,
  options?: BufferOptions,
): Promise<Uint8Array<ArrayBuffer>> {
  const engine = await loadDocumentEngine();
  const buffer = await engine.createPdf(definition, options).getBuffer();
  return new Uint8Array(buffer);
}

let loading: Promise<Engine> | undefined;

/** Loads the layout engine and its fonts; calling it early shortens the first document. */
function loadDocumentEngine(): Promise<Engine> {
  loading ??= startEngine().catch((error) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

async function startEngine(): Promise<Engine> {
  const [module, fonts] = await Promise.all([import('pdfmake/build/pdfmake'), resolveDocumentFonts()]);
  const engine = (module as { default?: Engine }).default ?? module;
  engine.addVirtualFileSystem(
    Object.fromEntries(Object.entries(fonts.files).map(([name, data]) => [name, { data }])) as never,
  );
  engine.setFonts(fonts.families);
  // Pictures come as data URLs; an address in a user's record is never followed.
  engine.setUrlAccessPolicy(() => false);
  return engine;
}
