/*
 * Shows the academy page: the tour button, the open lesson, the overall progress, a card to resume
 * and the catalogue. One progress state feeds them all. It is read from storage at mount, and each
 * report from the player goes through save, which stores it and takes the returned progress as the
 * new state, so bar, card and rows follow at once. Rows and the card open a lesson the same way
 * and hand over the pressed button, so that closing can give the focus back.
 */
import { Play, WifiOff } from 'lucide-react';
import { useRef, useState } from 'react';
import { useOnline } from '../platform/network/fieldMode';
import { BackButton } from '../ui/BackButton';
import { Button } from '../ui/Button';
import { Icon } from '../ui/drawing/icons';
import { MobileFrame } from '../ui/MobileFrame';
import { Notice } from '../ui/Notice';
import { prefersReducedMotion } from '../ui/prefersReducedMotion';
import styles from './AcademyScreen.module.css';
import { type AcademyLesson, academyLessons } from './catalogue';
import { LessonCatalogue } from './LessonCatalogue';
import { LessonPlayer } from './LessonPlayer';
import { resolveLessonMedia } from './lessonMedia';
import {
  type AcademyProgress,
  academyProgressSummary,
  findLastLessonId,
  isLessonCompleted,
  type LessonProgressPatch,
  lessonPositionSec,
  loadAcademyProgress,
  saveLessonProgress,
} from './progress';

/**
 * Sorted on a copy, since sort works in place and would reorder the shared catalogue. The
 * catalogue, the summary and the search for the last lesson all use this order.
 */
const lessons = [...academyLessons].sort((a, b) => a.order - b.order);

interface AcademyScreenProps {
  /** Nobody signed in: the device's own progress. */
  userId?: string;
  onBack: () => void;
  /**
   * Without it the tour button is shown but disabled.
   */
  onOpenTour?: () => void;
}

export function AcademyScreen({ userId, onBack, onOpenTour }: AcademyScreenProps) {
  // The initializer runs at mount and not when userId changes, so showing another user's progress
  // takes a new mount, for example through a key.
  const [progress, setProgress] = useState(() => loadAcademyProgress(userId));
  const { selected, sectionRef, open, close } = useSelectedLesson();
  const isOnline = useOnline();
  // Derived on every render, so the card goes away as soon as a save marks its lesson completed.
  const resumable = findResumableLesson(progress);
  // False brings up the notice that lessons are being made. Overall progress is then still shown
  // if anything is stored, so that earlier results stay visible.
  const isAnyPlayable = lessons.some((lesson) => resolveLessonMedia(lesson) !== null);

  // The content version goes along with each save, which ties the progress to the version of the
  // lesson that was watched. The patch is spread last and would win over it, but the callers below
  // send no version of their own.
  const save = (lesson: AcademyLesson, patch: LessonProgressPatch) =>
    setProgress(saveLessonProgress(userId, lesson.id, { contentVersion: lesson.contentVersion, ...patch }));

  // The player is keyed by lesson id. Choosing another lesson while one is open thus mounts a new
  // player, and the old one reports its last position under its own lesson as it goes. Progress
  // reports carry completed as false; the report of the end sets it to true and puts the position
  // at the full duration.
  return (
    <MobileFrame>
      <div className={styles.screen}>
        <header className={styles.header}>
          <BackButton onClick={onBack} />
          <img src="/logo.png" alt="Velunor" width="36" height="36" />
        </header>
        <main className={styles.main}>
          {!isOnline && (
            <section aria-label="Conteúdo offline">
              <Notice>
                <span className={styles.offline}>
                  <WifiOff size={22} />
                  Você está offline. O catálogo e as transcrições continuam disponíveis; os vídeos precisam de
                  internet.
                </span>
              </Notice>
            </section>
          )}

          <section className={styles.intro}>
            <span className={styles.label}>Tour rápido</span>
            <h1>Academia Velunor</h1>
            <p>Aprenda o fluxo completo, do levantamento em campo à entrega do memorial e da planta.</p>
            <Button
              variant="primary"
              icon={<Play size={18} fill="currentColor" />}
              disabled={!onOpenTour}
              onClick={onOpenTour}
            >
              Iniciar tour
            </Button>
          </section>

          {selected && (
            <section ref={sectionRef} className={styles.selected} tabIndex={-1} aria-label="Aula selecionada">
              <div>
                <span className={styles.label}>Aula selecionada</span>
                <h2>{selected.title}</h2>
                <p>{selected.summary}</p>
              </div>
              <LessonPlayer
                key={selected.id}
                lesson={selected}
                initialPositionSec={lessonPositionSec(progress, selected)}
                onProgress={(positionSec, durationSec, maxPositionSec) =>
                  save(selected, { positionSec, durationSec, maxPositionSec, completed: false })
                }
                onComplete={(durationSec) =>
                  save(selected, {
                    positionSec: durationSec,
                    durationSec,
                    maxPositionSec: durationSec,
                    completed: true,
                  })
                }
                onClose={close}
              />
            </section>
          )}

          {isAnyPlayable || (
            <Notice>
              As aulas em vídeo estão em produção. Até lá, o tour mostra o caminho completo, e a lista abaixo
              diz o que cada ferramenta faz.
            </Notice>
          )}
          {(isAnyPlayable || Object.keys(progress.lessons).length > 0) && (
            <OverallProgress progress={progress} />
          )}

          {resumable && <ResumeCard lesson={resumable} onOpen={(opener) => open(resumable, opener)} />}

          <LessonCatalogue lessons={lessons} progress={progress} onOpen={open} />
        </main>
      </div>
    </MobileFrame>
  );
}

