import { orderReleasesForTimeline } from '../releases/releaseOrder';
import { isLandsatRelease, type WaybackRelease } from '../releases/releases';
import { isSeenInPart, showsYear } from '../releases/shownYear';
import { type ChosenPair, findPair, hasValidPair, type TimelineState } from '../timelineState';
import { loadingOthers, shortAcquisition } from './timelineTexts';

/** What is said of the two pictures that were chosen to be compared. */

interface PairText {
  text: string;
  /** The pair can't be compared. */
  isWrong?: boolean;
}

/** The days of both, or why they can't be compared. */
export function describePair(timeline: ChosenPair): PairText {
  if (timeline.before === undefined || timeline.after === undefined || timeline.before === timeline.after) {
    return { text: 'Defina um par de imagens' };
  }
  const [before, after] = findPair(timeline);
  if (hasValidPair(timeline)) {
    return { text: `Anterior ${shortAcquisition(before)} · Posterior ${shortAcquisition(after)}` };
  }
  return {
    text:
      before?.acquisitionDate && after?.acquisitionDate
        ? 'A imagem anterior precisa ser mais antiga'
        : 'O par precisa de datas reais de aquisição',
    isWrong: true,
  };
}

/** Whether one of the pair is the mosaic of a whole year: nobody knows on which day the ground looked like this. */
export const hasMosaic = (timeline: ChosenPair): boolean =>
  findPair(timeline).some((release) => release && isLandsatRelease(release));

/** The days of the pair and what it shows of the year, or why it can't be attached yet. */
export function describePairToSave(
  timeline: ChosenPair & Pick<TimelineState, 'scenePlaces' | 'isListPartial'>,
  year: number | undefined,
): string {
  if (hasMosaic(timeline)) return 'mosaico anual não serve de prova';
  const [before, after] = findPair(timeline);
  if (timeline.isListPartial && !before) return loadingOthers;
  const isAwaited = (release: WaybackRelease | undefined) =>
    release && !release.acquisitionDate && !timeline.scenePlaces[release.releaseNumber];
  if (isAwaited(before) || isAwaited(after)) return 'consultando as datas das imagens…';
  const [from, to] = [before?.acquisitionDate, after?.acquisitionDate];
  if (!from || !to || !hasValidPair(timeline)) return describePair(timeline).text;
  const days = `${shortAcquisition(before)} → ${shortAcquisition(after)}`;
  return year ? `${describeSight(year, from, to)}${year}: ${days}` : days;
}

/** Stands before the year when the pair doesn't show it, or not the whole of it. */
function describeSight(year: number, from: string, to: string): string {
  if (!showsYear(year, [from, to])) return 'não mostra ';
  return isSeenInPart(year, [from, to]) ? 'só parte de ' : '';
}

/** A pair that doesn't show the year under review is refused by the report, so it isn't attached in the first place. */
export function canAttachPair(timeline: ChosenPair, year: number | undefined): boolean {
  const [from, to] = findPair(timeline).map((release) => release?.acquisitionDate);
  if (!from || !to || !hasValidPair(timeline) || hasMosaic(timeline)) return false;
  return year === undefined || showsYear(year, [from, to]);
}

/** The newest year that pictures show, where they don't reach the one under review yet. */
export function findNewestYear({ releases }: Pick<TimelineState, 'releases'>, year = 0): number | undefined {
  const archive = orderReleasesForTimeline(releases).filter((release) => !isLandsatRelease(release));
  // Undated, the newest picture may show the year all the same.
  if (archive.length < 2 || !archive.at(-1)?.acquisitionDate) return undefined;
  const newest = Math.max(...archive.map(({ acquisitionDate = '' }) => Number(acquisitionDate.slice(0, 4))));
  return newest < year ? newest : undefined;
}
