import { useEffect, useState } from 'react';
import { recordToolUsage } from '../platform/usageLog';
import { Button } from '../ui/Button';
import styles from './FarmAlertsCenter.module.css';
import { WatchedFarmDossier } from './FarmDossierScreen';
import { FullScreen } from './FullScreen';
import { checkAllWatchedFarms, type FarmCheckSummary } from './farmCheck';
import { type FarmRisk, farmRiskScore } from './farmRisk';
import { MapbiomasConnectCard } from './MapbiomasConnectCard';
import { mapbiomasAttribution } from './mapbiomas';
import { requestMapFlyTo } from './mapFlyTo';
import type { MonitorSources } from './monitorSources';
import { RiskGauge } from './RiskGauge';
import {
  type FarmAlert,
  type FarmAlertKind,
  isFarmChecked,
  lastFarmCheckAt,
  loadFarmAlerts,
  loadWatchedFarms,
  markAllAlertsSeen,
  unwatchFarm,
  type WatchedFarm,
} from './watchlist';

const kinds: Record<FarmAlertKind, [icon: string, label: string]> = {
  desmatamento: ['🌳', 'Desmatamento'],
  queimada: ['🔥', 'Queimadas'],
  mineracao: ['⛏', 'Mineração'],
  ndvi: ['🌱', 'Vegetação'],
  info: ['ℹ️', 'Informação'],
};

const riskBadges: Record<FarmRisk['nivel'], string> = {
  tranquilo: '✓ TUDO OK',
  atencao: 'ATENÇÃO',
  alto: 'RISCO ALTO',
};

const seenAfterMs = 1200;
const shownAlerts = 40;
const hourMs = 3_600_000;

export function relativeTimeText(time: number): string {
  const hours = Math.floor((Date.now() - time) / hourMs);
  // A time ahead of the clock was written while the clock was wrong.
  if (hours === 0 || hours === -1) return 'agora há pouco';
  return hours > 0 && hours < 24 ? `há ${hours} h` : new Date(time).toLocaleDateString('pt-BR');
}

function describeCheck({ farms, novos, semResposta }: FarmCheckSummary): string {
  const result =
    novos.length === 0
      ? `✓ ${farms} fazenda(s) verificada(s) — nenhuma novidade.`
      : `⚠ ${novos.length} alerta(s) novo(s) em ${farms} fazenda(s).`;
  return semResposta.length === 0 ? result : `${result} Sem resposta: ${semResposta.join(', ')}.`;
}

/** Registries without names call every property alike: its code tells it apart. */
function nameFarm({ titulo, sourceLabel, codigo }: WatchedFarm): string {
  return titulo === sourceLabel ? codigo || titulo : titulo;
}

const readStores = () => ({ farms: loadWatchedFarms(), alerts: loadFarmAlerts().reverse() });

interface FarmAlertsCenterProps {
  onClose: () => void;
  monitorSources: MonitorSources;
  /** Opens the map, which goes to the farm asked for. */
  onFlyToFarm?: () => void;
  /** A check asked for here has ended, perhaps after the centre was closed. */
  onChecked?: () => void;
}

/** The watched farms with their risk, what happened on them, and the check on request. */
export function FarmAlertsCenter({ onClose, monitorSources, onFlyToFarm, onChecked }: FarmAlertsCenterProps) {
  const [{ farms, alerts }, setStores] = useState(readStores);
  const [isChecking, setIsChecking] = useState(false);
  const [result, setResult] = useState('');
  const [dossierOf, setDossierOf] = useState<WatchedFarm>();
  const reload = () => setStores(readStores());
  const lastCheck = lastFarmCheckAt(farms);

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, with what it opened with
  useEffect(() => {
    recordToolUsage('home', 'farm_alerts_center', 'open', {
      label: 'Central de alertas',
      metadata: { farms: farms.length, unseen: alerts.filter(({ seen }) => seen !== true).length },
    });
    const timer = setTimeout(markAllAlertsSeen, seenAfterMs);
    return () => clearTimeout(timer);
  }, []);

  const runAlertsCheckNow = async () => {
    if (isChecking) return;
    setIsChecking(true);
    setResult('');
    recordToolUsage('home', 'farm_alerts_check', 'run', { label: 'Verificar fazendas agora' });
    try {
      const summary = await checkAllWatchedFarms(monitorSources);
      reload();
      setResult(describeCheck(summary));
    } catch {
      setResult('Não foi possível verificar agora — tente com internet.');
    } finally {
      setIsChecking(false);
      onChecked?.();
    }
  };

  const flyTo = (farm: WatchedFarm) => {
    requestMapFlyTo(farm.center);
    onFlyToFarm?.();
  };
  const remove = (farm: WatchedFarm) => {
    unwatchFarm(farm.id);
    reload();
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
        variant="primary"
        block
        disabled={isChecking || farms.length === 0}
        onClick={() => void runAlertsCheckNow()}
      >
        {isChecking ? 'Verificando fontes oficiais…' : '⟳ Verificar agora'}
      </Button>
      <p role="status" className={styles.result}>
        {result}
      </p>
      {farms.length === 0 && <NoFarms />}
      {farms.map((farm) => (
        <FarmCard
          key={farm.id}
          farm={farm}
          alerts={alerts}
          onRemove={() => remove(farm)}
          onOpenDossier={() => setDossierOf(farm)}
          onFlyTo={onFlyToFarm && (() => flyTo(farm))}
        />
      ))}
      {alerts.length > 0 && <h2 className={styles.heading}>Alertas recentes</h2>}
      {alerts.slice(0, shownAlerts).map((alert) => (
        <AlertCard key={alert.id} alert={alert} farm={farms.find(({ id }) => id === alert.farmId)} />
      ))}
      <MapbiomasConnectCard />
      <p className={styles.sources}>
        Fontes: ANM/SIGMINE (diária) · INPE TerraBrasilis (queimadas) · INPE Brazil Data Cube (NDVI) ·{' '}
        {mapbiomasAttribution} A verificação roda no seu aparelho — os dados das suas fazendas não são
        enviados a nenhum servidor do Velunor.
      </p>
      {dossierOf && <WatchedFarmDossier farm={dossierOf} onClose={() => setDossierOf(undefined)} />}
    </FullScreen>
  );
}

