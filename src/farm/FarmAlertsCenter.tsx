/*
 * Shows the watched farms and their alerts from the stores on the device, and runs a new check on
 * request. Both lists are held as one snapshot, read at mount, after a check and after a farm is
 * removed, so cards and alerts come from the same reading. A check goes through
 * `checkAllWatchedFarms`, then the stores are read again, and the difference from what was on
 * screen becomes the result text. The cards derive their risk and badge from the snapshot on each
 * render and keep no state. Dialog and dossier open over the list while a farm is set for them.
 */
import { useEffect, useState } from 'react';
import { formatDecimal } from '../core/format';
import type { PublicFeature } from '../core/publicFeature';
import { isOnline } from '../platform/connectivity';
import { recordToolUsage } from '../platform/usageLog';
import { Button } from '../ui/Button';
import styles from './FarmAlertsCenter.module.css';
import { WatchedFarmDossier } from './FarmDossierScreen';
import { FullScreen } from './FullScreen';
import { checkAllWatchedFarms, type FarmCheckSummary } from './farmCheck';
import { farmMapFeatures } from './farmFeatures';
import { type FarmVerdict, farmRiskScore, judgeFarm } from './farmRisk';
import { nameFarm } from './farmTexts';
import { MapbiomasConnectCard } from './MapbiomasConnectCard';
import { mapbiomasAttribution } from './mapbiomas';
import { requestMapFlyTo } from './mapFlyTo';
import type { MonitorSources } from './monitorSources';
import { RiskGauge } from './RiskGauge';
import { StopWatchingDialog } from './StopWatchingDialog';
import {
  type FarmAlert,
  type FarmAlertKind,
  lastFarmCheckAt,
  loadFarmAlerts,
  loadWatchedFarms,
  markAllAlertsSeen,
  type WatchedFarm,
} from './watchlist';

/**
 * `info` also serves as the fallback in `AlertCard` for a kind that is not listed here.
 */
const kinds: Record<FarmAlertKind, [icon: string, label: string]> = {
  desmatamento: ['🌳', 'Desmatamento'],
  queimada: ['🔥', 'Queimadas'],
  mineracao: ['⛏', 'Mineração'],
  ndvi: ['🌱', 'Vegetação'],
  info: ['ℹ️', 'Informação'],
};

/**
 * The record type demands a text for each verdict, so a new verdict does not compile until it has
 * one here.
 */
const badges: Record<FarmVerdict, string> = {
  tranquilo: '✓ TUDO OK',
  atencao: 'ATENÇÃO',
  alto: 'RISCO ALTO',
  'nao-verificada': 'AINDA NÃO VERIFICADA',
  'em-parte': 'VERIFICADA EM PARTE',
  antiga: 'SEM VERIFICAÇÃO RECENTE',
};

const seenAfterMs = 1200;
/**
 * Cuts the list of recent alerts alone; the risk on the farm cards is still worked out from all of
 * them.
 */
const shownAlerts = 40;
const hourMs = 3_600_000;

export function relativeTimeText(time: number): string {
  // Rounding down puts a time up to one hour ahead at -1: 30 minutes ahead is -0.5 and becomes -1.
  // Five hours ago gives "há 5 h"; from 24 hours on, or further ahead than an hour, the date is
  // shown.
  const hours = Math.floor((Date.now() - time) / hourMs);
  // A time ahead of the clock was written while the clock was wrong.
  if (hours === 0 || hours === -1) return 'agora há pouco';
  return hours > 0 && hours < 24 ? `há ${hours} h` : new Date(time).toLocaleDateString('pt-BR');
}

/** What a check found, and of what it heard nothing: only a whole one is an all-clear. */
export function describeCheck(summary: FarmCheckSummary): string {
  const { farms, novos, semResposta, loginRecusado, semEspaco } = summary;
  // A source that refused the login counts as unheard, just like one that did not answer.
  const isWhole = semResposta.length + loginRecusado.length === 0;
  // The first three exclude each other, so one of them opens the text. With 2 farms, nothing new
  // and one silent source, it says that both were checked in part and then names the source; the ✓
  // sentence is left out.
  const sentences = [
    novos.length > 0 && `⚠ ${novos.length} alerta(s) novo(s) em ${farms} fazenda(s).`,
    novos.length === 0 && isWhole && `✓ ${farms} fazenda(s) verificada(s) — nenhuma novidade.`,
    novos.length === 0 &&
      !isWhole &&
      `${farms} fazenda(s) verificada(s) em parte: nenhuma novidade até aqui.`,
    semResposta.length > 0 && `Sem resposta: ${semResposta.join(', ')}.`,
    ...loginRecusado.map((source) => `${source} recusou o seu login: entre de novo abaixo.`),
    semEspaco && 'O aparelho está sem espaço para guardar o resultado: libere espaço e verifique de novo.',
  ];
  // Conditions that did not hold left `false` or `undefined` in the list, which would otherwise be
  // printed as words.
  return sentences.filter(Boolean).join(' ');
}

