/*
 * Shows the way to a stakeout target: a compass rose with an arrow, the distance, and on request
 * the figures in full. useWayToTarget joins the field state, the heading and the measured metrics
 * into one object, which the panel hands down to its parts, so they agree on position and arrival.
 * Arrival is claimed only from a current position; where the metrics alone would suggest it, or
 * are too vague to tell, a doubt is worded instead. Whether the panel is expanded is its own
 * state, while ending the navigation is left to onStop.
 */
import { ChevronUp, X } from 'lucide-react';
import { useState } from 'react';
import { missingMark } from '../../core/format/formatText';
import type { LatLon } from '../../core/records';
import { copyText } from '../../platform/device/clipboard';
import { formatAccuracy, measureNavigation, type NavigationMetrics } from '../../platform/device/positionFix';
import { coverControls } from '../../surface/coverControls';
import { Button } from '../../ui/Button';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import { useTimer } from '../../ui/hooks/useTimer';
import { CompassRose } from '../compass/CompassRose';
import { useTrueHeading } from '../compass/useTrueHeading';
import { useFieldState } from '../fieldState';
import { toggleMyLocation } from '../positionWatch';
import {
  compassPointLabel,
  formatBearingDms,
  formatLatLonText,
  formatNavDistance,
  formatWholeBearing,
} from './navigationTexts';
import styles from './StakeoutPanel.module.css';
import { getTargetOriginLabels, relativeBearing, type StakeoutTarget } from './stakeout';

interface StakeoutPanelProps {
  target: StakeoutTarget;
  /**
   * Called by the close button, by the button in the details, and by the back gesture while the
   * panel is collapsed.
   */
  onStop: () => void;
}

/** Leads to a point of a boundary by arrow and distance. */
export function StakeoutPanel({ target, onStop }: StakeoutPanelProps) {
  // Read once for the whole panel: calling the hook again in a child would repeat the measuring
  // and the heading subscription.
  const way = useWayToTarget(target);
  const { position, isLocating, hasArrived } = way;
  const [isExpanded, setExpanded] = useState(false);
  const toggle = () => setExpanded(!isExpanded);
  // Back undoes one step at a time: an expanded panel collapses first, and only the next gesture
  // ends the navigation.
  useBackGesture(isExpanded ? () => setExpanded(false) : onStop);
  const { originLabel, reliabilityLabel } = getTargetOriginLabels(target.origin);
  return (
    <section
      ref={coverControls}
      className={`${styles.panel} ${hasArrived ? styles.arrived : ''}`}
      aria-label="Navegação"
      data-map-control
    >
      <button type="button" className={styles.handle} aria-hidden tabIndex={-1} onClick={toggle} />
      <header className={styles.header}>
        <Heading target={target} hasArrived={hasArrived} />
        <button
          type="button"
          className={styles.round}
          aria-label={isExpanded ? 'Recolher painel' : 'Expandir painel'}
          aria-expanded={isExpanded}
          onClick={toggle}
        >
          <ChevronUp size={22} className={isExpanded ? styles.turned : styles.chevron} aria-hidden />
        </button>
        <button type="button" className={styles.round} aria-label="Fechar navegação" onClick={onStop}>
          <X size={22} aria-hidden />
        </button>
      </header>
      {isExpanded && (
        <p className={styles.reliability}>
          Origem: {originLabel} · Confiabilidade: {reliabilityLabel}
        </p>
      )}
      <Guide way={way} isExpanded={isExpanded} />
      {way.doubt && <p className={styles.warning}>{way.doubt} Aguarde em local aberto.</p>}
      {/* The map's own button lies under this panel on a small phone. */}
      {!isLocating && (
        <Button variant="primary" className={styles.locate} onClick={toggleMyLocation}>
          {position ? 'Posição antiga — ativar GPS' : 'Ativar GPS'}
        </Button>
      )}
      {isExpanded && <StakeoutDetails way={way} target={target} onStop={onStop} />}
    </section>
  );
}

