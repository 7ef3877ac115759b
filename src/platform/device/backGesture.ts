import { isRecord } from '../../core/checks';
import { isFromHomeScreen, isNativeApp } from '../native';

type WayOut = () => void;

/** What lies on top comes last; the back gesture takes it. */
const waysOut: WayOut[] = [];

/**
 * A browser offers its back button as steps through its history. So the program adds entries of its own there, numbered
 * from 1, and each step back uses one up. Browsers skip entries that were added without a tap: therefore a tap adds as
 * many at once as the longest way home has steps.
 */
const reserve = 12;
/**
 * An iPhone refuses further entries after 100 in ten seconds, an older one after 100 in thirty. Once so many were added
 * within that time, a tap adds only a short reserve there, and later taps fill it up.
 */
const quotaMs = 30_000;
const fullReservesWithin = 60;
const shortReserve = 4;
/** Another screen may follow at once, and need the reserve again. */
const restMs = 400;
const reloadMs = 20_000;

/** The number of the history's present entry; 0 where the program began. */
let place = 0;
/** When the entries of the last seconds were added. */
let laidAt: number[] = [];
/** Runs until the reserve is given back. */
let unwinding: ReturnType<typeof setTimeout> | undefined;
/** The next step back is the program's own: a screen that opened meanwhile must not be closed by it. */
let isGivenBack = false;

function readPlace(state: unknown): number {
  return isRecord(state) && typeof state.backPlace === 'number' ? state.backPlace : 0;
}

function layReserve() {
  if (waysOut.length === 0) return;
  const now = performance.now();
  laidAt = laidAt.filter((time) => now - time < quotaMs);
  const isSparing = isFromHomeScreen() !== undefined && laidAt.length >= fullReservesWithin;
  const enough = isSparing ? shortReserve : reserve;
  while (place < enough) {
    try {
      history.pushState({ backPlace: place + 1 }, '');
    } catch {
      // The next tap lays the others.
      return;
    }
    place += 1;
    laidAt.push(now);
  }
}

/** Where there is no way out, the next gesture leaves the program: the reserve is given back. */
function dropReserve(afterMs = restMs) {
  clearTimeout(unwinding);
  unwinding = setTimeout(() => {
    if (waysOut.length > 0 || place === 0) return;
    isGivenBack = true;
    history.go(-place);
  }, afterMs);
}

/** A step through the history would end a reload that has begun. */
export function reloadPage() {
  clearTimeout(unwinding);
  if (isGivenBack) window.addEventListener('popstate', () => location.reload(), { once: true });
  else location.reload();
}

/** Keeps a reload of the user's own, which can take long on a weak line, from ending by such a step. */
function keepReload() {
  if (isGivenBack) reloadPage();
  else if (waysOut.length === 0) dropReserve(reloadMs);
}

function followHistory({ state }: PopStateEvent) {
  const next = readPlace(state);
  const isBack = next < place && !isGivenBack;
  isGivenBack = false;
  place = next;
  if (isBack) waysOut.at(-1)?.();
  if (place === 0) setTimeout(layReserve);
}

/** The phone shell reports the gesture itself. */
async function followPhone() {
  const { App } = await import('@capacitor/app');
  await App.addListener('backButton', () => {
    const wayOut = waysOut.at(-1);
    if (wayOut) wayOut();
    else void App.exitApp();
  });
}

export function followBackGesture() {
  if (isNativeApp()) {
    followPhone().catch(() => {});
    return;
  }
  place = readPlace(history.state);
  window.addEventListener('popstate', followHistory);
  window.addEventListener('click', layReserve);
  window.addEventListener('beforeunload', keepReload);
}

/**
 * A reload keeps the entries that were laid before it; where it leads home, they are given back. Not earlier: ones that
 * a slow start had given back could only be laid anew without a tap, and browsers skip those.
 */
export function noteFirstScreen() {
  dropReserve();
}

/**
 * Has the back gesture do what the way out does, until the answered function is called. A fallback gives way to all
 * others.
 */
export function addWayOut(wayOut: WayOut, isFallback = false): () => void {
  if (isFallback) waysOut.unshift(wayOut);
  else waysOut.push(wayOut);
  if (!isNativeApp() && place === 0) layReserve();
  return () => {
    const index = waysOut.indexOf(wayOut);
    if (index < 0) return;
    waysOut.splice(index, 1);
    if (!isNativeApp() && waysOut.length === 0) dropReserve();
  };
}
