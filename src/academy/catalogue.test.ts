/*
 * Pins down the real catalogue, the building of lessons from rows and the search over their texts.
 * The counts, ids and titles come from the shipped contents, so adding or renaming lessons means
 * updating them here, while the row test uses handmade rows.
 */
import { expect, test } from 'vitest';
import { academyLessons, academyModules, buildModuleLessons } from './catalogue';
import { allModulesFilter, searchLessons } from './LessonCatalogue';

test('the catalogue holds 89 lessons, numbered within their modules', () => {
  expect(academyLessons).toHaveLength(89);
  expect(new Set(academyLessons.map(({ id }) => id)).size).toBe(89);
  const counts = academyModules.map(
    (module) => academyLessons.filter(({ moduleId }) => moduleId === module.id).length,
  );
  expect(counts).toEqual([9, 10, 10, 10, 10, 10, 10, 10, 10]);
  // Orders are the module's place times 100 plus the row's place: the first row of module 4 gives
  // 401, the tenth of module 9 gives 910.
  expect(academyLessons.find(({ id }) => id === 'map-search-location')?.order).toBe(401);
  expect(academyLessons.at(-1)).toMatchObject({ id: 'export-zip-formal', order: 910, status: 'production' });
});

test('a lesson is ready as soon as its row names its recording', () => {
  const media = { videoPath: 'a.mp4', captionsPath: 'a.vtt' };
  const rows = [
    ['a', 'Primeira', '', 3, { media }],
    ['b', 'Refeita', '', 3, { media, contentVersion: 2 }],
    ['c', 'Anunciada', '', 3],
  ] as const;
  // A row without a version counts as version 1, recorded or not.
  expect(buildModuleLessons('cad', 8, rows)).toMatchObject([
    { status: 'ready', contentVersion: 1, media },
    { status: 'ready', contentVersion: 2, media },
    { status: 'production', contentVersion: 1 },
  ]);
});

test.each([
  ['CONFRONTANTES', allModulesFilter, 'Informar os confrontantes'],
  ['part', 'subdivision', 'Dividir em partes iguais'],
  [' satelite ', 'map-satellite', 'Desenhar uma área no satélite'],
])('searching %j in %s finds "%s"', (text, module, title) => {
  // Other lessons may match too; only the named one must be among them.
  expect(searchLessons(academyLessons, text, module).map((lesson) => lesson.title)).toContain(title);
});

test('blanks find everything, and a module hides what others hold', () => {
  // Blanks are trimmed to an empty text, which every title contains.
  expect(searchLessons(academyLessons, '   ', allModulesFilter)).toHaveLength(89);
  expect(searchLessons(academyLessons, 'dxf', 'getting-started')).toEqual([]);
});
