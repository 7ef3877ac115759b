import { compareTexts } from '../../isoDays';
import { dateOfRelease, isLandsatRelease, type WaybackRelease } from './releases';

/** The order of old pictures in lists and in time, and which one comes next, first or last in it. */

/** Releases whose scene is dated come first. */
export function sortReleasesNewestFirst(releases: readonly WaybackRelease[]): WaybackRelease[] {
  return releases.toSorted(
    (a, b) =>
      compareTexts(b.acquisitionDate ?? '', a.acquisitionDate ?? '') ||
      compareTexts(b.releaseDate, a.releaseDate) ||
      b.releaseNumber - a.releaseNumber,
  );
}

/** Each release once, the latest picture first. */
export function mergeReleases(releases: readonly WaybackRelease[]): WaybackRelease[] {
  const byNumber = new Map<number, WaybackRelease>();
  for (const release of releases) {
    if (!byNumber.has(release.releaseNumber)) byNumber.set(release.releaseNumber, release);
  }
  return [...byNumber.values()].sort(
    (a, b) => compareTexts(dateOfRelease(b), dateOfRelease(a)) || b.releaseNumber - a.releaseNumber,
  );
}

/** Oldest first. */
export function orderReleasesForTimeline(releases: readonly WaybackRelease[]): WaybackRelease[] {
  return releases.toSorted(
    (a, b) =>
      compareTexts(dateOfRelease(a), dateOfRelease(b)) ||
      compareTexts(a.releaseDate, b.releaseDate) ||
      a.releaseNumber - b.releaseNumber,
  );
}

export function releaseIndexOf(ordered: readonly WaybackRelease[], releaseNumber?: number): number {
  return ordered.findIndex((release) => release.releaseNumber === releaseNumber);
}

/** The next picture in a direction; with `loop` the last one is followed by the first. */
export function stepReleaseNumber(
  ordered: readonly WaybackRelease[],
  from: number | undefined,
  step: 1 | -1,
  loop: boolean,
): number | undefined {
  const index = releaseIndexOf(ordered, from);
  const [first, last] = [ordered[0], ordered.at(-1)];
  const beginning = step > 0 ? first : last;
  const next = index < 0 ? beginning : (ordered[index + step] ?? (loop ? beginning : undefined));
  return next?.releaseNumber;
}

/** The picture with which playing begins: the selected one, or the oldest if none or the last is selected. */
export function playStartReleaseNumber(
  ordered: readonly WaybackRelease[],
  current: number | undefined,
  target: number | undefined,
): number | undefined {
  const start = target ?? current;
  const index = releaseIndexOf(ordered, start);
  return index < 0 || index === ordered.length - 1 ? ordered[0]?.releaseNumber : start;
}

/** Whether two pictures can be compared: both must be dated, and the first must be older. */
export function isValidPair(before?: WaybackRelease, after?: WaybackRelease): boolean {
  return Boolean(
    before?.acquisitionDate && after?.acquisitionDate && before.acquisitionDate < after.acquisitionDate,
  );
}

/** The pictures to begin with: the newest dated one is shown first, the oldest is what it is compared with. */
export function chooseProposals(releases: readonly WaybackRelease[]): { newest?: number; oldest?: number } {
  const ordered = orderReleasesForTimeline(releases);
  const recent = ordered.filter((release) => !isLandsatRelease(release));
  const dated = recent.filter(({ acquisitionDate }) => acquisitionDate);
  const list = [dated, recent, ordered].find(({ length }) => length > 0) ?? [];
  return { newest: list.at(-1)?.releaseNumber, oldest: list[0]?.releaseNumber };
}
