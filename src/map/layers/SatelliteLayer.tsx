import { CrossfadeImageryLayer } from '../../temporal/imagery/CrossfadeImageryLayer';
import type { LayerProps } from '../layers';

/** The satellite pictures of today, or those of an earlier year. */
export function SatelliteLayer({ map: { surface, network, imagery } }: LayerProps) {
  return <CrossfadeImageryLayer surface={surface} offline={network.effectiveOffline} {...imagery.ground} />;
}
