import type { TileSource } from '../../../platform/tiles/satelliteSource';
import type { SurfaceView } from '../../../surface/view';

/**
 * The state of two pictures of the ground. The front slot is what the user sees. The back slot holds the picture that
 * was asked for while it loads, the one that will probably be asked for next, or the former one while the new one fades
 * in.
 */

interface FrontSlot {
  role: 'front';
  source: TileSource;
  /** The number of the request that it answers. */
  generation: number;
  viewport: SurfaceView;
  /** It is painted in the whole view. */
  confirmed: boolean;
}

export interface BackSlot {
  role: 'target' | 'preload' | 'retiring';
  source: TileSource;
  generation: number;
  viewport: SurfaceView;
  /** It is painted in the whole view. */
  ready: boolean;
}

export type PlaybackSlot = FrontSlot | BackSlot;

export interface SlotRequest {
  source: TileSource;
  preloadSource?: TileSource;
  preloadEnabled: boolean;
  generation: number;
  viewport: SurfaceView;
}

export interface CrossfadeLayerState {
  frontSlot: FrontSlot;
  backSlot?: BackSlot;
  request: SlotRequest;
}

export const sameViewport = (a: SurfaceView, b: SurfaceView) => keyOfView(a) === keyOfView(b);

export function isSameRequest(a: SlotRequest, b: SlotRequest): boolean {
  return (
    a.source === b.source &&
    a.preloadSource === b.preloadSource &&
    a.preloadEnabled === b.preloadEnabled &&
    a.generation === b.generation &&
    sameViewport(a.viewport, b.viewport)
  );
}

export function isSameSlot(a: BackSlot | undefined, b: BackSlot | undefined): boolean {
  return (
    a !== undefined &&
    b !== undefined &&
    a.source.id === b.source.id &&
    a.generation === b.generation &&
    a.role === b.role &&
    sameViewport(a.viewport, b.viewport)
  );
}

export function slotShowsSource(
  slot: Pick<FrontSlot, 'source' | 'viewport'>,
  source: TileSource,
  viewport: SurfaceView,
): boolean {
  return slot.source.id === source.id && sameViewport(slot.viewport, viewport);
}

export function beginCrossfade(request: SlotRequest): CrossfadeLayerState {
  const { source, generation, viewport } = request;
  return {
    request,
    frontSlot: { role: 'front', source, generation, viewport, confirmed: false },
    backSlot: makePreloadSlot(request, source),
  };
}

function makePreloadSlot(request: SlotRequest, shown: TileSource): BackSlot | undefined {
  const { preloadSource: source, preloadEnabled, generation, viewport } = request;
  if (!preloadEnabled || !source || source.id === shown.id) return undefined;
  return { source, generation, role: 'preload', ready: false, viewport };
}

export function requestSlotSource(
  state: CrossfadeLayerState,
  request: SlotRequest,
  isMotionReduced: boolean,
): CrossfadeLayerState {
  const { source, generation, viewport } = request;
  const { frontSlot, backSlot } = state;
  const confirmed = frontSlot.confirmed && sameViewport(frontSlot.viewport, viewport);
  const isReadyHere = backSlot?.ready === true && sameViewport(backSlot.viewport, viewport);
  if (source.id === frontSlot.source.id) {
    const front: FrontSlot = { role: 'front', source, generation, viewport, confirmed };
    if (backSlot?.role === 'retiring') {
      return { request, frontSlot: front, backSlot: { ...backSlot, viewport } };
    }
    const preload = makePreloadSlot(request, source);
    const isHeld = preload && backSlot?.role === 'preload' && backSlot.source.id === preload.source.id;
    return { request, frontSlot: front, backSlot: isHeld ? { ...preload, ready: isReadyHere } : preload };
  }
  const target: BackSlot = {
    source,
    generation,
    role: 'target',
    ready: isReadyHere && backSlot.source.id === source.id,
    viewport,
  };
  const next = { request, frontSlot: { ...frontSlot, viewport, confirmed }, backSlot: target };
  return target.ready ? promoteReadySlot(next, target, isMotionReduced) : next;
}

/** Brings the loaded target to the front. The former picture stays under it until it has faded in. */
export function promoteReadySlot(
  state: CrossfadeLayerState,
  slot: BackSlot,
  isMotionReduced: boolean,
): CrossfadeLayerState {
  if (slot.role !== 'target' || !slot.ready || !isSameSlot(slot, state.backSlot)) return state;
  const { source, generation, viewport } = slot;
  const frontSlot: FrontSlot = { role: 'front', source, generation, viewport, confirmed: true };
  const { confirmed: ready, ...former } = state.frontSlot;
  return {
    ...state,
    frontSlot,
    backSlot: isMotionReduced
      ? nextPreloadSlot(state.request, frontSlot)
      : { ...former, role: 'retiring', ready },
  };
}

/** The next picture to load in advance; none before the one that was asked for is shown. */
function nextPreloadSlot(request: SlotRequest, front: FrontSlot): BackSlot | undefined {
  return slotShowsSource(front, request.source, request.viewport)
    ? makePreloadSlot(request, front.source)
    : undefined;
}

/** Notes that a picture is painted completely; a target then comes to the front. */
export function notePainted(
  state: CrossfadeLayerState,
  slot: PlaybackSlot,
  isMotionReduced: boolean,
): CrossfadeLayerState {
  switch (slot.role) {
    case 'front':
      return confirmFront(state, slot);
    case 'target':
    case 'preload':
      return readyBack(state, slot, isMotionReduced);
    case 'retiring':
      return state;
  }
}

/** Notes that the picture in front is painted completely. */
function confirmFront(state: CrossfadeLayerState, slot: FrontSlot): CrossfadeLayerState {
  const { frontSlot } = state;
  if (frontSlot.confirmed || !slotShowsSource(frontSlot, slot.source, slot.viewport)) return state;
  return { ...state, frontSlot: { ...frontSlot, confirmed: true } };
}

/** Notes that the picture in the back is painted completely; a target then comes to the front. */
function readyBack(
  state: CrossfadeLayerState,
  slot: BackSlot,
  isMotionReduced: boolean,
): CrossfadeLayerState {
  const { backSlot } = state;
  if (!backSlot || backSlot.ready || !isSameSlot(backSlot, slot)) return state;
  const ready = { ...backSlot, ready: true };
  return promoteReadySlot({ ...state, backSlot: ready }, ready, isMotionReduced);
}

/** Gives up a picture that did not become ready in time. */
export function dropBack(state: CrossfadeLayerState, slot: BackSlot): CrossfadeLayerState {
  return isSameSlot(state.backSlot, slot) ? { ...state, backSlot: undefined } : state;
}

/** Removes the former picture after the fade; the next one may be loaded in its place. */
export function endFade(state: CrossfadeLayerState, slot: BackSlot): CrossfadeLayerState {
  if (!isSameSlot(state.backSlot, slot)) return state;
  return { ...state, backSlot: nextPreloadSlot(state.request, state.frontSlot) };
}

/** Equal for two views only if the map shows the same in both. */
export const keyOfView = ({ zoom, lat, lon, width, height }: SurfaceView) =>
  [zoom, lat, lon, width, height].join(':');
