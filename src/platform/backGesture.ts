import { isRecord } from '../core/isRecord';
import { isFromHomeScreen } from './isFromHomeScreen';
import { isNativeApp } from './native';

type WayOut = () => void;

/** What lies on top comes last; the back gesture takes it. */
const waysOut: WayOut[] = [];

/**
 * A browser offers its back button as steps through its history, so the program keeps entries of its own in
 * reserve, each with its place. Entries that nobody's tap has led to are skipped by browsers: enough for the
 * longest road home are laid at once, and new ones only at a tap.
 */
const reserve = 12;
/**
 * iPhones take 100 entries in ten seconds, older ones in thirty. Who opens and leaves screens quickly gets a short
 * reserve each time there, which later taps fill up, before there is none left to lay.
 */
const quotaMs = 30_000;
const fullReservesWithin = 60;
const shortReserve = 4;
const restMs = 400;
const reloadMs = 20_000;

let place = 0;
let laidAt: number[] = [];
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
    waysOut.splice(waysOut.indexOf(wayOut), 1);
    if (!isNativeApp() && waysOut.length === 0) dropReserve();
  };
}
