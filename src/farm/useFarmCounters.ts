import { useCallback, useEffect, useState } from 'react';
import { isOnline } from '../platform/connectivity';
import { farmRiskScore } from './farmRisk';
import { countUnseenAlerts, isFarmChecked, loadWatchedFarms } from './watchlist';

interface FarmCounters {
  farms: number;
  unseen: number;
  /** Farms that can't be given an all-clear yet. */
  unchecked: number;
  /** Farms on which much has happened lately, also when their alerts have been seen. */
  atRisk: number;
}

const checkDelayMs = 6000;

function readFarmCounters(): FarmCounters {
  const farms = loadWatchedFarms();
  const unchecked = farms.filter((farm) => !isFarmChecked(farm)).length;
  const atRisk = farms.filter(({ id }) => farmRiskScore(id).nivel === 'alto').length;
  return { farms: farms.length, unseen: countUnseenAlerts(), unchecked, atRisk };
}

/** What the first screen says of the watched farms; they are checked a moment after it is shown. */
export function useFarmCounters(): [FarmCounters, refresh: () => void] {
  const [counters, setCounters] = useState(readFarmCounters);
  const refresh = useCallback(() => setCounters(readFarmCounters()), []);
  useEffect(() => {
    const { farms } = readFarmCounters();
    void import('./monitorReminder').then(({ scheduleFarmReminder }) => scheduleFarmReminder(farms));
    if (farms === 0) return;
    let isShown = true;
    const timer = setTimeout(async () => {
      if (!isOnline()) return;
      try {
        const [{ checkAllWatchedFarms }, { buildMonitorSources }] = await Promise.all([
          import('./farmCheck'),
          import('./monitorSources'),
        ]);
        await checkAllWatchedFarms(buildMonitorSources());
      } catch {
        // The tile stays as it was; the alerts centre says more when asked.
      }
      if (isShown) refresh();
    }, checkDelayMs);
    return () => {
      isShown = false;
      clearTimeout(timer);
    };
  }, [refresh]);
  return [counters, refresh];
}
