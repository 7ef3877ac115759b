import type { FarmAlert, WatchedFarm, WatchedFarmSnapshot } from '../farmRecords';
import type { MonitorSources } from '../monitorSources';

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
 * One source of a farm's check. Its answer is compared with the one before. When it answers for the first time, only
 * entries dated within the days that count for the risk are news, and not years of old ones.
 */
export interface SourceCheck {
  /** The source's name as the user knows it. */
  source: string;
  logName: string;
  check: (farm: WatchedFarm, sources: MonitorSources) => Promise<SourceAnswer>;
}

/** Said behind news that are of the box around a farm. */
export const mayBeBeside = ' · pode estar num imóvel vizinho';
