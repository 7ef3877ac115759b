import { isOnline } from '../platform/connectivity';
import { logClientError } from '../platform/errorLog';
import { isFieldMode } from '../platform/fieldMode';
import { holdWindowLock } from '../platform/windowLock';
import { deforestationCheck } from './checks/deforestationCheck';
import { fireCheck } from './checks/fireCheck';
import { miningCheck } from './checks/miningCheck';
import type { SourceAnswer, SourceCheck } from './checks/sourceCheck';
import { vegetationCheck } from './checks/vegetationCheck';
import type { MonitorSources } from './monitorSources';
import {
  type FarmAlert,
  isFarmChecked,
  loadWatchedFarms,
  newAlertId,
  saveFarmNews,
  type WatchedFarm,
  watchlistOwner,
} from './watchlist';

/** Asked one after the other, in this order. */
const sourceChecks: readonly SourceCheck[] = [miningCheck, fireCheck, deforestationCheck, vegetationCheck];

export interface FarmCheckSummary {
  /** Farms of which at least one source said something now. */
  farms: number;
  /** In the order raised. */
  novos: FarmAlert[];
  /** Names of the sources that gave no answer for some farm. */
  semResposta: string[];
  /** Names of the sources that don't take the user's login. */
  loginRecusado: string[];
  /** Clearings weren't looked for: the user has no account at the alerts service. */
  semDesmatamento: boolean;
  /** The device had no room for what was learned: the next check learns it again. */
  semEspaco: boolean;
}

/** The result for one farm, which counts as checked only where a source answered. */
type FarmCheck = Omit<FarmCheckSummary, 'farms'> & { isDone: boolean };

const emptyFindings = (): Omit<FarmCheckSummary, 'farms'> => ({
  novos: [],
  semResposta: [],
  loginRecusado: [],
  semDesmatamento: false,
  semEspaco: false,
});

/** A source that takes this long to fail keeps silent: asking it for fifty farms more would take half an hour. */
const silenceMs = 10_000;

/** Sources that are not asked for the other farms, with what they said to the first. */
type GivenUp = Map<string, 'failed' | 'login-refused'>;

/**
 * Compares what the sources say with what they said before; keeps both the news and what was said. Stops when another
 * user signs in.
 */
export async function checkWatchedFarm(
  farm: WatchedFarm,
  sources: MonitorSources = {},
  givenUp: GivenUp = new Map(),
): Promise<FarmCheck> {
  const owner = watchlistOwner();
  const snapshot = { ...farm.snapshot };
  const check: FarmCheck = { isDone: false, ...emptyFindings() };
  for (const sourceCheck of sourceChecks) {
    const { source } = sourceCheck;
    const answer = givenUp.get(source) ?? (await askSource(sourceCheck, farm, sources, givenUp));
    if (watchlistOwner() !== owner) return { ...check, isDone: false, novos: [] };
    if (answer === 'failed') check.semResposta.push(source);
    else if (answer === 'login-refused') check.loginRecusado.push(source);
    else if (answer === 'not-asked') check.semDesmatamento ||= sourceCheck === deforestationCheck;
    else {
      const facts = { farmId: farm.id, detectedAt: Date.now(), seen: false };
      check.novos.push(...answer.news.map((news) => ({ id: newAlertId(), ...news, ...facts })));
      Object.assign(snapshot, answer.seen);
      check.isDone = true;
    }
  }
  if (check.isDone) {
    const now = Date.now();
    const learned = {
      lastCheckAt: now,
      snapshot: { ...snapshot, atualizadoEm: now },
      semResposta: [...check.semResposta, ...check.loginRecusado],
      semDesmatamento: check.semDesmatamento,
    };
    check.semEspaco = !saveFarmNews(farm.id, learned, check.novos);
  }
  return check;
}

async function askSource(
  { source, logName, check }: SourceCheck,
  farm: WatchedFarm,
  sources: MonitorSources,
  givenUp: GivenUp,
): Promise<SourceAnswer> {
  const askedAt = performance.now();
  try {
    const answer = await check(farm, sources);
    const isSilent = answer === 'failed' && performance.now() - askedAt > silenceMs;
    if (isSilent || answer === 'login-refused') givenUp.set(source, answer);
    return answer;
  } catch (error) {
    logClientError(`watchlist: ${logName} falhou (${(error as Error)?.message ?? error})`);
    return 'failed';
  }
}

interface RunningCheck {
  owner: string;
  isOfAll: boolean;
  givenUp: GivenUp;
  summary: Promise<FarmCheckSummary>;
}

let running: RunningCheck | undefined;

interface CheckOptions {
  /** Leaves out farms of which everything was heard within the last hour. */
  onlyDue?: boolean;
  /** Hears before each farm how many are done; not from a check that ran already. */
  onProgress?: (done: number, all: number) => void;
}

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
  if (running?.owner === owner && (running.isOfAll || onlyDue)) return running.summary;
  const before = running;
  const givenUp: GivenUp = new Map();
  const started: RunningCheck = {
    owner,
    isOfAll: !onlyDue,
    givenUp,
    summary: Promise.resolve(before?.summary.catch(() => {}))
      .then(() => {
        // A source that kept silent for one farm is not waited for again.
        for (const [source, answer] of before?.givenUp ?? []) {
          if (answer === 'failed') givenUp.set(source, answer);
        }
        return checkFarms(sources, options, givenUp);
      })
      .finally(() => {
        if (running === started) running = undefined;
      }),
  };
  running = started;
  return started.summary;
}

/** With what another window may have learned of the farm just before; nothing when it isn't watched any more. */
async function checkInTurn(
  farmId: string,
  sources: MonitorSources,
  givenUp: GivenUp,
): Promise<FarmCheck | undefined> {
  const release = await holdWindowLock('velunor-farm-check', { wait: true });
  try {
    const farm = loadWatchedFarms().find(({ id }) => id === farmId);
    return farm && (await checkWatchedFarm(farm, sources, givenUp));
  } finally {
    release?.();
  }
}

const dueAfterMs = 3_600_000;

function isDue(farm: WatchedFarm): boolean {
  const ageMs = Date.now() - (farm.lastCheckAt ?? 0);
  return !isFarmChecked(farm) || !!farm.semResposta?.length || ageMs < 0 || ageMs > dueAfterMs;
}

async function checkFarms(
  sources: MonitorSources,
  { onlyDue, onProgress }: CheckOptions,
  givenUp: GivenUp,
): Promise<FarmCheckSummary> {
  if (isFieldMode() || !isOnline()) throw new Error('Nothing can be asked of the network.');
  const owner = watchlistOwner();
  const watched = loadWatchedFarms().filter((farm) => !onlyDue || isDue(farm));
  const summary: FarmCheckSummary = { farms: 0, ...emptyFindings() };
  for (const [done, { id }] of watched.entries()) {
    if (watchlistOwner() !== owner) break;
    onProgress?.(done, watched.length);
    const check = await checkInTurn(id, sources, givenUp);
    if (!check) continue;
    if (check.isDone) summary.farms += 1;
    summary.novos.push(...check.novos);
    summary.semResposta = joinNames(summary.semResposta, check.semResposta);
    summary.loginRecusado = joinNames(summary.loginRecusado, check.loginRecusado);
    summary.semDesmatamento ||= check.semDesmatamento;
    summary.semEspaco ||= check.semEspaco;
  }
  if (summary.farms === 0 && summary.semResposta.length > 0) throw new Error('No source answered.');
  return summary;
}

const joinNames = (names: string[], more: string[]) => [...new Set([...names, ...more])];
