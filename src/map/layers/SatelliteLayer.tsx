import { CrossfadeImageryLayer } from '../../temporal/imagery/CrossfadeImageryLayer';
import type { LayerProps } from '../layers';

/** The satellite pictures of today, or those of an earlier year. */
export function SatelliteLayer({ map: { surface, network, imagery } }: LayerProps) {
  return (
    <CrossfadeImageryLayer
      surface={surface}
      offline={network.effectiveOffline}
      source={imagery.source}
      preloadSource={imagery.preloadSource}
      isPlaying={imagery.playback.playRequested}
      generation={imagery.playback.generation}
      onDisplayedSource={imagery.handleDisplayed}
      onTargetError={imagery.handleTargetError}
      requestScheduler={imagery.scheduler}
    />
  );
}
