import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { TaskLimiter } from '../../core/taskLimiter';
import type { TileSource } from '../../platform/satelliteSource';
import type { Surface } from '../../surface/surface';
import { TileLayer } from '../../surface/TileLayer';
import { useRestingView } from '../../surface/useSurfaceView';
import { prefersReducedMotion } from '../../ui/prefersReducedMotion';
import styles from './CrossfadeImageryLayer.module.css';
import {
  type BackSlot,
  beginCrossfade,
  confirmFront,
  dropBack,
  endFade,
  type FrontSlot,
  isSameRequest,
  readyBack,
  requestSlotSource,
  type SlotRequest,
  slotShowsSource,
} from './crossfade';

interface CrossfadeImageryLayerProps {
  surface: Surface;
  offline: boolean;
  source: TileSource;
  /** The next picture follows soon: this one needs no more than the view shows. */
  isPlaying?: boolean;
  /** Probably asked for next. */
  preloadSource?: TileSource;
  preloadEnabled?: boolean;
  /** Another number with every new request: reports name it. */
  generation: number;
  /** All of the view shows the source. */
  onDisplayedSource: (sourceId: string, generation: number) => void;
  onTargetError: (sourceId: string, generation: number, message: string) => void;
  onPreloadReady?: (sourceId: string) => void;
  requestScheduler?: TaskLimiter;
}

const slotReadyTimeoutMs = 8000;
/** The next picture takes 200 ms to cover the former one; should nobody tell of its end, this is late enough. */
const slotFadeMs = 600;

/** The ground's picture. Another one is shown only when all of it is there, and comes over the former one. */
export function CrossfadeImageryLayer(props: CrossfadeImageryLayerProps) {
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
  // biome-ignore lint/correctness/useExhaustiveDependencies: looked at anew with every change of the slots
  useLayoutEffect(() => reportDisplayed(), [state]);

  const giveUp = useEffectEvent((slot: BackSlot) => {
    setState((latest) => dropBack(latest, slot));
    if (slot.role !== 'target') return;
    const kept = frontSlot.confirmed ? 'A imagem anterior foi mantida.' : 'A imagem-base continuou visível.';
    props.onTargetError(slot.source.id, slot.generation, `A próxima imagem não ficou pronta. ${kept}`);
  });
  useEffect(() => {
    if (!backSlot || (backSlot.ready && backSlot.role !== 'retiring')) return;
    const timer =
      backSlot.role === 'retiring'
        ? setTimeout(
            () => setState((latest) => endFade(latest, backSlot)),
            prefersReducedMotion() ? 0 : slotFadeMs,
          )
        : setTimeout(() => giveUp(backSlot), slotReadyTimeoutMs);
    return () => clearTimeout(timer);
  }, [backSlot]);

  const slots = [frontSlot, ...(backSlot ? [backSlot] : [])];
  return (
    <div className={styles.layer} data-historical-playback-layer="true">
      {slots.map((slot) => (
        <Slot
          key={slot.source.id}
          slot={slot}
          isCoveringFormer={backSlot?.role === 'retiring'}
          layer={props}
          onCovering={() => {
            if (backSlot?.role === 'retiring') setState((latest) => endFade(latest, backSlot));
          }}
          onReady={() => {
            if (!('role' in slot)) setState((latest) => confirmFront(latest, slot));
            else if (slot.role !== 'retiring') {
              setState((latest) => readyBack(latest, slot, prefersReducedMotion()));
              if (slot.role === 'preload') props.onPreloadReady?.(slot.source.id);
            }
          }}
        />
      ))}
    </div>
  );
}

interface SlotProps {
  slot: FrontSlot | BackSlot;
  /** The former picture is still there, beneath the front. */
  isCoveringFormer: boolean;
  layer: CrossfadeImageryLayerProps;
  onReady: () => void;
  /** In front, it has become opaque. */
  onCovering: () => void;
}

/** A surface is known by its source: a target that comes to the front keeps what it has painted. */
function Slot({
  slot,
  isCoveringFormer,
  layer: { surface, offline, isPlaying, requestScheduler },
  onReady,
  onCovering,
}: SlotProps) {
  const { source, generation, viewport } = slot;
  const role = 'role' in slot ? slot.role : 'front';
  const isHidden = role === 'target' || role === 'preload';
  const { lat, lon, zoom, width, height } = viewport;
  return (
    <div
      className={`${styles.slot} ${styles[role]} ${isCoveringFormer ? styles.fading : ''}`}
      data-playback-slot={role}
      data-source-id={source.id}
      data-frame-confirmed={'confirmed' in slot ? slot.confirmed : undefined}
      onTransitionEnd={({ target, currentTarget }) => {
        if (role === 'front' && target === currentTarget) onCovering();
      }}
    >
      <TileLayer
        surface={surface}
        offline={offline}
        source={source}
        buffer={isHidden || isPlaying ? 0 : 1}
        isHidden={isHidden}
        readinessKey={[role, generation, zoom, lat, lon, width, height].join(':')}
        onVisibleTilesReady={(sourceId) => {
          if (sourceId === source.id) onReady();
        }}
        requestPriority={role === 'front' ? 1 : 0}
        requestScheduler={requestScheduler}
      />
    </div>
  );
}
