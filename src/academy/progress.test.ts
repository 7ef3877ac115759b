/*
 * Covers stored lesson progress from its key and parsing to merging, versions and the summary.
 * Saving and loading run against a map that stands in for the browser's storage, so tests can look
 * at what was written. The map is emptied before each test, and saves within one test build on
 * each other.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { academyLessons } from './catalogue';
import {
  academyProgressKey,
  academyProgressSummary,
  findLastLessonId,
  isLessonCompleted,
  lessonPositionSec,
  loadAcademyProgress,
  parseAcademyProgress,
  sanitizeLessonProgress,
  saveLessonProgress,
} from './progress';

/**
 * Outlives the single tests because the stub below closes over it.
 */
const stored = new Map<string, string>();

beforeEach(() => {
  stored.clear();
  // Stubbed anew each time, which also undoes the test that takes the storage away.
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
});

test.each([
  [' ana@x ', 'velunor:academy-progress:v1:ana%40x'],
  ['  ', 'velunor:academy-progress:v1:local'],
  [null, 'velunor:academy-progress:v1:local'],
])('the progress of user %j has its own key', (userId, key) => {
  // The id is trimmed and then encoded; a blank or missing one shares the key of the local user.
  expect(academyProgressKey(userId)).toBe(key);
});

test.each([
  [
    { positionSec: 50, durationSec: 0 },
    { positionSec: 50, maxPositionSec: 50, completed: false },
  ],
  [{ positionSec: 50_000 }, { positionSec: 43_200 }],
  [{ durationSec: 100_000 }, { durationSec: 43_200 }],
  [{ durationSec: 600, positionSec: 700 }, { positionSec: 600 }],
  [{ durationSec: 600, maxPositionSec: 540 }, { completed: true }],
  [{ durationSec: 600, maxPositionSec: 539 }, { completed: false }],
  [{ durationSec: 600, maxPositionSec: 1, completed: true }, { completed: true }],
  [
    { contentVersion: 2.9, positionSec: '12', updatedAt: -5 },
    { contentVersion: 2, positionSec: 0, updatedAt: 0 },
  ],
  [
    { contentVersion: '3', completed: 'true' },
    { contentVersion: 1, completed: false },
  ],
])('a stored %j is brought into range', (entry, expected) => {
  // Only the listed fields are compared. A length of 0 means unknown, so position 50 survives
  // under the general limit of 43,200. With 600 seconds, 540 is exactly the ratio of 0.9 and
  // completes the lesson, while 539 does not. Numbers written as text count as missing.
  expect(sanitizeLessonProgress(entry)).toMatchObject(expected);
});

test.each([null, '', '{', '[]', '{"version":2,"lessons":{"a":{}}}', '{"version":1,"lessons":[]}'])(
  'a store holding %j reads as nothing watched',
  (text) => {
    expect(parseAcademyProgress(text)).toEqual({ version: 1, lessons: {} });
  },
);

test('broken entries are dropped one by one', () => {
  const text = '{"version":1,"lessons":{"":{},"a":5,"b":null,"c":{"positionSec":7}}}';
  // The empty id, the number and the null go, and the sound entry beside them stays.
  expect(Object.keys(parseAcademyProgress(text).lessons)).toEqual(['c']);
});

test('a lesson keeps its furthest point and stays completed', () => {
  // 95 of 100 seconds passes the ratio of 0.9, so this completes the lesson without saying so.
  saveLessonProgress('ana', 'a', { contentVersion: 1, positionSec: 95, durationSec: 100 });
  saveLessonProgress('ana', 'b', { positionSec: 3 });
  // Neither the smaller position nor the explicit false may undo what the first save reached.
  saveLessonProgress('ana', 'a', { contentVersion: 1, positionSec: 10, durationSec: 100, completed: false });
  expect(loadAcademyProgress('ana').lessons).toMatchObject({
    a: { positionSec: 10, maxPositionSec: 95, completed: true },
    b: { positionSec: 3, durationSec: 0, completed: false },
  });
  expect(loadAcademyProgress('rui').lessons).toEqual({});
});

test('a new version of a lesson starts afresh', () => {
  const old = saveLessonProgress(null, 'a', { contentVersion: 1, positionSec: 95, durationSec: 100 });
  const lesson = { id: 'a', contentVersion: 2 };
  // The record still holds version 1, so for version 2 of the lesson it counts as nothing.
  expect([lessonPositionSec(old, lesson), isLessonCompleted(old, lesson)]).toEqual([0, false]);
  const renewed = saveLessonProgress(null, 'a', { contentVersion: 2, positionSec: 4 });
  // The furthest point is 4, not 95, because nothing is merged across versions.
  expect(renewed.lessons.a).toMatchObject({ contentVersion: 2, maxPositionSec: 4, completed: false });
});

test('a blank lesson writes nothing, and a refused write still answers the new record', () => {
  saveLessonProgress(null, '  ', { positionSec: 4 });
  expect(stored.size).toBe(0);
  vi.stubGlobal('localStorage', undefined);
  // The result comes from memory, so the caller can go on showing progress that could not be
  // stored.
  expect(saveLessonProgress(null, 'a', { positionSec: 4 }).lessons.a?.positionSec).toBe(4);
});

test('the last lesson is the one saved last that the catalogue still has', () => {
  // Entries without a version are read as version 1, so the renewed lesson fails to match its
  // version 2 in the catalogue.
  const progress = parseAcademyProgress(
    JSON.stringify({
      version: 1,
      lessons: {
        gone: { updatedAt: 9 },
        renewed: { updatedAt: 8 },
        first: { updatedAt: 5 },
        second: { updatedAt: 5 },
      },
    }),
  );
  const catalogue = [
    { id: 'second', contentVersion: 1 },
    { id: 'first', contentVersion: 1 },
    { id: 'renewed', contentVersion: 2 },
  ];
  expect(findLastLessonId(progress)).toBe('gone');
  // The two remaining entries tie at 5; the one that comes first in the stored record wins,
  // whatever the catalogue's order.
  expect(findLastLessonId(progress, catalogue)).toBe('first');
  expect(findLastLessonId(progress, [])).toBeNull();
});

test('the summary counts completed lessons of the catalogue', () => {
  saveLessonProgress(null, 'unknown', { completed: true });
  saveLessonProgress(null, academyLessons[1]!.id, { positionSec: 5 });
  // The patch names no version and is stored as version 1, so it counts only while this lesson is
  // at version 1 in the catalogue.
  const progress = saveLessonProgress(null, academyLessons[0]!.id, { completed: true });
  // The unknown lesson and the merely started one do not count; 1 of 89 is 1.12 percent, rounded
  // to 1.
  expect(academyProgressSummary(progress, academyLessons)).toEqual({
    completed: 1,
    total: 89,
    completionPercent: 1,
  });
  expect(academyProgressSummary(progress, []).completionPercent).toBe(0);
});
