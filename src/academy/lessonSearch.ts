import { removeAccents } from '../core/texts';
import type { AcademyLesson } from './catalogue';

/** The module filter that shows every module. */
export const allModulesFilter = 'all';

export function normalizeAcademySearch(text: string): string {
  return removeAccents(text).toLocaleLowerCase('pt-BR').trim();
}

/** The lessons of the module (or of all) whose title or summary holds the text. */
export function searchLessons(
  lessons: readonly AcademyLesson[],
  searchText: string,
  moduleFilter: string,
): AcademyLesson[] {
  const wanted = normalizeAcademySearch(searchText);
  return lessons.filter(
    ({ moduleId, title, summary }) =>
      (moduleFilter === allModulesFilter || moduleId === moduleFilter) &&
      normalizeAcademySearch(`${title} ${summary}`).includes(wanted),
  );
}
