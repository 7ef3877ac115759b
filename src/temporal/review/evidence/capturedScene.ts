import { countOf } from '../../../core/format';
import type { FeatureGeometry } from '../../../core/publicFeature';
import type { LonLatBox } from '../../../core/webMercator';
import { findCaptureExtent } from '../../../platform/captureView';
import { serviceUrl } from '../../../platform/settings';
import { buildCaptureFootprint } from '../../imagery/picture/footprint';
import type { WaybackRelease } from '../../imagery/releases/releases';
import type { EditedRole, TemporalScene } from '../record/surveyModel';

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
