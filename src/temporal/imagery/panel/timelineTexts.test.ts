/*
 * Checks the sentences that tell which picture is selected and what the timeline is doing.
 */
import { expect, test } from 'vitest';
import { landsatRelease } from '../releases/releases';
import { datedTimeline, paint, testRelease } from '../timeline.testkit';
import { findRelease, togglePlayback } from '../timelineState';
import { describeProgress, describeSelected } from './timelineTexts';

// The index counts from 0, so 1 reads as "Imagem 2". An undated picture is given its publication
// day, with a note that the acquisition is unknown.
test.each([
  [testRelease(18, '2017-08-01'), 'Imagem 2 de 3, adquirida em 01 de ago. de 2017'],
  [testRelease(18), 'Imagem 2 de 3, publicada em 01 de jun. de 2018; aquisição não informada'],
  [landsatRelease(1998), 'Imagem 2 de 3, mosaico anual de 1998'],
  [undefined, 'Nenhuma imagem histórica selecionada'],
])('a date is never passed off for one of another kind: %#', (release, text) => {
  expect(describeSelected(release, 1, 3)).toBe(text);
});

const shown = paint(datedTimeline);
const idle = { ...shown, isCatalogBusy: false, isBuffering: false };

// The order of the checks matters: the first case is busy and buffering at once, and reading the
// list wins. Release 18 stays selected throughout, yet "Imagem 3 de 3" counts the displayed
// picture.
test.each([
  ['reads the list', { ...idle, isCatalogBusy: true, isBuffering: true }, 'Consultando acervo…'],
  ['loads a picture', { ...idle, isBuffering: true }, 'Preparando 01 de ago. de 2017'],
  ['plays', { ...idle, playback: togglePlayback(shown).playback }, 'Reproduzindo'],
  ['shows a picture', idle, 'Imagem 3 de 3'],
  ['shows the first one of a longer list', { ...idle, isListPartial: true }, 'Carregando outras datas…'],
  ['shows none', { ...idle, displayed: undefined }, 'Selecione uma data'],
])('the timeline says what it does while it %s', (_, progress, text) => {
  // describeProgress expects the oldest picture first, hence the reversed copy.
  expect(describeProgress(progress, shown.releases.toReversed(), findRelease(shown, 18))).toBe(text);
});
