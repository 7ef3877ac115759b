/*
 * Lays the earlier picture of a pair over the ground and clips it at the divider. The timeline
 * supplies the source, the split and the callback that reports the painted tiles.
 */
import type { Surface } from '../../../surface/surface';
import { TileLayer } from '../../../surface/tiles/TileLayer';
import type { ImageryTimeline } from '../useImageryTimeline';
import styles from './ComparedPicture.module.css';

/** The earlier picture of a pair, over the left part of the later one. It appears once it is painted completely. */
export function ComparedPicture({ surface, timeline }: { surface: Surface; timeline: ImageryTimeline }) {
  const { comparison, splitPercent, ground } = timeline;
  if (!comparison) return null;
  const { source, key, isReady, onReady } = comparison;
  // Until it is ready the layer is transparent but still mounted, since its tiles have to load
  // before onReady can be called. A split of 30 clips 70% off the right, with the divider at 30%.
  return (
    <div
      className={styles.comparison}
      data-historical-comparison-layer
      data-comparison-ready={isReady}
      style={{ opacity: isReady ? 1 : 0 }}
    >
      <div className={styles.clipped} style={{ clipPath: `inset(0 ${100 - splitPercent}% 0 0)` }}>
        <TileLayer
          surface={surface}
          offline={false}
          source={source}
          readinessKey={`comparison:${key}`}
          requestPriority={1}
          requestScheduler={ground.requestScheduler}
          onVisibleTilesReady={onReady}
        />
      </div>
      <div className={styles.divider} style={{ left: `${splitPercent}%` }} />
    </div>
  );
}
