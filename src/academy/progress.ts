/*
 * Keeps how far each user watched each lesson, as one JSON record per user in the key-value store.
 * Loading parses that record and brings each entry into range, so the other functions can rely on
 * its limits. Saving loads the record, merges a patch into one lesson, writes everything back and
 * returns the new record. The remaining functions only read a record handed to them and can take
 * the lesson's content version into account.
 */
import { isRecord } from '../core/checks';
import { clampValue, isFiniteNumber } from '../core/numbers';
import { readText, writeJson } from '../platform/store/keyValueStore';
import type { AcademyLesson } from './catalogue';

/** How far one user watched one lesson. */
export interface LessonProgress {
  /**
   * A whole number from 1 up; progress counts only for the lesson version equal to it.
   */
  contentVersion: number;
  positionSec: number;
  /** 0 until the video's length was measured. */
  durationSec: number;
  /**
   * Never below the position, and never beyond the length once that is known.
   */
  maxPositionSec: number;
  completed: boolean;
  updatedAt: number;
}

export interface AcademyProgress {
  version: 1;
  lessons: Record<string, LessonProgress>;
}

/**
 * The time of saving is left out because the save sets it itself.
 */
export type LessonProgressPatch = Partial<Omit<LessonProgress, 'updatedAt'>>;

type LessonVersion = Pick<AcademyLesson, 'id' | 'contentVersion'>;

/**
 * Caps stored lengths, and positions too while the length is unknown.
 */
export const maxLessonDurationSec = 43_200;
export const lessonCompletionRatio = 0.9;

export function academyProgressKey(userId?: string | null): string {
  // Blank ids fall back to the local user as missing ones do, which is why this tests for
  // emptiness and not just for null.
  return `velunor:academy-progress:v1:${encodeURIComponent(userId?.trim() || 'local')}`;
}

export function emptyAcademyProgress(): AcademyProgress {
  return { version: 1, lessons: {} };
}

function finiteOr<Fallback>(value: unknown, fallback: Fallback): number | Fallback {
  return isFiniteNumber(value) ? value : fallback;
}

/**
 * Rounds down and allows nothing below 1: 2.9 becomes 2, and 0 or a missing value becomes 1.
 */
const toVersion = (value: unknown) => Math.max(1, Math.floor(finiteOr(value, 1)));

/** Brings the values of a lesson's record into range; what is no number counts as missing. */
function bringIntoRange(values: { [Field in keyof LessonProgress]?: unknown }): LessonProgress {
  const durationSec = clampValue(finiteOr(values.durationSec, 0), 0, maxLessonDurationSec);
  // An unknown length of 0 must not serve as the limit, or it would press each position down to 0.
  const longestSec = durationSec || maxLessonDurationSec;
  const positionSec = clampValue(finiteOr(values.positionSec, 0), 0, longestSec);
  // A position beyond the stored furthest point moves that point along, so callers need not send
  // both.
  const maxPositionSec = clampValue(Math.max(finiteOr(values.maxPositionSec, 0), positionSec), 0, longestSec);
  // The length is checked first, since dividing by 0 would give infinity and complete a lesson of
  // unknown length.
  const isWatched = durationSec > 0 && maxPositionSec / durationSec >= lessonCompletionRatio;
  return {
    contentVersion: toVersion(values.contentVersion),
    positionSec,
    durationSec,
    maxPositionSec,
    completed: values.completed === true || isWatched,
    updatedAt: Math.max(0, finiteOr(values.updatedAt, 0)),
  };
}

/** A stored record with its values in range, or null when it is none. */
export function sanitizeLessonProgress(value: unknown): LessonProgress | null {
  return isRecord(value) ? bringIntoRange(value) : null;
}

export function parseAcademyProgress(text: string | null | undefined): AcademyProgress {
  let stored: unknown;
  try {
    // A missing text becomes an empty one, which is no valid JSON and so ends in the catch.
    stored = JSON.parse(text ?? '');
  } catch {
    return emptyAcademyProgress();
  }
  // Raising the version number makes existing records read as empty unless they are converted
  // here.
  if (!isRecord(stored) || stored.version !== 1 || !isRecord(stored.lessons)) return emptyAcademyProgress();
  const entries = Object.entries(stored.lessons).flatMap(([id, value]) => {
    // An unusable entry is dropped alone, so one broken lesson does not cost the user the others.
    const progress = id ? sanitizeLessonProgress(value) : null;
    return progress ? [[id, progress] as const] : [];
  });
  return { version: 1, lessons: Object.fromEntries(entries) };
}

