import type { FeatureGeometry, LonLatRing } from '../core/publicFeature';
import type { LatLon } from '../core/records';
import { readJson, writeJson, writeText, writeTogether } from '../platform/keyValueStore';
import { noteKept } from '../platform/refusedWrites';
import { getUserScope, userKey } from '../platform/userScope';
import {
  bboxCenter,
  geometryBbox,
  type LatLonBounds,
  largestOuterRing,
  simplifyOutline,
  thinRing,
} from './farmGeometry';
import { readStoredAlert, readStoredFarm } from './storedFarms';

/** Both belong to the signed-in user. */
const farmsKey = () => userKey('velunor:watchlist:farms:v1');
const alertsKey = () => userKey('velunor:watchlist:alerts:v1');

/** Tells whose list it is, also when nobody is signed in: what began for one user must not end for another. */
export const watchlistOwner = () => `${getUserScope() ?? ''} ${farmsKey()}`;

export const maxStoredAlerts = 200;

/** What a farm's dossier hands over when the user asks to watch it. */
export interface WatchFarmRequest {
  id: string;
  titulo: string;
  /** Such as a CAR code; may be empty. */
  codigo: string;
  /** Older records lack both. */
  municipio?: string;
  uf?: string;
  sourceLabel: string;
  areaHa: number | null;
  geometry: FeatureGeometry;
}

/** What each source said at its last answer; a field that is missing was never answered. */
export interface WatchedFarmSnapshot {
  anmProcessos?: string[];
  focos48h?: number;
  /** Tells whether the same number of fires are the same ones; older records lack it. */
  focosLocais?: number;
  deterAlertIds?: string[];
  /** When clearings were last heard of; older records lack it. */
  deterVistoEm?: number;
  ndviUltimo?: number;
  atualizadoEm?: number;
}

export interface WatchedFarm extends Omit<WatchFarmRequest, 'geometry'> {
  bbox: LatLonBounds;
  center: LatLon;
  /** The largest part's outline, thinned and closed. */
  ring?: LonLatRing;
  /** All parts, exact to about a metre; older records lack it. */
  outline?: FeatureGeometry;
  /** Milliseconds since the epoch, as all times here. */
  addedAt: number;
  /** Null until a source has answered. */
  lastCheckAt: number | null;
  snapshot: WatchedFarmSnapshot;
  /** Names of the sources of which nothing was heard at that check. */
  semResposta?: string[];
  /** The last check didn't look for clearings: the user has no account at the alerts service. */
  semDesmatamento?: boolean;
}

export type FarmAlertKind = 'mineracao' | 'queimada' | 'desmatamento' | 'ndvi' | 'info';
type FarmAlertSeverity = 'critico' | 'atencao' | 'info';

export interface FarmAlert {
  id: string;
  farmId: string;
  kind: FarmAlertKind;
  severity: FarmAlertSeverity;
  titulo: string;
  detalhe: string;
  detectedAt: number;
  /** The day on which the source published a clearing, as it writes it. */
  publicadoEm?: string;
  /** The alerts centre has shown it. */
  seen: boolean;
  /** Addresses of satellite pictures. */
  imagens?: { antes?: string; depois?: string };
  /** Where it is, when the source says so. */
  local?: FeatureGeometry;
}

function readRecords(key: string): unknown[] {
  const stored = readJson(key);
  return Array.isArray(stored) ? stored : [];
}

/** The watched farms in the order they were added; empty when nothing can be read. */
export function loadWatchedFarms(): WatchedFarm[] {
  return readRecords(farmsKey()).flatMap((entry) => readStoredFarm(entry) ?? []);
}

/** What can't be read stays behind the others: perhaps a later version understands it. */
function farmsText(farms: readonly WatchedFarm[]): string {
  const unread = readRecords(farmsKey()).filter((entry) => entry !== null && !readStoredFarm(entry));
  return JSON.stringify([...farms, ...unread]);
}

/** False when the device has no room. */
export function saveWatchedFarms(farms: readonly WatchedFarm[]): boolean {
  return writeText(farmsKey(), farmsText(farms));
}

