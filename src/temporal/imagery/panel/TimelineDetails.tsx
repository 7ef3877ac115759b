/*
 * Lays out the expanded part of the panel and decides which of its controls can be used.
 * Everything shown comes from the timeline, and changes go back through its setters or the
 * callbacks of the panel, so nothing is kept here. The main component condenses network, loading
 * and pair state into a few flags and hands them down to the list, the selected picture and the
 * slider. The cards and side buttons work with release numbers, by which the timeline knows its
 * target and its pair.
 */
import { Repeat } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../../ui/Button';
import { playbackSpeedOptions } from '../playback';
import { isLandsatRelease, type WaybackRelease } from '../releases/releases';
import { splitRange } from '../timelineActions';
import type { ImageryTimeline } from '../useImageryTimeline';
import { describePair } from './pairTexts';
import styles from './TimelineDetails.module.css';
import { describeAcquisition, formatReleaseDate, formatResolution } from './timelineTexts';

interface TimelineDetailsProps {
  timeline: ImageryTimeline;
  selected: WaybackRelease | undefined;
  isBusy: boolean;
  /**
   * Besides being shown by the panel, an error keeps an empty list from being taken for an answer.
   */
  error: string | undefined;
  /**
   * The button only reports the click; the panel toggles the comparison, and folds these details
   * first when one is about to start.
   */
  onCompare: () => void;
  /** The button that attaches the pair to a review. */
  children: ReactNode;
}

/** All options of the timeline: its speed, the list of pictures, the selected one, and the pair to compare. */
export function TimelineDetails({
  timeline,
  selected,
  isBusy,
  error,
  onCompare,
  children,
}: TimelineDetailsProps) {
  const { isOnline, hasValidPair } = timeline;
  // `isComparing` alone isn't enough: when the pair is no longer valid, the button must not look
  // pressed, nor the slider be usable.
  const isShown = timeline.isComparing && hasValidPair;
  // Stricter than `!isHeld`, since it also needs a valid pair and no buffering. Online, idle and
  // with a valid pair but still buffering, the comparison button is disabled while the cards can
  // still be clicked.
  const canCompare = isOnline && hasValidPair && !isBusy && !timeline.isBuffering;
  const isHeld = isBusy || !isOnline;
  const pair = describePair(timeline);
  // `isAnswered` is inferred rather than reported: online, not busy and without error. The error
  // has to be checked separately, because a failed request leaves `isHeld` false once the timeline
  // is idle. The slider needs a comparison that is on as well as one that may be changed.
  return (
    <div className={styles.details}>
      <PlayOptions timeline={timeline} isBusy={isBusy} />
      <p>
        Aquisição é a data da captura; publicação é a entrada da imagem no catálogo. São datas diferentes.
      </p>
      <p>É preciso internet para navegar entre as datas.</p>
      <ReleaseList timeline={timeline} isHeld={isHeld} isAnswered={!isHeld && !error} />
      <SelectedPicture timeline={timeline} selected={selected} isHeld={isHeld} />
      <footer>
        <div className={styles.compare}>
          <button type="button" aria-pressed={isShown} disabled={!canCompare} onClick={onCompare}>
            Comparar antes/depois
          </button>
          <span className={pair.isWrong ? styles.wrong : undefined}>{pair.text}</span>
        </div>
        <SplitField timeline={timeline} isHeld={!isShown || !canCompare} />
        {children}
      </footer>
    </div>
  );
}

/** How fast the pictures are played, and whether over and over. */
function PlayOptions({ timeline, isBusy }: Pick<TimelineDetailsProps, 'timeline' | 'isBusy'>) {
  const { playback } = timeline;
  // A select yields its value as a string, hence `Number` before `setSpeed`. The speed is locked
  // while the timeline is busy, whereas repeating can be switched at any time; neither depends on
  // the network.
  return (
    <div className={styles.options}>
      <label>
        <span>Velocidade</span>
        <select
          aria-label="Velocidade da sequência temporal"
          value={playback.speedMs}
          disabled={isBusy}
          onChange={({ target }) => timeline.setSpeed(Number(target.value))}
        >
          {playbackSpeedOptions.map((option) => (
            <option key={option.speedMs} value={option.speedMs}>
              {option.label}
            </option>
          ))}
        </select>
      </label>
      <button
        type="button"
        aria-label="Repetir sequência temporal"
        aria-pressed={playback.loop}
        onClick={() => timeline.setLoop(!playback.loop)}
      >
        <Repeat size={18} aria-hidden="true" /> Repetir
      </button>
    </div>
  );
}

