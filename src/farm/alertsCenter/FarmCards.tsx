/*
 * Renders the cards of the alerts centre: one for a watched farm with its dial, verdict and known
 * facts, one for an alert with its satellite pictures. For a farm, the alerts are scored first and
 * the farm is then judged with that score. The verdict decides whether a risk level may be shown,
 * and with it the dial's colour and number and the reasons listed below. The cards keep no state;
 * what the user presses goes to the caller's callbacks.
 */
import { formatDecimal } from '../../core/format/format';
import { arcPath } from '../../core/geometry/segment';
import { type FarmRisk, type FarmVerdict, farmRiskScore, judgeFarm } from '../check/farmRisk';
import type { FarmAlert, WatchedFarm } from '../farmRecords';
import { alertKindTexts, nameFarm, relativeTimeText, verdictTexts } from '../farmTexts';
import styles from './FarmCards.module.css';

interface FarmCardProps {
  farm: WatchedFarm;
  /**
   * The centre passes the alerts of all farms, so the farm's id has to go along when they are
   * scored.
   */
  alerts: readonly FarmAlert[];
  onRemove: () => void;
  onOpenDossier: () => void;
  /**
   * Without it the card has no map button.
   */
  onShowOnMap?: () => void;
}

export function FarmCard({ farm, alerts, onRemove, onOpenDossier, onShowOnMap }: FarmCardProps) {
  const risk = farmRiskScore(farm.id, alerts);
  // A verdict equal to the level confirms it. With "antiga" or "sem-desmatamento" the level is
  // dropped instead: the dial shows a question mark even if there is a score, and the section gets
  // no level class.
  const verdict = judgeFarm(farm, risk);
  // Any other verdict says that too little is known for a level of risk.
  const nivel = verdict === risk.nivel ? risk.nivel : undefined;
  const facts = listFacts(farm, risk, verdict);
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
          <span className={styles.badge}>{verdictTexts[verdict]}</span>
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

/** What is known of the farm, and what isn't. */
function listFacts(farm: WatchedFarm, { motivos, nivel }: FarmRisk, verdict: FarmVerdict): string[] {
  // A record without the list is treated as having no silent sources, so the length and join below
  // work.
  const { semResposta = [], semDesmatamento, lastCheckAt } = farm;
  // The conditions are independent, so one farm can show several facts, in this order. The
  // assertion on lastCheckAt relies on judgeFarm giving "antiga" only to a farm that has been
  // checked before.
  const facts = [
    ...(verdict === nivel ? motivos : []),
    // Fires are asked for by the day, not by the month.
    verdict === 'tranquilo' && 'Queimadas: as das 48 h antes de cada verificação',
    verdict === 'sem-desmatamento' && 'Sem alertas de queimadas e mineração',
    verdict === 'antiga' && `Última verificação: ${relativeTimeText(lastCheckAt!)}`,
    semResposta.length > 0 && `Não verificado na última consulta: ${semResposta.join(', ')}`,
    semDesmatamento && 'Desmatamento ainda não verificado (MapBiomas Alerta)',
  ];
  // Drops the false and undefined entries that unmet conditions leave behind.
  return facts.filter((fact) => typeof fact === 'string');
}

export function AlertCard({ alert, farm }: { alert: FarmAlert; farm?: WatchedFarm }) {
  // A kind without texts of its own gets those of "info".
  const [icon, label] = alertKindTexts[alert.kind] ?? alertKindTexts.info;
  // Each picture stands on its own: with only one address one figure is shown, with none the whole
  // block is left out.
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

const riskColors: Record<FarmRisk['nivel'], string> = {
  tranquilo: 'var(--green)',
  atencao: 'var(--amber)',
  alto: 'var(--red)',
};

/**
 * In viewBox units. With half of the 9 wide stroke the arc spans 7.5 to 88.5 of the 96 across and
 * starts 5.5 from the top, so a larger radius or stroke soon gets cut off.
 */
const radius = 36;
const center = { x: 48, y: 46 };
/** A small score still shows a short arc. */
const leastScore = 6;

/** The upper half of a circle, from its left end on. */
const drawTo = (endDeg: number) => arcPath(center.x, center.y, radius, -90, endDeg);

/** Without a level nothing is known of the farm yet, and nothing is said. */
export function RiskGauge({ score, nivel }: { score: number; nivel?: FarmRisk['nivel'] }) {
  // Stays undefined without a level, and then only the faint track is drawn.
  const color = nivel && riskColors[nivel];
  // Spreads 0 to 100 over -90 to 90 degrees: 50 ends straight up at 0, and 2 is raised to 6 and
  // ends at -79.2. Zero fills the half just as 100 does, so colour and number tell them apart.
  const end = score === 0 ? 90 : -90 + (Math.max(score, leastScore) / 100) * 180;
  // Shared by both arcs so that the coloured one covers the track exactly.
  const stroke = { fill: 'none', strokeWidth: 9, strokeLinecap: 'round' } as const;
  return (
    <svg
      width="96"
      height="56"
      viewBox="0 0 96 56"
      role="img"
      aria-label={nivel ? `Risco ${score} de 100` : 'Risco ainda não verificado'}
    >
      <path d={drawTo(90)} stroke="rgba(255,255,255,0.12)" {...stroke} />
      {color && <path d={drawTo(end)} stroke={color} {...stroke} />}
      <text
        x={center.x}
        y="41"
        textAnchor="middle"
        fontSize="21"
        fontWeight="800"
        fill={score === 0 ? '#fff' : color}
      >
        {nivel ? score : '?'}
      </text>
      <text x={center.x} y="53" textAnchor="middle" fontSize="7.5" letterSpacing="0.8" fill="#c3d3ea">
        RISCO / 100
      </text>
    </svg>
  );
}
