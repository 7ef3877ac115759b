/*
 * Gathers what public sources hold on one property and has it measured against the property's
 * outline. Clearings, embargoes and alerts are requested together for the polygon's bounding box,
 * and their features then go through `measureAside`. A registry layer that fails or is read only
 * in part does not stop the report; its chunk count is replaced by a marker, from which `partial`
 * follows.
 */
import type { PublicFeature } from '../../core/earth/publicFeature';
import { polygonBbox } from '../../core/geometry/polygonRings';
import type { LonLatBox } from '../../core/records';
import { askRegistries } from '../../registries/askRegistries';
import { measureAside } from '../measureAside';
import { identifyProperty, isBroughtAlong, readDeclaredAreaHa } from '../reportParts/reportProperty';
import { fetchDeterAlerts } from './fetchDeterAlerts';
import { answerOfDeter, notReadWhole, type ProdesReportContext, wasReadWhole } from './reportSources';

/** All that public sources know of deforestation on a property; null for a property without a polygon. */
export async function buildProdesReport(
  feature: PublicFeature,
  signal?: AbortSignal,
): Promise<ProdesReportContext | null> {
  const { geometry, properties } = feature;
  const box = polygonBbox(geometry);
  if (!box) return null;
  // `loadLayer` catches its own failures, so one unread registry layer does not reject the whole
  // group.
  const [prodes, embargoes, alerts] = await Promise.all([
    loadLayer('prodes-desmatamento', box, signal),
    loadLayer('ibama-embargo', box, signal),
    fetchDeterAlerts(box, signal),
  ]);
  // A brought outline passes null as its declared area, whatever its properties contain.
  const analysis = await measureAside(
    'deforestation',
    geometry,
    prodes.features,
    embargoes.features,
    isBroughtAlong(feature) ? null : readDeclaredAreaHa(properties),
  );
  if (!analysis) return null;
  // Whether the alerts were read completely goes along, because an empty list alone cannot tell
  // "none" from "not known".
  const deter = await measureAside('alerts', geometry, alerts.features, alerts.ok);
  return {
    analysis,
    // Alerts that were found count in any case; that there are none is only said when every source answered.
    deter: answerOfDeter(deter) === 'none' ? null : deter,
    property: identifyProperty(feature),
    collection: {
      prodesChunks: prodes.chunks,
      embargoChunks: embargoes.chunks,
      prodesPublishedAt: prodes.publishedAt,
      embargoPublishedAt: embargoes.publishedAt,
      prodesLatestYear: prodes.latestYear,
      prodesCandidates: prodes.features.length,
      embargoCandidates: embargoes.features.length,
      partial: !wasReadWhole(prodes.chunks) || !wasReadWhole(embargoes.chunks),
    },
  };
}

async function loadLayer(layerId: string, box: LonLatBox, signal: AbortSignal | undefined) {
  try {
    const { features, loadedChunks, state, generatedAt, latestYear } = await askRegistries(
      'featuresInBox',
      'ambiental',
      layerId,
      box,
      { isStrict: true, signal },
    );
    // What could be read is shown all the same.
    const chunks = state === 'complete' ? loadedChunks : notReadWhole;
    return { features, chunks, publishedAt: generatedAt, latestYear };
  } catch {
    // The empty list looks like a layer without findings; only the marker in `chunks` tells the
    // two apart.
    return { features: [], chunks: notReadWhole, publishedAt: undefined, latestYear: undefined };
  }
}
