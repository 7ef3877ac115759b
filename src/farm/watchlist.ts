import { readJson } from '../platform/keyValueStore';

const farmsKey = 'velunor:watchlist:farms:v1';
const alertsKey = 'velunor:watchlist:alerts:v1';
const maxAlerts = 200;

/** A farm that the user asked to watch; only what every reader needs is named here. */
export interface WatchedFarm {
  id: string;
  bbox: unknown;
}

function readRecords(key: string): Record<string, unknown>[] {
  const stored = readJson(key);
  return Array.isArray(stored) ? stored.filter((entry) => typeof entry === 'object' && entry !== null) : [];
}

/** The watched farms in the order they were added; empty when nothing can be read. */
export function loadWatchedFarms(): WatchedFarm[] {
  return readRecords(farmsKey).filter(
    (entry): entry is Record<string, unknown> & WatchedFarm => typeof entry.id === 'string' && !!entry.bbox,
  );
}

/** How many stored alerts the user has not looked at. */
export function countUnseenAlerts(): number {
  return readRecords(alertsKey)
    .slice(-maxAlerts)
    .filter((alert) => alert.seen !== true).length;
}