export function loadAcademyProgress(userId?: string | null): AcademyProgress {
  return parseAcademyProgress(readText(academyProgressKey(userId)));
}

/** Merges the patch into the lesson's stored progress; a lesson once completed stays completed. */
export function saveLessonProgress(
  userId: string | null | undefined,
  lessonId: string,
  patch: LessonProgressPatch,
): AcademyProgress {
  // Read afresh for each save, so that the write below carries the other lessons' latest stored
  // entries.
  const stored = loadAcademyProgress(userId);
  if (!lessonId.trim()) return stored;
  const previous = stored.lessons[lessonId];
  // A patch without a version continues the stored one; the first save of a lesson then gets 1.
  const contentVersion = toVersion(patch.contentVersion ?? previous?.contentVersion);
  // With a different version the old entry is no base at all: position, furthest point and
  // completion start again.
  const base = previous?.contentVersion === contentVersion ? previous : undefined;
  // Missing or non-finite numbers in the patch keep the stored ones. With 95 of 100 seconds
  // stored, a patch with position 10 gives position 10, furthest point 95 and a completed lesson.
  const merged = bringIntoRange({
    contentVersion,
    durationSec: finiteOr(patch.durationSec, base?.durationSec),
    positionSec: finiteOr(patch.positionSec, base?.positionSec),
    maxPositionSec: Math.max(base?.maxPositionSec ?? 0, finiteOr(patch.maxPositionSec, 0)),
    completed: base?.completed || patch.completed,
    updatedAt: Date.now(),
  });
  const next: AcademyProgress = { version: 1, lessons: { ...stored.lessons, [lessonId]: merged } };
  writeJson(academyProgressKey(userId), next);
  return next;
}

/** The lesson's progress; what was saved for another version of its content does not count. */
export function lessonProgressFor(progress: AcademyProgress, lesson: LessonVersion): LessonProgress | null {
  const entry = progress.lessons[lesson.id];
  // An id without an entry gives undefined, which equals no version and so ends in null.
  return entry?.contentVersion === lesson.contentVersion ? entry : null;
}

export function lessonPositionSec(progress: AcademyProgress, lesson: LessonVersion): number {
  return lessonProgressFor(progress, lesson)?.positionSec ?? 0;
}

export function isLessonCompleted(progress: AcademyProgress, lesson: LessonVersion): boolean {
  return lessonProgressFor(progress, lesson)?.completed === true;
}

/** The entry saved last; with a catalogue, only among its lessons and their present versions. */
export function findLastLessonProgress(
  progress: AcademyProgress,
  catalogue?: readonly LessonVersion[],
): { lessonId: string; progress: LessonProgress } | null {
  const versions = catalogue && new Map(catalogue.map(({ id, contentVersion }) => [id, contentVersion]));
  let last: { lessonId: string; progress: LessonProgress } | null = null;
  for (const [lessonId, entry] of Object.entries(progress.lessons)) {
    // Lessons the catalogue lacks look up undefined, so this one comparison skips both them and
    // outdated versions.
    if (versions && versions.get(lessonId) !== entry.contentVersion) continue;
    // Only a strictly later time replaces the find, so among equal times the first entry stays.
    if (!last || entry.updatedAt > last.progress.updatedAt) last = { lessonId, progress: entry };
  }
  return last;
}

export function findLastLessonId(
  progress: AcademyProgress,
  catalogue?: readonly LessonVersion[],
): string | null {
  return findLastLessonProgress(progress, catalogue)?.lessonId ?? null;
}

interface AcademyProgressSummary {
  completed: number;
  total: number;
  completionPercent: number;
}

export function academyProgressSummary(
  progress: AcademyProgress,
  lessons: readonly LessonVersion[],
): AcademyProgressSummary {
  const total = lessons.length;
  const completed = lessons.filter((lesson) => isLessonCompleted(progress, lesson)).length;
  // Without lessons the percentage is 0 rather than the result of dividing 0 by 0.
  return { completed, total, completionPercent: total ? Math.round((completed / total) * 100) : 0 };
}
