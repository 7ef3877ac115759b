/*
 * Draws one delivery package as a card that the parent opens and closes. Closed, it shows a head
 * with the number of files that would go in; open, it lists those files, the optional ones left
 * out with the reason, and the button that makes the ZIP. What the project has decides how the
 * files are split between the two lists. The card keeps no state: selection, progress and outcome
 * come in as props, and clicks go out through the two callbacks.
 */
import type { CSSProperties } from 'react';
import { ExportStatus, Spinner } from '../delivery/exportFeedback';
import type { ExportJobState } from '../delivery/useExportJob';
import { Icon } from '../ui/icons';
import { Progress } from '../ui/Notice';
import styles from './DeliveryPackageCard.module.css';
import { type DeliveryPreset, type PresetFileCondition, splitPresetFiles } from './deliveryPresets';
import { deliveryPresetThemes } from './deliveryThemes';

interface DeliveryPackageCardProps {
  pkg: DeliveryPreset;
  selected: boolean;
  hasPhotos: boolean;
  hasGnss: boolean;
  hasSigef: boolean;
  /** Any package is being made. */
  isGenerating: boolean;
  /**
   * Shown only while `outcome` is 'working', so a card whose package isn't the one being made
   * doesn't draw it.
   */
  progress: number;
  /** How far this package itself got. */
  outcome: ExportJobState;
  /**
   * Called only from a closed card.
   */
  onSelect: () => void;
  onGenerate: () => void;
}

/**
 * Shown beside each absent file, by the condition that it failed. The Record type demands a text
 * for every condition, so a new one can't be added without its reason.
 */
const absenceReasons: Record<PresetFileCondition, string> = {
  'has-photos': 'sem fotos',
  'has-sigef': 'sem SIGEF',
  'has-gnss': 'sem GNSS',
};

/** One recipient's package; the selected one shows its files and can be made. */
export function DeliveryPackageCard({
  pkg,
  selected,
  hasPhotos,
  hasGnss,
  hasSigef,
  isGenerating,
  progress,
  outcome,
  onSelect,
  onGenerate,
}: DeliveryPackageCardProps) {
  // Both lists follow from the same three flags, so the count in the closed head and the list in
  // the open card agree.
  const { included, absent } = splitPresetFiles(pkg, hasPhotos, hasGnss, hasSigef);
  const theme = deliveryPresetThemes[pkg.id];
  // Turns every entry of the theme into a CSS custom property on the card, an entry `x` becoming
  // `--x`, for the stylesheet to use. Renaming a key of the theme therefore means renaming it in
  // the CSS too. The cast is needed because CSSProperties doesn't know custom names.
  const colors = Object.fromEntries(
    Object.entries(theme).map(([name, color]) => [`--${name}`, color]),
  ) as CSSProperties;
  // Besides the dark style, this also gives the card its "Recomendado" badge.
  const isDark = pkg.id === 'completo';
  return (
    <article
      className={[styles.card, selected && styles.selected, isDark && styles.dark].filter(Boolean).join(' ')}
      style={colors}
    >
      {isDark && <span className={styles.badge}>Recomendado</span>}
      <button
        type="button"
        className={styles.head}
        aria-expanded={selected}
        onClick={() => {
          // Pressing the head of the open card does nothing: it closes when the parent selects
          // another.
          if (!selected) onSelect();
        }}
      >
        <span className={styles.tile}>
          <Icon name={pkg.icon} size={26} />
        </span>
        <span className={styles.text}>
          <strong>{pkg.label}</strong>
          <small>{pkg.description}</small>
        </span>
        {!selected && (
          <>
            <span className={styles.count}>{included.length} arq</span>
            <Icon name="chevron-left" size={18} className={styles.onward} />
          </>
        )}
      </button>
      {selected && (
        <div className={styles.open}>
          <h2>Arquivos incluídos</h2>
          <ul>
            {included.map(({ id, label }) => (
              <li key={id}>
                <span aria-hidden="true">✓</span> {label}
              </li>
            ))}
          </ul>
          {absent.length > 0 && (
            <>
              <h2>Opcionais ausentes</h2>
              <ul className={styles.absent}>
                {absent.map(({ id, label, condition }) => (
                  <li key={id}>
                    <span aria-hidden="true">–</span> {label}
                    <em>{absenceReasons[condition!]}</em>
                  </li>
                ))}
              </ul>
            </>
          )}
          <button type="button" className={styles.generate} disabled={isGenerating} onClick={onGenerate}>
            {isGenerating ? (
              <>
                <Spinner size={20} />
                Gerando ZIP…
              </>
            ) : (
              `Gerar ${pkg.label} →`
            )}
          </button>
          {outcome === 'working' ? (
            <Progress label="Montando o pacote" value={progress} />
          ) : (
            <ExportStatus state={outcome} />
          )}
        </div>
      )}
    </article>
  );
}
