/*
 * Shows one module of the academy: a heading with its icon and summary, then its lessons as an
 * ordered list. AcademyModuleSection works out from the progress whether each lesson is completed,
 * and LessonRow combines that with whether the lesson has media to choose its label, its symbol
 * and whether it can be opened. A click passes the lesson and its button up through onOpen; no
 * state is kept here.
 */
import { Circle, Play } from 'lucide-react';
import { useId } from 'react';
import { Icon } from '../ui/icons';
import styles from './AcademyModuleSection.module.css';
import type { AcademyLesson, AcademyModule } from './catalogue';
import { resolveLessonMedia } from './lessonMedia';
import { type AcademyProgress, isLessonCompleted } from './progress';

interface AcademyModuleSectionProps {
  module: AcademyModule;
  lessons: readonly AcademyLesson[];
  progress: AcademyProgress;
  /** Also receives the pressed button, which gets the focus back later. */
  onOpen: (lesson: AcademyLesson, opener: HTMLElement) => void;
}

export function AcademyModuleSection({ module, lessons, progress, onOpen }: AcademyModuleSectionProps) {
  // Ties the section to its heading as its accessible name. A generated id stays unique when
  // several modules stand on one page.
  const titleId = useId();
  return (
    <section aria-labelledby={titleId}>
      <div className={styles.head}>
        <span className={styles.symbol}>
          <Icon name={module.icon} />
        </span>
        <div>
          <h3 id={titleId}>{module.title}</h3>
          <p>{module.summary}</p>
        </div>
      </div>
      <ol className={styles.lessons}>
        {lessons.map((lesson) => (
          <LessonRow
            key={lesson.id}
            lesson={lesson}
            isCompleted={isLessonCompleted(progress, lesson)}
            onOpen={(opener) => onOpen(lesson, opener)}
          />
        ))}
      </ol>
    </section>
  );
}

/**
 * The three looks of a lesson, of which LessonRow picks one. The symbols are elements made once
 * and shared by the rows, which works because they don't depend on the lesson.
 */
const lessonStates = {
  completed: { text: 'Concluída', symbol: <Icon name="check-circle" className={styles.completed} /> },
  playable: { text: 'Disponível', symbol: <Play size={24} strokeWidth={1.8} className={styles.available} /> },
  announced: {
    text: 'Em produção',
    symbol: <Circle size={24} strokeWidth={1.4} className={styles.neutral} />,
  },
};

interface LessonRowProps {
  lesson: AcademyLesson;
  isCompleted: boolean;
  /**
   * Gets the button itself from currentTarget, even when the click lands on the text or symbol
   * inside it. The section adds the lesson before it calls its own onOpen.
   */
  onOpen: (opener: HTMLElement) => void;
}

function LessonRow({ lesson, isCompleted, onOpen }: LessonRowProps) {
  // Null means that there is nothing to play yet: the button is then disabled and has no arrow.
  const isPlayable = resolveLessonMedia(lesson) !== null;
  const open = isPlayable ? lessonStates.playable : lessonStates.announced;
  // Completion wins over the other two for text and symbol, but not for the button. A completed
  // lesson whose media doesn't resolve reads "Concluída" and still can't be opened.
  const { text, symbol } = isCompleted ? lessonStates.completed : open;
  return (
    <li>
      <button
        type="button"
        className={styles.lesson}
        disabled={!isPlayable}
        onClick={(event) => onOpen(event.currentTarget)}
      >
        {symbol}
        <span className={styles.text}>
          <strong>{lesson.title}</strong>
          <span>{lesson.summary}</span>
          <span className={styles.facts}>
            <span>{lesson.expectedMinutes} min</span>
            <span className={isCompleted ? styles.completed : undefined}>{text}</span>
          </span>
        </span>
        {isPlayable && <Icon name="chevron-left" size={20} className={styles.forward} />}
      </button>
    </li>
  );
}
