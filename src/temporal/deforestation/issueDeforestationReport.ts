import { formatFileDay } from '../../core/fileNames';
import type { PublicFeature } from '../../core/publicFeature';
import { deliverFile } from '../../platform/deliverFile';
import { logClientError } from '../../platform/errorLog';
import { failureText } from '../../platform/failureText';
import { basemapSource, takeReportPictures } from '../reportParts/reportPictures';
import { buildProdesReport } from './buildProdesReport';
import { buildProdesReportPdfBlob, UnreadSource } from './buildProdesReportPdfBlob';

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
