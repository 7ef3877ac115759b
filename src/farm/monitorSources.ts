import {
  type DeforestationAlert,
  fetchDeforestationAlerts,
  loadMapbiomasAccount,
  looksLikeCarCode,
} from './mapbiomas';
import { fetchNdviForRing } from './ndvi';
import type { WatchedFarm } from './watchlist';

/** Sources that a check can do without. Each answers null when it fails, nothing when there was nothing to ask. */
export interface MonitorSources {
  fetchDeter?: (farm: WatchedFarm) => Promise<{ alerts: DeforestationAlert[] } | null | undefined>;
  fetchNdvi?: (farm: WatchedFarm) => Promise<{ ultimo: number } | null | undefined>;
}

export function buildMonitorSources(): MonitorSources {
  return {
    async fetchDeter({ codigo, bbox }) {
      if (!(await loadMapbiomasAccount())) return undefined;
      return fetchDeforestationAlerts(codigo && looksLikeCarCode(codigo) ? { carCode: codigo } : { bbox });
    },
    async fetchNdvi({ ring }) {
      if (!ring || ring.length < 4) return undefined;
      const series = await fetchNdviForRing(ring);
      return series && { ultimo: series.ultimo };
    },
  };
}
