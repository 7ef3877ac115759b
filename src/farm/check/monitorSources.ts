import type { WatchedFarm } from '../farmRecords';
import type { DeforestationAlert } from '../mapbiomas/mapbiomasAlerts';

interface DeforestationAnswer {
  alerts: DeforestationAlert[];
  /** The service knows no outline of this property: the alerts are those of the box around it. */
  emVolta?: boolean;
}

/** Sources that a check can do without. Each answers null when it fails, nothing when there was nothing to ask. */
export interface MonitorSources {
  fetchDeter?: (farm: WatchedFarm) => Promise<DeforestationAnswer | 'login-refused' | null | undefined>;
  fetchNdvi?: (farm: WatchedFarm) => Promise<{ ultimo: number } | null | undefined>;
}

/** What they ask with is loaded at the first check. */
export function buildMonitorSources(): MonitorSources {
  return {
    async fetchDeter({ codigo, bbox }) {
      const { loadMapbiomasAccount } = await import('../mapbiomas/mapbiomasAccount');
      if (!(await loadMapbiomasAccount())) return undefined;
      const { fetchDeforestationAlerts, looksLikeCarCode } = await import('../mapbiomas/mapbiomasAlerts');
      if (looksLikeCarCode(codigo)) return fetchDeforestationAlerts({ carCode: codigo });
      const answer = await fetchDeforestationAlerts({ bbox });
      return answer && answer !== 'login-refused' ? { ...answer, emVolta: true } : answer;
    },
    async fetchNdvi({ ring }) {
      if (!ring || ring.length < 4) return undefined;
      const { fetchNdviForRing } = await import('../sources/ndvi');
      const series = await fetchNdviForRing(ring, { isAnew: true });
      return series && { ultimo: series.ultimo };
    },
  };
}
