import type { FeatureGeometry, LonLatRing } from '../core/publicFeature';
import type { LatLon } from '../core/records';
import { readJson, writeJson } from '../platform/keyValueStore';
import { bboxCenter, geometryBbox, type LatLonBounds, largestOuterRing, thinRing } from './farmGeometry';

const farmsKey = 'velunor:watchlist:farms:v1';
const alertsKey = 'velunor:watchlist:alerts:v1';
export const maxStoredAlerts = 200;

/** What a farm's dossier hands over when the user asks to watch it. */
export interface WatchFarmRequest {
  id: string;
  titulo: string;
  /** Such as a CAR code; may be empty. */
  codigo: string;
  sourceLabel: string;
  areaHa: number | null;
  geometry: FeatureGeometry;
}

/** What each source said at its last answer; a field that is missing was never answered. */
export interface WatchedFarmSnapshot {
  anmProcessos?: string[];
  focos48h?: number;
  deterAlertIds?: string[];
  ndviUltimo?: number;
  atualizadoEm?: number;
}

export interface WatchedFarm extends Omit<WatchFarmRequest, 'geometry'> {
  bbox: LatLonBounds;
  center: LatLon;
  /** The outline, thinned and closed. */
  ring?: LonLatRing;
  /** Milliseconds since the epoch, as all times here. */
  addedAt: number;
  /** Null until a source has answered. */
  lastCheckAt: number | null;
  snapshot: WatchedFarmSnapshot;
}

export type FarmAlertKind = 'mineracao' | 'queimada' | 'desmatamento' | 'ndvi' | 'info';
export type FarmAlertSeverity = 'critico' | 'atencao' | 'info';

export interface FarmAlert {
  id: string;
  farmId: string;
  kind: FarmAlertKind;
  severity: FarmAlertSeverity;
  titulo: string;
  detalhe: string;
  detectedAt: number;
  /** The alerts centre has shown it. */
  seen: boolean;
  /** Addresses of satellite pictures. */
  imagens?: { antes?: string; depois?: string };
}

function readRecords(key: string): Record<string, unknown>[] {
  const stored = readJson(key);
  return Array.isArray(stored) ? stored.filter((entry) => typeof entry === 'object' && entry !== null) : [];
}

/** The watched farms in the order they were added; empty when nothing can be read. */
export function loadWatchedFarms(): WatchedFarm[] {
  const farms = readRecords(farmsKey).filter((entry) => typeof entry.id === 'string' && entry.bbox);
  return farms as unknown as WatchedFarm[];
}

export function saveWatchedFarms(farms: readonly WatchedFarm[]): void {
  writeJson(farmsKey, farms);
}

/** Oldest first. */
export function loadFarmAlerts(): FarmAlert[] {
  const alerts = readRecords(alertsKey).filter((entry) => typeof entry.id === 'string');
  return alerts.slice(-maxStoredAlerts) as unknown as FarmAlert[];
}

export function saveFarmAlerts(alerts: readonly FarmAlert[]): void {
  writeJson(alertsKey, alerts.slice(-maxStoredAlerts));
}

export function countUnseenAlerts(): number {
  return loadFarmAlerts().filter(({ seen }) => seen !== true).length;
}

export function markAllAlertsSeen(): void {
  saveFarmAlerts(loadFarmAlerts().map((alert) => ({ ...alert, seen: true })));
}

export function removeFarmAlerts(farmId: string): void {
  saveFarmAlerts(loadFarmAlerts().filter((alert) => alert.farmId !== farmId));
}

export function newAlertId(): string {
  return `al_${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 7).padEnd(5, '0')}`;
}

/** Null, and nothing stored, when the geometry has no place. A farm watched again starts anew at the end. */
export function watchFarm({ geometry, ...facts }: WatchFarmRequest): WatchedFarm | null {
  const bbox = geometryBbox(geometry);
  if (!bbox) return null;
  const ring = largestOuterRing(geometry);
  const farm: WatchedFarm = {
    ...facts,
    bbox,
    center: bboxCenter(bbox),
    ...(ring && ring.length >= 4 && { ring: thinRing(ring) }),
    addedAt: Date.now(),
    lastCheckAt: null,
    snapshot: {},
  };
  saveWatchedFarms([...loadWatchedFarms().filter(({ id }) => id !== farm.id), farm]);
  return farm;
}

export function unwatchFarm(farmId: string): void {
  saveWatchedFarms(loadWatchedFarms().filter(({ id }) => id !== farmId));
  removeFarmAlerts(farmId);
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
