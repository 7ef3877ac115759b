import type { ImageryTimeline } from '../useImageryTimeline';
import styles from './PairButton.module.css';
import { canAttachPair, describePairToSave, findNewestYear } from './pairTexts';

interface PairButtonProps {
  timeline: ImageryTimeline;
  /** The year under review. */
  year: number | undefined;
  isHeld: boolean;
  onSave: () => void;
  onReviewYear: (year: number) => void;
}

/**
 * Attaches the chosen pair to the observation, and tells how far it shows the year under review. A review begins in the
 * current year: as long as no picture shows that, the button leads to the newest one that has a pair.
 */
export function PairButton({ timeline, year, isHeld, onSave, onReviewYear }: PairButtonProps) {
  const shownYear = findNewestYear(timeline, year);
  if (shownYear) {
    return (
      <button type="button" className={styles.save} disabled={isHeld} onClick={() => onReviewYear(shownYear)}>
        <strong>Revisar {shownYear}</strong>
        <small>nenhuma imagem mostra {year} ainda</small>
      </button>
    );
  }
  return (
    <button
      type="button"
      className={styles.save}
      disabled={isHeld || !canAttachPair(timeline, year)}
      onClick={onSave}
    >
      <strong>{timeline.isSavingPair ? 'Salvando par…' : 'Salvar par no levantamento'}</strong>
      <small>{describePairToSave(timeline, year)}</small>
    </button>
  );
}
