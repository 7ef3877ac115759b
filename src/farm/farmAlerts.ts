import { readRecords, writeJson } from '../platform/keyValueStore';
import { userKey } from '../platform/userScope';
import { type FarmAlert, readStoredAlert } from './farmRecords';

/** The alerts about the signed-in user's farms. */
export const alertsKey = () => userKey('velunor:watchlist:alerts:v1');

const maxStoredAlerts = 200;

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
  const overtaken = new Set(fires.filter((alert) => latest.get(alert.farmId) !== alert).slice(0, surplus));
  return alerts.filter((alert) => !overtaken.has(alert)).slice(-maxStoredAlerts);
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
