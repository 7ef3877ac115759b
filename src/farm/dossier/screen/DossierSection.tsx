import type { CSSProperties, ReactNode } from 'react';
import { formatShortDate } from '../../../core/dates';
import { isOnline } from '../../../platform/network/connectivity';
import { isFieldMode } from '../../../platform/network/fieldMode';
import styles from './dossier.module.css';
import { answerOf, type DossierLoadState } from './useDossierSources';

interface DossierSectionProps {
  icon: string;
  title: string;
  accent: string;
  /** When the source was asked. */
  stamp?: number;
  /** The source could not be asked again now. */
  stale?: boolean;
  children: ReactNode;
}

export function DossierSection({ icon, title, accent, stamp, stale = false, children }: DossierSectionProps) {
  return (
    <section className={styles.section} style={{ '--accent': accent } as CSSProperties}>
      <header className={styles.sectionHead}>
        <span className={styles.icon} aria-hidden="true">
          {icon}
        </span>
        <h2>{title}</h2>
        {stamp !== undefined && (
          <span className={stale ? styles.staleStamp : styles.stamp}>
            {stale && 'offline · '}consultado {formatShortDate(stamp)}
          </span>
        )}
      </header>
      {children}
    </section>
  );
}

export function SkeletonLines({ lines = 2 }: { lines?: number }) {
  return (
    <div role="progressbar" aria-label="Carregando" className={styles.skeleton}>
      {Array.from({ length: lines }, (_, line) => (
        <span key={line} style={{ width: `${88 - 18 * line}%` }} />
      ))}
    </div>
  );
}

export function MutedNote({ children }: { children: ReactNode }) {
  return <p className={styles.muted}>{children}</p>;
}

/** Stands in the card of a source that gave no answer. */
export function Unavailable({ what }: { what: string }) {
  const advice = adviseAgain();
  return (
    <MutedNote>
      {what} indisponível agora — {advice}.
    </MutedNote>
  );
}

function adviseAgain(): string {
  if (isFieldMode()) return 'desative o modo campo para consultar';
  return isOnline() ? 'tente de novo mais tarde' : 'tente com internet';
}

/** What the card of a source is given. */
export interface SourceCardProps<Data> {
  source: DossierLoadState<Data>;
}

interface SourceSectionProps<Data> extends Pick<DossierSectionProps, 'icon' | 'title' | 'accent'> {
  source: DossierLoadState<Data>;
  /** Grey lines while it loads. */
  lines: number;
  /** Stands where there is no answer. */
  missing: ReactNode;
  children: (data: Data, fetchedAt: number) => ReactNode;
}

/** The card of one source, which loads by itself and says how old its figures are. */
export function SourceSection<Data>({
  source,
  lines,
  missing,
  children,
  ...frame
}: SourceSectionProps<Data>) {
  const answer = answerOf(source);
  return (
    <DossierSection {...frame} stamp={answer?.fetchedAt} stale={answer?.stale}>
      {source.state === 'loading' && <SkeletonLines lines={lines} />}
      {source.state === 'erro' && missing}
      {answer && children(answer.data, answer.fetchedAt)}
    </DossierSection>
  );
}
