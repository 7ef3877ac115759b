import { cyrb128Hex } from '../../core/hashText';
import { trimOrEmpty } from '../../core/texts';
import { dateCodeOf, numberReport } from '../reportParts/reportDate';
import type {
  AreaMetrics,
  ObservationEvidence,
  SceneEvidence,
  TemporalReportInput,
} from './temporalReportInput';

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
          id: trimOrEmpty(campaign.id),
          name: trimOrEmpty(campaign.name),
          status: trimOrEmpty(campaign.status),
          reviewer: trimOrEmpty(campaign.reviewer),
        }
      : null,
    evidence: observations.map((observation) => ({
      id: trimOrEmpty(observation.id),
      year: observation.year,
      label: trimOrEmpty(observation.label),
      classLabel: trimOrEmpty(observation.classLabel),
      detectedAt: trimOrEmpty(observation.detectedAt),
      interpretationMethod: trimOrEmpty(observation.interpretationMethod),
      before: sceneFingerprint(observation.before),
      after: sceneFingerprint(observation.after),
      notes: trimOrEmpty(observation.notes),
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
  const sha256 = trimOrEmpty(scene.sha256).toLowerCase();
  const { dataUrl = '' } = scene;
  return {
    acquiredAt: trimOrEmpty(scene.acquiredAt),
    provider: trimOrEmpty(scene.provider),
    sensor: trimOrEmpty(scene.sensor),
    product: trimOrEmpty(scene.product),
    sceneId: trimOrEmpty(scene.sceneId) || trimOrEmpty(scene.reference),
    resolutionM: scene.spatialResolutionM ?? null,
    cloudCoverPct: scene.cloudCoverPct ?? null,
    fileName: trimOrEmpty(scene.fileName),
    fileSize: scene.fileSize ?? null,
    sha256,
    integrity: scene.integrity ?? null,
    embeddedImageFingerprint: !sha256 && dataUrl.trim() ? `${dataUrl.length}:${cyrb128Hex(dataUrl)}` : '',
  };
}
