import styles from './PairButton.module.css';
import { describePairToSave, hasMosaic } from './pairTexts';
import type { ImageryTimeline } from './useImageryTimeline';

interface PairButtonProps {
  timeline: ImageryTimeline;
  /** The year under review. */
  year: number | undefined;
  isBusy: boolean;
  onSave: () => void;
}

/** Attaches the chosen pair to the observation, and tells how far it shows the year under review. */
export function PairButton({ timeline, year, isBusy, onSave }: PairButtonProps) {
  const { hasValidPair, isOnline, isSavingPair } = timeline;
  return (
    <button
      type="button"
      className={styles.save}
      disabled={!isOnline || !hasValidPair || isBusy || hasMosaic(timeline)}
      onClick={onSave}
    >
      <strong>{isSavingPair ? 'Salvando par…' : 'Salvar par no levantamento'}</strong>
      <small>{describePairToSave(timeline, year)}</small>
    </button>
  );
}
