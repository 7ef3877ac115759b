import { hourMs, isYoungerThan } from '../../core/durations';
import { mayUseNetwork } from '../../platform/fieldMode';
import { holdWindowLock } from '../../platform/windowLock';
import type { WatchedFarm } from '../farmRecords';
import { loadWatchedFarms, watchlistOwner } from '../watchlist';
import {
  checkWatchedFarm,
  createSourceAsker,
  type FarmCheck,
  type FarmFindings,
  type SourceAsker,
} from './checkWatchedFarm';
import { isFarmChecked } from './farmRisk';
import type { MonitorSources } from './monitorSources';

export interface FarmCheckSummary extends FarmFindings {
  /** Farms of which at least one source said something now. */
  farms: number;
}

interface CheckOptions {
  /** Leaves out farms of which everything was heard within the last hour. */
  onlyDue?: boolean;
  /** Hears before each farm how many are done; not from a check that ran already. */
  onProgress?: (done: number, all: number) => void;
}

interface RunningCheck {
  owner: string;
  isOfAll: boolean;
  asker: Promise<SourceAsker>;
  summary: Promise<FarmCheckSummary>;
}

let running: RunningCheck | undefined;

/**
 * Checks the user's farms one after the other, each source anew. Who asks while a check runs gets its answer: two at
 * once would raise the same news twice. Fails when nothing could be asked.
 */
export function checkAllWatchedFarms(
  sources: MonitorSources = {},
  options: CheckOptions = {},
): Promise<FarmCheckSummary> {
  const { onlyDue = false } = options;
  const owner = watchlistOwner();
  const former = running;
  if (former?.owner === owner && (former.isOfAll || onlyDue)) return former.summary;
  const asker = prepareAsker(sources, former);
  const summary = asker
    .then((ready) => checkFarms(ready, options))
    .finally(() => {
      if (running === started) running = undefined;
    });
  const started: RunningCheck = { owner, isOfAll: !onlyDue, asker, summary };
  running = started;
  return summary;
}

/** Ready when the former check has ended, also by a failure. Sources that kept silent there aren't waited for again. */
async function prepareAsker(sources: MonitorSources, former?: RunningCheck): Promise<SourceAsker> {
  await former?.summary.catch(() => {});
  return createSourceAsker(sources, (await former?.asker)?.listSilent());
}

async function checkFarms(
  asker: SourceAsker,
  { onlyDue, onProgress }: CheckOptions,
): Promise<FarmCheckSummary> {
  if (!mayUseNetwork()) throw new Error('Nothing can be asked of the network.');
  const owner = watchlistOwner();
  const watched = loadWatchedFarms().filter((farm) => !onlyDue || isDue(farm));
  const checks: FarmCheck[] = [];
  for (const [done, { id }] of watched.entries()) {
    if (watchlistOwner() !== owner) break;
    onProgress?.(done, watched.length);
    const check = await inTurn(() => {
      // With what another window may have learned of it just before; it may not be watched any more.
      const farm = loadWatchedFarms().find((one) => one.id === id);
      return farm && checkWatchedFarm(farm, asker);
    });
    if (check) checks.push(check);
  }
  const summary = joinChecks(checks);
  if (summary.farms === 0 && summary.semResposta.length > 0) throw new Error('No source answered.');
  return summary;
}

const dueAfterMs = hourMs;

function isDue(farm: WatchedFarm): boolean {
  const isRecent = isYoungerThan(dueAfterMs, farm.lastCheckAt ?? 0);
  return !isRecent || !isFarmChecked(farm) || !!farm.semResposta?.length;
}

/** Windows check one farm at a time: two at once would raise the same news twice. */
async function inTurn<Result>(work: () => Promise<Result> | undefined): Promise<Result | undefined> {
  const release = await holdWindowLock('velunor-farm-check', { wait: true });
  try {
    return await work();
  } finally {
    release?.();
  }
}

function joinChecks(checks: readonly FarmCheck[]): FarmCheckSummary {
  const joinNames = (read: (check: FarmCheck) => string[]) => [...new Set(checks.flatMap(read))];
  return {
    farms: checks.filter(({ isDone }) => isDone).length,
    novos: checks.flatMap(({ novos }) => novos),
    semResposta: joinNames(({ semResposta }) => semResposta),
    loginRecusado: joinNames(({ loginRecusado }) => loginRecusado),
    semDesmatamento: checks.some(({ semDesmatamento }) => semDesmatamento),
    semEspaco: checks.some(({ semEspaco }) => semEspaco),
  };
}