function NoFarms() {
  return (
    <div className={styles.none}>
      <strong>Nenhuma fazenda vigiada ainda</strong>
      <p>
        Abra o satélite, toque num imóvel → <mark>Dossiê completo</mark> → <mark>🔔 Monitorar</mark>. A cada
        abertura do app, o Velunor confere desmatamento, queimadas e novos processos de mineração sobre ela.
      </p>
    </div>
  );
}

interface FarmCardProps {
  farm: WatchedFarm;
  alerts: readonly FarmAlert[];
  onRemove: () => void;
  onOpenDossier: () => void;
  onFlyTo?: () => void;
}

function FarmCard({ farm, alerts, onRemove, onOpenDossier, onFlyTo }: FarmCardProps) {
  const risk = farmRiskScore(farm.id, alerts);
  const nivel = !isFarmChecked(farm) && risk.score === 0 ? undefined : risk.nivel;
  return (
    <section className={`${styles.farm} ${nivel ? styles[nivel] : ''}`}>
      <div className={styles.farmHead}>
        <h2 className={styles.farmName}>{nameFarm(farm)}</h2>
        <button
          type="button"
          className={styles.remove}
          aria-label={`Parar de monitorar ${nameFarm(farm)}`}
          onClick={onRemove}
        >
          ✕
        </button>
      </div>
      <div className={styles.farmFacts}>
        <RiskGauge score={risk.score} nivel={nivel} />
        <div className={styles.farmText}>
          <p className={styles.soft}>
            {farm.sourceLabel}
            {typeof farm.areaHa === 'number' && ` · ${farm.areaHa.toFixed(1)} ha`}
          </p>
          <span className={styles.badge}>{nivel ? riskBadges[nivel] : 'AINDA NÃO VERIFICADA'}</span>
        </div>
      </div>
      <div className={styles.farmWays}>
        {onFlyTo && (
          <button type="button" onClick={onFlyTo}>
            🛰 VER NO MAPA
          </button>
        )}
        <button type="button" aria-label={`Abrir dossiê de ${nameFarm(farm)}`} onClick={onOpenDossier}>
          📋 DOSSIÊ
        </button>
      </div>
      {nivel && <p className={styles.soft}>{risk.motivos.join(' · ')}</p>}
    </section>
  );
}

function AlertCard({ alert, farm }: { alert: FarmAlert; farm?: WatchedFarm }) {
  const [icon, label] = kinds[alert.kind] ?? kinds.info;
  const pictures = [
    [alert.imagens?.antes, 'ANTES', 'Satélite antes do desmatamento'],
    [alert.imagens?.depois, 'DEPOIS', 'Satélite depois do desmatamento'],
  ].filter(([address]) => address);
  return (
    <article className={`${styles.alert} ${styles[`alert-${alert.severity}`] ?? ''}`}>
      <div className={styles.alertHead}>
        <h3>
          {icon} {alert.titulo}
        </h3>
        <time>{relativeTimeText(alert.detectedAt)}</time>
      </div>
      <p>{alert.detalhe}</p>
      {pictures.length > 0 && (
        <div className={styles.pictures}>
          {pictures.map(([address, caption, description]) => (
            <figure key={caption}>
              <img src={address} alt={description} loading="lazy" />
              <figcaption>{caption}</figcaption>
            </figure>
          ))}
        </div>
      )}
      <p className={styles.alertFarm}>
        {farm ? nameFarm(farm) : 'Fazenda removida'} · {label}
      </p>
    </article>
  );
}
