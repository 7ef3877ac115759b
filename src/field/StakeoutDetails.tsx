/*
 * Shows the full figures of a navigation: bearing, accuracy, compass state and both coordinates,
 * with buttons to copy the target's place and to stop. The figures arrive ready in way, so nothing
 * is measured here and a missing one is shown as a mark or a text. The only state is the copy
 * button's short-lived answer.
 */
import { useState } from 'react';
import { missingMark } from '../core/formatText';
import { copyText } from '../platform/clipboard';
import { Button } from '../ui/Button';
import { useTimer } from '../ui/hooks/useTimer';
import { formatBearingDms, formatLatLonText } from './navigationTexts';
import styles from './StakeoutPanel.module.css';
import type { StakeoutTarget } from './stakeout';
import type { WayToTarget } from './useWayToTarget';

interface StakeoutDetailsProps {
  way: WayToTarget;
  target: StakeoutTarget;
  onStop: () => void;
}

/** The figures in full, to the tenth of a metre that a phone can use, and what they are good for. */
export function StakeoutDetails({ way, target, onStop }: StakeoutDetailsProps) {
  const { position, isLocating, metrics, headingDeg, hasArrived, bearingText, accuracyText } = way;
  // Without a position there are two cases: locating is on and a signal is awaited, or locating is
  // off. Only the second also brings up the warning that asks the user to switch it on.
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
  // Undefined while idle. A set outcome replaces both the visible text and the aria-label, so
  // screen readers get the same answer as the eye.
  const [outcome, setOutcome] = useState<string>();
  const timer = useTimer(copiedMs);
  return (
    <Button
      aria-label={outcome ?? 'Copiar coordenada do vértice'}
      onClick={async () => {
        // The clipboard's answer is awaited first, so success is not claimed early, and the timer
        // starts after it: the outcome gets its full 1.8 seconds however long copying took.
        setOutcome((await copyText(text)) ? 'Copiado!' : 'Não foi possível copiar');
        timer.start(() => setOutcome(undefined));
      }}
    >
      {outcome ?? 'Copiar coordenada'}
    </Button>
  );
}
