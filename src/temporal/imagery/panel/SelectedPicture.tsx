/*
 * Shows the facts of the selected picture and lets it be put on either side of the pair. The pair
 * itself lives in the timeline: the buttons call its setters and read back its two release numbers
 * to show which side the picture holds. Missing facts are written out as not informed, and without
 * a selection only a hint is shown.
 */
import { isLandsatRelease, type WaybackRelease } from '../releases/releases';
import type { ImageryTimeline } from '../useImageryTimeline';
import styles from './SelectedPicture.module.css';
import { describeAcquisition, formatReleaseDate, formatResolution } from './timelineTexts';

interface SelectedPictureProps {
  timeline: ImageryTimeline;
  selected: WaybackRelease | undefined;
  /**
   * Disables the two side buttons only; the facts stay readable.
   */
  isHeld: boolean;
}

/** What is known of the selected picture, with the buttons that make it one of the pair. */
export function SelectedPicture({ timeline, selected, isHeld }: SelectedPictureProps) {
  // Ties each label to its current number and its setter, so that both buttons share one piece of
  // markup. With `before` 14 and `after` 18, selecting release 18 shows only "Usar como posterior"
  // as pressed.
  const sides = [
    { side: 'anterior', number: timeline.before, set: timeline.setBefore },
    { side: 'posterior', number: timeline.after, set: timeline.setAfter },
  ];
  // `side` serves as the React key and as the last word of the button, so the two values must stay
  // distinct.
  return (
    <section aria-label="Detalhes da imagem selecionada">
      <h3>Detalhes da imagem selecionada</h3>
      {selected ? (
        <>
          <p>
            <span>Aquisição</span> <strong>{describeAcquisition(selected)}</strong>
          </p>
          {!isLandsatRelease(selected) && <p>Publicação: {formatReleaseDate(selected.releaseDate)}</p>}
          <div className={styles.sides}>
            {sides.map(({ side, number, set }) => (
              <button
                key={side}
                type="button"
                aria-pressed={number === selected.releaseNumber}
                disabled={isHeld}
                onClick={() => set(selected.releaseNumber)}
              >
                Usar como {side}
              </button>
            ))}
          </div>
          <dl className={styles.facts}>
            <div>
              <dt>Provedor</dt>
              <dd>{selected.provider ?? 'Não informado'}</dd>
            </div>
            <div>
              <dt>Sensor / fonte</dt>
              <dd>{selected.source ?? 'Não informado'}</dd>
            </div>
            <div>
              <dt>Resolução</dt>
              <dd>
                {selected.resolutionM === undefined
                  ? 'Não informada'
                  : formatResolution(selected.resolutionM)}
              </dd>
            </div>
          </dl>
        </>
      ) : (
        <p>Selecione uma data para consultar os detalhes da imagem.</p>
      )}
    </section>
  );
}
