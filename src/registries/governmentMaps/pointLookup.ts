import { isRecord } from '../../core/checks';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { latLonToTile, tileSize } from '../../core/earth/webMercator';
import type { LatLon } from '../../core/records';
import { isTimeout, limitTime } from '../../platform/network/limitTime';
import {
  type ArcgisSource,
  type FeatureInfoSource,
  type PublicSource,
  publicSourceCatalog,
  type WmsLayerAddress,
} from './publicSources';
import { buildSourceFeature, type FeatureInfoHit } from './sourceFeature';
import { holdsWmsException } from './testWmsLayer';
import { addQuery, describeTileBox } from './wmsRequests';

/** What lies under a tapped point, or why nothing can be shown. */
type FeatureQueryResult =
  | { type: 'features' | 'attributes-only'; feature: PublicFeature }
  | { type: 'visual-only' | 'no-clickable' | 'error' | 'no-features'; message: string };

const fail = (message: string): FeatureQueryResult => ({ type: 'error', message });
const nothingAtPoint: FeatureQueryResult = {
  type: 'no-features',
  message: 'Nenhum imóvel encontrado neste ponto.',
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

type ClickableSource = PublicSource & (FeatureInfoSource | ArcgisSource);

const isClickable = (source: PublicSource): source is ClickableSource =>
  source.sourceMode === 'wms-feature-info' || source.sourceMode === 'api-vector';

/**
 * Asks the active sources one after the other; the first that knows the place answers. Of the layers that the map
 * offers today none can be asked so: they are drawn from published data, or are pictures alone.
 */
export async function queryActiveSources(
  activeIds: readonly string[],
  point: LookupPoint,
  signal?: AbortSignal,
): Promise<FeatureQueryResult> {
  const active = publicSourceCatalog.filter(({ id }) => activeIds.includes(id));
  const clickable = active.filter(isClickable);
  if (clickable.length === 0) return active.some(isPicture) ? onlyPictures : noClickableSource;
  const requests = clickable.flatMap((source) => listRequests(source, point));
  return askInTurn(requests, signal);
}

const isPicture = ({ sourceMode }: PublicSource) => sourceMode === 'wms-visual';

/** A question to a service, and how its answer is read. */
interface PointRequest {
  source: PublicSource;
  address: string;
  read: (response: Response) => Promise<FeatureInfoHit | undefined>;
}

/** One for each map layer of the source. */
function listRequests(source: ClickableSource, point: LookupPoint): PointRequest[] {
  if (source.sourceMode === 'api-vector') {
    return [{ source, address: buildArcgisUrl(source, point), read: readArcgisAnswer }];
  }
  const { visualLayerConfig, featureInfoLayers = [], featureInfoConfig } = source;
  return [visualLayerConfig, ...featureInfoLayers].map((layer) => ({
    source,
    address: buildFeatureInfoUrl(layer, featureInfoConfig.outputFormat, point),
    read: readFeatureInfo,
  }));
}

/** The first answer with a feature, else the last failure: "nothing there" is said only when all have answered. */
async function askInTurn(
  requests: readonly PointRequest[],
  signal?: AbortSignal,
): Promise<FeatureQueryResult> {
  let outcome = nothingAtPoint;
  for (const request of requests) {
    const answer = await askService(request, signal);
    if ('feature' in answer) return answer;
    if (answer.type === 'error') outcome = answer;
  }
  return outcome;
}

async function readFeatureInfo(response: Response): Promise<FeatureInfoHit | undefined> {
  const body = await response.text();
  if (isErrorDocument(body)) throw new ServiceError();
  return parseFeatureInfo(body, response.headers.get('content-type') ?? '');
}

function buildArcgisUrl({ arcgisQueryConfig }: ArcgisSource, { lat, lon }: LookupPoint): string {
  return addQuery(`${arcgisQueryConfig.layerUrl}/query`, {
    geometry: `${lon},${lat}`,
    geometryType: 'esriGeometryPoint',
    inSR: 4326,
    spatialRel: 'esriSpatialRelIntersects',
    outFields: arcgisQueryConfig.outFields,
    returnGeometry: 'false',
    f: 'json',
  });
}

async function readArcgisAnswer(response: Response): Promise<FeatureInfoHit | undefined> {
  const answer: unknown = await response.json();
  if (!isRecord(answer) || answer.error) throw new ServiceError();
  const feature: unknown = Array.isArray(answer.features) ? answer.features[0] : undefined;
  if (!isRecord(feature)) return undefined;
  return { properties: isRecord(feature.attributes) ? feature.attributes : {} };
}

/** The service says itself that it failed. */
class ServiceError extends Error {}

/** Of each request. */
const featureQueryTimeoutMs = 8000;

async function askService(
  { source, address, read }: PointRequest,
  signal?: AbortSignal,
): Promise<FeatureQueryResult> {
  try {
    const response = await fetch(address, { signal: limitTime(featureQueryTimeoutMs, signal) });
    if (!response.ok) return fail(`Servidor retornou HTTP ${response.status}.`);
    const hit = await read(response);
    if (!hit) return nothingAtPoint;
    const feature = buildSourceFeature(hit, source, new Date().toISOString());
    return { type: feature.isUsableAsProject ? 'features' : 'attributes-only', feature };
  } catch (error) {
    return fail(describeFailure(error, signal));
  }
}

function describeFailure(error: unknown, signal?: AbortSignal): string {
  if (error instanceof ServiceError) return 'Servidor retornou erro na consulta.';
  if (signal?.aborted) return 'Consulta cancelada.';
  return isTimeout(error) ? 'Servidor não respondeu a tempo.' : 'Falha na consulta ao servidor.';
}

/** The point on the map whose attributes a service is asked for. */
export interface LookupPoint extends LatLon {
  /** The map's whole zoom level. */
  zoom: number;
}

/** Asks for the pixel under the point in the map tile that holds it. */
export function buildFeatureInfoUrl(
  { wmsUrl, wmsLayer, wmsSrs }: WmsLayerAddress,
  format: string,
  { lat, lon, zoom }: LookupPoint,
): string {
  const { x, y } = latLonToTile(lat, lon, zoom);
  const [column, row] = [Math.floor(x), Math.floor(y)];
  return addQuery(wmsUrl, {
    SERVICE: 'WMS',
    VERSION: '1.1.1',
    REQUEST: 'GetFeatureInfo',
    LAYERS: wmsLayer,
    QUERY_LAYERS: wmsLayer,
    STYLES: '',
    BBOX: describeTileBox(wmsSrs, column, row, zoom),
    WIDTH: tileSize,
    HEIGHT: tileSize,
    SRS: wmsSrs,
    INFO_FORMAT: format,
    FEATURE_COUNT: 1,
    X: Math.round((x - column) * tileSize),
    Y: Math.round((y - row) * tileSize),
  });
}

/** Nothing when the answer says so. Throws when a body that claims to be JSON is none. */
export function parseFeatureInfo(body: string, contentType: string): FeatureInfoHit | undefined {
  const features = contentType.includes('json') ? listFeatures(JSON.parse(body)) : undefined;
  if (!features) {
    const text = body.trim();
    return text.length > emptyAnswerLength ? { properties: { _raw: text.slice(0, keptLength) } } : undefined;
  }
  const [feature] = features;
  if (!isRecord(feature)) return undefined;
  const { properties, geometry } = feature;
  return { properties: isRecord(properties) ? properties : {}, geometry };
}

/** A plain text as short as this, such as "no data", tells of nothing. */
const emptyAnswerLength = 10;
/** What is kept of a longer one. */
const keptLength = 500;

/** Nothing for an answer that is no GeoJSON. */
function listFeatures(answer: unknown): unknown[] | undefined {
  if (!isRecord(answer)) return undefined;
  if (answer.type === 'Feature') return [answer];
  if (answer.type !== 'FeatureCollection') return undefined;
  return Array.isArray(answer.features) ? answer.features : [];
}

/** Map services and the gateways before them send their errors with a status that says all is well. */
export function isErrorDocument(body: string): boolean {
  return (
    holdsWmsException(body) ||
    /^\s*(<!doctype html|<html)/i.test(body) ||
    // {"version":"1.3.0","exceptions":[…]} or {"error":{…}}
    /^\s*\{\s*("version"[^[{]*)?"(exceptions|error)"/.test(body)
  );
}
