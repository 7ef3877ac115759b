import { reloadPage } from '../../platform/backGesture';
import { isNativeApp } from '../../platform/native';

/** A newer version that is on the device and waits for its turn. */
let waiting: ServiceWorker | null = null;
/** There once another version has taken over from this page's. */
let takeNewVersion: (() => void) | null = null;
/** There while a reload would interrupt nobody. */
const followers = new Set<() => void>();

/** Whether a newer version is on the device: its host may have dropped the parts of this one. */
export const isOutdated = () => waiting !== null || takeNewVersion !== null;

const leastRestMs = 1000;

function followNewVersion() {
  for (const follow of followers) follow();
}

function noteWaiting(worker: ServiceWorker, restMs: number) {
  const note = () => {
    waiting = worker;
    followNewVersion();
  };
  setTimeout(note, restMs);
}

/**
 * Reloads the page once when another version has taken over, never on the first visit. The browser may take its time
 * to change versions: by then the user can be in the middle of a word, so it waits until nothing is open.
 */
export function reloadOnNewVersion(
  worker: ServiceWorkerContainer = navigator.serviceWorker,
  reload: () => void = reloadPage,
) {
  const noteReplaced = () => {
    takeNewVersion = reload;
    followNewVersion();
  };
  let hasVersion = worker.controller !== null;
  worker.addEventListener('controllerchange', () => {
    if (hasVersion) noteReplaced();
    hasVersion = true;
  });
  // The next version can take over before this page, still of the one before, can listen: at a reload, or while the
  // first installation goes on.
  worker.addEventListener('message', ({ data }) => {
    if (data === 'page-is-outdated') noteReplaced();
  });
}

/** The script that the page starts with: another version has another one. */
const startScript = () => document.querySelector<HTMLScriptElement>('script[type=module][src]')?.src ?? '';

/** After a line that broke off. */
const retryMs = 20_000;

/** Tells whether the worker came to its end with all that it needs. */
function isInstalled(worker: ServiceWorker): Promise<boolean> {
  return new Promise((resolve) => {
    const look = () => {
      if (worker.state !== 'installing') resolve(worker.state !== 'redundant');
    };
    worker.addEventListener('statechange', look);
    look();
  });
}

/** A line that breaks off ends the first installation. What has come stays: the next try goes on from there. */
export async function registerWorker(
  serviceWorker: ServiceWorkerContainer,
): Promise<ServiceWorkerRegistration> {
  for (;;) {
    try {
      const registration = await serviceWorker.register('/sw.js');
      const { active, installing } = registration;
      if (active || !installing || (await isInstalled(installing))) return registration;
    } catch (error) {
      // Anything else is a refusal.
      if (!(error instanceof TypeError)) throw error;
    }
    await new Promise((resolve) => setTimeout(resolve, retryMs));
  }
}

/**
 * Puts the program on the device and keeps it current. A newer version that was waiting takes over at the start;
 * one that comes later waits until nothing is open.
 */
export async function installProgram(): Promise<void> {
  const { serviceWorker } = navigator;
  // The phone shell brings its own copy of the program.
  if (!serviceWorker || !import.meta.env.PROD || isNativeApp()) return;
  reloadOnNewVersion();
  // Chromium that is asked to change versions while a page still loads its parts stays with the old one until the
  // next start: a page that took long to come gets as long again.
  const restMs = Math.max(leastRestMs, performance.now());
  // WebKit never ends a first installation whose page is left as it begins, by a quick reload.
  if (!serviceWorker.controller) await new Promise((resolve) => setTimeout(resolve, leastRestMs));
  try {
    const registration = await registerWorker(serviceWorker);
    // The first version passes through this state, too.
    if (registration.active && registration.waiting) noteWaiting(registration.waiting, restMs);
    registration.addEventListener('updatefound', () => {
      const next = registration.installing;
      next?.addEventListener('statechange', () => {
        if (next.state === 'installed' && serviceWorker.controller) noteWaiting(next, restMs);
      });
    });
    const { active } = await serviceWorker.ready;
    // A worker that is busy holds up the newer one that waits for it.
    const keepLaterParts = () => {
      if (!registration.waiting) active?.postMessage({ keepLaterPartsFor: startScript() });
    };
    keepLaterParts();
    window.addEventListener('online', keepLaterParts);
    serviceWorker.addEventListener('message', ({ data }) => {
      if (data === 'parts-are-missing') setTimeout(keepLaterParts, retryMs);
    });
  } catch {
    // Private windows refuse it; the program works from the network then.
  }
}

/**
 * Lets a newer version take over, now or when it comes, until the answered function is called. Not while something
 * lies over the screen: it would be gone, and what was typed there with it.
 */
export function allowNewVersion(): () => void {
  const takeOver = () => {
    if (document.querySelector('dialog[open]')) return;
    if (takeNewVersion) takeNewVersion();
    else waiting?.postMessage('take-over');
  };
  takeOver();
  followers.add(takeOver);
  return () => followers.delete(takeOver);
}
