import { useCallback, useEffect, useState } from 'react';
import { countOf } from '../core/format/format';
import { hasBackend } from '../platform/backend/backend';
import { isOnline } from '../platform/network/connectivity';
import { getUserScope } from '../platform/store/userScope';
import { type FarmVerdict, farmRiskScore, judgeFarm } from './check/farmRisk';
import { countUnseenAlerts, loadFarmAlerts, loadWatchedFarms } from './watchlist';

/** What the first screen says of the watched farms; they are checked a moment after it is shown. */
export function useFarmCounters(): [FarmCounters, refresh: () => void] {
  const [counters, setCounters] = useState(readFarmCounters);
  const refresh = useCallback(() => setCounters(readFarmCounters()), []);
  useEffect(() => {
    const farms = loadWatchedFarms().length;
    void import('./monitorReminder').then(({ scheduleFarmReminder }) => scheduleFarmReminder(farms));
    // Signed out, the last user's farms are still there, but not to be asked about with his login.
    const isSignedOut = hasBackend() && getUserScope() === null;
    if (farms === 0 || isSignedOut) return;
    let isShown = true;
    const timer = setTimeout(async () => {
      if (!isOnline()) return;
      try {
        const [{ checkAllWatchedFarms }, { buildMonitorSources }] = await Promise.all([
          import('./check/farmCheck'),
          import('./check/monitorSources'),
        ]);
        await checkAllWatchedFarms(buildMonitorSources(), { onlyDue: true });
      } catch {
        // After a failure the tile stays as it was; the alerts centre tells more.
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

interface FarmCounters {
  farms: number;
  unseen: number;
  /** Farms on which much has happened lately, also when their alerts have been seen. */
  atRisk: number;
  /** Farms on which something has. */
  alerted: number;
  /** Farms that can't be given an all-clear. */
  unclear: number;
  /** Farms without alerts on which nobody looks for clearings. */
  unwatched: number;
}

const checkDelayMs = 6000;

/** The line under "Minhas Fazendas". */
export function describeFarms({ farms, unseen, atRisk, alerted, unclear, unwatched }: FarmCounters): string {
  if (farms === 0) return 'Vigie desmatamento, queimadas e mineração — grátis';
  if (unseen > 0) return `${countOf(unseen, 'alerta novo', 'alertas novos')} nas suas fazendas!`;
  const states: [number, string][] = [
    [atRisk, `${atRisk} em risco alto`],
    [alerted, `${alerted} em atenção`],
    [unclear, 'verificação pendente'],
    [unwatched, 'desmatamento não verificado'],
  ];
  const state = states.find(([count]) => count > 0)?.[1] ?? 'tudo tranquilo';
  return `${countOf(farms, 'fazenda vigiada', 'fazendas vigiadas')} · ${state}`;
}

function readFarmCounters(): FarmCounters {
  const alerts = loadFarmAlerts();
  const verdicts = loadWatchedFarms().map((farm) => judgeFarm(farm, farmRiskScore(farm.id, alerts)));
  const count = (...wanted: FarmVerdict[]) => verdicts.filter((verdict) => wanted.includes(verdict)).length;
  return {
    farms: verdicts.length,
    unseen: countUnseenAlerts(),
    atRisk: count('alto'),
    alerted: count('atencao'),
    unclear: count('nao-verificada', 'em-parte', 'antiga'),
    unwatched: count('sem-desmatamento'),
  };
}
