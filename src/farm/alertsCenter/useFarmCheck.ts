import { useState } from 'react';
import { isOnline } from '../../platform/connectivity';
import { isFieldMode } from '../../platform/fieldMode';
import { recordToolUsage } from '../../platform/usageLog';
import { checkAllWatchedFarms } from '../check/farmCheck';
import type { MonitorSources } from '../check/monitorSources';
import type { FarmAlert } from '../farmRecords';
import { describeCheck } from '../farmTexts';
import { loadFarmAlerts, loadWatchedFarms } from '../watchlist';

const readStores = () => ({ farms: loadWatchedFarms(), alerts: loadFarmAlerts().reverse() });

const dropKnown = (alerts: readonly FarmAlert[], known: readonly FarmAlert[]) =>
  alerts.filter(({ id }) => known.every((other) => other.id !== id));

function adviseAfterFailure(): string {
  if (isFieldMode()) return 'desative o modo campo do mapa.';
  return isOnline() ? 'nenhuma fonte respondeu. Tente de novo mais tarde.' : 'tente com internet.';
}

/** The watched farms and their alerts, newest first, with the check on request and what came of it. */
export function useFarmCheck(sources: MonitorSources, onChecked?: () => void) {
  const [{ farms, alerts }, setStores] = useState(readStores);
  const [isChecking, setIsChecking] = useState(false);
  const [checkCount, setCheckCount] = useState(0);
  const [result, setResult] = useState('');
  /** Fifty farms take some minutes. */
  const [progress, setProgress] = useState('');

  const runAlertsCheckNow = async () => {
    if (isChecking) return;
    setIsChecking(true);
    setResult('');
    setProgress('');
    recordToolUsage('home', 'farm_alerts_check', 'run', { label: 'Verificar fazendas agora' });
    try {
      const summary = await checkAllWatchedFarms(sources, {
        onProgress: (done, all) => setProgress(all > 1 ? `${done + 1} de ${all}` : ''),
      });
      const stores = readStores();
      // Alerts for which the device had no room are shown all the same.
      const found = [...dropKnown(summary.novos, stores.alerts), ...stores.alerts];
      setStores({ ...stores, alerts: found });
      // Also those that the check at the program's start has just found: this list hasn't shown them yet.
      setResult(describeCheck({ ...summary, novos: dropKnown(found, alerts) }));
    } catch {
      setResult(`Não foi possível verificar agora — ${adviseAfterFailure()}`);
    } finally {
      setIsChecking(false);
      setCheckCount((count) => count + 1);
      onChecked?.();
    }
  };
  const reload = () => {
    setStores(readStores());
    setResult('');
  };
  return { farms, alerts, isChecking, progress, checkCount, result, runAlertsCheckNow, reload };
}
