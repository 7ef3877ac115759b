import { TileLayer } from '../../surface/TileLayer';
import type { LayerProps } from '../layers';

export function SatelliteLayer({ map }: LayerProps) {
  return <TileLayer surface={map.surface} offline={map.network.effectiveOffline} />;
}
