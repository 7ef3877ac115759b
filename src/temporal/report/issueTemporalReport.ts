import { formatFileDay } from '../../core/fileNames';
import type { FeatureGeometry, PublicFeature } from '../../core/publicFeature';
import { deliverFile } from '../../platform/deliverFile';
import { tellFailure } from '../../platform/failureText';
import { recordToolUsage } from '../../platform/usageLog';
import { buildProdesReport } from '../deforestation/buildProdesReport';
import { measureAside } from '../measureAside';
import { nameBasemap, takeReportPictures } from '../reportParts/reportPictures';
import { identifyProperty } from '../reportParts/reportProperty';
import type { TemporalAnalysis } from '../review/areaAnalysis';
import { evidenceImageDataUrl, evidenceStoreRole, readVerifiedEvidence } from '../review/evidenceStore';
import { findCaptureBox } from '../review/historicalPair';
import { migratedNote } from '../review/openSurvey';
import { makesLaudo, type ReportIssuer } from '../review/reportIssuer';
import { reviewedSurveyForReport, validateTemporalSurvey } from '../review/surveyIssues';
import {
  type EditedRole,
  sceneOfRole,
  type TemporalObservation,
  type TemporalSurvey,
  temporalClassLabels,
} from '../review/surveyModel';
import { isWholePicture } from '../review/wholePicture';
import { buildTemporalReportPdfBlob } from './temporalReport';
import type { ObservationEvidence, SceneEvidence } from './temporalReportInput';

interface ReviewToReport {
  feature: PublicFeature;
  /** The review's key, under which its pictures are stored. */
  key: string;
  survey: TemporalSurvey;
  /** The expert whom the report names. */
  issuer: ReportIssuer | null;
}

/** Makes the report on a review and hands it over. Returns a sentence for the user if something went wrong. */
export async function issueTemporalReport(review: ReviewToReport): Promise<string | undefined> {
  const { feature, key, issuer } = review;
  const { ok: isComplete, issues } = validateTemporalSurvey(review.survey);
  if (!isComplete) return issues[0]?.message ?? 'Complete a revisão temporal antes de emitir.';
  const survey = reviewedSurveyForReport(review.survey);
  const { geometry } = feature;
  try {
    const context = await buildProdesReport(feature).catch(() => null);
    const declaredAreaHa = context?.analysis.declaredAreaHa ?? null;
    const analysis = await measureAside('review', geometry, survey, declaredAreaHa);
    if (!analysis) return 'Não foi possível analisar a geometria deste imóvel.';
    if (analysis.totalVectors === 0 && analysis.reviewedYears.length === 0) return describeNothing(analysis);
    const { campaign, observations } = survey;
    const evidence = await Promise.all(
      observations.map((observation) => collectEvidence(key, observation, survey, geometry)),
    );
    recordToolUsage('satellite', 'temporal_laudo_pdf', 'download', {
      label: 'Laudo exploracao seletiva PDF',
      metadata: { vectors: analysis.totalVectors, reviewedYears: analysis.reviewedYears.length },
    });
    const { satellite, coverSatellite } = await takeReportPictures(geometry);
    const { ok, canceled } = await deliverFile({
      filename: `${makesLaudo(issuer) ? 'laudo-tecnico' : 'relatorio-preliminar'}-fotointerpretacao-${formatFileDay()}.pdf`,
      mimeType: 'application/pdf',
      data: await buildTemporalReportPdfBlob({
        analysis,
        property: context?.property ?? identifyProperty(feature),
        propertyGeometry: geometry,
        campaign,
        imagerySource: survey.imagerySource.trim() || nameImagery(observations),
        basemapSource: nameBasemap(),
        emitente: issuer,
        evidence,
        officialCrosscheck: await measureAside('crosscheck', geometry, analysis, context),
        interpretationMethod: campaign.method,
        issuedAt: new Date().toISOString(),
        satellite,
        coverSatellite,
      }),
    });
    return ok || canceled ? undefined : 'Não foi possível salvar o laudo.';
  } catch (error) {
    return tellFailure(error, 'Não foi possível gerar o laudo temporal.');
  }
}

function describeNothing({ invalidVectors, discardedOutside }: TemporalAnalysis): string {
  const reasons = [
    ...(invalidVectors > 0 ? [`${invalidVectors} inválido(s)`] : []),
    ...(discardedOutside > 0 ? [`${discardedOutside} fora do perímetro`] : []),
  ].join(' e ');
  return `Nenhum polígono válido incidiu no imóvel${reasons && ` (${reasons})`}.`;
}

/** The sources of all pictures of the observations, each once. */
function nameImagery(observations: readonly TemporalObservation[]): string {
  const names = observations.flatMap(({ scenes }) =>
    scenes.map(({ provider, sensor, product }) =>
      [provider, sensor, product]
        .map((text) => text?.trim())
        .filter(Boolean)
        .join(' · '),
    ),
  );
  return [...new Set(names.filter(Boolean))].join('; ');
}

async function collectEvidence(
  key: string,
  observation: TemporalObservation,
  { campaign, vectors }: TemporalSurvey,
  property: FeatureGeometry,
): Promise<ObservationEvidence> {
  const { id, year, status, updatedAt, notes } = observation;
  const isNegative = status === 'revisado_sem_ocorrencia';
  const own = vectors.filter(({ observationId }) => observationId === id);
  const classes = new Set(own.map(({ classe }) => temporalClassLabels[classe]));
  const before = await collectScene(key, observation, 'anterior', property);
  const after = await collectScene(key, observation, 'posterior', property);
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
  surveyKey: string,
  observation: TemporalObservation,
  role: EditedRole,
  property: FeatureGeometry,
): Promise<SceneEvidence> {
  const { id: observationId, year } = observation;
  const scene = sceneOfRole(observation, role);
  if (!scene?.attachmentId) throw new Error(`A cena ${role} de ${year} não está anexada.`);
  const place = { surveyKey, observationId, role: evidenceStoreRole(role) };
  const stored = await readVerifiedEvidence(place, scene.attachmentSha256);
  if (!stored) throw new Error(`A imagem ${role} de ${year} não está disponível neste aparelho.`);
  const { metadata, blob, integrity } = stored;
  if (integrity === 'hash-mismatch') {
    throw new Error(`A verificação SHA-256 da imagem ${role} de ${year} falhou.`);
  }
  if (!(await isWholePicture(blob))) {
    throw new Error(`A imagem ${role} de ${year} está danificada: anexe outra cópia dela.`);
  }
  return {
    dataUrl: await evidenceImageDataUrl(new Blob([blob], { type: metadata.mimeType })),
    box: scene.attachmentBox ?? findCaptureBox(metadata.fileName, property),
    acquiredAt: scene.acquisitionDate,
    provider: scene.provider,
    sensor: scene.sensor,
    product: scene.product,
    sceneId: scene.reference,
    reference: scene.sourceUrl,
    spatialResolutionM: scene.spatialResolutionM,
    cloudCoverPct: scene.cloudCoverPct,
    attribution: scene.sourceUrl,
    fileName: metadata.fileName,
    fileSize: metadata.size,
    sha256: metadata.sha256 ?? scene.attachmentSha256,
    integrity: integrity === 'verified' ? 'verified' : metadata.sha256 ? 'hash_recorded' : 'not_verified',
  };
}