/** Oldest first. */
export function loadFarmAlerts(): FarmAlert[] {
  const alerts = readRecords(alertsKey()).flatMap((entry) => readStoredAlert(entry) ?? []);
  return alerts.slice(-maxStoredAlerts);
}

/**
 * Of too many alerts the oldest go, but first of all reports of fires with a later one from the same farm: fifty farms
 * have as many a day, while a clearing counts for a month.
 */
function keepMostTelling(alerts: readonly FarmAlert[]): FarmAlert[] {
  const surplus = Math.max(0, alerts.length - maxStoredAlerts);
  const fires = alerts.filter(({ kind }) => kind === 'queimada');
  const latest = new Map(fires.map((alert) => [alert.farmId, alert]));
  const overtaken = new Set(fires.filter((alert) => latest.get(alert.farmId) !== alert).slice(0, surplus));
  return alerts.filter((alert) => !overtaken.has(alert)).slice(-maxStoredAlerts);
}

export function saveFarmAlerts(alerts: readonly FarmAlert[]): boolean {
  return writeJson(alertsKey(), keepMostTelling(alerts));
}

export function saveFarmOutline(farmId: string, outline: FeatureGeometry): void {
  saveWatchedFarms(loadWatchedFarms().map((farm) => (farm.id === farmId ? { ...farm, outline } : farm)));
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
  // The list may have changed while the sources were asked.
  const farms = loadWatchedFarms().map((farm) => (farm.id === farmId ? { ...farm, ...learned } : farm));
  const answer = writeTogether({
    ...(news.length > 0 && { [alertsKey()]: JSON.stringify(alerts) }),
    [farmsKey()]: farmsText(farms),
  });
  return noteKept('os alertas das suas fazendas', answer === 'written');
}

export function countUnseenAlerts(): number {
  return loadFarmAlerts().filter(({ seen }) => seen !== true).length;
}

export function markAllAlertsSeen(): void {
  saveFarmAlerts(loadFarmAlerts().map((alert) => ({ ...alert, seen: true })));
}

export function newAlertId(): string {
  return `al_${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 7).padEnd(5, '0')}`;
}

/** Null when the geometry has no place or the device no room. A farm watched again starts anew at the end. */
export function watchFarm({ geometry, ...facts }: WatchFarmRequest): WatchedFarm | null {
  const bbox = geometryBbox(geometry);
  if (!bbox) return null;
  const ring = largestOuterRing(geometry);
  const farm: WatchedFarm = {
    ...facts,
    bbox,
    center: bboxCenter(bbox),
    ...(ring && ring.length >= 4 && { ring: thinRing(ring), outline: simplifyOutline(geometry) }),
    addedAt: Date.now(),
    lastCheckAt: null,
    snapshot: {},
  };
  return saveWatchedFarms([...loadWatchedFarms().filter(({ id }) => id !== farm.id), farm]) ? farm : null;
}

/** Its alerts go with it. */
export function unwatchFarm(farmId: string): void {
  writeTogether({
    [farmsKey()]: farmsText(loadWatchedFarms().filter(({ id }) => id !== farmId)),
    [alertsKey()]: JSON.stringify(loadFarmAlerts().filter((alert) => alert.farmId !== farmId)),
  });
}

export function isFarmWatched(farmId: string): boolean {
  return loadWatchedFarms().some(({ id }) => id === farmId);
}

/** Mining and fires were answered at least once: without them, silence is no all-clear. */
export function isFarmChecked({ lastCheckAt, snapshot }: WatchedFarm): boolean {
  return typeof lastCheckAt === 'number' && !!snapshot?.anmProcessos && snapshot.focos48h !== undefined;
}

/** When the latest check of any farm ended. */
export function lastFarmCheckAt(farms: readonly WatchedFarm[] = loadWatchedFarms()): number | null {
  const times = farms.flatMap(({ lastCheckAt }) => (typeof lastCheckAt === 'number' ? lastCheckAt : []));
  return times.length > 0 ? Math.max(...times) : null;
}
