import type { FeatureGeometry } from '../core/earth/publicFeature';
import { readRecords, writeJson, writeText, writeTogether } from '../platform/store/keyValueStore';
import { noteKept } from '../platform/store/refusedWrites';
import { getUserScope, userKey } from '../platform/store/userScope';
import { type FarmAlert, readStoredAlert, readStoredFarm, type WatchedFarm } from './farmRecords';

/** The farms that the signed-in user watches. */
const farmsKey = () => userKey('velunor:watchlist:farms:v1');

/** Tells whose list it is, also when nobody is signed in: what began for one user must not end for another. */
export const watchlistOwner = () => `${getUserScope() ?? ''} ${farmsKey()}`;

/** The watched farms in the order they were added; empty when nothing can be read. */
export function loadWatchedFarms(): WatchedFarm[] {
  return readRecords(farmsKey()).flatMap((entry) => readStoredFarm(entry) ?? []);
}

/** False when the device has no room. */
export function saveWatchedFarms(farms: readonly WatchedFarm[]): boolean {
  return writeText(farmsKey(), farmsText(farms));
}

/** What can't be read stays behind the others: perhaps a later version understands it. */
function farmsText(farms: readonly WatchedFarm[]): string {
  const unread = readRecords(farmsKey()).filter((entry) => entry !== null && !readStoredFarm(entry));
  return JSON.stringify([...farms, ...unread]);
}

export function saveFarmOutline(farmId: string, outline: FeatureGeometry): void {
  saveWatchedFarms(withChanges(farmId, { outline }));
}

/** The watched farms, one of them changed. */
function withChanges(farmId: string, changes: Partial<WatchedFarm>): WatchedFarm[] {
  return loadWatchedFarms().map((farm) => (farm.id === farmId ? { ...farm, ...changes } : farm));
}

/**
 * What a check learned of a farm counts as known only together with the alerts about it: news that found no room would
 * never be raised again.
 */
export function saveFarmNews(
  farmId: string,
  learned: Pick<WatchedFarm, 'lastCheckAt' | 'snapshot' | 'semResposta' | 'semDesmatamento'>,
  news: readonly FarmAlert[],
): boolean {
  const alerts = keepMostTelling([...loadFarmAlerts(), ...news]);
  const answer = writeTogether({
    ...(news.length > 0 && { [alertsKey()]: JSON.stringify(alerts) }),
    [farmsKey()]: farmsText(withChanges(farmId, learned)),
  });
  return noteKept('os alertas das suas fazendas', answer === 'written');
}

/** Its alerts go with it. False when the device refuses: then both stay. */
export function unwatchFarm(farmId: string): boolean {
  const answer = writeTogether({
    [farmsKey()]: farmsText(loadWatchedFarms().filter(({ id }) => id !== farmId)),
    [alertsKey()]: JSON.stringify(loadFarmAlerts().filter((alert) => alert.farmId !== farmId)),
  });
  return answer === 'written';
}

export function isFarmWatched(farmId: string): boolean {
  return loadWatchedFarms().some(({ id }) => id === farmId);
}

/** When the latest check of any of the farms ended. */
export function lastFarmCheckAt(farms: readonly WatchedFarm[]): number | null {
  const times = farms.flatMap(({ lastCheckAt }) => (typeof lastCheckAt === 'number' ? lastCheckAt : []));
  return times.length > 0 ? Math.max(...times) : null;
}

/** The alerts about the signed-in user's farms. */
export const alertsKey = () => userKey('velunor:watchlist:alerts:v1');

export const maxStoredAlerts = 200;

/** Oldest first. */
export function loadFarmAlerts(): FarmAlert[] {
  const alerts = readRecords(alertsKey()).flatMap((entry) => readStoredAlert(entry) ?? []);
  return alerts.slice(-maxStoredAlerts);
}

/**
 * Of too many alerts the oldest go, but first of all reports of fires with a later one from the same farm: fifty farms
 * have as many a day, while a clearing counts for a month.
 */
export function keepMostTelling(alerts: readonly FarmAlert[]): FarmAlert[] {
  const surplus = Math.max(0, alerts.length - maxStoredAlerts);
  const fires = alerts.filter(({ kind }) => kind === 'queimada');
  const latest = new Map(fires.map((alert) => [alert.farmId, alert]));
  const overtaken = fires.filter((alert) => latest.get(alert.farmId) !== alert);
  const dropped = overtaken.slice(0, surplus);
  return (
    alerts
      .filter((alert) => !dropped.includes(alert))
      // The map shows only a farm's latest fires: the places of all would take the projects' room.
      .map((alert) => (overtaken.includes(alert) ? { ...alert, local: undefined } : alert))
      .slice(-maxStoredAlerts)
  );
}

export function saveFarmAlerts(alerts: readonly FarmAlert[]): boolean {
  return writeJson(alertsKey(), keepMostTelling(alerts));
}

export function countUnseenAlerts(): number {
  return loadFarmAlerts().filter(({ seen }) => seen !== true).length;
}

export function markAllAlertsSeen(): void {
  saveFarmAlerts(loadFarmAlerts().map((alert) => ({ ...alert, seen: true })));
}
