import { Repeat } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../../ui/Button';
import { playbackSpeedOptions } from '../playback';
import type { WaybackRelease } from '../releases/releases';
import type { ImageryTimeline } from '../useImageryTimeline';
import { describePair } from './pairTexts';
import { ReleaseCard } from './ReleaseCard';
import { SelectedPicture } from './SelectedPicture';
import { SplitField } from './SplitField';
import styles from './TimelineDetails.module.css';

interface TimelineDetailsProps {
  timeline: ImageryTimeline;
  selected: WaybackRelease | undefined;
  isBusy: boolean;
  error: string | undefined;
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
  const isShown = timeline.isComparing && hasValidPair;
  const canCompare = isOnline && hasValidPair && !isBusy && !timeline.isBuffering;
  const isHeld = isBusy || !isOnline;
  const pair = describePair(timeline);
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

function ReleaseList({ timeline, isHeld, isAnswered }: ReleaseListProps) {
  const { releases, playback, before, after } = timeline;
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
