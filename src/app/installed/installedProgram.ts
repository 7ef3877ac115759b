import { reloadPage } from '../../platform/backGesture';
import { isNativeApp } from '../../platform/native';
import type { PageMessage, WorkerMessage } from './workerMessages';

/** A newer version that is on the device and waits for its turn. */
let waiting: ServiceWorker | null = null;
/** Reloads the page into another version; set once that one has taken over from this page's. */
let takeNewVersion: (() => void) | null = null;
/** Called when a newer version is ready. They are only there while a reload would interrupt nobody. */
const followers = new Set<() => void>();

/** Whether a newer version is on the device: its host may have dropped the parts of this one. */
export const isOutdated = () => waiting !== null || takeNewVersion !== null;

/** The page gets at least this long to load before its worker is changed. */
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
 * Reloads the page when another version has taken over, but not when the very first one has. The browser may take its
 * time to change versions, and the user may be typing by then: the reload waits until nothing is open.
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
  // The next version may take over before this page listens for the change, as after a reload. Its worker then tells
  // the page that it is outdated.
  worker.addEventListener('message', ({ data }: MessageEvent<WorkerMessage>) => {
    if (data === 'page-is-outdated') noteReplaced();
  });
}

/** The address of the page's first script, which differs from version to version. */
const startScript = () => document.querySelector<HTMLScriptElement>('script[type=module][src]')?.src ?? '';

/** The wait before the next try when the connection broke off. */
const retryMs = 20_000;

/** Settles when the installation ends; false when it failed. */
function isInstalled(worker: ServiceWorker): Promise<boolean> {
  return new Promise((resolve) => {
    const look = () => {
      if (worker.state !== 'installing') resolve(worker.state !== 'redundant');
    };
    worker.addEventListener('statechange', look);
    look();
  });
}

/**
 * Registers the service worker. When the connection breaks off during the first installation, it tries again: files
 * that have arrived are kept, and the next try goes on from there.
 */
export async function registerWorker(
  serviceWorker: ServiceWorkerContainer,
): Promise<ServiceWorkerRegistration> {
  for (;;) {
    try {
      const registration = await serviceWorker.register('/sw.js');
      const { active, installing } = registration;
      if (active || !installing || (await isInstalled(installing))) return registration;
    } catch (error) {
      // A TypeError means that the script didn't arrive. Any other error is a refusal, which another try won't change.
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
  // If Chromium is asked to change versions while the page is still loading, it keeps the old one until the next start.
  // So the wait is at least as long as the page took to get here.
  const restMs = Math.max(leastRestMs, performance.now());
  // WebKit never finishes a first installation if the page is reloaded just as it begins, so it begins a moment later.
  if (!serviceWorker.controller) await new Promise((resolve) => setTimeout(resolve, leastRestMs));
  try {
    const registration = await registerWorker(serviceWorker);
    noteNewVersions(registration, restMs);
    await keepLaterParts(registration);
  } catch {
    // Private windows refuse it; the program works from the network then.
  }
}

/** Notes the version that waits already, and those that come while the page is open. */
function noteNewVersions(registration: ServiceWorkerRegistration, restMs: number) {
  // Without an active worker this is the first installation, which also waits for a moment.
  if (registration.active && registration.waiting) noteWaiting(registration.waiting, restMs);
  registration.addEventListener('updatefound', () => {
    const next = registration.installing;
    next?.addEventListener('statechange', () => {
      if (next.state === 'installed' && navigator.serviceWorker.controller) noteWaiting(next, restMs);
    });
  });
}

/** Has the worker store what is seldom needed: once it runs, whenever the network is back, and after a failure. */
async function keepLaterParts(registration: ServiceWorkerRegistration): Promise<void> {
  const { active } = await navigator.serviceWorker.ready;
  const message: PageMessage = { keepLaterPartsFor: startScript() };
  const ask = () => {
    // Not while a newer version waits: it can only take over when the old worker has nothing to do.
    if (!registration.waiting) active?.postMessage(message);
  };
  ask();
  window.addEventListener('online', ask);
  navigator.serviceWorker.addEventListener('message', ({ data }: MessageEvent<WorkerMessage>) => {
    if (data === 'parts-are-missing') setTimeout(ask, retryMs);
  });
}

/**
 * Lets a newer version take over, now or when it comes, until the returned function is called. It never does while a
 * dialog is open: the reload would close it, and what was typed there would be lost.
 */
export function allowNewVersion(): () => void {
  const takeOver = () => {
    if (document.querySelector('dialog[open]')) return;
    if (takeNewVersion) takeNewVersion();
    else waiting?.postMessage('take-over' satisfies PageMessage);
  };
  takeOver();
  followers.add(takeOver);
  return () => followers.delete(takeOver);
}
