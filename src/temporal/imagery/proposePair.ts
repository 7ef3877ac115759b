import { orderReleasesForTimeline } from './releases/releaseOrder';
import { dateOfRelease, isLandsatRelease, type WaybackRelease } from './releases/releases';
import { selectRelease, type TimelineState } from './timelineState';

/**
 * Chooses the pair that shows what changed in a year: the last picture before the year, and the last one of its second
 * half or, without one, the next after it. The year's own picture is shown, even if the archive has none from before.
 */
export function proposePair(state: TimelineState, year: number): TimelineState {
  const dated = orderReleasesForTimeline(state.releases)
    .filter((release) => !isLandsatRelease(release))
    .map((release) => ({ number: release.releaseNumber, date: dateOfRelease(release) }));
  const findShowing = (list: typeof dated) =>
    list.findLast(({ date }) => date >= `${year}-07-01` && date <= `${year}-12-31`) ??
    list.find(({ date }) => date > `${year}-12-31`) ??
    list.at(-1);
  const before = dated.findLast(({ date }) => date < `${year}-01-01`) ?? dated[0];
  const after = findShowing(dated.filter(({ date }) => date > (before?.date ?? '')));
  if (!before || !after) return state;
  const shown = findShowing(dated) ?? after;
  return { ...selectRelease(state, shown.number), before: before.number, after: after.number };
}

/** Whether the proposed picture and pair are still chosen. */
export function isAsProposed(state: TimelineState, proposed: TimelineState | undefined): boolean {
  return (
    proposed !== undefined &&
    state.before === proposed.before &&
    state.after === proposed.after &&
    state.playback.targetReleaseNumber === proposed.playback.targetReleaseNumber
  );
}

/** The releases published in a year or the next. Which of them show the year is known once their scenes are dated. */
export function listAroundYear(state: TimelineState, year: number): WaybackRelease[] {
  return state.releases.filter(
    (release) =>
      !isLandsatRelease(release) &&
      release.releaseDate >= `${year}-01-01` &&
      release.releaseDate < `${year + 2}-01-01`,
  );
}
