import { useEffect, useState } from 'react';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { isOnline } from '../../platform/network/connectivity';
import { isFieldMode } from '../../platform/network/fieldMode';
import { Button } from '../../ui/Button';
import { checkAllWatchedFarms } from '../check/farmCheck';
import type { MonitorSources } from '../check/monitorSources';
import { WatchedFarmDossier } from '../dossier/screen/FarmDossierScreen';
import { farmMapFeatures } from '../farmFeatures';
import type { FarmAlert, WatchedFarm } from '../farmRecords';
import { describeCheck, nameFarm, relativeTimeText } from '../farmTexts';
import { MapbiomasConnectCard } from '../mapbiomas/MapbiomasConnectCard';
import { mapbiomasAttribution } from '../mapbiomas/mapbiomasAlerts';
import { requestMapFlyTo } from '../mapFlyTo';
import { lastFarmCheckAt, loadFarmAlerts, loadWatchedFarms, markAllAlertsSeen } from '../watchlist';
import styles from './FarmAlertsCenter.module.css';
import { AlertCard, FarmCard } from './FarmCards';
import { FullScreen } from './FullScreen';
import { StopWatchingDialog } from './StopWatchingDialog';

const seenAfterMs = 1200;
const shownAlerts = 40;

interface FarmAlertsCenterProps {
  onClose: () => void;
  monitorSources: MonitorSources;
  /** Opens the map with what it shall show; with nothing to find a farm there. */
  onShowOnMap?: (features: PublicFeature[]) => void;
  /** A check asked for here has ended, perhaps after the centre was closed. */
  onChecked?: () => void;
}

/** The watched farms with their risk, what happened on them, and the check on request. */
export function FarmAlertsCenter({ onClose, monitorSources, onShowOnMap, onChecked }: FarmAlertsCenterProps) {
  const check = useFarmCheck(monitorSources, onChecked);
  const { farms, alerts, isChecking } = check;
  const [dossierOf, setDossierOf] = useState<WatchedFarm>();
  const [leaving, setLeaving] = useState<WatchedFarm>();
  const lastCheck = lastFarmCheckAt(farms);

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, with what it opened with
  useEffect(() => {
    recordToolUsage('home', 'farm_alerts_center', 'open', {
      label: 'Central de alertas',
      metadata: { farms: farms.length, unseen: alerts.filter(({ seen }) => seen !== true).length },
    });
  }, []);
  // Alerts count as seen here, also those that a check brings while the list is open, or the first screen would
  // announce them as new.
  useEffect(() => {
    if (alerts.every(({ seen }) => seen)) return;
    const timer = setTimeout(markAllAlertsSeen, seenAfterMs);
    return () => clearTimeout(timer);
  }, [alerts]);

  const showOnMap = (farm: WatchedFarm) => {
    // Of an old record nothing but its middle may be known.
    if (!farm.outline && !farm.ring) requestMapFlyTo(farm.center);
    onShowOnMap?.(farmMapFeatures(farm, alerts));
  };

  return (
    <FullScreen
      overline="Monitoramento"
      title="🔔 Minhas Fazendas"
      note={`${farms.length} vigiada(s)${lastCheck === null ? '' : ` · verificado ${relativeTimeText(lastCheck)}`} · alertas no aparelho, sem servidor`}
      closeLabel="Fechar central de alertas"
      onClose={onClose}
    >
      <Button
        variant={farms.length === 0 ? undefined : 'primary'}
        block
        disabled={isChecking || farms.length === 0}
        onClick={() => void check.runAlertsCheckNow()}
      >
        {isChecking ? `Verificando fontes oficiais… ${check.progress}` : '⟳ Verificar agora'}
      </Button>
      <p role="status" className={styles.result}>
        {check.result}
      </p>
      {farms.length === 0 && <NoFarms onOpenMap={onShowOnMap && (() => onShowOnMap([]))} />}
      {farms.map((farm) => (
        <FarmCard
          key={farm.id}
          farm={farm}
          alerts={alerts}
          onRemove={() => setLeaving(farm)}
          onOpenDossier={() => setDossierOf(farm)}
          onShowOnMap={onShowOnMap && (() => showOnMap(farm))}
        />
      ))}
      {alerts.length > 0 && <h2 className={styles.heading}>Alertas recentes</h2>}
      {alerts.slice(0, shownAlerts).map((alert) => (
        <AlertCard key={alert.id} alert={alert} farm={farms.find(({ id }) => id === alert.farmId)} />
      ))}
      {/* The last result asked for the account. */}
      <MapbiomasConnectCard checkCount={check.checkCount} onConnected={check.reload} />
      <p className={styles.sources}>
        Fontes: ANM/SIGMINE (diária) · INPE TerraBrasilis (queimadas) · INPE Brazil Data Cube (NDVI) ·{' '}
        {mapbiomasAttribution} A verificação roda no seu aparelho — os dados das suas fazendas não são
        enviados a nenhum servidor do Velunor.
      </p>
      {leaving && (
        <StopWatchingDialog
          farm={{ id: leaving.id, name: nameFarm(leaving) }}
          onClose={() => setLeaving(undefined)}
          onStopped={() => {
            setLeaving(undefined);
            check.reload();
          }}
        />
      )}
      {dossierOf && <WatchedFarmDossier farm={dossierOf} onClose={() => setDossierOf(undefined)} />}
    </FullScreen>
  );
}

function NoFarms({ onOpenMap }: { onOpenMap?: () => void }) {
  return (
    <div className={styles.none}>
      <strong>Nenhuma fazenda vigiada ainda</strong>
      <p>
        Abra o satélite, toque num imóvel → <mark>Dossiê completo</mark> → <mark>🔔 Monitorar</mark>. A cada
        abertura do app, o Velunor confere queimadas e novos processos de mineração no imóvel — e o
        desmatamento, com a sua conta gratuita do MapBiomas Alerta.
      </p>
      {onOpenMap && (
        <Button variant="primary" block onClick={onOpenMap}>
          🛰 Abrir o satélite
        </Button>
      )}
    </div>
  );
}

const readStores = () => ({ farms: loadWatchedFarms(), alerts: loadFarmAlerts().reverse() });

const dropKnown = (alerts: readonly FarmAlert[], known: readonly FarmAlert[]) =>
  alerts.filter(({ id }) => known.every((other) => other.id !== id));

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

function adviseAfterFailure(): string {
  if (isFieldMode()) return 'desative o modo campo do mapa.';
  return isOnline() ? 'nenhuma fonte respondeu. Tente de novo mais tarde.' : 'tente com internet.';
}
