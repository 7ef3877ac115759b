import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { TaskLimiter } from '../../../core/taskLimiter';
import type { TileSource } from '../../../platform/tiles/satelliteSource';
import type { Surface } from '../../../surface/surface';
import { TileLayer } from '../../../surface/tiles/TileLayer';
import { useRestingView } from '../../../surface/useSurfaceView';
import { prefersReducedMotion } from '../../../ui/prefersReducedMotion';
import styles from './CrossfadeImageryLayer.module.css';
import {
  type BackSlot,
  beginCrossfade,
  dropBack,
  endFade,
  isSameRequest,
  keyOfView,
  notePainted,
  type PlaybackSlot,
  requestSlotSource,
  type SlotRequest,
  slotShowsSource,
} from './crossfade';

/** The picture of the ground that is asked for, and what becomes of it. */
export interface GroundPicture {
  source: TileSource;
  /** While the pictures play only the tiles in view are loaded, since the next picture follows soon. */
  isPlaying?: boolean;
  /** The source that will probably be asked for next. */
  preloadSource?: TileSource;
  /** The number of the request; both callbacks name the request that they report on. */
  generation: number;
  /** Called once the source fills the whole view. */
  onDisplayedSource: (sourceId: string, generation: number) => void;
  onTargetError: (sourceId: string, generation: number, message: string) => void;
  requestScheduler?: TaskLimiter;
}

interface CrossfadeImageryLayerProps extends GroundPicture {
  surface: Surface;
  offline: boolean;
  preloadEnabled?: boolean;
  onPreloadReady?: (sourceId: string) => void;
}

/** The satellite picture of the ground. Another one fades in over it, and only once it is loaded completely. */
export function CrossfadeImageryLayer(props: CrossfadeImageryLayerProps) {
  const { frontSlot, backSlot, handlePainted, handleCovered } = useCrossfade(props);
  const slots: PlaybackSlot[] = backSlot ? [frontSlot, backSlot] : [frontSlot];
  return (
    <div className={styles.layer} data-historical-playback-layer="true">
      {slots.map((slot) => (
        <Slot
          key={slot.source.id}
          slot={slot}
          isFading={backSlot?.role === 'retiring'}
          layer={props}
          onPainted={() => handlePainted(slot)}
          onCovered={handleCovered}
        />
      ))}
    </div>
  );
}

const slotReadyTimeoutMs = 8000;
/**
 * A picture fades in within 200 ms. If the browser doesn't report the end, the former one is removed after this time.
 */
const slotFadeMs = 600;

/** The pictures in front and in the back, and the functions that note what has become of them on the screen. */
function useCrossfade(props: CrossfadeImageryLayerProps) {
  const { surface, source, preloadSource, preloadEnabled = true, generation } = props;
  const viewport = useRestingView(surface);
  const request: SlotRequest = { source, preloadSource, preloadEnabled, generation, viewport };
  const [state, setState] = useState(() => beginCrossfade(request));
  if (!isSameRequest(state.request, request)) {
    setState(requestSlotSource(state, request, prefersReducedMotion()));
  }
  const { frontSlot, backSlot } = state;

  const reported = useRef('');
  const reportDisplayed = useEffectEvent(() => {
    const { confirmed, source: shown } = frontSlot;
    if (!confirmed || !slotShowsSource(frontSlot, state.request.source, state.request.viewport)) return;
    const report = `${shown.id}:${frontSlot.generation}`;
    if (reported.current === report) return;
    reported.current = report;
    props.onDisplayedSource(shown.id, frontSlot.generation);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the slots may have something to report
  useLayoutEffect(() => reportDisplayed(), [state]);

  const giveUp = useEffectEvent((slot: BackSlot) => {
    setState((latest) => dropBack(latest, slot));
    if (slot.role !== 'target') return;
    const kept = frontSlot.confirmed ? 'A imagem anterior foi mantida.' : 'A imagem-base continuou visível.';
    props.onTargetError(slot.source.id, slot.generation, `A próxima imagem não ficou pronta. ${kept}`);
  });
  useEffect(() => {
    if (!backSlot || backSlot.ready || backSlot.role === 'retiring') return;
    const timer = setTimeout(() => giveUp(backSlot), slotReadyTimeoutMs);
    return () => clearTimeout(timer);
  }, [backSlot]);
  useEffect(() => {
    if (backSlot?.role !== 'retiring') return;
    const end = () => setState((latest) => endFade(latest, backSlot));
    const timer = setTimeout(end, slotFadeMs);
    return () => clearTimeout(timer);
  }, [backSlot]);

  return {
    frontSlot,
    backSlot,
    handlePainted(slot: PlaybackSlot) {
      setState((latest) => notePainted(latest, slot, prefersReducedMotion()));
      if (slot.role === 'preload') props.onPreloadReady?.(slot.source.id);
    },
    /** The picture in front has faded in over the former one. */
    handleCovered() {
      if (backSlot?.role === 'retiring') setState((latest) => endFade(latest, backSlot));
    },
  };
}

interface SlotProps {
  slot: PlaybackSlot;
  /** The former picture is still there, under the one in front. */
  isFading: boolean;
  layer: Pick<CrossfadeImageryLayerProps, 'surface' | 'offline' | 'isPlaying' | 'requestScheduler'>;
  onPainted: () => void;
  /** Called when the picture in front has faded in. */
  onCovered: () => void;
}

/** One picture. Its key is the source, so that it keeps its painted tiles when it moves from the back to the front. */
function Slot({ slot, isFading, layer, onPainted, onCovered }: SlotProps) {
  const { role, source, generation, viewport } = slot;
  const isFront = role === 'front';
  const isHidden = role === 'target' || role === 'preload';
  return (
    <div
      className={`${styles.slot} ${styles[role]} ${isFading ? styles.fading : ''}`}
      data-playback-slot={role}
      data-source-id={source.id}
      data-frame-confirmed={isFront ? slot.confirmed : undefined}
      onTransitionEnd={({ target, currentTarget }) => {
        if (isFront && target === currentTarget) onCovered();
      }}
    >
      <TileLayer
        surface={layer.surface}
        offline={layer.offline}
        source={source}
        buffer={isHidden || layer.isPlaying ? 0 : 1}
        isHidden={isHidden}
        readinessKey={`${role}:${generation}:${keyOfView(viewport)}`}
        onVisibleTilesReady={(sourceId) => {
          if (sourceId === source.id) onPainted();
        }}
        requestPriority={isFront ? 1 : 0}
        requestScheduler={layer.requestScheduler}
      />
    </div>
  );
}
