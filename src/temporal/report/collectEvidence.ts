/*
 * Turns a reviewed observation and its two stored pictures into the plain values that the report
 * prints. The observation's own polygons give the outlines and class names, and each scene is
 * looked up by review, observation and role. A picture has to pass its checks before its details
 * are assembled, and the first failure ends the whole collection.
 */
import type { FeatureGeometry } from '../../core/earth/publicFeature';
import { findCaptureBox } from '../review/evidence/capturedScene';
import { isWholePicture } from '../review/evidence/evidenceFile';
import { evidenceStoreRole } from '../review/evidence/evidenceStore';
import { evidenceImageDataUrl, readVerifiedEvidence } from '../review/evidence/verifiedEvidence';
import { migratedNote } from '../review/record/prepareSurvey';
import {
  type EditedRole,
  sceneOfRole,
  type TemporalObservation,
  type TemporalSurvey,
  temporalClassLabels,
} from '../review/record/surveyModel';
import type { ObservationEvidence, SceneEvidence } from './temporalReportInput';

interface ReviewedProperty {
  /** The review's key, under which its pictures are stored. */
  key: string;
  survey: TemporalSurvey;
  property: FeatureGeometry;
}

/** What the report shows of an observation. Throws a sentence for the user when a picture can't be shown. */
export async function collectEvidence(
  review: ReviewedProperty,
  observation: TemporalObservation,
): Promise<ObservationEvidence> {
  const { campaign, vectors } = review.survey;
  const { id, year, status, updatedAt, notes } = observation;
  const isNegative = status === 'revisado_sem_ocorrencia';
  const own = vectors.filter(({ observationId }) => observationId === id);
  // A set, so that several polygons of one class name it once. Without polygons the joined text is
  // empty and the label falls back on the status.
  const classes = new Set(own.map(({ classe }) => temporalClassLabels[classe]));
  // Read one after the other, so if both pictures fail the user hears of the earlier scene first.
  const before = await collectScene(review, observation, 'anterior');
  const after = await collectScene(review, observation, 'posterior');
  // The note set by the migration is left out only while it is unchanged; once edited, it is
  // printed like any other.
  return {
    id,
    year,
    label: `${isNegative ? 'Revisão sem ocorrência' : 'Comparação temporal'} — ${year}`,
    classLabel:
      [...classes].join(' · ') || (isNegative ? 'Nenhuma ocorrência vetorizada' : 'Classe não informada'),
    detectedAt: updatedAt,
    interpretationMethod: campaign.method,
    outlines: own.map(({ rings }) => rings),
    before,
    after,
    notes: notes === migratedNote ? undefined : notes,
  };
}

/**
 * A picture of an observation with its details. Throws a sentence for the user when it is missing, changed or damaged.
 */
async function collectScene(
  { key: surveyKey, property }: ReviewedProperty,
  observation: TemporalObservation,
  role: EditedRole,
): Promise<SceneEvidence> {
  const { id: observationId, year } = observation;
  const scene = sceneOfRole(observation, role);
  if (!scene?.attachmentId) throw new Error(`A cena ${role} de ${year} não está anexada.`);
  const place = { surveyKey, observationId, role: evidenceStoreRole(role) };
  const stored = await readVerifiedEvidence(place, scene.attachmentSha256);
  if (!stored) throw new Error(`A imagem ${role} de ${year} não está disponível neste aparelho.`);
  const { metadata, blob, integrity } = stored;
  // Comes before the check for damage, so a file that differs from its recorded hash is reported
  // as that, even if it can't be decoded either.
  if (integrity === 'hash-mismatch') {
    throw new Error(`A verificação SHA-256 da imagem ${role} de ${year} falhou.`);
  }
  if (!(await isWholePicture(blob))) {
    throw new Error(`A imagem ${role} de ${year} está danificada: anexe outra cópia dela.`);
  }
  // Used when the check neither confirmed nor refuted the picture: a hash in the metadata then
  // counts as recorded, not as verified.
  const unverified = metadata.sha256 ? 'hash_recorded' : 'not_verified';
  // The box saved with the scene wins; the file name is consulted only without one.
  return {
    dataUrl: await evidenceImageDataUrl(blob),
    box: scene.attachmentBox ?? findCaptureBox(metadata.fileName, property),
    acquiredAt: scene.acquisitionDate,
    provider: scene.provider,
    sensor: scene.sensor,
    product: scene.product,
    // An emptied field is none. Where a source or an identifier is missing, the report names the scene's address.
    sceneId: scene.reference?.trim() || undefined,
    reference: scene.sourceUrl,
    attribution: scene.sourceUrl,
    spatialResolutionM: scene.spatialResolutionM,
    cloudCoverPct: scene.cloudCoverPct,
    fileName: metadata.fileName,
    fileSize: metadata.size,
    sha256: metadata.sha256 ?? scene.attachmentSha256,
    integrity: integrity === 'verified' ? integrity : unverified,
  };
}
