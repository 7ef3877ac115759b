import { settings } from '../settings';
import { satelliteCredit } from './satelliteCredit';

export interface TileSource {
  readonly id: string;
  readonly label: string;
  readonly attribution: string;
  /** Its tiles may be kept on the device. */
  readonly persistentCache: boolean;
  /** The highest zoom that the source has tiles of. */
  readonly maxNativeZoom?: number;
  tileUrl(zoom: number, row: number, column: number): string;
}

export const defaultSatelliteSource: TileSource = {
  id: 'mapbox-satellite-current',
  label: 'Mapbox Satellite',
  attribution: satelliteCredit,
  persistentCache: true,
  tileUrl: (zoom, row, column) =>
    `${settings.satelliteTileBaseUrl}/v4/mapbox.satellite/${zoom}/${column}/${row}@2x.jpg90` +
    `?access_token=${encodeURIComponent(settings.satelliteTileAccessToken)}`,
};
