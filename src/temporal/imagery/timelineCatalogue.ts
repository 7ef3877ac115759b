import { chooseProposals } from './releases/releaseOrder';
import {
  applyReleaseMetadata,
  defaultAttribution,
  isLandsatRelease,
  type WaybackRelease,
} from './releases/releases';
import { changePlayback, endWrongComparison, findRelease, type TimelineState } from './timelineState';

/** What becomes of the timeline when the list of a place comes, or the details of its pictures. */

/** Forgets the scenes that were read at other places, except those of the pictures in use. */
export function forgetScenes(state: TimelineState, place: string): TimelineState {
  const { playback, before, after, scenePlaces } = state;
  const inUse = [playback.targetReleaseNumber, before, after];
  const releases = state.releases.map((release) => {
    const { releaseNumber } = release;
    const isKept =
      isLandsatRelease(release) || inUse.includes(releaseNumber) || scenePlaces[releaseNumber] === place;
    return isKept ? release : applyReleaseMetadata(release, {});
  });
  const readHere = Object.entries(scenePlaces).filter(([, readAt]) => readAt === place);
  return { ...state, releases, scenePlaces: Object.fromEntries(readHere) };
}

/**
 * Takes over the list of a place, and keeps what is already known of its releases. The pictures in use stay, or give way
 * to those that show the same here. With `forcePreferred` all are chosen anew, since the user has picked none.
 */
export function applyCatalogue(
  state: TimelineState,
  list: readonly WaybackRelease[],
  forcePreferred: boolean,
): TimelineState {
  const { newest, oldest } = chooseProposals(list);
  const keep = (held: number | undefined) =>
    forcePreferred ? undefined : findStandIn(list, findRelease(state, held))?.releaseNumber;
  // When the list has nothing but the coarse Landsat mosaics, none is shown unasked.
  const isRecent = !list.every(isLandsatRelease);
  const releases = list.map((release) => keepKnown(release, state.releases));
  const releaseNumbers = list.map(({ releaseNumber }) => releaseNumber);
  const { playRequested, targetReleaseNumber } = state.playback;
  const isTargetListed = targetReleaseNumber !== undefined && releaseNumbers.includes(targetReleaseNumber);
  const isPlayingOn = playRequested && !forcePreferred && isTargetListed;
  const next = isPlayingOn
    ? state
    : changePlayback(state, {
        type: 'RECONCILE_CATALOG',
        releaseNumbers,
        preferredReleaseNumber: isRecent ? (keep(targetReleaseNumber) ?? newest) : undefined,
        forcePreferred: forcePreferred && isRecent,
      });
  return endWrongComparison({
    ...next,
    releases,
    // With a single picture there is nothing to compare.
    before: keep(state.before) ?? (oldest === newest ? undefined : oldest),
    after: keep(state.after) ?? newest,
  });
}

/**
 * The release that shows the same picture at another place. A release that changed nothing there isn't listed: the one
 * before it still holds. If the archive begins later at that place, its first release comes closest.
 */
function findStandIn(
  list: readonly WaybackRelease[],
  held: WaybackRelease | undefined,
): WaybackRelease | undefined {
  if (!held) return undefined;
  const recent = list.filter((release) => !isLandsatRelease(release));
  return (
    findRelease({ releases: list }, held.releaseNumber) ??
    recent.find(({ releaseDate }) => releaseDate <= held.releaseDate) ??
    recent.at(-1)
  );
}

/** Shows the first pictures of a place while the archive is still answering. The mosaics alone choose nothing. */
export function showFirst(
  state: TimelineState,
  partial: readonly WaybackRelease[],
  placeKey: string,
): TimelineState {
  if (partial.every(isLandsatRelease)) return { ...state, releases: partial };
  const listed = applyCatalogue(forgetScenes(state, placeKey), partial, false);
  return { ...listed, isCatalogBusy: false, isListPartial: true };
}

/** The list of a place. With an error it has only what is known without the archive's full answer. */
export interface CatalogueAnswer {
  list: readonly WaybackRelease[];
  error?: string;
}

export const placeFailed = 'Não foi possível consultar as imagens históricas desta área.';

interface AskedPlace {
  placeKey: string;
  /** Its whole list was read before, and is shown. */
  isKnown: boolean;
  /** A picture was selected when the archive was asked. */
  isPictureHeld: boolean;
}

/** Takes over what the archive answered for a place. An error doesn't take away what is there already. */
export function takeAnswer(
  state: TimelineState,
  { list, error }: CatalogueAnswer,
  { placeKey, isKnown, isPictureHeld }: AskedPlace,
): TimelineState {
  const idle = { ...state, isCatalogBusy: false, isListPartial: false };
  if (error !== undefined && isKnown) return idle;
  if (error !== undefined && isPictureHeld) return { ...idle, error: placeFailed };
  const listed = applyCatalogue(forgetScenes(idle, placeKey), list, !state.hasPicked);
  return error === undefined ? listed : { ...listed, error };
}

function keepKnown(release: WaybackRelease, former: readonly WaybackRelease[]): WaybackRelease {
  const held = former.find((other) => isSameRelease(other, release));
  if (!held) return release;
  const known = Object.fromEntries(Object.entries(release).filter(([, value]) => value !== undefined));
  const attribution = release.attribution === defaultAttribution ? held.attribution : release.attribution;
  const merged = { ...held, ...known, attribution };
  return unlessEqual(held, merged);
}

/** The former record if the renewed one says the same, so that the map doesn't draw its picture again. */
const unlessEqual = (former: WaybackRelease, renewed: WaybackRelease) =>
  JSON.stringify(renewed) === JSON.stringify(former) ? former : renewed;

const isSameRelease = (a: WaybackRelease, b: WaybackRelease) =>
  a.releaseNumber === b.releaseNumber && a.itemId === b.itemId;

/** Adds what was learnt of some releases to the list and to the picture on the map. */
export function learnOfReleases(
  state: TimelineState,
  learnt: readonly WaybackRelease[],
  fieldsOf: (release: WaybackRelease) => Partial<WaybackRelease>,
): TimelineState {
  const renew = (release: WaybackRelease) => {
    const news = learnt.find((other) => isSameRelease(other, release));
    return news ? unlessEqual(release, { ...release, ...fieldsOf(news) }) : release;
  };
  const releases = state.releases.map(renew);
  const { displayed } = state;
  // The picture on the map must be the very record in the list, or the map would draw it again.
  const shown =
    displayed && (releases.find((release) => isSameRelease(release, displayed)) ?? renew(displayed));
  return endWrongComparison({ ...state, releases, displayed: shown });
}
