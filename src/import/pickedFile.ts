import { decodeText } from '../core/decodeText';

export const readFileBytes = async (file: File) => new Uint8Array(await file.arrayBuffer());

/** The text of a picked file, whatever encoding its program wrote. */
export async function readFileText(file: File): Promise<string> {
  return decodeText(await readFileBytes(file));
}
