import { reloadPage } from '../../platform/device/backGesture';
import type { PageMessage, WorkerMessage } from './workerMessages';

/** A newer version that is on the device and waits for its turn. */
let waiting: ServiceWorker | null = null;
/** Reloads the page into another version; set once that one has taken over from this page's. */
let reloadIntoNext: (() => void) | null = null;
/** Called when a newer version is ready. They are only there while a reload would interrupt nobody. */
const followers = new Set<() => void>();

/** Whether a newer version is on the device: its host may have dropped the parts of this one. */
export const isOutdated = () => waiting !== null || reloadIntoNext !== null;

const tellFollowers = () => {
  for (const follow of followers) follow();
};

function noteWaiting(worker: ServiceWorker) {
  waiting = worker;
  tellFollowers();
}

/**
 * Notes the version that waits already, the one that is being installed, and those that come while the page is open:
 * the browser looks for one at each start. Each is left alone for the given time before it may take over.
 */
export function followNewVersions(registration: ServiceWorkerRegistration, restMs: number) {
  const noteLater = (worker: ServiceWorker) => setTimeout(() => noteWaiting(worker), restMs);
  // Without an active worker this is the first installation, which also waits for a moment.
  if (registration.active && registration.waiting) noteLater(registration.waiting);
  const noteInstalled = ({ target }: Event) => {
    const next = target as ServiceWorker;
    if (next.state === 'installed' && navigator.serviceWorker.controller) noteLater(next);
  };
  // The event may still come for the worker that is followed already: the same listener is added only once.
  const followInstalling = () => registration.installing?.addEventListener('statechange', noteInstalled);
  followInstalling();
  registration.addEventListener('updatefound', followInstalling);
}

/**
 * Reloads the page when another version has taken over, but not when the very first one has. The browser may take its
 * time to change versions, and the user may be typing by then: the reload waits until nothing is open.
 */
export function reloadOnNewVersion(
  worker: ServiceWorkerContainer = navigator.serviceWorker,
  reload: () => void = reloadPage,
) {
  const noteReplaced = () => {
    reloadIntoNext = reload;
    tellFollowers();
  };
  let hasVersion = worker.controller !== null;
  worker.addEventListener('controllerchange', () => {
    if (hasVersion) noteReplaced();
    hasVersion = true;
  });
  // The next version may take over before this page listens for the change, as after a reload. Its worker then tells
  // the page that it is outdated.
  worker.addEventListener('message', ({ data }: MessageEvent<WorkerMessage>) => {
    if (data === 'page-is-outdated') noteReplaced();
  });
}

/** How soon the end of an open dialog is noticed. */
const dialogCheckMs = 2000;

/**
 * Lets a newer version take over, now or when it comes, until the returned function is called. It never does while a
 * dialog is open: the reload would close it, and what was typed there would be lost.
 */
export function allowNewVersion(): () => void {
  let nextCheck: ReturnType<typeof setTimeout> | undefined;
  const takeOver = () => {
    clearTimeout(nextCheck);
    if (!isOutdated()) return;
    if (document.querySelector('dialog[open]')) nextCheck = setTimeout(takeOver, dialogCheckMs);
    else if (reloadIntoNext) reloadIntoNext();
    else waiting?.postMessage('take-over' satisfies PageMessage);
  };
  takeOver();
  followers.add(takeOver);
  return () => {
    clearTimeout(nextCheck);
    followers.delete(takeOver);
  };
}
