/*
 * Flattens the nested contents into a list of modules and a list of lessons, both built once when
 * the module loads. Modules and lessons take their order from their place in the contents, so
 * moving a row renumbers those after it.
 */
import { academyContents, type LessonMedia, type LessonRow, type ModuleContent } from './academyContents';

export interface AcademyModule extends Omit<ModuleContent, 'lessons'> {
  order: number;
}

/** `production`: announced, not recorded yet. */
export type LessonStatus = 'production' | 'ready';

export interface AcademyLesson {
  /** Keys the user's progress: never change it. */
  id: string;
  moduleId: string;
  title: string;
  summary: string;
  /**
   * Unique while a module has at most 100 rows; a 101st in module 1 would get 201, the first
   * number of module 2.
   */
  order: number;
  /** A higher one starts the lesson afresh for every user. */
  contentVersion: number;
  expectedMinutes: number;
  status: LessonStatus;
  media?: LessonMedia;
}

export const academyModules: readonly AcademyModule[] = academyContents.map(
  ({ lessons, ...module }, index) => ({
    ...module,
    order: index + 1,
  }),
);

/**
 * Runs before the function below is reached, which works because function declarations are
 * hoisted.
 */
export const academyLessons: readonly AcademyLesson[] = academyContents.flatMap(({ id, lessons }, index) =>
  buildModuleLessons(id, index + 1, lessons),
);

export function buildModuleLessons(
  moduleId: string,
  moduleOrder: number,
  rows: readonly LessonRow[],
): AcademyLesson[] {
  return rows.map(([id, title, summary, expectedMinutes, recording], index) => ({
    id,
    moduleId,
    title,
    summary,
    order: moduleOrder * 100 + index + 1,
    contentVersion: recording?.contentVersion ?? 1,
    expectedMinutes,
    status: recording ? 'ready' : 'production',
    media: recording?.media,
  }));
}
