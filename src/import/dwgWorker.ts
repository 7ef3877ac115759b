/*
 * Runs inside the worker: decodes the bytes, extracts the drawing and posts back one
 * DwgWorkerReply.
 */
import type { CadDrawing } from './cadRecords';
import { decodeDwg } from './dwgDecoder';
import { extractDwgDrawing } from './dwgDrawing';

export type DwgWorkerReply = { ok: true; drawing: CadDrawing } | { ok: false; error: string };

/** Answers one message, the bytes of a file, with its drawing. */
self.addEventListener('message', async ({ data }: MessageEvent<Uint8Array>) => {
  let reply: DwgWorkerReply;
  try {
    const { database, incomplete } = await decodeDwg(data);
    reply = { ok: true, drawing: { ...extractDwgDrawing(database), incomplete } };
  } catch (error) {
    // A rejection in this async listener would not reach the importer's onerror, which would then
    // wait for its timeout.
    reply = { ok: false, error: error instanceof Error ? error.message : String(error) };
  }
  self.postMessage(reply);
});
