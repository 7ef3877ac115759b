import { isNativeApp } from '../platform/native';

/** A newer version that is on the device and waits for its turn. */
let waiting: ServiceWorker | null = null;
const followers = new Set<() => void>();

function noteWaiting(worker: ServiceWorker | null) {
  waiting = worker;
  if (worker) for (const follow of followers) follow();
}

/** Reloads the page once when another version takes over, never on the first visit. */
export function reloadOnNewVersion(
  worker: ServiceWorkerContainer = navigator.serviceWorker,
  reload: () => void = () => location.reload(),
) {
  if (worker.controller) worker.addEventListener('controllerchange', reload, { once: true });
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
  try {
    const registration = await serviceWorker.register('/sw.js');
    registration.waiting?.postMessage('take-over');
    registration.addEventListener('updatefound', () => {
      const next = registration.installing;
      next?.addEventListener('statechange', () => {
        if (next.state === 'installed' && serviceWorker.controller) noteWaiting(next);
      });
    });
    const { active } = await serviceWorker.ready;
    const keepLaterParts = () => active?.postMessage('keep-later-parts');
    keepLaterParts();
    window.addEventListener('online', keepLaterParts);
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
    if (!document.querySelector('dialog[open]')) waiting?.postMessage('take-over');
  };
  takeOver();
  followers.add(takeOver);
  return () => followers.delete(takeOver);
}
