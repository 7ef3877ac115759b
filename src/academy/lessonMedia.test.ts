/*
 * Checks that media paths resolve only to https addresses below the base folder, and that a lesson
 * yields media only as a whole.
 */
import { expect, test } from 'vitest';
import { type AcademyLesson, academyLessons } from './catalogue';
import { resolveAcademyMediaUrl, resolveLessonMedia } from './lessonMedia';

/**
 * The closing slash matters: without it, address resolution would replace the last segment instead
 * of appending to it.
 */
const base = 'https://media.example/academy/';

test.each([
  ['/a/b.mp4', 'https://media.example/academy/a/b.mp4'],
  [' //aula 1.mp4 ', 'https://media.example/academy/aula%201.mp4'],
  ['', null],
  ['/', null],
  ['../a.mp4', null],
  ['%2E%2E/a.mp4', null],
  ['a%2fb.mp4', null],
  ['a\\b.mp4', null],
  ['https://other.example/a.mp4', null],
  ['javascript:alert(1)', null],
  // Address parsers drop tabs and line breaks, so these would leave the folder.
  ['.\t./a.mp4', null],
  ['/\t/a.mp4', null],
  ['ht\ntps://other.example/a.mp4', null],
])('the media path %j resolves to %j', (path, url) => {
  // Leading slashes are stripped first, since one would lead to the host's root and two would name
  // another host.
  expect(resolveAcademyMediaUrl(base, path)).toBe(url);
});

test('only https bases serve media', () => {
  expect(resolveAcademyMediaUrl('http://media.example/', 'a.mp4')).toBeNull();
  // This base is no absolute address, so parsing it throws and the answer is null.
  expect(resolveAcademyMediaUrl('media', 'a.mp4')).toBeNull();
});

test('a lesson plays only when it is ready and every file of it is inside the media base', () => {
  const media = { videoPath: 'a.mp4', captionsPath: 'a.vtt', transcript: 'Olá' };
  // Status and media are overridden, so it does not matter whether the catalogue's first lesson is
  // recorded.
  const lesson: AcademyLesson = { ...academyLessons[0]!, status: 'ready', media };
  expect(resolveLessonMedia(lesson, '')).toBeNull();
  expect(resolveLessonMedia(lesson, base)).toEqual({
    videoUrl: `${base}a.mp4`,
    captionsUrl: `${base}a.vtt`,
    transcript: 'Olá',
  });
  expect(resolveLessonMedia({ ...lesson, status: 'production' }, base)).toBeNull();
  expect(resolveLessonMedia({ ...lesson, media: undefined }, base)).toBeNull();
  expect(resolveLessonMedia({ ...lesson, media: { ...media, captionsPath: '../a.vtt' } }, base)).toBeNull();
  // A poster may be missing, but one that is refused withholds the whole lesson.
  expect(resolveLessonMedia({ ...lesson, media: { ...media, posterPath: '../a.jpg' } }, base)).toBeNull();
});
