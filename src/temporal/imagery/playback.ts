/**
 * The state of playing through the old pictures. A picture becomes the current one only when the map has painted it.
 * Each request has a number, `generation`, so that reports on an older request can be ignored.
 */
export interface PlaybackState {
  /**
   * `buffering` lasts from a request until a report on it arrives. Only TARGET_READY makes a new
   * picture the current one, so until then the old one stays in `currentReleaseNumber`.
   */
  status: 'stopped' | 'buffering' | 'playing' | 'paused' | 'ended' | 'error';
  /** The picture on the screen; undefined for the satellite picture of today. */
  currentReleaseNumber?: number;
  /** The picture that was asked for. */
  targetReleaseNumber?: number;
  /**
   * How long a picture stays, in milliseconds; SET_SPEED keeps it at 250 or more.
   */
  speedMs: number;
  loop: boolean;
  /**
   * Goes up by one with each new request, pause, stop, catalogue change or accepted error. FINISH,
   * TARGET_READY, CURRENT_CLEARED and the settings leave it as it is.
   */
  generation: number;
  /**
   * Remembers during buffering whether TARGET_READY should lead to `playing` or to `paused`.
   */
  playRequested: boolean;
  error?: string;
}

const usualSpeedMs = 1500;

export const initialPlaybackState: PlaybackState = {
  status: 'stopped',
  speedMs: usualSpeedMs,
  loop: false,
  generation: 0,
  playRequested: false,
};

export const playbackSpeedOptions = [
  { label: 'Lenta', speedMs: 3000 },
  { label: 'Normal', speedMs: usualSpeedMs },
  { label: 'Rápida', speedMs: 800 },
] as const;

const shortestStayMs = 250;

export type PlaybackAction =
  | {
      type: 'RECONCILE_CATALOG';
      releaseNumbers: readonly number[];
      preferredReleaseNumber?: number;
      /**
       * With this the preferred picture replaces the target even if that is still listed.
       */
      forcePreferred: boolean;
    }
  | { type: 'SELECT' | 'PLAY' | 'ADVANCE'; releaseNumber: number }
  | { type: 'PAUSE' | 'VIEW_CHANGED' | 'STOP' | 'FINISH' }
  | { type: 'TARGET_READY'; generation: number; releaseNumber: number }
  | { type: 'TARGET_ERROR'; generation: number; releaseNumber: number; message: string }
  | { type: 'DEFAULT_ERROR'; generation: number; message: string }
  | { type: 'CURRENT_CLEARED'; generation: number }
  | { type: 'SET_SPEED'; speedMs: number }
  | { type: 'SET_LOOP'; loop: boolean };

export function playbackReducer(state: PlaybackState, action: PlaybackAction): PlaybackState {
  const current = state.currentReleaseNumber;
  const target = state.targetReleaseNumber;
  const generation = state.generation + 1;
  /** What was asked for is given up: the picture on the screen stays. */
  const settled = { generation, targetReleaseNumber: current, playRequested: false };
  switch (action.type) {
    case 'RECONCILE_CATALOG':
      return reconcile(state, action);
    case 'SELECT':
    case 'PLAY':
    case 'ADVANCE': {
      const { type, releaseNumber } = action;
      const playRequested = type !== 'SELECT';
      // ADVANCE to the picture already shown still goes through buffering, so it waits for a new
      // TARGET_READY; SELECT and PLAY settle at once.
      const isShown = current === releaseNumber && type !== 'ADVANCE';
      const status = isShown ? (playRequested ? 'playing' : 'paused') : 'buffering';
      return {
        ...state,
        generation,
        status,
        targetReleaseNumber: releaseNumber,
        playRequested,
        error: undefined,
      };
    }
    case 'PAUSE':
    case 'VIEW_CHANGED':
      return { ...state, ...settled, status: current === undefined ? 'stopped' : 'paused' };
    case 'STOP':
      // The old picture stays current until CURRENT_CLEARED arrives with this new generation.
      // Without a current picture there is nothing to wait for.
      return {
        ...state,
        generation,
        status: current === undefined ? 'stopped' : 'buffering',
        targetReleaseNumber: undefined,
        playRequested: false,
        error: undefined,
      };
    case 'FINISH':
      // The generation stays, so a late TARGET_READY for the shown picture still matches; the
      // check on `ended` there keeps it from reviving the run.
      return { ...state, status: 'ended', playRequested: false };
    case 'TARGET_READY': {
      const { releaseNumber } = action;
      // Both must match: a report from before the last request, or on another picture than the
      // target, changes nothing.
      if (action.generation !== state.generation || releaseNumber !== target) return state;
      // A report on a picture that was there already clears neither an error nor the end of a run.
      const isKnown = releaseNumber === current;
      if (isKnown && (state.status === 'error' || state.status === 'ended')) return state;
      const status = state.playRequested ? 'playing' : 'paused';
      return { ...state, status, currentReleaseNumber: releaseNumber, error: undefined };
    }
    case 'TARGET_ERROR':
      if (action.generation !== state.generation || action.releaseNumber !== target) return state;
      // With picture 3 shown, 5 asked for and generation 7, a failure leaves 3 as current and
      // target, with generation 8. Further reports on generation 7 are then ignored.
      return { ...state, ...settled, status: 'error', error: action.message };
    case 'DEFAULT_ERROR':
      // Counts only while no old picture is the target, that is, after a request for the picture
      // of today. The target then returns to the current picture.
      if (action.generation !== state.generation || target !== undefined) return state;
      return { ...state, ...settled, status: 'error', error: action.message };
    case 'CURRENT_CLEARED':
      if (action.generation !== state.generation || target !== undefined) return state;
      return { ...state, status: 'stopped', currentReleaseNumber: undefined };
    case 'SET_SPEED':
      // Rounded first, then raised to the minimum: 812.6 becomes 813, and 100 becomes 250.
      return { ...state, speedMs: Math.max(shortestStayMs, Math.round(action.speedMs)) };
    case 'SET_LOOP':
      return { ...state, loop: action.loop };
  }
}

function reconcile(
  state: PlaybackState,
  {
    releaseNumbers,
    preferredReleaseNumber,
    forcePreferred,
  }: Extract<PlaybackAction, { type: 'RECONCILE_CATALOG' }>,
): PlaybackState {
  const ifListed = (number: number | undefined) =>
    number !== undefined && releaseNumbers.includes(number) ? number : undefined;
  const currentReleaseNumber = ifListed(state.currentReleaseNumber);
  // A forced preference is taken as it is, even when undefined; otherwise a target that is still
  // listed wins over it.
  const targetReleaseNumber = forcePreferred
    ? preferredReleaseNumber
    : (ifListed(state.targetReleaseNumber) ?? preferredReleaseNumber);
  const { speedMs, loop } = state;
  const generation = state.generation + 1;
  // Speed and loop outlive a change of catalogue; an error and a wish to play don't. The new
  // generation cuts off reports on the former catalogue.
  const fresh = { ...initialPlaybackState, speedMs, loop, generation };
  // Without a target the current picture is dropped too, even if it is still listed.
  if (targetReleaseNumber === undefined) return fresh;
  // With 3 shown and still the target the result is `paused`; if 3 is no longer listed, current is
  // undefined and the preferred picture has to be buffered.
  const status = currentReleaseNumber === targetReleaseNumber ? 'paused' : 'buffering';
  return { ...fresh, status, currentReleaseNumber, targetReleaseNumber };
}