/**
 * Turned round so that what was stored last comes first; the cut at `shownAlerts` then drops the
 * earliest stored.
 */
const readStores = () => ({ farms: loadWatchedFarms(), alerts: loadFarmAlerts().reverse() });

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
  // The function itself is passed, so React calls it for the first render and not again on later
  // ones. Marking alerts as seen writes to the store and leaves this snapshot as it was.
  const [{ farms, alerts }, setStores] = useState(readStores);
  const [isChecking, setIsChecking] = useState(false);
  // Counts checks that ended, failed ones included, and tells the connect card that one is over.
  const [checkCount, setCheckCount] = useState(0);
  const [result, setResult] = useState('');
  // The dossier and the dialog each hold the farm they were opened for; `undefined` means closed.
  const [dossierOf, setDossierOf] = useState<WatchedFarm>();
  const [leaving, setLeaving] = useState<WatchedFarm>();
  const reload = () => setStores(readStores());
  const lastCheck = lastFarmCheckAt(farms);

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, with what it opened with
  useEffect(() => {
    // Later snapshots do not log another opening. An alert without a `seen` flag counts as unseen.
    recordToolUsage('home', 'farm_alerts_center', 'open', {
      label: 'Central de alertas',
      metadata: { farms: farms.length, unseen: alerts.filter(({ seen }) => seen !== true).length },
    });
  }, []);
  // Also those that a check brings while they are looked at: the first screen would announce them as new.
  useEffect(() => {
    // An empty list passes `every` too, so no timer starts without alerts.
    if (alerts.every(({ seen }) => seen)) return;
    // A new snapshot clears the timer and starts the wait afresh: if a check brings an alert after
    // 1000 ms, marking comes 1200 ms after that. Closing the screen earlier leaves the alerts
    // unseen.
    const timer = setTimeout(markAllAlertsSeen, seenAfterMs);
    return () => clearTimeout(timer);
  }, [alerts]);

  // `alerts` in here stays the list that was on screen at the click, even after the stores were
  // read again. The comparison for new alerts depends on that.
  const runAlertsCheckNow = async () => {
    if (isChecking) return;
    setIsChecking(true);
    setResult('');
    recordToolUsage('home', 'farm_alerts_check', 'run', { label: 'Verificar fazendas agora' });
    try {
      const summary = await checkAllWatchedFarms(monitorSources);
      // Read after the check has ended, so that what it stored is included.
      const stores = readStores();
      // What found no room is shown all the same.
      const unkept = summary.novos.filter(({ id }) => !stores.alerts.some((kept) => kept.id === id));
      // Unstored alerts go on top. They live in this snapshot alone and are gone at the next
      // reading, unless they were stored by then.
      const found = [...unkept, ...stores.alerts];
      setStores({ ...stores, alerts: found });
      // Also what a check at the start found a moment ago: here it is as new.
      const novos = found.filter(({ id }) => !alerts.some((shown) => shown.id === id));
      // The check's own `novos` is replaced by all that was not on screen before. If al_1 was
      // shown and the store now holds al_1 and al_2, the text reports one new alert, even when the
      // check itself returned none.
      setResult(describeCheck({ ...summary, novos }));
    } catch {
      // The connection is looked at after the failure, to tell a device that is offline from
      // sources that do not answer.
      setResult(
        isOnline()
          ? 'Não foi possível verificar agora — nenhuma fonte respondeu. Tente de novo mais tarde.'
          : 'Não foi possível verificar agora — tente com internet.',
      );
    } finally {
      // Runs after success and failure alike, and also when the screen was closed meanwhile: the
      // state setters then do nothing, but the parent still hears through `onChecked` that the
      // check is over.
      setIsChecking(false);
      setCheckCount((count) => count + 1);
      onChecked?.();
    }
  };

  // The request for the middle is made before the parent is asked to open the map.
  const showOnMap = (farm: WatchedFarm) => {
    // Of an old record nothing but its middle may be known.
    if (!farm.outline && !farm.ring) requestMapFlyTo(farm.center);
    onShowOnMap?.(farmMapFeatures(farm, alerts));
  };

  // Without `onShowOnMap` the children get no handler and leave out their map buttons. The status
  // paragraph stays in the page while empty, because screen readers announce changes to a live
  // region more reliably when it was there before.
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
        onClick={() => void runAlertsCheckNow()}
      >
        {isChecking ? 'Verificando fontes oficiais…' : '⟳ Verificar agora'}
      </Button>
      <p role="status" className={styles.result}>
        {result}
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
      <MapbiomasConnectCard checkCount={checkCount} />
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
            // The result of the last check may have spoken of the farm that is now gone.
            setResult('');
            // Reads farms and alerts together, so the list also shows what the removal did to the
            // alerts.
            reload();
          }}
        />
      )}
      {dossierOf && <WatchedFarmDossier farm={dossierOf} onClose={() => setDossierOf(undefined)} />}
    </FullScreen>
  );
}

