import { newId } from '../../core/newId';
import { getBackend } from '../backend/backend';
import { hasStoredAuthToken } from '../backend/storedSession';
import { isNativeApp } from '../native';
import { onNetworkBack } from '../network/connectivity';
import { appVersion, settings } from '../settings';
import { readSessionNote, writeSessionNote } from '../store/keyValueStore';
import { createLogQueue, cutText, describePlatform } from './logQueue';

type UsageMetadata = Record<string, string | number | boolean | null>;

export interface UsageEvent {
  /** ISO 8601 in UTC. */
  at: string;
  version: string;
  platform: string;
  sessionId: string;
  area: string;
  toolId: string;
  action: string;
  label: string;
  metadata: UsageMetadata;
}

interface UsageOptions {
  label?: string;
  metadata?: Record<string, unknown>;
}

/** How many characters of each text the backend keeps. */
const keptLengths = { area: 60, toolId: 80, action: 40, label: 120 };

const sessionKey = 'velunor:tool-session:v1';

const queue = createLogQueue<UsageEvent>('velunor:tool-usage:v1', 120, ['at', 'toolId', 'action']);

/** Notes that a tool was used; sent once a user is signed in and there is a network. */
export function recordToolUsage(
  area: string,
  toolId: string,
  action = 'use',
  { label, metadata }: UsageOptions = {},
): void {
  if (!area || !toolId) return;
  try {
    queue.add({
      at: new Date().toISOString(),
      version: appVersion,
      platform: describePlatform(' - '),
      sessionId: usageSessionId(),
      area: cutText(area, keptLengths.area),
      toolId: cutText(toolId, keptLengths.toolId),
      action: cutText(action, keptLengths.action),
      label: cutText(label || toolId, keptLengths.label),
      metadata: sanitizeUsageMetadata(metadata),
    });
    void flushToolUsage();
  } catch {
    // A log that fails must not disturb whoever reports to it.
  }
}

export function flushToolUsage(): Promise<void> {
  return queue.flush(async () => {
    // Without a stored session nobody is signed in: no need to load the backend client to hear it.
    if (!hasStoredAuthToken()) return undefined;
    const backend = await getBackend();
    const session = await backend?.auth.getSession();
    if (!backend || !session?.data.session) return undefined;
    return (event) =>
      backend.rpc('log_tool_usage_event', {
        p_area: event.area,
        p_tool_id: event.toolId,
        p_action: event.action,
        p_label: event.label,
        p_metadata: event.metadata,
        p_app_version: event.version,
        p_platform: event.platform,
        p_session_id: event.sessionId,
        p_occurred_at: event.at,
      });
  });
}

/** Sends what waits whenever there is a new chance, and notes that the program was opened. */
export function installUsageFlush(): void {
  if (typeof window === 'undefined') return;
  onNetworkBack(() => void flushToolUsage());
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'visible') void flushToolUsage();
  });
  recordToolUsage('app', 'app_open', 'open', { label: 'Abertura do app' });
}

/**
 * Tells the web application's page-view counter, when the build names one, that the program was opened. A plain
 * request does: no foreign script gets to run beside the user's session.
 */
export function countPageView(): void {
  if (!settings.pageCounterUrl || isNativeApp()) return;
  fetch(settings.pageCounterUrl, { mode: 'no-cors', credentials: 'omit' }).catch(() => {});
}

/** So much at most, and the backend takes it. */
const mostMetadata = { entries: 16, nameLength: 48, textLength: 160 };

function sanitizeUsageMetadata(metadata: Record<string, unknown> = {}): UsageMetadata {
  const clean: UsageMetadata = {};
  for (const [name, value] of Object.entries(metadata).slice(0, mostMetadata.entries)) {
    const cleanName = name.slice(0, mostMetadata.nameLength).replace(/[^\w.:-]/g, '_');
    if (!cleanName) continue;
    if (typeof value === 'string') clean[cleanName] = cutText(value, mostMetadata.textLength);
    else if (typeof value === 'number') clean[cleanName] = Number.isFinite(value) ? value : null;
    else if (typeof value === 'boolean' || value === null) clean[cleanName] = value;
  }
  return clean;
}

function usageSessionId(): string {
  const noted = readSessionNote(sessionKey);
  if (noted) return noted;
  const id = newId('s', 8);
  writeSessionNote(sessionKey, id);
  return id;
}
