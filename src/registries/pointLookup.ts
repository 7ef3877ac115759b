/*
 * Answers a tap on the map by asking the active public sources over the network what lies at that
 * point. The catalogue is narrowed to clickable sources, and each is asked by the protocol that
 * its mode calls for. Both protocols end in `askService`, which sends the request, has the body
 * read by the reader it was given and turns the outcome into a result. A failed request becomes a
 * result of type `error` instead of an exception, so the round over sources or layers can go on to
 * the next one.
 */
import { isRecord } from '../core/isRecord';
import type { PublicFeature } from '../core/publicFeature';
import { isTimeout, limitTime } from '../platform/limitTime';
import { buildFeatureInfoUrl, isErrorDocument, type LookupPoint, parseFeatureInfo } from './featureInfo';
import { type PublicSource, publicSourceCatalog } from './publicSources';
import { buildSourceFeature, type FeatureInfoHit } from './sourceFeature';
import { addQuery } from './wmsOverlays';

/** What lies under a tapped point, or why nothing can be shown. */
type FeatureQueryResult =
  | { type: 'features'; features: PublicFeature[] }
  | { type: 'attributes-only'; feature: PublicFeature }
  | {
      type: 'visual-only' | 'pending-source' | 'no-clickable' | 'error' | 'no-features';
      message: string;
    };

interface SourceQuery {
  source: PublicSource;
  point: LookupPoint;
  signal?: AbortSignal;
}

const fail = (message: string): FeatureQueryResult => ({ type: 'error', message });
const nothingAtPoint: FeatureQueryResult = {
  type: 'no-features',
  message: 'Nenhuma feição encontrada neste ponto.',
};
const noClickableSource: FeatureQueryResult = {
  type: 'no-clickable',
  message: 'Nenhuma camada clicável ativa. Ative uma fonte vetorial ou importe um arquivo GeoJSON/KML.',
};
const onlyPictures: FeatureQueryResult = {
  type: 'visual-only',
  message:
    'As camadas ativas são apenas visuais. Elas ajudam na conferência, mas não fornecem geometria para documentos.',
};

/**
 * Asks the active sources one after the other; the first that knows the place answers. Of the layers that the map
 * offers today none can be asked so: they are drawn from published data, or are pictures alone.
 */
export async function queryActiveSources(
  activeIds: readonly string[],
  sources: readonly PublicSource[] = publicSourceCatalog,
  point: LookupPoint,
  signal?: AbortSignal,
): Promise<FeatureQueryResult> {
  // The order is that of the catalogue, not of `activeIds`, and it decides which source gets to
  // answer first.
  const active = sources.filter(({ id }) => activeIds.includes(id));
  const clickable = active.filter(({ supportsClick, status }) => supportsClick && status === 'active');
  if (clickable.length === 0) {
    // Looks at all active sources, not just the clickable ones: a single one with a `wms-` mode is
    // enough for the message about pictures.
    const hasPictures = active.some(({ sourceMode }) => sourceMode.startsWith('wms-'));
    return hasPictures ? onlyPictures : noClickableSource;
  }
  const answer = await askInTurn(clickable, (source) => querySourceAtPoint({ source, point, signal }));
  // No answer here means that no source gave a feature and none gave an error.
  return answer ?? { type: 'no-features', message: 'Nenhum imóvel encontrado neste ponto.' };
}

/** The first answer with a feature, else the last failure: "nothing there" is said only when all have answered. */
async function askInTurn<Asked>(
  all: readonly Asked[],
  ask: (one: Asked) => Promise<FeatureQueryResult>,
): Promise<FeatureQueryResult | undefined> {
  let failure: FeatureQueryResult | undefined;
  for (const one of all) {
    const answer = await ask(one);
    if (answer.type === 'features' || answer.type === 'attributes-only') return answer;
    // A later error replaces an earlier one, while other results leave it alone: after an HTTP 500
    // and then `no-features`, the 500 is what the caller gets.
    if (answer.type === 'error') failure = answer;
  }
  return failure;
}

async function querySourceAtPoint(query: SourceQuery): Promise<FeatureQueryResult> {
  const { label, sourceMode, status, supportsClick } = query.source;
  // Tested before the status, so a visual source that is also pending gets the message about
  // pictures.
  if (sourceMode === 'wms-visual') {
    return {
      type: 'visual-only',
      message: `"${label}" é uma camada apenas visual. Ela ajuda na conferência, mas não fornece geometria para gerar documentos.`,
    };
  }
  if (status === 'pending-source') {
    return {
      type: 'pending-source',
      message: `"${label}" ainda não está disponível — endpoint vetorial pendente de validação técnica.`,
    };
  }
  if (!supportsClick) return noClickableSource;
  if (sourceMode === 'wms-feature-info') return queryFeatureInfo(query);
  if (sourceMode === 'api-vector') return queryArcgisAtPoint(query);
  return noClickableSource;
}

