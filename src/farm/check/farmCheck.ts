import { hourMs, isYoungerThan } from '../../core/dates';
import { newId } from '../../core/newId';
import { logClientError } from '../../platform/logs/errorLog';
import { failureText } from '../../platform/logs/failureText';
import { mayUseNetwork } from '../../platform/network/fieldMode';
import { holdWindowLock } from '../../platform/store/windowRecords';
import type { FarmAlert, WatchedFarm } from '../farmRecords';
import { loadWatchedFarms, saveFarmNews, watchlistOwner } from '../watchlist';
import { isFarmChecked } from './farmRisk';
import type { MonitorSources } from './monitorSources';
import {
  deforestationCheck,
  fireCheck,
  miningCheck,
  type SourceAnswer,
  type SourceCheck,
  vegetationCheck,
} from './sourceChecks';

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

/** Asked one after the other, in this order. */
const sourceChecks: readonly SourceCheck[] = [miningCheck, fireCheck, deforestationCheck, vegetationCheck];

/** What a check found out, of one farm or of many. */
export interface FarmFindings {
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

/** A farm counts as checked only where a source answered. */
export interface FarmCheck extends FarmFindings {
  isDone: boolean;
}

interface HeardSource {
  sourceCheck: SourceCheck;
  answer: SourceAnswer;
  heardAt: number;
}

/**
 * Compares what the sources say with what they said before; keeps both the news and what was said. Stops when another
 * user signs in.
 */
export async function checkWatchedFarm(farm: WatchedFarm, asker: SourceAsker): Promise<FarmCheck> {
  const owner = watchlistOwner();
  const heard: HeardSource[] = [];
  for (const sourceCheck of sourceChecks) {
    const answer = await asker.ask(sourceCheck, farm);
    if (watchlistOwner() !== owner) return { ...summarize(farm, heard), isDone: false, novos: [] };
    heard.push({ sourceCheck, answer, heardAt: Date.now() });
  }
  const check = summarize(farm, heard);
  return check.isDone ? { ...check, semEspaco: !keepLearned(farm, heard, check) } : check;
}

function summarize(farm: WatchedFarm, heard: readonly HeardSource[]): FarmCheck {
  const listSources = (wanted: SourceAnswer) =>
    heard.filter(({ answer }) => answer === wanted).map(({ sourceCheck }) => sourceCheck.source);
  return {
    isDone: heard.some(({ answer }) => typeof answer === 'object'),
    novos: heard.flatMap(({ answer, heardAt }) => {
      const news = typeof answer === 'object' ? answer.news : [];
      const facts = { farmId: farm.id, detectedAt: heardAt, seen: false };
      return news.map((one) => ({ id: newId('al'), ...one, ...facts }));
    }),
    semResposta: listSources('failed'),
    loginRecusado: listSources('login-refused'),
    semDesmatamento: listSources('not-asked').includes(deforestationCheck.source),
    semEspaco: false,
  };
}

/** False when the device has no room for it. */
function keepLearned(farm: WatchedFarm, heard: readonly HeardSource[], check: FarmCheck): boolean {
  const now = Date.now();
  const seen = heard.map(({ answer }) => (typeof answer === 'object' ? answer.seen : {}));
  const learned = {
    lastCheckAt: now,
    snapshot: { ...Object.assign({}, farm.snapshot, ...seen), atualizadoEm: now },
    semResposta: [...check.semResposta, ...check.loginRecusado],
    semDesmatamento: check.semDesmatamento,
  };
  return saveFarmNews(farm.id, learned, check.novos);
}

/** A source that takes this long to fail keeps silent: asking it for fifty farms more would take half an hour. */
const silenceMs = 10_000;

export interface SourceAsker {
  ask: (sourceCheck: SourceCheck, farm: WatchedFarm) => Promise<SourceAnswer>;
  /** Names of the sources that kept silent. */
  listSilent: () => string[];
}

/**
 * Asks the sources for one farm after the other. One that keeps silent or refuses the login isn't asked again; `silent`
 * names those of which that is known from the start. Never fails.
 */
export function createSourceAsker(sources: MonitorSources, silent: readonly string[] = []): SourceAsker {
  const givenUp = new Map<string, 'failed' | 'login-refused'>(silent.map((source) => [source, 'failed']));

  async function askNow({ source, logName, check }: SourceCheck, farm: WatchedFarm): Promise<SourceAnswer> {
    const askedAt = performance.now();
    try {
      const answer = await check(farm, sources);
      const isSilent = answer === 'failed' && performance.now() - askedAt > silenceMs;
      if (isSilent || answer === 'login-refused') givenUp.set(source, answer);
      return answer;
    } catch (error) {
      logClientError(`watchlist: ${logName} falhou (${failureText(error)})`);
      return 'failed';
    }
  }

  return {
    ask: async (sourceCheck, farm) => givenUp.get(sourceCheck.source) ?? askNow(sourceCheck, farm),
    listSilent: () => [...givenUp].flatMap(([source, answer]) => (answer === 'failed' ? source : [])),
  };
}
