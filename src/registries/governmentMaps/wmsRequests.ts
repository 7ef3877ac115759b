import { tileSize, tileToLatLon } from '../../core/earth/webMercator';
import { equatorRadiusM } from '../../core/geometry/localPlane';
import type { WmsLayerAddress } from './publicSources';

/** How map services are asked for their pictures. */

const worldHalfWidthM = Math.PI * equatorRadiusM;

/** West, south, east and north of a tile, in the units of the reference system. */
export function describeTileBox(srs: string, column: number, row: number, zoom: number): string {
  if (srs === 'EPSG:3857') {
    const tileM = (2 * worldHalfWidthM) / 2 ** zoom;
    const west = column * tileM - worldHalfWidthM;
    const north = worldHalfWidthM - row * tileM;
    const east = (column + 1) * tileM - worldHalfWidthM;
    const south = worldHalfWidthM - (row + 1) * tileM;
    return [west, south, east, north].join(',');
  }
  const northWest = tileToLatLon(column, row, zoom);
  const southEast = tileToLatLon(column + 1, row + 1, zoom);
  return [northWest.lon, southEast.lat, southEast.lon, northWest.lat].join(',');
}

/** The service's address with form-encoded parameters, whether or not it already has some. */
export function addQuery(address: string, parameters: Record<string, string | number>): string {
  const query = new URLSearchParams(Object.entries(parameters).map(([name, value]) => [name, String(value)]));
  return `${address}${address.includes('?') ? '&' : '?'}${query}`;
}

/** Central Brazil, in degrees and in whole metres. */
const probeBoxDegrees = '-50,-15,-45,-10';
const probeBox3857 = '-5565974,-1689200,-5009377,-1118889';

export function buildWmsTileUrl(layer: WmsLayerAddress, column: number, row: number, zoom: number): string {
  return buildMapUrl(layer, describeTileBox(layer.wmsSrs, column, row, zoom), tileSize, tileSize);
}

function buildMapUrl(layer: WmsLayerAddress, box: string, width: number, height: number): string {
  return addQuery(layer.wmsUrl, {
    SERVICE: 'WMS',
    VERSION: '1.1.1',
    REQUEST: 'GetMap',
    LAYERS: layer.wmsLayer,
    FORMAT: 'image/png',
    TRANSPARENT: 'true',
    WIDTH: width,
    HEIGHT: height,
    SRS: layer.wmsSrs,
    BBOX: box,
    STYLES: '',
  });
}

/** A small picture that tells whether the service draws at all. */
export function buildWmsProbeUrl(
  layer: WmsLayerAddress,
  box = layer.wmsSrs === 'EPSG:3857' ? probeBox3857 : probeBoxDegrees,
  width = 32,
  height = 32,
): string {
  return buildMapUrl(layer, box, width, height);
}

export function buildWmsCapabilitiesUrl({ wmsUrl }: WmsLayerAddress): string {
  return addQuery(wmsUrl, { SERVICE: 'WMS', REQUEST: 'GetCapabilities', VERSION: '1.1.1' });
}
