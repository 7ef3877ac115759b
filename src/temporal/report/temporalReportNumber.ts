import { cyrb128Hex } from '../../core/cyrb128Hex';
import { dateCodeOf, numberReport } from '../reportParts/reportNumber';
import {
  type AreaMetrics,
  type ObservationEvidence,
  type SceneEvidence,
  type TemporalReportInput,
  trimmed,
} from './temporalReportInput';

/** The day of an ISO date as YYMMDD, for the report's number. */
export function issueDateCode(text: string): string {
  const day = /^\d\d(\d\d)-(\d\d)-(\d\d)/.exec(text);
  if (day) return day.slice(1).join('');
  const parsed = new Date(text);
  return dateCodeOf(Number.isNaN(parsed.getTime()) ? new Date() : parsed);
}

/** The details that tell one scene from another; a picture without a digest counts by its content. */
function sceneFingerprint(scene: SceneEvidence | undefined) {
  if (!scene) return null;
  const sha256 = trimmed(scene.sha256).toLowerCase();
  const { dataUrl = '' } = scene;
  return {
    acquiredAt: trimmed(scene.acquiredAt),
    provider: trimmed(scene.provider),
    sensor: trimmed(scene.sensor),
    product: trimmed(scene.product),
    sceneId: trimmed(scene.sceneId) || trimmed(scene.reference),
    resolutionM: scene.spatialResolutionM ?? null,
    cloudCoverPct: scene.cloudCoverPct ?? null,
    fileName: trimmed(scene.fileName),
    fileSize: scene.fileSize ?? null,
    sha256,
    integrity: scene.integrity ?? null,
    embeddedImageFingerprint: !sha256 && dataUrl.trim() ? `${dataUrl.length}:${cyrb128Hex(dataUrl)}` : '',
  };
}

interface NumberedReport {
  input: TemporalReportInput;
  /** YYYY-MM-DD */
  issuedOn: string;
  /** In the order in which they are printed. */
  observations: readonly ObservationEvidence[];
  areaMetrics: AreaMetrics;
}

/**
 * Any other date, picture, area or text gives another number, and so does another issue of the same review: the moment
 * at which the official sources were asked counts, too.
 */
export function temporalReportNumber({ input, issuedOn, observations, areaMetrics }: NumberedReport): string {
  const { property, campaign, officialCrosscheck, emitente, imagerySource, interpretationMethod } = input;
  const dateCode = issueDateCode(issuedOn);
  const fingerprint = {
    code: property.code || property.label || 'sem-codigo',
    issuedAt: dateCode,
    campaign: campaign
      ? {
          id: trimmed(campaign.id),
          name: trimmed(campaign.name),
          status: trimmed(campaign.status),
          reviewer: trimmed(campaign.reviewer),
        }
      : null,
    evidence: observations.map((observation) => ({
      id: trimmed(observation.id),
      year: observation.year,
      label: trimmed(observation.label),
      classLabel: trimmed(observation.classLabel),
      detectedAt: trimmed(observation.detectedAt),
      interpretationMethod: trimmed(observation.interpretationMethod),
      before: sceneFingerprint(observation.before),
      after: sceneFingerprint(observation.after),
      notes: trimmed(observation.notes),
      outlines: observation.outlines,
    })),
    areaMetrics,
    official: officialCrosscheck ?? null,
    emitente,
    property,
    imagerySource,
    interpretationMethod,
    years: input.analysis.years,
  };
  return numberReport(dateCode, JSON.stringify(fingerprint));
}