interface ReleaseListProps {
  timeline: ImageryTimeline;
  isHeld: boolean;
  /** The archive was asked and has answered: only then may the list be called empty. */
  isAnswered: boolean;
}

/**
 * Lists the pictures in the order in which the timeline holds them, without sorting. `isHeld`
 * disables the cards but keeps them in view, so the list stays readable offline.
 */
function ReleaseList({ timeline, isHeld, isAnswered }: ReleaseListProps) {
  const { releases, playback, before, after } = timeline;
  // Cards are keyed by `itemId` but matched by release number. Any entry in `scenePlaces` counts
  // as asked, whatever place it names. An empty list offers a reload only once answered; before
  // that, the text admits that the pictures aren't known yet.
  return (
    <section aria-label="Releases disponíveis">
      <h3>Releases disponíveis</h3>
      {releases.length > 0 ? (
        <ul className={styles.releases}>
          {releases.map((release) => (
            <ReleaseCard
              key={release.itemId}
              release={release}
              isAsked={timeline.scenePlaces[release.releaseNumber] !== undefined}
              isSelected={release.releaseNumber === playback.targetReleaseNumber}
              isBefore={release.releaseNumber === before}
              isAfter={release.releaseNumber === after}
              isDisabled={isHeld}
              onSelect={timeline.select}
            />
          ))}
        </ul>
      ) : (
        <div className={styles.empty}>
          <p>
            {isAnswered
              ? 'Nenhuma imagem histórica encontrada para esta área.'
              : 'As imagens históricas desta área ainda não são conhecidas.'}
          </p>
          {isAnswered && <Button onClick={timeline.reload}>Recarregar</Button>}
        </div>
      )}
    </section>
  );
}

interface ReleaseCardProps {
  release: WaybackRelease;
  /** Whether the archive was already asked for the date of this picture. */
  isAsked: boolean;
  /**
   * Feeds both `aria-current` and `aria-pressed`, so it should be true for the playback target
   * only.
   */
  isSelected: boolean;
  isBefore: boolean;
  isAfter: boolean;
  isDisabled: boolean;
  onSelect: (releaseNumber: number) => void;
}

/**
 * Stateless: after a click the card looks selected only when the timeline has taken over the new
 * target and renders the list again.
 */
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
  // Screen readers get this instead of the card's contents, so the acquisition and publication
  // dates are both named in words.
  const name = isLandsatRelease(release)
    ? `Landsat, ${describeAcquisition(release)}`
    : `Release ${releaseNumber}. Aquisição: ${formatReleaseDate(acquisitionDate)}. Publicação: ${formatReleaseDate(releaseDate)}.`;
  // A missing date reads differently before and after the archive was asked: first it invites a
  // tap, then it says that none is given. The publication line is left out for Landsat.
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

interface SelectedPictureProps {
  timeline: ImageryTimeline;
  selected: WaybackRelease | undefined;
  isHeld: boolean;
}

/** What is known of the selected picture, with the buttons that make it one of the pair. */
export function SelectedPicture({ timeline, selected, isHeld }: SelectedPictureProps) {
  // The current number and the setter of a side stand together, so a click can't change one side
  // while the other is marked. Setting one side leaves it to the timeline to judge whether the
  // pair is valid.
  const sides = [
    { side: 'anterior', number: timeline.before, set: timeline.setBefore },
    { side: 'posterior', number: timeline.after, set: timeline.setAfter },
  ];
  // The provider and source fall back on `??`, so an empty string would be shown as it is. The
  // resolution is compared with `undefined` because it needs formatting when present.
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

interface SplitFieldProps {
  timeline: ImageryTimeline;
  /**
   * Disables the slider, which still shows the current split.
   */
  isHeld: boolean;
  /** Only the slider, without the text above it. */
  isBare?: boolean;
}

/** The slider that sets how much of the map shows the earlier picture. */
export function SplitField({ timeline, isHeld, isBare }: SplitFieldProps) {
  const { splitPercent } = timeline;
  // The input is controlled: the thumb follows `splitPercent`, so a move lasts only if `setSplit`
  // stores it. The value arrives as a string and is turned into a number. The slider has its own
  // `aria-label`, which keeps it named when `isBare` drops the visible text.
  return (
    <label className={styles.split}>
      {!isBare && (
        <>
          <span>Divisão da comparação</span>
          <strong>{splitPercent}%</strong>
        </>
      )}
      <input
        type="range"
        aria-label="Divisão da comparação"
        min={splitRange.least}
        max={splitRange.greatest}
        step={1}
        value={splitPercent}
        disabled={isHeld}
        onChange={({ target }) => timeline.setSplit(Number(target.value))}
      />
    </label>
  );
}
