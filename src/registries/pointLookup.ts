import { isRecord } from '../core/isRecord';
import type { FeatureGeometry, PublicFeature } from '../core/publicFeature';
import type { LatLon } from '../core/records';
import { latLonToTile, tileSize } from '../core/webMercator';
import { isTimeout, limitTime } from '../platform/limitTime';
import { dropPersonalData, pickPublicAttributes } from './personalData';
import { type PublicSource, publicSourceCatalog, type WmsLayerAddress } from './publicSources';
import { readStatedHectares } from './statedArea';
import { addQuery, describeTileBox } from './wmsOverlays';
import { holdsWmsException } from './wmsStatus';

type Attributes = Record<string, unknown>;

/** What lies under a tapped point, or why nothing can be shown. */
type FeatureQueryResult =
  | { type: 'features'; features: PublicFeature[] }
  | { type: 'attributes-only'; feature: PublicFeature }
  | {
      type: 'visual-only' | 'pending-source' | 'no-clickable' | 'error' | 'no-features';
      message: string;
    };

interface LookupPoint extends LatLon {
  /** The map's whole zoom level. */
  zoom: number;
}

interface FeatureInfoHit {
  hasGeometry: boolean;
  properties: Attributes;
  geometryJson?: unknown;
}

/** Of each request. */
const featureQueryTimeoutMs = 8000;

const fail = (message: string): FeatureQueryResult => ({ type: 'error', message });
const nothingAtPoint: FeatureQueryResult = {
  type: 'no-features',
  message: 'Nenhuma feição encontrada neste ponto.',
};
const noClickableSource: FeatureQueryResult = {
  type: 'no-clickable',
  message: 'Nenhuma camada clicável ativa. Ative uma fonte vetorial ou importe um arquivo GeoJSON/KML.',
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
  const active = sources.filter(({ id }) => activeIds.includes(id));
  const clickable = active.filter(({ supportsClick, status }) => supportsClick && status === 'active');
  if (clickable.length === 0) {
    const hasPictures = active.some(({ sourceMode }) => sourceMode.startsWith('wms-'));
    return hasPictures
      ? {
          type: 'visual-only',
          message:
            'As camadas ativas são apenas visuais. Elas ajudam na conferência, mas não fornecem geometria para documentos.',
        }
      : noClickableSource;
  }
  let failure: FeatureQueryResult | undefined;
  for (const source of clickable) {
    const answer = await querySourceAtPoint(source, point, signal);
    if (answer.type === 'features' || answer.type === 'attributes-only') return answer;
    if (answer.type === 'error') failure = answer;
  }
  // Only when every source answered can it be said that there is nothing.
  return failure ?? { type: 'no-features', message: 'Nenhum imóvel encontrado neste ponto.' };
}

async function querySourceAtPoint(
  source: PublicSource,
  point: LookupPoint,
  signal?: AbortSignal,
): Promise<FeatureQueryResult> {
  if (source.sourceMode === 'wms-visual') {
    return {
      type: 'visual-only',
      message: `"${source.label}" é uma camada apenas visual. Ela ajuda na conferência, mas não fornece geometria para gerar documentos.`,
    };
  }
  if (source.status === 'pending-source') {
    return {
      type: 'pending-source',
      message: `"${source.label}" ainda não está disponível — endpoint vetorial pendente de validação técnica.`,
    };
  }
  if (!source.supportsClick) return noClickableSource;
  if (source.sourceMode === 'wms-feature-info' && source.featureInfoConfig) {
    return queryFeatureInfo(source, source.featureInfoConfig.outputFormat, point, signal);
  }
  if (source.sourceMode === 'api-vector') return queryArcgisAtPoint(source, point, signal);
  return noClickableSource;
}

async function queryFeatureInfo(
  source: PublicSource,
  format: string,
  point: LookupPoint,
  signal?: AbortSignal,
): Promise<FeatureQueryResult> {
  const layers: WmsLayerAddress[] = [
    ...(source.visualLayerConfig ? [source.visualLayerConfig] : []),
    ...(source.featureInfoLayers ?? []),
  ];
  if (layers.length === 0) return fail('Não foi possível construir URL de consulta.');
  let failure: FeatureQueryResult | undefined;
  for (const layer of layers) {
    const answer = await askLayer(source, layer, format, point, signal);
    if (answer && answer.type !== 'error') return answer;
    failure = answer ?? failure;
  }
  return failure ?? nothingAtPoint;
}

/** What one layer of the source has under the point; undefined when there is nothing. */
async function askLayer(
  source: PublicSource,
  { wmsUrl, wmsLayer, wmsSrs }: WmsLayerAddress,
  format: string,
  point: LookupPoint,
  signal?: AbortSignal,
): Promise<FeatureQueryResult | undefined> {
  try {
    const response = await fetch(buildFeatureInfoUrl(wmsUrl, wmsLayer, wmsSrs, format, point), {
      signal: limitTime(featureQueryTimeoutMs, signal),
    });
    if (!response.ok) return fail(`Servidor retornou HTTP ${response.status}.`);
    const body = await response.text();
    if (isErrorDocument(body)) return fail('Servidor retornou erro na consulta.');
    const hit = parseFeatureInfo(body, response.headers.get('content-type') ?? '');
    if (!hit) return undefined;
    const feature = buildSourceFeature(hit, source, new Date().toISOString());
    return feature.isUsableAsProject
      ? { type: 'features', features: [feature] }
      : { type: 'attributes-only', feature };
  } catch (error) {
    return describeFailure(error, signal);
  }
}

