import { newId } from '../../core/newId';
import { logClientError } from '../../platform/errorLog';
import { failureText } from '../../platform/failureText';
import type { FarmAlert, WatchedFarm } from '../farmRecords';
import { saveFarmNews, watchlistOwner } from '../watchlist';
import type { MonitorSources } from './monitorSources';
import {
  deforestationCheck,
  fireCheck,
  miningCheck,
  type SourceAnswer,
  type SourceCheck,
  vegetationCheck,
} from './sourceChecks';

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