/** Asks each map layer of the source. */
async function queryFeatureInfo(query: SourceQuery): Promise<FeatureQueryResult> {
  const { visualLayerConfig, featureInfoLayers = [], featureInfoConfig } = query.source;
  if (!featureInfoConfig) return noClickableSource;
  // The visual layer comes first, and the round stops at the first hit, so the further layers are
  // asked only when it has none.
  const layers = [...(visualLayerConfig ? [visualLayerConfig] : []), ...featureInfoLayers];
  if (layers.length === 0) return fail('Não foi possível construir URL de consulta.');
  const answer = await askInTurn(layers, ({ wmsUrl, wmsLayer, wmsSrs }) => {
    const { outputFormat } = featureInfoConfig;
    const address = buildFeatureInfoUrl(wmsUrl, wmsLayer, wmsSrs, outputFormat, query.point);
    return askService(address, query, readFeatureInfo);
  });
  // An error from one layer goes up as the answer of the whole source, where the outer round
  // remembers it in turn.
  return answer ?? nothingAtPoint;
}

async function readFeatureInfo(response: Response): Promise<FeatureInfoHit | undefined> {
  const body = await response.text();
  // A service may send its error document with a success status, which the test of `response.ok`
  // lets through. The throw is caught in `askService`.
  if (isErrorDocument(body)) throw new ServiceError();
  return parseFeatureInfo(body, response.headers.get('content-type') ?? '');
}

async function queryArcgisAtPoint(query: SourceQuery): Promise<FeatureQueryResult> {
  const config = query.source.arcgisQueryConfig;
  if (!config) return fail('Consulta não configurada.');
  const address = addQuery(`${config.layerUrl}/query`, {
    geometry: `${query.point.lon},${query.point.lat}`,
    geometryType: 'esriGeometryPoint',
    inSR: 4326,
    spatialRel: 'esriSpatialRelIntersects',
    outFields: config.outFields,
    returnGeometry: 'false',
    f: 'json',
  });
  return askService(address, query, readArcgisAnswer);
}

async function readArcgisAnswer(response: Response): Promise<FeatureInfoHit | undefined> {
  const answer: unknown = await response.json();
  // ArcGIS can report a failure inside the JSON body of a successful response, so the body is
  // tested as well as the status.
  if (!isRecord(answer) || answer.error) throw new ServiceError();
  // Just the first feature is read; an empty list leads to `undefined`, which becomes
  // `no-features`.
  const feature: unknown = Array.isArray(answer.features) ? answer.features[0] : undefined;
  if (!isRecord(feature)) return undefined;
  // The request turned the geometry off, so there is none to pass on. A feature without attributes
  // still counts as a hit.
  return { hasGeometry: false, properties: isRecord(feature.attributes) ? feature.attributes : {} };
}

/** The service says itself that it failed. */
class ServiceError extends Error {}

/** Of each request. */
const featureQueryTimeoutMs = 8000;

async function askService(
  address: string,
  { source, signal }: SourceQuery,
  read: (response: Response) => Promise<FeatureInfoHit | undefined>,
): Promise<FeatureQueryResult> {
  try {
    // Each request starts its own limit. As requests follow one another, three silent layers can
    // take about 24 seconds before the last failure is returned.
    const response = await fetch(address, { signal: limitTime(featureQueryTimeoutMs, signal) });
    if (!response.ok) return fail(`Servidor retornou HTTP ${response.status}.`);
    const hit = await read(response);
    if (!hit) return nothingAtPoint;
    const feature = buildSourceFeature(hit, source, new Date().toISOString());
    return feature.isUsableAsProject
      ? { type: 'features', features: [feature] }
      : { type: 'attributes-only', feature };
  } catch (error) {
    return fail(describeFailure(error, signal));
  }
}

function describeFailure(error: unknown, signal?: AbortSignal): string {
  if (error instanceof ServiceError) return 'Servidor retornou erro na consulta.';
  // The caller's own cancelling is asked about before the timeout, because both make the request
  // reject and end up in the same catch.
  if (signal?.aborted) return 'Consulta cancelada.';
  return isTimeout(error) ? 'Servidor não respondeu a tempo.' : 'Falha na consulta ao servidor.';
}
