import { Search } from 'lucide-react';
import { useState } from 'react';
import { SearchField } from '../ui/Field';
import { AcademyModuleSection } from './AcademyModuleSection';
import styles from './AcademyScreen.module.css';
import { type AcademyLesson, academyModules } from './catalogue';
import { allModulesFilter, searchLessons } from './lessonSearch';
import type { AcademyProgress } from './progress';

const modules = [...academyModules].sort((a, b) => a.order - b.order);

interface LessonCatalogueProps {
  lessons: readonly AcademyLesson[];
  progress: AcademyProgress;
  /** Also receives the pressed button, which gets the focus back later. */
  onOpen: (lesson: AcademyLesson, opener: HTMLElement) => void;
}

/** All lessons by their modules, with a search. */
export function LessonCatalogue({ lessons, progress, onOpen }: LessonCatalogueProps) {
  const [searchText, setSearchText] = useState('');
  const [moduleFilter, setModuleFilter] = useState(allModulesFilter);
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
        const moduleLessons = found.filter(({ moduleId }) => moduleId === module.id);
        return (
          moduleLessons.length > 0 && (
            <AcademyModuleSection
              key={module.id}
              module={module}
              lessons={moduleLessons}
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
