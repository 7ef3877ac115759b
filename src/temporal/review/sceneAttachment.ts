import type { EvidenceMetadata } from './evidenceStore';
import type { EditedRole, TemporalScene } from './surveyModel';

/** What a scene says of its picture, and what becomes of that when the picture is exchanged or removed. */

type AttachmentField = Extract<keyof TemporalScene, `attachment${string}`>;

/** The fields that the program fills in with a satellite picture that it takes itself. */
const captureFields = [
  'acquisitionDate',
  'provider',
  'sensor',
  'product',
  'spatialResolutionM',
  'reference',
  'sourceUrl',
  'notes',
] as const;
export type CaptureDetails = { [Field in (typeof captureFields)[number]]: TemporalScene[Field] };

/** The fields of a scene that describe its picture. */
export function sceneAttachmentFields(metadata: EvidenceMetadata): Partial<TemporalScene> {
  return {
    attachmentId: metadata.id,
    attachmentFileName: metadata.fileName,
    attachmentMimeType: metadata.mimeType,
    attachmentSize: metadata.size,
    attachmentLastModified: metadata.lastModified,
    attachmentSha256: metadata.sha256,
    attachmentSavedAt: metadata.savedAt,
    attachmentBox: undefined,
  } satisfies Record<AttachmentField, unknown>;
}

export const noAttachment: Record<AttachmentField | 'previewAttachmentId', undefined> = {
  attachmentId: undefined,
  previewAttachmentId: undefined,
  attachmentFileName: undefined,
  attachmentMimeType: undefined,
  attachmentSize: undefined,
  attachmentLastModified: undefined,
  attachmentSha256: undefined,
  attachmentSavedAt: undefined,
  attachmentBox: undefined,
};

export const captureFileName = (acquisitionDate: string | undefined, role: EditedRole) =>
  `wayback-${acquisitionDate}-${role}.jpg`;
export const isCaptureFileName = (fileName: string) =>
  /^wayback-\d{4}-\d\d-\d\d-(anterior|posterior)\.jpg$/.test(fileName);

/** Ends the notes that the program writes on its own picture. */
export const captureNote = 'recorte do perímetro gerado automaticamente pelo Velunor';

/**
 * The fields to clear when a scene's picture leaves. What a user typed stays; the date and the source that the program
 * filled in with its own satellite picture are true of no other.
 */
export function fieldsOfLeavingPicture(scene: TemporalScene | undefined): Partial<TemporalScene> {
  const { attachmentBox, attachmentFileName = '', notes } = scene ?? {};
  if (!attachmentBox && !isCaptureFileName(attachmentFileName)) return noAttachment;
  const noDetails = Object.fromEntries(captureFields.map((field) => [field, undefined]));
  return { ...noAttachment, ...noDetails, notes: notes?.includes(captureNote) ? undefined : notes };
}
