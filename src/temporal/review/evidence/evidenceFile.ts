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

/** Whether a picture file is complete. A broken download or a full memory card leaves only its beginning. */
export async function isWholePicture(picture: Blob): Promise<boolean> {
  const bytes = new Uint8Array(await picture.arrayBuffer());
  return (endsAsPng(bytes) || endsAsJpeg(bytes)) && canBeDecoded(picture);
}

/** By the file's first bytes. */
export async function isJpegOrPng(picture: Blob): Promise<boolean> {
  const start = new Uint8Array(await picture.slice(0, pngStart.length).arrayBuffer());
  return beginsWith(start, jpegStart) || beginsWith(start, pngStart);
}

const jpegStart = [0xff, 0xd8, 0xff];
const pngStart = [0x89, 0x50, 0x4e, 0x47];
const beginsWith = (bytes: Uint8Array, start: readonly number[]) =>
  start.every((byte, index) => bytes[index] === byte);

/** The bytes of a PNG's chunk beside its data: length, type and checksum, four each. */
const chunkFrameLength = 12;

/** Follows the chunks of a PNG, which begin after 8 bytes, up to the last one, IEND. */
function endsAsPng(bytes: Uint8Array): boolean {
  if (!beginsWith(bytes, pngStart)) return false;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const lastType = 0x49_45_4e_44;
  for (let at = 8; at + chunkFrameLength <= bytes.length; at += chunkFrameLength + view.getUint32(at)) {
    if (view.getUint32(at + 4) === lastType) return true;
  }
  return false;
}

/**
 * Follows the segments of a JPEG to the data of the picture itself, past the small preview that cameras put before it,
 * and looks for the mark at its end. Browsers don't miss that mark: they show the upper part of a cut picture.
 */
function endsAsJpeg(bytes: Uint8Array): boolean {
  if (!beginsWith(bytes, jpegStart)) return false;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const [startOfData, endOfPicture] = [0xda, 0xd9];
  let at = 2;
  while (at + 4 <= bytes.length) {
    if (view.getUint8(at) !== 0xff) return false;
    const marker = view.getUint8(at + 1);
    if (marker === startOfData) break;
    // Any number of 0xff bytes may stand between two segments. A segment's length follows its marker.
    at += marker === 0xff ? 1 : 2 + view.getUint16(at + 2);
  }
  for (let mark = bytes.indexOf(0xff, at + 2); mark >= 0; mark = bytes.indexOf(0xff, mark + 1)) {
    if (bytes[mark + 1] === endOfPicture) return true;
  }
  return false;
}

async function canBeDecoded(picture: Blob): Promise<boolean> {
  if (typeof createImageBitmap === 'undefined') return true;
  try {
    (await createImageBitmap(picture)).close();
    return true;
  } catch {
    return false;
  }
}
