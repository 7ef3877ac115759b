/*
 * Shows the navigation panel for one target, with a heading, a compass rose, the distance and,
 * when expanded, the full details. The way to the target is worked out once in StakeoutPanel and
 * handed down to Guide and StakeoutDetails, so their figures agree. Whether the panel is expanded
 * is its only own state. Ending the navigation is left to the caller through onStop.
 */
import { ChevronUp, X } from 'lucide-react';
import { useState } from 'react';
import { coverControls } from '../surface/coverControls';
import { Button } from '../ui/Button';
import { useBackGesture } from '../ui/hooks/useBackGesture';
import { CompassRose } from './CompassRose';
import { formatNavDistance } from './navigationTexts';
import { toggleMyLocation } from './positionWatch';
import { StakeoutDetails } from './StakeoutDetails';
import styles from './StakeoutPanel.module.css';
import { getTargetOriginLabels, relativeBearing, type StakeoutTarget } from './stakeout';
import { useWayToTarget, type WayToTarget } from './useWayToTarget';

interface StakeoutPanelProps {
  target: StakeoutTarget;
  onStop: () => void;
}

/** Leads to a point of a boundary by arrow and distance. */
export function StakeoutPanel({ target, onStop }: StakeoutPanelProps) {
  const way = useWayToTarget(target);
  // Position and locating are independent: a position may remain after locating is switched off,
  // and the button then calls it old. That button appears only while locating is off, so its
  // toggle serves to switch on.
  const { position, isLocating, hasArrived } = way;
  const [isExpanded, setExpanded] = useState(false);
  // Shared by the handle and the chevron button. The handle is hidden from screen readers and the
  // tab order because the chevron does the same with a label.
  const toggle = () => setExpanded(!isExpanded);
  // Going back undoes one step at a time: an expanded panel folds first, and only a folded one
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
  // The badge's background appends 24 to the colour as hex alpha, 36 of 255 or about 14%, so the
  // colour must be in six-digit hex form; a name or rgb() would make the background invalid.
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
  const { metrics, headingDeg, hasArrived, bearingText, accuracyText } = way;
  // Metrics are missing while no way can be computed. The formatter then gets undefined and the
  // rose gets a null angle, so both must cope with having no figure.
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