/** The lesson watched last, unless it is finished or cannot be played. */
function findResumableLesson(progress: AcademyProgress): AcademyLesson | undefined {
  // Just the last lesson is considered. If it is finished or has no media, there is no card, even
  // when an earlier lesson was left halfway.
  const lastId = findLastLessonId(progress, lessons);
  const last = lessons.find(({ id }) => id === lastId);
  return last && !isLessonCompleted(progress, last) && resolveLessonMedia(last) ? last : undefined;
}

/** The lesson in the player; opening and closing it leads the view and the focus there and back. */
function useSelectedLesson() {
  const [selected, setSelected] = useState<AcademyLesson | null>(null);
  const sectionRef = useRef<HTMLElement>(null);
  // The button that opened the lesson, kept in a ref because no rendering depends on it.
  const openerRef = useRef<HTMLElement>(null);
  const open = (lesson: AcademyLesson, opener: HTMLElement) => {
    // Leaves the current selection alone when the lesson has nothing to play.
    if (!resolveLessonMedia(lesson)) return;
    openerRef.current = opener;
    setSelected(lesson);
    // The section is not in the page until React has rendered the new selection, so scrolling and
    // focusing wait for the next frame.
    requestAnimationFrame(() => {
      sectionRef.current?.scrollIntoView({ behavior: prefersReducedMotion() ? 'auto' : 'smooth' });
      // Focusing would otherwise jump to the section by itself and cut the smooth scroll short.
      // The section can take the focus because of its tabIndex of -1.
      sectionRef.current?.focus({ preventScroll: true });
    });
  };
  const close = () => {
    setSelected(null);
    // The focus was inside the section that has just been removed. Without this step it would fall
    // back to the page body, and keyboard users would lose their place in the list.
    requestAnimationFrame(() => openerRef.current?.focus());
  };
  return { selected, sectionRef, open, close };
}

function OverallProgress({ progress }: { progress: AcademyProgress }) {
  // Counts over all lessons, whatever the catalogue below is filtered to. The percentage drives
  // both the bar's width and its aria value, while the value text gives the counts, such as "1 de
  // 89 aulas concluídas", for screen readers to speak.
  const { completed, total, completionPercent } = academyProgressSummary(progress, lessons);
  return (
    <section className={styles.group}>
      <span className={styles.label}>Seu aprendizado</span>
      <div className={styles.progressHead}>
        <h2>Progresso geral</h2>
        <span>
          {completed} de {total} aulas
        </span>
      </div>
      <div
        className={styles.track}
        role="progressbar"
        aria-label="Progresso geral da Academia"
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={completionPercent}
        aria-valuetext={`${completed} de ${total} aulas concluídas`}
      >
        <div style={{ width: `${completionPercent}%` }} />
      </div>
    </section>
  );
}

/**
 * Passes currentTarget, which is the button itself. The target of the click could be the icon or
 * the text inside it, and those cannot take the focus back later.
 */
function ResumeCard({ lesson, onOpen }: { lesson: AcademyLesson; onOpen: (opener: HTMLElement) => void }) {
  return (
    <section className={styles.group}>
      <h2>Continuar assistindo</h2>
      <button type="button" className={styles.resume} onClick={(event) => onOpen(event.currentTarget)}>
        <span className={styles.play}>
          <Play size={20} fill="currentColor" />
        </span>
        <span className={styles.resumeText}>
          <span>Retomar aula</span>
          <strong>{lesson.title}</strong>
        </span>
        <Icon name="chevron-left" size={20} className={styles.forward} />
      </button>
    </section>
  );
}
