import { getMainPolygonRings } from '../core/featureGeometry';
import type { PublicFeature } from '../core/publicFeature';
import { deliverFile } from '../platform/deliverFile';
import { logClientError } from '../platform/errorLog';
import { failureText } from '../platform/failureText';
import { buildSatelliteImage } from '../platform/satelliteCapture';
import { waitForPicture } from '../platform/waitForPicture';
import type { SatelliteBackdrop } from './prodesChartsPdf';
import { buildProdesReportPdfBlob } from './prodesReport';
import { buildProdesReport } from './prodesReportData';

/** In the shape of the main map and of the whole page. */
const pictureSizes = { map: [824, 858], cover: [707, 1000] } as const;

/** Asks the sources, makes the report and hands it over. Answers what the user has to be told, if anything. */
export async function issueDeforestationReport(feature: PublicFeature): Promise<string | undefined> {
  try {
    const context = await buildProdesReport(feature);
    if (!context) return 'Não foi possível ler a geometria deste imóvel para o relatório.';
    const outline = getMainPolygonRings(feature.geometry)?.[0]?.filter((position) =>
      position.every(Number.isFinite),
    );
    const take = async ([width, height]: readonly [number, number]): Promise<SatelliteBackdrop | null> => {
      if (!outline || outline.length < 3) return null;
      const picture = await waitForPicture(buildSatelliteImage(outline, width, height));
      return picture?.bbox ? { dataUrl: picture.dataUrl, bbox: picture.bbox } : null;
    };
    const satellite = await take(pictureSizes.map);
    // A connection that had no first picture in time would have no second one either.
    const coverSatellite = satellite && (await take(pictureSizes.cover));
    const { ok, canceled } = await deliverFile({
      filename: `relatorio-desmatamento-${new Date().toISOString().slice(0, 10)}.pdf`,
      mimeType: 'application/pdf',
      data: await buildProdesReportPdfBlob({
        context,
        propertyGeometry: feature.geometry,
        satellite,
        coverSatellite,
      }),
    });
    return ok || canceled ? undefined : 'Não foi possível salvar o relatório.';
  } catch (error) {
    logClientError(`relatório de desmatamento falhou: ${failureText(error)}`);
    return 'Não foi possível gerar o relatório de desmatamento.';
  }
}
