/*
 * Checks the Portuguese texts about a pair of pictures, the rule for attaching a pair to the
 * report and the year proposed in place of one not reached yet. The cases name pictures by release
 * number and share one list with dated pictures, an undated one and a yearly mosaic.
 */
import { expect, test } from 'vitest';
import { landsatReleases } from '../releases/releases';
import { datedReleases, testRelease } from '../timeline.testkit';
import { canAttachPair, describePair, describePairToSave, findNewestYear } from './pairTexts';

const [landsat] = landsatReleases();
const releases = [...datedReleases, testRelease(20), landsat!];

// The regular expression below ties both functions together: a text that starts with a digit, or
// with "só parte de" and a digit, belongs to a pair that can be attached.
test.each([
  ['the whole year', 14, 18, 2016, '2016: 01/08/2013 → 01/08/2017'],
  ['a part of it', 14, 18, 2017, '2017: 01/08/2013 → 01/08/2017'],
  ['only its beginning', 18, 22, 2017, 'só parte de 2017: 01/08/2017 → 01/08/2021'],
  ['nothing of it', 14, 18, 2020, 'não mostra 2020: 01/08/2013 → 01/08/2017'],
  ['no year under review', 14, 18, undefined, '01/08/2013 → 01/08/2017'],
  ['a picture whose date isn’t known yet', 14, 20, 2016, 'consultando as datas das imagens…'],
  ['nothing, being in the wrong order', 18, 14, 2016, 'A imagem anterior precisa ser mais antiga'],
  ['nothing, being the same picture twice', 18, 18, 2016, 'Defina um par de imagens'],
  ['a mosaic', landsat!.releaseNumber, 18, 2016, 'mosaico anual não serve de prova'],
])('the pair shows %s', (_, before, after, year, text) => {
  // With scenePlaces empty, the undated picture 20 still counts as awaited.
  expect(describePairToSave({ releases, before, after, scenePlaces: {}, isListPartial: false }, year)).toBe(
    text,
  );
  // Only a pair that the report takes can be attached.
  expect(canAttachPair({ releases, before, after }, year)).toBe(/^(só parte de )?\d/.test(text));
});

// describePair doesn't look at scenePlaces, so here the undated picture 20 makes the pair wrong
// instead of awaited.
test.each([
  [14, 18, 'Anterior 01/08/2013 · Posterior 01/08/2017'],
  [18, 14, 'A imagem anterior precisa ser mais antiga'],
  [14, 20, 'O par precisa de datas reais de aquisição'],
  [14, 14, 'Defina um par de imagens'],
])('of %i and %i to be compared it says: %s', (before, after, text) => {
  expect(describePair({ releases, before, after }).text).toBe(text);
});

// The newest dated picture is of 2021: that is before 2027 and gets proposed, but not before 2020.
test.each([
  ['after the newest picture, its year', 2027, datedReleases, 2021],
  ['of which pictures may be had, none', 2020, datedReleases, undefined],
  ['while the newest picture is undated, none', 2027, [testRelease(24), ...datedReleases], undefined],
  ['with a single picture, none', 2027, datedReleases.slice(0, 1), undefined],
])('for a year %s is proposed instead', (_, year, list, newest) => {
  expect(findNewestYear({ releases: list }, year)).toBe(newest);
});
