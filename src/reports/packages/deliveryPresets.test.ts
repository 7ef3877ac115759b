/*
 * Pins how presets split by the data a project has: the number of ZIP files and the ids left out,
 * in preset order. A second test fixes what the registry preset must and must not hold.
 */
import { expect, test } from 'vitest';
import {
  countFiles,
  type DeliveryPresetId,
  deliveryPackagePresets,
  splitPresetFiles,
} from './deliveryPresets';

// The count is of ZIP files, not list entries: 'completo' lists 17, and its SIGEF memorial counts
// as three, hence 19. Without data, four entries drop out and 13 remain.
test.each<[DeliveryPresetId, photos: boolean, gnss: boolean, sigef: boolean, included: number, string[]]>([
  ['cliente', false, false, false, 2, []],
  ['cartorio', true, true, true, 6, []],
  ['pericia', false, true, true, 7, ['fotos-pdf']],
  ['rural-sigef', true, true, false, 7, ['sigef-ods', 'memorial-sigef']],
  ['completo', false, false, false, 13, ['gnss-pdf', 'fotos-pdf', 'sigef-ods', 'memorial-sigef']],
  ['completo', true, true, true, 19, []],
])('%s with photos %s, GNSS %s, SIGEF %s holds %i files', (id, photos, gnss, sigef, count, missing) => {
  const preset = deliveryPackagePresets.find((candidate) => candidate.id === id)!;
  // One flag drives both SIGEF conditions, so no row here has them differ.
  const { included, absent } = splitPresetFiles(preset, {
    'has-photos': photos,
    'has-gnss': gnss,
    'has-sigef': sigef,
    'has-sigef-memorial': sigef,
  });
  expect(countFiles(included)).toBe(count);
  expect(absent.map((file) => file.id)).toEqual(missing);
});

test('the registry office gets what it asks for, and not what the surveyor notes for himself', () => {
  const { files } = deliveryPackagePresets.find(({ id }) => id === 'cartorio')!;
  const ids = files.map(({ id }) => id);
  expect(ids).toEqual(expect.arrayContaining(['anuencia-pdf', 'requerimento-pdf']));
  expect(ids).not.toContain('diagnostico-html');
});
