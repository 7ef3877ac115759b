import { isNativeApp } from '../../platform/native';
import { followNewVersions, reloadOnNewVersion } from './newVersion';
import type { PageMessage, WorkerMessage } from './workerMessages';

/** The page gets at least this long to load before its worker is changed. */
const leastRestMs = 1000;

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
    followNewVersions(registration, restMs);
    await keepLaterParts(registration);
  } catch {
    // Private windows refuse it; the program works from the network then.
  }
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

/** The address of the page's first script, which differs from version to version. */
const startScript = () => document.querySelector<HTMLScriptElement>('script[type=module][src]')?.src ?? '';
