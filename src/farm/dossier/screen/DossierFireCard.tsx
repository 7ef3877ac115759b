/*
 * Shows the heat spots found near a property within 48 hours. The age of the answer decides the
 * wording: `endOfOldFirePeriod` gives an end for an old answer and nothing for a fresh one, and
 * `Fires` picks its text from that and the count.
 */
import { type FireSpotsSummary, fireReachKm } from '../../sources/fireSpots';
import { endOfOldFirePeriod } from '../oldAnswers';
import { type SourceCardProps, SourceSection, Unavailable } from './DossierSection';
import styles from './dossier.module.css';

export function DossierFireCard({ source }: SourceCardProps<FireSpotsSummary>) {
  return (
    <SourceSection
      icon="🔥"
      title="Queimadas — 48h"
      accent="var(--red)"
      source={source}
      lines={1}
      missing={<Unavailable what="INPE" />}
    >
      {({ focosProximos }, fetchedAt) => (
        <Fires count={focosProximos.length} oldEnd={endOfOldFirePeriod(fetchedAt)} />
      )}
    </SourceSection>
  );
}

/** `oldEnd` is when the 48 hours of an older answer ended: only a fresh one gives the all-clear. */
function Fires({ count, oldEnd }: { count: number; oldEnd?: string }) {
  // Spots are reported however old the answer is; age only adds the end of the period. From here
  // on the count is zero.
  if (count > 0) {
    return (
      <div className={styles.bad}>
        <strong>
          🔥 {count} foco(s) de calor em 48h na região{oldEnd && ` (até ${oldEnd})`}
        </strong>
        <p>INPE · satélite de referência · raio ~{fireReachKm} km do imóvel.</p>
      </div>
    );
  }
  return oldEnd ? (
    <p>Nenhum foco de calor nas 48h até {oldEnd} (região do imóvel)</p>
  ) : (
    <p className={styles.clear}>✓ Nenhum foco de calor nas últimas 48h (região do imóvel)</p>
  );
}
