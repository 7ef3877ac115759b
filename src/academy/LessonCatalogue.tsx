/*
 * Lists the lessons by module and narrows them by a search text and a module filter, both held in
 * the catalogue's own state. Each render filters the lessons first and then deals the result out
 * to the modules; a module left with none is not drawn. Rows ask for their media themselves to
 * decide whether they can be opened, and a pressed row sends its lesson and its button up to the
 * caller.
 */
import { Circle, Play, Search } from 'lucide-react';
import { useState } from 'react';
import { removeAccents } from '../core/texts';
import { Icon } from '../ui/drawing/icons';
import { SearchField } from '../ui/fields/Field';
import styles from './AcademyScreen.module.css';
import { type AcademyLesson, type AcademyModule, academyModules } from './catalogue';
import { resolveLessonMedia } from './lessonMedia';
import { type AcademyProgress, isLessonCompleted } from './progress';

/**
 * A sorted copy, as sort would otherwise change the order of the imported array itself.
 */
const modules = [...academyModules].sort((a, b) => a.order - b.order);

/** The module filter that shows every module. */
export const allModulesFilter = 'all';

interface LessonCatalogueProps {
  /**
   * Expected in display order: filtering keeps the order, and nothing here sorts the lessons
   * again.
   */
  lessons: readonly AcademyLesson[];
  progress: AcademyProgress;
  /** Also receives the pressed button, which gets the focus back later. */
  onOpen: (lesson: AcademyLesson, opener: HTMLElement) => void;
}

/** All lessons by their modules, with a search. */
export function LessonCatalogue({ lessons, progress, onOpen }: LessonCatalogueProps) {
  const [searchText, setSearchText] = useState('');
  const [moduleFilter, setModuleFilter] = useState(allModulesFilter);
  // Worked out anew on every render instead of being stored, so it cannot fall out of step with
  // the text, the filter or the lessons.
  const found = searchLessons(lessons, searchText, moduleFilter);
  return (
    <>
      <section className={styles.group}>
        <span className={styles.label}>Trilha completa</span>
        <h2>Aulas por módulo</h2>
        <div className={styles.search}>
          <Search size={20} />
          <SearchField
            label="Buscar por título ou resumo"
            placeholder="Buscar por título ou resumo"
            value={searchText}
            onChange={setSearchText}
          />
        </div>
        <div className={styles.filters} role="group" aria-label="Filtros dos módulos da Academia">
          {[{ id: allModulesFilter, title: 'Todos' }, ...modules].map(({ id, title }) => (
            <button
              key={id}
              type="button"
              aria-pressed={id === moduleFilter}
              onClick={() => setModuleFilter(id)}
            >
              {title}
            </button>
          ))}
        </div>
      </section>
      {modules.map((module) => {
        // Sections unfold while a search or a filter is active. Blanks alone do not count: a text
        // of two spaces is trimmed to nothing, matches every lesson and leaves the sections
        // folded.
        const moduleLessons = found.filter(({ moduleId }) => moduleId === module.id);
        return (
          moduleLessons.length > 0 && (
            <AcademyModuleSection
              key={module.id}
              module={module}
              lessons={moduleLessons}
              isSought={searchText.trim() !== '' || moduleFilter !== allModulesFilter}
              progress={progress}
              onOpen={onOpen}
            />
          )
        );
      })}
      {found.length === 0 && (
        <div className={styles.empty} role="status">
          <strong>Nenhuma aula encontrada</strong>
          <p>Tente outro termo ou selecione um módulo diferente.</p>
        </div>
      )}
    </>
  );
}

/** The lessons of the module (or of all) whose title or summary holds the text. */
export function searchLessons(
  lessons: readonly AcademyLesson[],
  searchText: string,
  moduleFilter: string,
): AcademyLesson[] {
  // Normalized once, outside the loop. Typing "CONFRONTANTES" looks for "confrontantes". A blank
  // text becomes empty, which every string includes, so the module filter alone then decides.
  const wanted = normalizeAcademySearch(searchText);
  // Title and summary are compared as one string, so a phrase may begin in the title and run on
  // into the summary.
  return lessons.filter(
    ({ moduleId, title, summary }) =>
      (moduleFilter === allModulesFilter || moduleId === moduleFilter) &&
      normalizeAcademySearch(`${title} ${summary}`).includes(wanted),
  );
}

export function normalizeAcademySearch(text: string): string {
  return removeAccents(text).toLocaleLowerCase('pt-BR').trim();
}

interface AcademyModuleSectionProps {
  module: AcademyModule;
  /**
   * The ones that passed the search, not necessarily the whole module.
   */
  lessons: readonly AcademyLesson[];
  /** Its lessons are shown at once: the user looks for some of them. */
  isSought: boolean;
  progress: AcademyProgress;
  /** Also receives the pressed button, which gets the focus back later. */
  onOpen: (lesson: AcademyLesson, opener: HTMLElement) => void;
}

export function AcademyModuleSection({
  module,
  lessons,
  isSought,
  progress,
  onOpen,
}: AcademyModuleSectionProps) {
  // React touches the open attribute when isSought changes, not on every render. A section the
  // user unfolded by hand therefore stays open while progress is being saved, and folds again when
  // a search or filter is cleared.
  return (
    <details open={isSought}>
      <summary className={styles.head}>
        <span className={styles.symbol}>
          <Icon name={module.icon} />
        </span>
        <div>
          <h3>{module.title}</h3>
          <span>{module.summary}</span>
        </div>
        <Icon name="chevron-left" size={20} className={styles.fold} />
      </summary>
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
    </details>
  );
}

/**
 * The texts end up in the accessible name of each row, where the browser tests look for them. The
 * symbols are created once and shared by all rows.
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
  onOpen: (opener: HTMLElement) => void;
}

/**
 * Two questions are kept apart here. Media alone decides whether the row can be pressed and shows
 * its arrow; completion decides the label first. A completed lesson without media thus reads
 * "Concluída" and is still disabled, and a completed one with media can be watched again.
 */
function LessonRow({ lesson, isCompleted, onOpen }: LessonRowProps) {
  const isPlayable = resolveLessonMedia(lesson) !== null;
  // The state of a lesson that is not finished; completion overrides it in the next step.
  const open = isPlayable ? lessonStates.playable : lessonStates.announced;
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
        {isPlayable && <Icon name="chevron-left" size={20} className={styles.onward} />}
      </button>
    </li>
  );
}
