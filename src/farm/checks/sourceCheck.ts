import type { MonitorSources } from '../monitorSources';
import type { FarmAlert, WatchedFarm, WatchedFarmSnapshot } from '../watchlist';

export type FarmNews = Pick<
  FarmAlert,
  'kind' | 'severity' | 'titulo' | 'detalhe' | 'publicadoEm' | 'imagens' | 'local'
>;

/**
 * `failed`: the source gave no answer now; what it said before is none. `login-refused`: it doesn't take the user's
 * account. `not-asked`: it has no part in this farm's check.
 */
export type SourceAnswer =
  'failed' | 'login-refused' | 'not-asked' | { news: FarmNews[]; seen: WatchedFarmSnapshot };

/**
 * One source of a farm's check. What it says is compared with what it said the last time it answered. Of its first
 * answer only what it dates within the days of the risk is news: years of old entries are none.
 */
export interface SourceCheck {
  /** The source's name as the user knows it. */
  source: string;
  logName: string;
  check: (farm: WatchedFarm, sources: MonitorSources) => Promise<SourceAnswer>;
}

/** Behind news of the box around a farm. */
export const mayBeBeside = ' · pode estar num imóvel vizinho';
