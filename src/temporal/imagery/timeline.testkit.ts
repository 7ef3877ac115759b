import { chooseSource } from './picture/shownPictures';
import type { WaybackRelease } from './releases/releases';
import { applyCatalogue } from './timelineCatalogue';
import { closedTimeline, showDisplayed, type TimelineState } from './timelineState';

/** Timelines for tests. */

/** The number is also the year in which the release was published. */
export const testRelease = (releaseNumber: number, acquisitionDate?: string): WaybackRelease => ({
  itemId: `item${releaseNumber}`,
  releaseNumber,
  layerIdentifier: '',
  releaseDate: `20${releaseNumber}-06-01`,
  tileUrlTemplate: '',
  attribution: 'Powered by Esri',
  ...(acquisitionDate && { acquisitionDate }),
});

export const openTimeline: TimelineState = { ...closedTimeline, isOpen: true };

export const datedReleases = [
  testRelease(22, '2021-08-01'),
  testRelease(18, '2017-08-01'),
  testRelease(14, '2013-08-01'),
];

export const datedTimeline = applyCatalogue(openTimeline, datedReleases, true);

/** The map has painted whatever was asked for. */
export const paint = (state: TimelineState): TimelineState =>
  showDisplayed(state, { sourceId: chooseSource(state).id, generation: state.playback.generation });