/** Map services and the gateways before them send their errors with a status that says all is well. */
function isErrorDocument(body: string): boolean {
  return (
    holdsWmsException(body) ||
    /^\s*(<!doctype html|<html)/i.test(body) ||
    /^\s*\{\s*("version"[^[{]*)?"(exceptions|error)"/.test(body)
  );
}

function describeFailure(error: unknown, signal?: AbortSignal): FeatureQueryResult {
  if (signal?.aborted) return fail('Consulta cancelada.');
  return fail(isTimeout(error) ? 'Servidor não respondeu a tempo.' : 'Falha na consulta ao servidor.');
}

/** Asks for the pixel under the point in the map tile that holds it. */
export function buildFeatureInfoUrl(
  serviceAddress: string,
  layer: string,
  srs: string,
  format: string,
  { lat, lon, zoom }: LookupPoint,
): string {
  const { x, y } = latLonToTile(lat, lon, zoom);
  const [column, row] = [Math.floor(x), Math.floor(y)];
  return addQuery(serviceAddress, {
    SERVICE: 'WMS',
    VERSION: '1.1.1',
    REQUEST: 'GetFeatureInfo',
    LAYERS: layer,
    QUERY_LAYERS: layer,
    STYLES: '',
    BBOX: describeTileBox(srs, column, row, zoom),
    WIDTH: tileSize,
    HEIGHT: tileSize,
    SRS: srs,
    INFO_FORMAT: format,
    FEATURE_COUNT: 1,
    X: Math.round((x - column) * tileSize),
    Y: Math.round((y - row) * tileSize),
  });
}

/** Throws when a body that claims to be JSON is none. */
function parseFeatureInfo(body: string, contentType: string): FeatureInfoHit | undefined {
  if (contentType.includes('json')) {
    const answer: unknown = JSON.parse(body);
    const feature = isRecord(answer) && (answer.type === 'Feature' ? answer : firstFeature(answer));
    if (isRecord(feature)) {
      return {
        hasGeometry: Boolean(feature.geometry),
        properties: isRecord(feature.properties) ? feature.properties : {},
        geometryJson: feature.geometry ?? undefined,
      };
    }
    if (isRecord(answer) && answer.type === 'FeatureCollection') return undefined;
  }
  const text = body.trim();
  return text.length > 10 ? { hasGeometry: false, properties: { _raw: text.slice(0, 500) } } : undefined;
}

const firstFeature = ({ type, features }: Attributes): unknown =>
  type === 'FeatureCollection' && Array.isArray(features) ? features[0] : undefined;

async function queryArcgisAtPoint(
  source: PublicSource,
  { lat, lon }: LookupPoint,
  signal?: AbortSignal,
): Promise<FeatureQueryResult> {
  const config = source.arcgisQueryConfig;
  if (!config) return fail('Consulta não configurada.');
  const url = addQuery(`${config.layerUrl}/query`, {
    geometry: `${lon},${lat}`,
    geometryType: 'esriGeometryPoint',
    inSR: 4326,
    spatialRel: 'esriSpatialRelIntersects',
    outFields: config.outFields,
    returnGeometry: 'false',
    f: 'json',
  });
  try {
    const response = await fetch(url, { signal: limitTime(featureQueryTimeoutMs, signal) });
    if (!response.ok) return fail(`Servidor retornou HTTP ${response.status}.`);
    const answer: unknown = await response.json();
    if (!isRecord(answer) || answer.error) return fail('Servidor retornou erro na consulta.');
    const feature: unknown = Array.isArray(answer.features) ? answer.features[0] : undefined;
    if (!isRecord(feature)) return nothingAtPoint;
    const properties = isRecord(feature.attributes) ? feature.attributes : {};
    return {
      type: 'attributes-only',
      feature: buildSourceFeature({ hasGeometry: false, properties }, source, new Date().toISOString()),
    };
  } catch (error) {
    return describeFailure(error, signal);
  }
}

export function buildSourceFeature(
  { hasGeometry, properties: attributes, geometryJson }: FeatureInfoHit,
  source: PublicSource,
  fetchedAt: string,
): PublicFeature {
  const properties = dropPersonalData(attributes);
  const isPolygon =
    hasGeometry &&
    isRecord(geometryJson) &&
    (geometryJson.type === 'Polygon' || geometryJson.type === 'MultiPolygon') &&
    Array.isArray(geometryJson.coordinates);
  return {
    id: `${source.id}_${fetchedAt}`,
    sourceId: source.id,
    sourceLabel: source.label,
    confidenceLevel: source.confidenceLevel,
    geometry: isPolygon ? (geometryJson as unknown as FeatureGeometry) : { type: 'Polygon', coordinates: [] },
    properties,
    sanitizedProperties: source.displayFields
      ? applyDisplayFields(properties, source.displayFields)
      : pickPublicAttributes(attributes),
    areaHa: readStatedHectares(attributes.area_ha ?? attributes.area),
    fetchedAt,
    isUsableAsProject: isPolygon && source.supportsGeometry,
    warning: source.warning,
    externalLinks: source.externalLinks && [...source.externalLinks],
  };
}

/** The listed attributes that say something, under their labels. */
function applyDisplayFields(
  attributes: Attributes,
  displayFields: Readonly<Record<string, string>>,
): Attributes {
  const shown: Attributes = {};
  for (const [name, label] of Object.entries(displayFields)) {
    const value = attributes[name];
    if (value != null && value !== '' && value !== 'null') shown[label] = value;
  }
  return shown;
}