function Heading({ target, hasArrived }: { target: StakeoutTarget; hasArrived: boolean }) {
  // The background appends two hex digits to the colour as its alpha, 0x24 of 0xff or about 14 %.
  // This works only while color has the form #rrggbb; a named or short colour would make the
  // background invalid.
  const { originLabel, color } = getTargetOriginLabels(target.origin);
  return (
    <div className={styles.heading}>
      <p className={styles.kicker}>{hasArrived ? '● No alvo' : '◎ Navegando até'}</p>
      <h2 className={styles.name}>{target.name}</h2>
      <span className={styles.origin} style={{ color, background: `${color}24` }}>
        {originLabel}
      </span>
    </div>
  );
}

const roseSizePx = { usual: 84, expanded: 156 };

function Guide({ way, isExpanded }: { way: WayToTarget; isExpanded: boolean }) {
  // metrics is missing until there is a position. The rose then gets null for its arrow, and
  // formatNavDistance gets undefined, so it must go on returning a value and a unit for that.
  const { metrics, headingDeg, hasArrived, bearingText, accuracyText } = way;
  const distance = formatNavDistance(metrics?.distanceM);
  return (
    <div className={styles.guide}>
      <CompassRose
        arrowAngle={metrics ? relativeBearing(metrics.bearingDeg, headingDeg) : null}
        headingDeg={headingDeg}
        hasArrived={hasArrived}
        size={isExpanded ? roseSizePx.expanded : roseSizePx.usual}
      />
      <div>
        {isExpanded && <p className={styles.label}>Distância</p>}
        <p className={`${styles.distance} ${isExpanded ? styles.large : ''}`}>
          {distance.value} <small>{distance.unit}</small>
        </p>
        {!isExpanded && (
          <p className={styles.line}>
            {bearingText ?? 'azimute —'} · {accuracyText ?? 'GPS —'}
          </p>
        )}
      </div>
    </div>
  );
}

interface StakeoutDetailsProps {
  way: WayToTarget;
  target: StakeoutTarget;
  onStop: () => void;
}

/** The figures in full, to the tenth of a metre that a phone can use, and what they are good for. */
export function StakeoutDetails({ way, target, onStop }: StakeoutDetailsProps) {
  const { position, isLocating, metrics, headingDeg, hasArrived, bearingText, accuracyText } = way;
  // Used only where position is missing. It tells waiting for a first fix from location being
  // switched off; the second case also brings up the hint to activate it.
  const noPositionText = isLocating ? 'buscando sinal GPS…' : 'localização desativada';
  return (
    <>
      <dl className={styles.cells}>
        <div>
          <dt>Azimute verdadeiro</dt>
          <dd>{bearingText ?? missingMark}</dd>
          {metrics && <dd className={styles.exact}>{formatBearingDms(metrics.bearingDeg)}</dd>}
        </div>
        <div>
          <dt>Precisão GPS</dt>
          <dd>{accuracyText ?? missingMark}</dd>
          <dd className={styles.small}>{headingDeg === null ? 'bússola off' : 'bússola ativa'}</dd>
        </div>
      </dl>
      {hasArrived && <p className={styles.success}>Você está sobre o ponto (dentro da margem do GPS).</p>}
      <dl className={styles.places}>
        <dt>Vértice</dt>
        <dd>{formatLatLonText(target.coord)}</dd>
        <dt>Sua posição</dt>
        <dd>{position ? formatLatLonText(position) : noPositionText}</dd>
      </dl>
      {!position && !isLocating && (
        <p className={styles.warning}>
          Ative "Minha localização" para calcular distância e azimute em tempo real.
        </p>
      )}
      <p className={styles.warning}>
        GPS do celular serve para aproximação em campo. Para implantação oficial, utilize GNSS/RTK.
      </p>
      <div className={styles.actions}>
        <CopyPlaceButton text={formatLatLonText(target.coord)} />
        <Button variant="danger" onClick={onStop}>
          Parar navegação
        </Button>
      </div>
    </>
  );
}

const copiedMs = 1800;

