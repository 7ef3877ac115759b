import type { FeatureGeometry } from '../../../core/earth/publicFeature';
import { countOf } from '../../../core/format/format';
import type { LonLatBox } from '../../../core/records';
import { findCaptureExtent } from '../../../platform/pictures/captureView';
import { serviceUrl } from '../../../platform/settings';
import { buildCaptureFootprint } from '../../imagery/picture/footprint';
import type { WaybackRelease } from '../../imagery/releases/releases';
import type { EditedRole, TemporalScene } from '../record/surveyModel';
import type { EvidenceMetadata } from './evidenceStore';

/** The old satellite pictures that the program takes itself as evidence: how they are described, and recognised again. */

/** In pixels. */
export const captureSize = { width: 1200, height: 900 };

export const captureFileName = (isoDay: string, role: EditedRole) => `wayback-${isoDay}-${role}.jpg`;

export const isCaptureFileName = (fileName: string) =>
  /^wayback-\d{4}-\d\d-\d\d-(anterior|posterior)\.jpg$/.test(fileName);

/**
 * The box of a picture that an earlier version took without noting it. It is recognised by its file name; undefined for
 * any other file.
 */
export function findCaptureBox(fileName: string, property: FeatureGeometry): LonLatBox | undefined {
  if (!isCaptureFileName(fileName)) return undefined;
  const { captureCoordinates = [] } = buildCaptureFootprint(property) ?? {};
  return captureCoordinates.length < 3
    ? undefined
    : findCaptureExtent(captureCoordinates, captureSize.width, captureSize.height);
}

/** The fields of a scene that the program fills in with its own picture. */
export const captureFields = [
  'acquisitionDate',
  'provider',
  'sensor',
  'product',
  'spatialResolutionM',
  'cloudCoverPct',
  'reference',
  'sourceUrl',
  'notes',
] as const;
type CaptureDetails = { [Field in (typeof captureFields)[number]]: TemporalScene[Field] };

/** These begin and end the notes that the program writes on its own picture. */
const [firstNote, captureNote] = [
  'Esri World Imagery Wayback',
  'recorte do perímetro gerado automaticamente pelo Velunor',
];

/** What the user wrote before or behind the program's notes. */
export function ownNotes(notes = ''): string | undefined {
  const [start, end] = [notes.indexOf(firstNote), notes.indexOf(captureNote)];
  if (start < 0 || end < start) return notes || undefined;
  const own = [notes.slice(0, start), notes.slice(end + captureNote.length)];
  return (
    own
      .map((text) => text.replace(/^[\s·.;,]+|[\s·]+$/g, ''))
      .filter(Boolean)
      .join(' ') || undefined
  );
}

/** The details of a new picture, with what the user wrote on the former one. */
export const withOwnNotes = (fields: Partial<TemporalScene>, former: TemporalScene | undefined) => ({
  ...fields,
  notes: [fields.notes, ownNotes(former?.notes)].filter(Boolean).join(' · '),
});

/** The release's details as the fields of an observation's scene; unknown ones are cleared. */
export function waybackSceneMetadata(
  release: WaybackRelease,
  { zoom, sampleCount }: { zoom: number; sampleCount: number },
): CaptureDetails {
  const { layerIdentifier, releaseNumber, itemId, releaseDate, accuracyM } = release;
  return {
    acquisitionDate: release.acquisitionDate,
    provider: release.provider ?? 'Esri World Imagery Wayback',
    sensor: release.source,
    product: `World Imagery Wayback · ${layerIdentifier}`,
    spatialResolutionM: release.resolutionM,
    // Nobody tells it of a release, and what was typed is about a former picture.
    cloudCoverPct: undefined,
    reference: [layerIdentifier, `release ${releaseNumber}`, `item ${itemId}`].join(' · '),
    sourceUrl: serviceUrl('arcgisItems', `/home/item.html?id=${encodeURIComponent(itemId)}`),
    notes: [
      `${firstNote} ${layerIdentifier}`,
      `release ${releaseNumber}`,
      `publicação ${releaseDate}`,
      ...(accuracyM === undefined ? [] : [`acurácia declarada ${accuracyM.toLocaleString('pt-BR')} m`]),
      `metadados coincidentes em ${countOf(sampleCount, 'ponto interno amostrado', 'pontos internos amostrados')} no zoom ${zoom}`,
      captureNote,
    ].join(' · '),
  };
}

/** What a scene says of its picture. */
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
