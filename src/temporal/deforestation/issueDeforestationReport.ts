import { formatTodayLong } from '../../core/dates';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { formatFileDay } from '../../core/format/fileNames';
import { deliverFile } from '../../platform/device/deliverFile';
import { logClientError } from '../../platform/logs/errorLog';
import { failureText } from '../../platform/logs/failureText';
import { settings } from '../../platform/settings';
import { pdfMakerFor } from '../../print/pdf/pdfMakerFor';
import { basemapSource, takeReportPictures } from '../reportParts/reportPictures';
import type { temporalMakers } from '../temporalMakers';
import { buildProdesReport } from './buildProdesReport';
import { type ProdesReportPdfInput, reportNumberFor } from './describeProdesReport';
import { wasReadWhole } from './reportSources';

/** Asks the sources, makes the report and hands it over. Returns a sentence for the user if something went wrong. */
export async function issueDeforestationReport(feature: PublicFeature): Promise<string | undefined> {
  try {
    const context = await buildProdesReport(feature);
    if (!context) return 'Não foi possível ler a geometria deste imóvel para o relatório.';
    const pictures = await takeReportPictures(feature.geometry);
    const { ok, canceled } = await deliverFile({
      filename: `relatorio-desmatamento-${formatFileDay()}.pdf`,
      mimeType: 'application/pdf',
      data: await buildProdesReportPdfBlob({
        context,
        propertyGeometry: feature.geometry,
        ...pictures,
        basemapSource,
      }),
    });
    return ok || canceled ? undefined : 'Não foi possível salvar o relatório.';
  } catch (error) {
    logClientError(`relatório de desmatamento falhou: ${failureText(error)}`);
    return error instanceof UnreadSource
      ? `${error.message} Confira a conexão e tente de novo.`
      : 'Não foi possível gerar o relatório de desmatamento.';
  }
}

const makePdf = pdfMakerFor<typeof temporalMakers>();

/** Thrown when a source that the report depends on could not be read completely. */
export class UnreadSource extends Error {}

/**
 * The deforestation report as a PDF. Throws when the deforestation map itself could not be read completely: the report
 * would call a property clean without knowing it.
 */
export async function buildProdesReportPdfBlob(input: ProdesReportPdfInput): Promise<Blob> {
  const { analysis, deter, collection } = input.context;
  if (!wasReadWhole(collection.prodesChunks)) {
    throw new UnreadSource('A base PRODES não pôde ser lida por inteiro.');
  }
  const bytes = await makePdf('deforestation', {
    ...input,
    context: {
      ...input.context,
      // The worker needs no clipped polygons: the report's maps clip whole ones themselves.
      analysis: { ...analysis, clippedByYear: new Map(), clippedUndated: [], clippedEmbargo: [] },
      deter: deter && { ...deter, clipped: [] },
    },
    reportNumber: reportNumberFor(input.context),
    issuedOn: formatTodayLong(),
    appAddress: new URL(settings.siteUrl).host,
  });
  return new Blob([bytes], { type: 'application/pdf' });
}
