import { logClientError } from '../platform/errorLog';
import { failureText } from '../platform/failureText';
import type { WatchedFarm } from './farmRecords';
import type { MonitorSources } from './monitorSources';
import type { SourceAnswer, SourceCheck } from './sourceChecks';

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
