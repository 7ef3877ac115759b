import { readFileAsDataUrl } from '../../../platform/pictures/browserPictures';
import { sha256Hex } from './evidenceFile';
import { type EvidenceMetadata, type EvidencePlace, metadataOf, readEvidenceRecord } from './evidenceStore';

/** The pictures of a survey as previews and documents show them: checked against their digests. */

export interface EvidenceReadResult {
  metadata: EvidenceMetadata;
  blob: Blob;
  integrity: 'verified' | 'hash-mismatch' | 'hash-unavailable';
  actualSha256?: string;
}

/**
 * The picture, and whether it is still the one that was attached. `recordedSha256` is the digest that the survey holds:
 * it also finds a picture that was exchanged together with its own digest.
 */
export async function readVerifiedEvidence(
  place: EvidencePlace,
  recordedSha256?: string,
): Promise<EvidenceReadResult | null> {
  const record = await readEvidenceRecord(place, recordedSha256);
  if (!record) return null;
  const actualSha256 = await sha256Hex(record.blob);
  const expected = [record.sha256, recordedSha256].filter((digest) => digest !== undefined);
  const integrity =
    expected.length === 0 || !actualSha256
      ? 'hash-unavailable'
      : expected.every((digest) => digest.toLowerCase() === actualSha256)
        ? 'verified'
        : 'hash-mismatch';
  return { metadata: metadataOf(record), blob: record.blob, integrity, actualSha256 };
}

export async function evidenceImageDataUrl(blob: Blob): Promise<string> {
  const dataUrl = await readFileAsDataUrl(blob);
  if (!dataUrl) throw new Error('Não foi possível preparar a imagem para o PDF.');
  return dataUrl;
}

/** Null when this device doesn't have the picture. */
export async function getEvidenceDataUrl(
  place: EvidencePlace,
  recordedSha256?: string,
): Promise<string | null> {
  const evidence = await readVerifiedEvidence(place, recordedSha256);
  if (!evidence) return null;
  if (evidence.integrity === 'hash-mismatch') {
    throw new Error('A integridade SHA-256 da evidência armazenada não pôde ser confirmada.');
  }
  return evidenceImageDataUrl(evidence.blob);
}
