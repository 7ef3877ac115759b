import { isOnline } from '../platform/connectivity';
import { logClientError } from '../platform/errorLog';
import { holdWindowLock } from '../platform/windowLock';
import { deforestationCheck } from './checks/deforestation';
import { fireCheck } from './checks/fire';
import { miningCheck } from './checks/mining';
import type { SourceCheck } from './checks/sourceCheck';
import { vegetationCheck } from './checks/vegetation';
import type { MonitorSources } from './monitorSources';
import {
  type FarmAlert,
  loadFarmAlerts,
  loadWatchedFarms,
  newAlertId,
  saveFarmAlerts,
  saveWatchedFarms,
  type WatchedFarm,
} from './watchlist';

/** Asked one after the other, in this order. */
const sourceChecks: readonly SourceCheck[] = [miningCheck, fireCheck, deforestationCheck, vegetationCheck];

export interface FarmCheckSummary {
  /** Farms of which at least one source said something. */
  farms: number;
  /** In the order raised. */
  novos: FarmAlert[];
  /** Names of the sources that gave no answer for some farm. */
  semResposta: string[];
}

interface FarmCheck {
  /** False when no source answered: then the farm doesn't count as checked. */
  isDone: boolean;
  novos: FarmAlert[];
  semResposta: string[];
}

/** A source that takes this long to fail keeps silent: asking it for fifty farms more would take half an hour. */
const silenceMs = 10_000;

/**
 * Compares what the sources say with what they said before; keeps both the news and what was said. Sources found
 * silent are noted, and not asked again.
 */
export async function checkWatchedFarm(
  farm: WatchedFarm,
  sources: MonitorSources = {},
  silent = new Set<string>(),
): Promise<FarmCheck> {
  const snapshot = { ...farm.snapshot };
  const novos: FarmAlert[] = [];
  const semResposta: string[] = [];
  let isDone = false;
  for (const { source, logName, check } of sourceChecks) {
    if (silent.has(source)) {
      semResposta.push(source);
      continue;
    }
    const askedAt = performance.now();
    try {
      const answer = await check(farm, sources);
      if (answer === 'not-asked') continue;
      if (answer === 'failed') {
        semResposta.push(source);
        if (performance.now() - askedAt > silenceMs) silent.add(source);
        continue;
      }
      const facts = { farmId: farm.id, detectedAt: Date.now(), seen: false };
      novos.push(...answer.news.map((news) => ({ id: newAlertId(), ...news, ...facts })));
      Object.assign(snapshot, answer.seen);
      isDone = true;
    } catch (error) {
      semResposta.push(source);
      logClientError(`watchlist: ${logName} falhou (${(error as Error)?.message ?? error})`);
    }
  }
  if (isDone) {
    const now = Date.now();
    const checked = { lastCheckAt: now, snapshot: { ...snapshot, atualizadoEm: now } };
    // The list may have changed while the sources were asked.
    const farms = loadWatchedFarms();
    if (farms.some(({ id }) => id === farm.id)) {
      saveWatchedFarms(farms.map((stored) => (stored.id === farm.id ? { ...stored, ...checked } : stored)));
    }
  }
  if (novos.length > 0) saveFarmAlerts([...loadFarmAlerts(), ...novos]);
  return { isDone, novos, semResposta };
}

let running: Promise<FarmCheckSummary> | undefined;

/**
 * Checks the farms one after the other. Who asks while a check runs gets its answer: two at once would raise the
 * same news twice. Fails when nothing could be asked.
 */
export function checkAllWatchedFarms(sources: MonitorSources = {}): Promise<FarmCheckSummary> {
  running ??= checkFarms(sources).finally(() => {
    running = undefined;
  });
  return running;
}

/** With what another window may have learned of the farm just before; nothing when it isn't watched any more. */
async function checkInTurn(
  farmId: string,
  sources: MonitorSources,
  silent: Set<string>,
): Promise<FarmCheck | undefined> {
  const release = await holdWindowLock('velunor-farm-check', { wait: true });
  try {
    const farm = loadWatchedFarms().find(({ id }) => id === farmId);
    return farm && (await checkWatchedFarm(farm, sources, silent));
  } finally {
    release?.();
  }
}

async function checkFarms(sources: MonitorSources): Promise<FarmCheckSummary> {
  if (!isOnline()) throw new Error('The device is offline.');
  const watched = loadWatchedFarms();
  const novos: FarmAlert[] = [];
  const semResposta = new Set<string>();
  const silent = new Set<string>();
  let farms = 0;
  for (const { id } of watched) {
    const check = await checkInTurn(id, sources, silent);
    if (!check) continue;
    if (check.isDone) farms += 1;
    novos.push(...check.novos);
    for (const source of check.semResposta) semResposta.add(source);
  }
  if (farms === 0 && semResposta.size > 0) throw new Error('No source answered.');
  return { farms, novos, semResposta: [...semResposta] };
}
