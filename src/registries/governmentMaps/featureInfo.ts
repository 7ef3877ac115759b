import { isRecord } from '../../core/isRecord';
import type { LatLon } from '../../core/records';
import { latLonToTile, tileSize } from '../../core/webMercator';
import type { WmsLayerAddress } from './publicSources';
import type { FeatureInfoHit } from './sourceFeature';
import { holdsWmsException } from './wmsCapabilities';
import { addQuery, describeTileBox } from './wmsRequests';

/** How a map service is asked for the attributes under a point, and how its answers are read. */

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
