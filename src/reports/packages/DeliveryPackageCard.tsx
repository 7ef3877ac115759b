/*
 * Draws one package as a card whose head selects it and whose body, present only while it is
 * selected, lists its files and offers to make it. It keeps no state: selection, progress and job
 * state come in as props, and clicks go out through `onSelect` and `onGenerate`.
 * `splitPresetFiles` divides the preset's files by the data at hand, which feeds both the count on
 * a closed card and the two lists on an open one. Colours are looked up by the preset's id and
 * handed to the stylesheet as custom properties.
 */
import type { CSSProperties } from 'react';
import { countOf } from '../../core/format/format';
import { ExportStatus } from '../../delivery/exportFeedback';
import type { ExportJobState } from '../../delivery/useExportJob';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/drawing/icons';
import { Progress } from '../../ui/Notice';
import styles from './DeliveryPackageCard.module.css';
import {
  type AvailableData,
  completePackage,
  countFiles,
  type DeliveryPreset,
  type DeliveryPresetId,
  type PresetFileCondition,
  splitPresetFiles,
} from './deliveryPresets';

interface DeliveryPackageCardProps {
  /**
   * Compared by identity with `completePackage` to place the badge, so a copy of that preset would
   * lose it.
   */
  pkg: DeliveryPreset;
  selected: boolean;
  available: AvailableData;
  /** Any package is being made. */
  isGenerating: boolean;
  /**
   * Shown only while `state` is `working`, so a card that is not being made can be given the same
   * value.
   */
  progress: number;
  /** How far this package itself got. */
  state: ExportJobState;
  /**
   * Not called for a card that is already selected: its head has no click handler then, so a
   * second tap does not close it.
   */
  onSelect: () => void;
  /**
   * Can only come from the selected card, as the button is not drawn on the others.
   */
  onGenerate: () => void;
}

/**
 * Keyed by every `PresetFileCondition`, so a new condition does not compile until it has a reason
 * here.
 */
const absenceReasons: Record<PresetFileCondition, string> = {
  'has-photos': 'sem fotos',
  'has-sigef': 'sem SIGEF',
  'has-gnss': 'sem GNSS',
  'has-sigef-memorial': 'faltam dados',
};

/** One recipient's package; the selected one shows its files and can be made. */
export function DeliveryPackageCard({
  pkg,
  selected,
  available,
  isGenerating,
  progress,
  state,
  onSelect,
  onGenerate,
}: DeliveryPackageCardProps) {
  // An absent file carries the condition it failed, which picks its reason: `has-photos` is shown
  // as "sem fotos".
  const { included, absent } = splitPresetFiles(pkg, available);
  const { iconFrom, iconTo, accent } = deliveryPresetThemes[pkg.id];
  // The cast is needed because `CSSProperties` does not know custom properties such as `--from`.
  // The button's label follows `isGenerating`, the bar follows `state`: if another package is
  // being made, this card says "Gerando ZIP…" but shows no progress of its own.
  return (
    <article
      className={selected ? `${styles.card} ${styles.selected}` : styles.card}
      style={{ '--from': iconFrom, '--to': iconTo, '--accent': accent } as CSSProperties}
    >
      {pkg === completePackage && <span className={styles.badge}>Recomendado</span>}
      <button
        type="button"
        className={styles.head}
        aria-pressed={selected}
        onClick={selected ? undefined : onSelect}
      >
        <span className={styles.tile}>
          <Icon name={pkg.icon} size={26} />
        </span>
        <span className={styles.text}>
          <strong>{pkg.label}</strong>
          <small>{pkg.description}</small>
          {!selected && <small className={styles.count}>{countOf(countFiles(included), 'arquivo')}</small>}
        </span>
        {!selected && <Icon name="chevron-left" size={18} className={styles.onward} />}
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
                    <em>{absenceReasons[condition]}</em>
                  </li>
                ))}
              </ul>
            </>
          )}
          <Button variant="primary" block isBusy={isGenerating} onClick={onGenerate}>
            {isGenerating ? 'Gerando ZIP…' : 'Gerar pacote'}
          </Button>
          {state === 'working' ? (
            <Progress label="Montando o pacote" value={progress} />
          ) : (
            <ExportStatus state={state} />
          )}
        </div>
      )}
    </article>
  );
}

interface DeliveryTheme {
  /** The two ends of the icon's gradient. */
  iconFrom: string;
  iconTo: string;
  /**
   * The same as `iconFrom` in four of the themes; `completo` has its own, so it cannot be derived.
   */
  accent: string;
}

/** Each recipient's own colours. */
export const deliveryPresetThemes: Record<DeliveryPresetId, DeliveryTheme> = {
  cliente: { iconFrom: '#0ea5e9', iconTo: '#2563eb', accent: '#0ea5e9' },
  cartorio: { iconFrom: '#6366f1', iconTo: '#7c3aed', accent: '#6366f1' },
  pericia: { iconFrom: '#a855f7', iconTo: '#c026d3', accent: '#a855f7' },
  'rural-sigef': { iconFrom: '#10b981', iconTo: '#0d9488', accent: '#10b981' },
  completo: { iconFrom: '#3b82f6', iconTo: '#4f46e5', accent: '#818cf8' },
};
