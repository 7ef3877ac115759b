import { followShell, isNativeApp } from '../native';

const key = 'velunor:last-place:v1';

/** A browser keeps this store for as long as the window; the phone shell's is new each time the program starts. */
const store = () => (isNativeApp() ? localStorage : sessionStorage);

/** Notes where the user is, for a page that the phone throws away while its camera or another program is open. */
export function notePlace(place: object | null): void {
  try {
    if (place) store().setItem(key, JSON.stringify(place));
    else store().removeItem(key);
  } catch {
    // Then the program begins at home.
  }
}

function readPlace(): unknown {
  try {
    return JSON.parse(store().getItem(key) ?? 'null');
  } catch {
    return null;
  }
}

/** A page that was reloaded, or that the browser brings back; whoever opens the address begins anew. */
function isPageContinued(): boolean {
  const [navigation] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return navigation !== undefined && navigation.type !== 'navigate';
}

const trialKey = 'velunor:last-place-trial:v1';
const trialMs = 10_000;
let recalled: unknown;

/** A screen that ends the page as soon as it opens would do so again and again: it is tried once. */
function tryPlace(): unknown {
  const hasFailed = sessionStorage.getItem(trialKey) !== null;
  sessionStorage.removeItem(trialKey);
  if (hasFailed) return null;
  sessionStorage.setItem(trialKey, 'on');
  const end = () => {
    window.removeEventListener('pointerdown', end);
    sessionStorage.removeItem(trialKey);
  };
  window.addEventListener('pointerdown', end);
  setTimeout(end, trialMs);
  return readPlace();
}

/** Where the user was when the page was thrown away or reloaded; nothing when they started the program themselves. */
export function recallPlace(): unknown {
  if (recalled !== undefined) return recalled;
  recalled = null;
  try {
    if (isNativeApp()) return recalled;
    if (isPageContinued()) recalled = tryPlace();
    // The last trial was left, not ended by its screen.
    else sessionStorage.removeItem(trialKey);
  } catch {
    // A browser that gives no store.
  }
  return recalled;
}

/** The phone shell tells by itself, and only then, that it was ended while the camera was open. */
export function onPlaceRestored(callback: (place: unknown) => void): () => void {
  const before = readPlace();
  return followShell((app) => app.addListener('appRestoredResult', () => callback(before)));
}
