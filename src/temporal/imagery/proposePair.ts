import { useEffect, useRef } from 'react';
import { orderReleasesForTimeline } from './releases/releaseOrder';
import { dateOfRelease, isLandsatRelease, type WaybackRelease } from './releases/releases';
import type { TimelineStore } from './timelineActions';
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

interface ProposalOptions extends TimelineStore {
  /** The year to propose a pair for; undefined while nobody looks at old pictures. */
  year: number | undefined;
  /** The place whose pictures are listed: at another one another pair may fit. */
  placeKey: string;
  /** The pictures from around the year. Once their dates are known, another pair may fit. */
  aroundYear: readonly WaybackRelease[];
  state: TimelineState;
}

/** Proposes a pair of pictures for the year under review, as long as the user hasn't chosen others. */
export function useProposedPair({
  year,
  placeKey,
  aroundYear,
  state,
  latest,
  update,
}: ProposalOptions): void {
  const proposed = useRef<{ for: string; state: TimelineState }>(undefined);
  const hasArchive = state.releases.filter((release) => !isLandsatRelease(release)).length > 1;
  const proposal = year && !state.isCatalogBusy && hasArchive ? `${year} ${placeKey}` : '';
  const knownDates = aroundYear.map(({ acquisitionDate }) => acquisitionDate).join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another pair may fit once its pictures are dated
  useEffect(() => {
    if (!proposal || !year) return;
    const isAgain = proposed.current?.for === proposal;
    if (isAgain && !isAsProposed(latest(), proposed.current?.state)) return;
    const next = proposePair(latest(), year);
    if (!isAgain || !isAsProposed(latest(), next)) update(() => next);
    proposed.current = { for: proposal, state: next };
  }, [proposal, year, knownDates, latest, update]);
}