function CopyPlaceButton({ text }: { text: string }) {
  // Undefined stands for the resting state, in which the button shows its usual text. An outcome
  // replaces both the visible text and the aria-label, so a screen reader gets the same news.
  const [outcome, setOutcome] = useState<string>();
  const timer = useTimer(copiedMs);
  return (
    <Button
      aria-label={outcome ?? 'Copiar coordenada do vértice'}
      onClick={async () => {
        // The copy is awaited before the timer starts, so the outcome stays for the full 1800 ms
        // however long the copying took. Failure is shown for as long as success.
        setOutcome((await copyText(text)) ? 'Copiado!' : 'Não foi possível copiar');
        timer.start(() => setOutcome(undefined));
      }}
    >
      {outcome ?? 'Copiar coordenada'}
    </Button>
  );
}

/** What the position tells of the way to the target. */
export interface WayToTarget {
  position?: LatLon;
  /**
   * Tells whether location is switched on, not whether a position is known: both an old position
   * without locating and locating without a position can occur.
   */
  isLocating: boolean;
  /**
   * Null while there is no heading, which the details show as the compass being off.
   */
  headingDeg: number | null;
  metrics?: NavigationMetrics;
  /**
   * Stricter than metrics.hasArrived, which looks at the measurement alone: here the position must
   * be current as well.
   */
  hasArrived: boolean;
  /** Why nobody can say whether the surveyor has arrived. */
  doubt?: string;
  bearingText?: string;
  accuracyText?: string;
}

/**
 * Gathers everything the panel says about the way. A position counts as current when locating is
 * on, the source isn't silent and its quality isn't marked unusable; a missing quality passes,
 * because only an explicit false rules it out.
 */
export function useWayToTarget(target: StakeoutTarget): WayToTarget {
  const position = useFieldState((field) => field.position);
  const accuracy = useFieldState((field) => field.accuracy);
  const isLocating = useFieldState((field) => field.isLocating);
  // An old position doesn't tell where the surveyor stands now.
  const isCurrent = useFieldState(
    (field) => field.isLocating && !field.isSilent && field.quality?.usable !== false,
  );
  // Picks the wording of the doubt only; it doesn't enter into hasArrived.
  const isOld = useFieldState((field) => field.quality?.stale === true);
  // The heading hook needs a place even before the first fix, so the target's own coordinates
  // stand in until then.
  const headingDeg = useTrueHeading(position ?? target.coord);
  const metrics = position && measureNavigation(position, target.coord, accuracy);
  // With metrics that say arrived but a silent source, this is false, and the doubt says that
  // there is no current position.
  const hasArrived = isCurrent && metrics?.hasArrived === true;
  // The loose comparison catches both null and undefined, yet lets an accuracy of 0 be formatted.
  const accuracyText = accuracy == null ? undefined : formatAccuracy(accuracy);
  return {
    position,
    isLocating,
    headingDeg,
    metrics,
    hasArrived,
    doubt: isLocating && !hasArrived ? describeDoubt(metrics, isOld, accuracyText) : undefined,
    bearingText:
      metrics && `${compassPointLabel(metrics.bearingDeg)} · ${formatWholeBearing(metrics.bearingDeg)}`,
    accuracyText,
  };
}

/** Nothing when the surveyor clearly hasn't arrived. */
function describeDoubt(
  metrics: NavigationMetrics | undefined,
  isOld: boolean,
  accuracyText = 'sem precisão informada',
): string | undefined {
  // Without metrics both tests hold, so nothing is said. Past this line, metrics.hasArrived means
  // that the measurement fits but the position isn't current, since the caller asks only when
  // arrival was denied; that reason therefore goes before vagueness. A vague fix that isn't old
  // gets the accuracy text, or the default words when none is known.
  if (!metrics?.hasArrived && !metrics?.isTooVague) return undefined;
  return isOld || metrics.hasArrived
    ? 'Sem posição atual: não dá para dizer se você chegou.'
    : `GPS ${accuracyText}: vago demais para dizer se você chegou.`;
}
