import type { LonLatBox } from '../../../core/webMercator';
import type { TemporalScene } from '../record/surveyModel';
import { captureFields, isCaptureFileName, ownNotes } from './capturedScene';
import type { EvidenceMetadata } from './evidenceStore';

/** What a scene says of its picture, and what becomes of that when the picture is exchanged or removed. */

type AttachmentField = Extract<keyof TemporalScene, `attachment${string}`>;

/** The fields of a scene that describe its picture. Its box is known if the program took it. */
export function sceneAttachmentFields(metadata: EvidenceMetadata, box?: LonLatBox): Partial<TemporalScene> {
  return {
    attachmentId: metadata.id,
    attachmentFileName: metadata.fileName,
    attachmentMimeType: metadata.mimeType,
    attachmentSize: metadata.size,
    attachmentLastModified: metadata.lastModified,
    attachmentSha256: metadata.sha256,
    attachmentSavedAt: metadata.savedAt,
    attachmentBox: box,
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

/**
 * The fields to clear when a scene's picture leaves. What a user typed stays; the date and the source that the program
 * filled in with its own satellite picture are true of no other.
 */
export function fieldsOfLeavingPicture(scene: TemporalScene | undefined): Partial<TemporalScene> {
  const { attachmentBox, attachmentFileName = '', notes } = scene ?? {};
  if (!attachmentBox && !isCaptureFileName(attachmentFileName)) return noAttachment;
  const noDetails = Object.fromEntries(captureFields.map((field) => [field, undefined]));
  return { ...noAttachment, ...noDetails, notes: ownNotes(notes) };
}
