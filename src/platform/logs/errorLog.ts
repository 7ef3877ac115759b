import { getBackend } from '../backend/backend';
import { onNetworkBack } from '../network/connectivity';
import { appVersion } from '../settings';
import { createLogQueue, cutText, describePlatform } from './logQueue';

export interface ClientErrorEntry {
  /** ISO 8601 in UTC. */
  at: string;
  version: string;
  platform: string;
  message: string;
  stack: string;
  /** What the user did last, oldest first. */
  trace: string[];
}

const maxBreadcrumbs = 30;
/** How many characters of each text the backend keeps. */
const keptLengths = { message: 500, stack: 4000, breadcrumb: 80 };
/** Messages that differ only after so many characters are one error with other facts. */
const headLength = 120;

const queue = createLogQueue<ClientErrorEntry>('velunor:errlog:v1', 20, ['at', 'message']);
const trail: string[] = [];
const loggedHeads = new Set<string>();

/** Adds a step to the trail that goes with every logged error. */
export function addBreadcrumb(text: string): void {
  trail.push(cutText(`${new Date().toISOString().slice(11, 19)} ${text}`, keptLengths.breadcrumb));
  if (trail.length > maxBreadcrumbs) trail.shift();
}

/** Queues an error for the backend, once a run for messages that begin alike. */
export function logClientError(message: unknown, stack?: unknown): void {
  try {
    const text = cutText(message ?? 'erro sem mensagem', keptLengths.message);
    const head = text.slice(0, headLength);
    if (loggedHeads.has(head)) return;
    loggedHeads.add(head);
    queue.add({
      at: new Date().toISOString(),
      version: appVersion,
      platform: describePlatform(' · '),
      message: text,
      stack: cutText(stack, keptLengths.stack),
      trace: [...trail],
    });
    void flushClientErrors();
  } catch {
    // A log that fails must not disturb whoever reports to it.
  }
}

export function flushClientErrors(): Promise<void> {
  return queue.flush(async () => {
    const backend = await getBackend();
    if (!backend) return undefined;
    return (entry) =>
      backend.rpc('log_client_error', {
        p_version: entry.version,
        p_platform: entry.platform,
        p_message: entry.message,
        p_stack: entry.stack,
        p_trace: entry.trace,
        p_occurred_at: entry.at,
      });
  });
}

/** Reports what nobody caught, and sends what earlier runs left behind. */
export function installErrorHooks(): void {
  if (typeof window === 'undefined') return;
  window.addEventListener('error', (event) => {
    const place = `${event.filename}:${event.lineno}:${event.colno}`;
    logClientError(event.message || String(event.error ?? 'window.onerror'), event.error?.stack || place);
  });
  window.addEventListener('unhandledrejection', ({ reason }) => {
    logClientError(reason?.message || String(reason ?? 'unhandledrejection'), reason?.stack);
  });
  onNetworkBack(() => void flushClientErrors());
  void flushClientErrors();
}
