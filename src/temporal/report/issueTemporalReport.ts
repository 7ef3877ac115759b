/*
 * Turns a finished review into a PDF and delivers it to the user. The review is validated first,
 * then its figures, pictures, evidence and official comparison are gathered into one input, from
 * which the PDF is made. Steps that the report can't do without throw, and the entry function
 * turns the error into a sentence for the user; a failed official consultation only leaves its
 * part of the report without data.
 */
import type { FeatureGeometry, PublicFeature } from '../../core/earth/publicFeature';
import { formatFileDay } from '../../core/format/fileNames';
import { deliverFile } from '../../platform/device/deliverFile';
import { logClientError } from '../../platform/logs/errorLog';
import { failureText, tellFailure } from '../../platform/logs/failureText';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { settings } from '../../platform/settings';
import { pdfMakerFor } from '../../print/pdf/pdfMakerFor';
import { buildProdesReport } from '../deforestation/buildProdesReport';
import { measureAside } from '../measureAside';
import { basemapSource, takeReportPictures } from '../reportParts/reportPictures';
import { identifyProperty } from '../reportParts/reportProperty';
import type { ReviewFigures } from '../review/areas/areaAnalysis';
import { reviewedSurveyForReport, validateTemporalSurvey } from '../review/record/surveyIssues';
import type { TemporalObservation, TemporalSurvey } from '../review/record/surveyModel';
import { makesLaudo, type ReportIssuer } from '../review/reportIssuer';
import type { temporalMakers } from '../temporalMakers';
import { collectEvidence } from './collectEvidence';
import { nameSource } from './sceneTexts';
import type { TemporalReportInput } from './temporalReportInput';

/**
 * What the caller hands over: the property, its review and the person who signs.
 */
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
  // An incomplete review ends here with its first issue as the answer, before anything is loaded
  // or logged.
  const { ok: isComplete, issues } = validateTemporalSurvey(review.survey);
  if (!isComplete) return issues[0]?.message ?? 'Complete a revisão temporal antes de emitir.';
  const kind = makesLaudo(review.issuer) ? 'laudo-tecnico' : 'relatorio-preliminar';
  try {
    // From here on only the reviewed part of the survey is used, so figures, evidence and imagery
    // names all rest on the same observations.
    const input = await gatherReport({ ...review, survey: reviewedSurveyForReport(review.survey) });
    const { ok, canceled } = await deliverFile({
      filename: `${kind}-fotointerpretacao-${formatFileDay()}.pdf`,
      mimeType: 'application/pdf',
      data: await buildTemporalReportPdfBlob(input),
    });
    // A user who closes the save dialog has made a choice, so cancelling is not reported as a
    // failure.
    return ok || canceled ? undefined : 'Não foi possível salvar o laudo.';
  } catch (error) {
    // The log gets the error's own text, the user a readable sentence.
    logClientError(`laudo temporal falhou: ${failureText(error)}`);
    return tellFailure(error, 'Não foi possível gerar o laudo temporal.');
  }
}

/** Throws a sentence for the user when there is nothing to report on, or a picture is missing. */
async function gatherReport({ feature, key, survey, issuer }: ReviewToReport): Promise<TemporalReportInput> {
  const { geometry } = feature;
  const { campaign, observations } = survey;
  // Null if the official sources fail. The declared area is then unknown, the property is
  // identified from the feature alone, and the comparison is told that there was no answer.
  const context = await buildProdesReport(feature).catch(() => null);
  const analysis = await analyzeReview(geometry, survey, context?.analysis.declaredAreaHa ?? null);
  // Keeps the order of the observations. A single failure rejects the whole report, so none goes
  // out with a picture silently left out.
  const evidence = await Promise.all(
    observations.map((observation) => collectEvidence({ key, survey, property: geometry }, observation)),
  );
  recordToolUsage('satellite', 'temporal_laudo_pdf', 'download', {
    label: 'Laudo exploracao seletiva PDF',
    metadata: { vectors: analysis.totalVectors, reviewedYears: analysis.reviewedYears.length },
  });
  // The pictures are spread first, so the fields named below win over any of the same name.
  return {
    ...(await takeReportPictures(geometry)),
    analysis,
    property: context?.property ?? identifyProperty(feature),
    propertyGeometry: geometry,
    campaign,
    imagerySource: survey.imagerySource.trim() || nameImagery(observations),
    basemapSource,
    emitente: issuer,
    evidence,
    officialCrosscheck: await measureAside('crosscheck', geometry, analysis, context),
    interpretationMethod: campaign.method,
    issuedAt: new Date().toISOString(),
  };
}

async function analyzeReview(
  property: FeatureGeometry,
  survey: TemporalSurvey,
  declaredAreaHa: number | null,
): Promise<ReviewFigures> {
  const analysis = await measureAside('review', property, survey, declaredAreaHa);
  if (!analysis) throw new Error('Não foi possível analisar a geometria deste imóvel.');
  // Both must be zero: a reviewed year without polygons is a result in itself and still gets its
  // report.
  if (analysis.totalVectors === 0 && analysis.reviewedYears.length === 0) {
    throw new Error(describeNothing(analysis));
  }
  return analysis;
}

/**
 * With two invalid polygons and one outside, the sentence ends in "(2 inválido(s) e 1 fora do
 * perímetro)". Without a reason the brackets are left out as well.
 */
function describeNothing({ invalidVectors, discardedOutside }: ReviewFigures): string {
  const reasons = [
    ...(invalidVectors > 0 ? [`${invalidVectors} inválido(s)`] : []),
    ...(discardedOutside > 0 ? [`${discardedOutside} fora do perímetro`] : []),
  ].join(' e ');
  return `Nenhum polígono válido incidiu no imóvel${reasons && ` (${reasons})`}.`;
}

/** The sources of all pictures of the observations, each once. */
function nameImagery(observations: readonly TemporalObservation[]): string {
  // Empty names are dropped, and the set keeps the order in which the sources first appear.
  const names = observations.flatMap(({ scenes }) => scenes.map(nameSource));
  return [...new Set(names.filter(Boolean))].join('; ');
}

/**
 * The makers are imported as a type only: the task names and inputs are checked, but this import
 * doesn't load the makers' code here.
 */
const makePdf = pdfMakerFor<typeof temporalMakers>();

/** The report on a review through the years as a PDF. */
export async function buildTemporalReportPdfBlob(input: TemporalReportInput): Promise<Blob> {
  // Works on copies, so the caller's analysis keeps its rings.
  const bytes = await makePdf('temporalReview', {
    ...input,
    // A large list that only the comparison with official sources uses: it needn't be copied to the worker.
    analysis: { ...input.analysis, uniqueAffectedRings: [] },
    appAddress: new URL(settings.siteUrl).host,
  });
  return new Blob([bytes], { type: 'application/pdf' });
}