/**
 * With no way to open the map, the explanation stands without its button.
 */
function NoFarms({ onOpenMap }: { onOpenMap?: () => void }) {
  return (
    <div className={styles.none}>
      <strong>Nenhuma fazenda vigiada ainda</strong>
      <p>
        Abra o satélite, toque num imóvel → <mark>Dossiê completo</mark> → <mark>🔔 Monitorar</mark>. A cada
        abertura do app, o Velunor confere desmatamento, queimadas e novos processos de mineração sobre ela.
      </p>
      {onOpenMap && (
        <Button variant="primary" block onClick={onOpenMap}>
          🛰 Abrir o satélite
        </Button>
      )}
    </div>
  );
}

interface FarmCardProps {
  farm: WatchedFarm;
  /**
   * Those of all farms; the risk is worked out by the farm's id.
   */
  alerts: readonly FarmAlert[];
  onRemove: () => void;
  onOpenDossier: () => void;
  onShowOnMap?: () => void;
}

function FarmCard({ farm, alerts, onRemove, onOpenDossier, onShowOnMap }: FarmCardProps) {
  const risk = farmRiskScore(farm.id, alerts);
  const verdict = judgeFarm(farm, risk);
  // The level counts when the verdict agrees with it. With "em-parte", for instance, the badge
  // says so, and the card loses its colour class, the gauge its level and the text its reasons, so
  // that an incomplete check does not look like a judgement. The score is still handed to the
  // gauge.
  const nivel = verdict === risk.nivel ? risk.nivel : undefined;
  // A record without `semResposta` is read as having no silent sources.
  const { semResposta = [], lastCheckAt } = farm;
  // The `!` on `lastCheckAt` relies on `judgeFarm` answering "antiga" just for farms that have
  // been checked before.
  const facts = [
    ...(nivel ? risk.motivos : []),
    verdict === 'antiga' && `Última verificação: ${relativeTimeText(lastCheckAt!)}`,
    semResposta.length > 0 && `Não verificado da última vez: ${semResposta.join(', ')}`,
  ].filter(Boolean);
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
            {typeof farm.areaHa === 'number' && ` · ${formatDecimal(farm.areaHa, 1)} ha`}
          </p>
          <span className={styles.badge}>{badges[verdict]}</span>
        </div>
      </div>
      <div className={styles.farmWays}>
        {onShowOnMap && (
          <button type="button" onClick={onShowOnMap}>
            🛰 VER NO MAPA
          </button>
        )}
        <button type="button" aria-label={`Abrir dossiê de ${nameFarm(farm)}`} onClick={onOpenDossier}>
          📋 DOSSIÊ
        </button>
      </div>
      {facts.length > 0 && <p className={styles.soft}>{facts.join(' · ')}</p>}
    </section>
  );
}

function AlertCard({ alert, farm }: { alert: FarmAlert; farm?: WatchedFarm }) {
  // Alerts come from storage, where a kind can stand that this table does not know.
  const [icon, label] = kinds[alert.kind] ?? kinds.info;
  // Either picture may be missing. The other is then shown alone with its own caption, and without
  // both the row is left out.
  const pictures = [
    [alert.imagens?.antes, 'ANTES', 'Satélite antes do desmatamento'],
    [alert.imagens?.depois, 'DEPOIS', 'Satélite depois do desmatamento'],
  ].filter(([address]) => address);
  // A severity without a style adds an empty string instead of the word "undefined" to the class.
  // An alert whose farm is not among the watched ones is still shown, under "Fazenda removida".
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
