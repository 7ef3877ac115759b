import { isJpegOrPng, isWholePicture } from './wholePicture';

/** Which picture files may be attached to a review, and how one is recognised again. */

const evidenceMaxMb = 15;
const wrongKind = 'Anexe uma imagem JPEG ou PNG para garantir compatibilidade com o PDF.';

/** The file's type. Throws a sentence for the user if the file can't be attached. */
export async function checkEvidenceFile(file: File): Promise<string> {
  const mimeType = validateEvidenceFile(file);
  // Phones give other formats these names too, and the report couldn't show them.
  if (!(await isJpegOrPng(file))) throw new Error(wrongKind);
  if (!(await isWholePicture(file))) {
    throw new Error('A imagem está danificada ou incompleta. Copie o arquivo de novo e anexe outra vez.');
  }
  return mimeType;
}

/** The same without a look into the file. */
export function validateEvidenceFile(file: File): string {
  const mimeType = evidenceMimeType(file);
  if (!mimeType) throw new Error(wrongKind);
  if (file.size <= 0) throw new Error('A imagem anexada está vazia.');
  if (file.size > evidenceMaxMb * 1024 * 1024) {
    throw new Error(`A imagem ultrapassa ${evidenceMaxMb} MB. Reduza a resolução antes de anexar.`);
  }
  return mimeType;
}

/** By what the device says of the file, or else by its name. */
export function evidenceMimeType({ type, name }: Pick<File, 'type' | 'name'>): string | undefined {
  const declared = type.toLowerCase();
  if (declared === 'image/jpeg' || declared === 'image/png') return declared;
  if (/\.jpe?g$/i.test(name)) return 'image/jpeg';
  return /\.png$/i.test(name) ? 'image/png' : undefined;
}

/** Undefined on platforms that compute no digests. */
export async function sha256Hex(blob: Blob): Promise<string | undefined> {
  try {
    const digest = await crypto.subtle.digest('SHA-256', await blob.arrayBuffer());
    return [...new Uint8Array(digest)].map((byte) => byte.toString(16).padStart(2, '0')).join('');
  } catch {
    return undefined;
  }
}
