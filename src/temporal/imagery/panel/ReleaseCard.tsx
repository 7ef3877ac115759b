/*
 * Draws one picture of the archive as a list item whose whole surface is a button. It holds no
 * state: the caller decides what is selected, marked or disabled, and a click only reports the
 * release number.
 */
import { isLandsatRelease, type WaybackRelease } from '../releases/releases';
import styles from './ReleaseCard.module.css';
import { describeAcquisition, formatReleaseDate } from './timelineTexts';

interface ReleaseCardProps {
  release: WaybackRelease;
  /** Whether the archive was already asked for the date of this picture. */
  isAsked: boolean;
  isSelected: boolean;
  /**
   * Independent of `isAfter` and of the selection, so one card can carry several marks at once.
   */
  isBefore: boolean;
  isAfter: boolean;
  isDisabled: boolean;
  onSelect: (releaseNumber: number) => void;
}

export function ReleaseCard({
  release,
  isAsked,
  isSelected,
  isBefore,
  isAfter,
  isDisabled,
  onSelect,
}: ReleaseCardProps) {
  const { releaseNumber, acquisitionDate, releaseDate } = release;
  // Used as `aria-label`, which replaces the visible text for screen readers; hence both dates are
  // spelled out. Landsat pictures are named without release number or publication date.
  const name = isLandsatRelease(release)
    ? `Landsat, ${describeAcquisition(release)}`
    : `Release ${releaseNumber}. Aquisição: ${formatReleaseDate(acquisitionDate)}. Publicação: ${formatReleaseDate(releaseDate)}.`;
  // `isAsked` picks the text for a missing date: either it isn't known to the archive, or a tap
  // may still bring it.
  return (
    <li className={styles.card}>
      <button
        type="button"
        aria-current={isSelected ? 'date' : undefined}
        aria-pressed={isSelected}
        aria-label={name}
        disabled={isDisabled}
        onClick={() => onSelect(releaseNumber)}
      >
        <span>{isLandsatRelease(release) ? 'Landsat' : `Release ${releaseNumber}`}</span>
        <strong>
          {describeAcquisition(release, isAsked ? 'Aquisição não informada' : 'Toque para ver a data')}
        </strong>
        {!isLandsatRelease(release) && <span>Pub. {formatReleaseDate(releaseDate)}</span>}
        {isBefore && <em className={styles.before}>Anterior</em>}
        {isAfter && <em className={styles.after}>Posterior</em>}
      </button>
    </li>
  );
}
