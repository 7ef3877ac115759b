import { useEffect, useRef } from 'react';
import { isAsProposed, proposePair } from './proposePair';
import { isLandsatRelease, type WaybackRelease } from './releases/releases';
import type { TimelineStore } from './timelineActions';
import type { TimelineState } from './timelineState';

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
