import { isRecord } from '../core/isRecord';
import type { LatLon } from '../core/records';
import { latLonToTile, tileSize } from '../core/webMercator';
import type { WmsLayerAddress } from './publicSources';
import type { FeatureInfoHit } from './sourceFeature';
import { holdsWmsException } from './wmsCapabilities';
import { addQuery, describeTileBox } from './wmsOverlays';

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
  if (contentType.includes('json')) {
    const answer: unknown = JSON.parse(body);
    const feature = isRecord(answer) && (answer.type === 'Feature' ? answer : firstFeature(answer));
    if (isRecord(feature)) {
      return {
        properties: isRecord(feature.properties) ? feature.properties : {},
        geometry: feature.geometry,
      };
    }
    if (isRecord(answer) && answer.type === 'FeatureCollection') return undefined;
  }
  const text = body.trim();
  return text.length > 10 ? { properties: { _raw: text.slice(0, 500) } } : undefined;
}

const firstFeature = ({ type, features }: Record<string, unknown>): unknown =>
  type === 'FeatureCollection' && Array.isArray(features) ? features[0] : undefined;

/** Map services and the gateways before them send their errors with a status that says all is well. */
export function isErrorDocument(body: string): boolean {
  return (
    holdsWmsException(body) ||
    /^\s*(<!doctype html|<html)/i.test(body) ||
    /^\s*\{\s*("version"[^[{]*)?"(exceptions|error)"/.test(body)
  );
}
