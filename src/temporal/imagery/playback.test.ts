/*
 * Runs the playback reducer through short histories of actions and checks the state in which each
 * one ends. Each row starts from the initial state, so rows can be moved or removed without
 * touching the others. No clock or map takes part: a row itself reports that a picture was
 * painted, failed or cleared. Such a report carries the generation of the request it answers, so
 * whoever adds a row has to count the generations that its earlier actions used up.
 */
import { expect, test } from 'vitest';
import { initialPlaybackState, type PlaybackAction, playbackReducer } from './playback';

/**
 * Applies the actions from left to right, each to the state that the one before it left.
 */
const play = (...actions: PlaybackAction[]) => actions.reduce(playbackReducer, initialPlaybackState);
const select = (releaseNumber: number): PlaybackAction => ({ type: 'SELECT', releaseNumber });
/**
 * The generation is passed by hand, so that a row can also send a report that comes late or names
 * another picture.
 */
const ready = (releaseNumber: number, generation: number): PlaybackAction => ({
  type: 'TARGET_READY',
  releaseNumber,
  generation,
});
/** Picture 7 stands on the screen. */
const shown = [select(7), ready(7, 1)];

// How to count generations: the first selection gets 1, and its `ready` report doesn't raise the
// number, so a selection after `shown` gets 2. In the row that forgets a failure, the two
// selections take 1 and 2, the failure takes 3 as it falls back to picture 7, and the new
// selection is answered with 4. A change of speed takes none: 100 ms is raised to 250 while the
// generation stays 0.
test.each<[string, PlaybackAction[], object]>([
  ['asks for a picture', [select(7)], { status: 'buffering', targetReleaseNumber: 7, generation: 1 }],
  ['shows it once it is painted', shown, { status: 'paused', currentReleaseNumber: 7 }],
  ['ignores what an older request painted', [select(7), select(8), ready(7, 1)], { status: 'buffering' }],
  ['ignores another picture', [select(7), ready(8, 1)], { status: 'buffering' }],
  ['has the shown picture at once', [...shown, select(7)], { status: 'paused', generation: 2 }],
  ['plays from the shown picture', [...shown, { type: 'PLAY', releaseNumber: 7 }], { status: 'playing' }],
  [
    'goes on playing with the next',
    [...shown, { type: 'PLAY', releaseNumber: 7 }, { type: 'ADVANCE', releaseNumber: 8 }, ready(8, 3)],
    { status: 'playing', currentReleaseNumber: 8 },
  ],
  [
    'gives up a picture that still loads when paused',
    [...shown, { type: 'PLAY', releaseNumber: 8 }, { type: 'VIEW_CHANGED' }],
    { status: 'paused', targetReleaseNumber: 7, playRequested: false },
  ],
  [
    'stops without any picture',
    [{ type: 'PLAY', releaseNumber: 8 }, { type: 'PAUSE' }],
    { status: 'stopped' },
  ],
  [
    'stays at the end when the last picture is told of once more',
    [...shown, { type: 'PLAY', releaseNumber: 7 }, { type: 'FINISH' }, ready(7, 2)],
    { status: 'ended' },
  ],
  [
    'keeps a failure on the screen until something else is asked for',
    [
      ...shown,
      select(8),
      { type: 'TARGET_ERROR', releaseNumber: 8, generation: 2, message: 'x' },
      ready(7, 3),
    ],
    { status: 'error', error: 'x', targetReleaseNumber: 7 },
  ],
  [
    'forgets it then',
    [
      ...shown,
      select(8),
      { type: 'TARGET_ERROR', releaseNumber: 8, generation: 2, message: 'x' },
      select(8),
      ready(8, 4),
    ],
    { status: 'paused', error: undefined, currentReleaseNumber: 8 },
  ],
  [
    'goes back to the picture of today',
    [...shown, { type: 'STOP' }, { type: 'CURRENT_CLEARED', generation: 2 }],
    { status: 'stopped', currentReleaseNumber: undefined },
  ],
  [
    'keeps the old picture when the one of today fails',
    [...shown, { type: 'STOP' }, { type: 'DEFAULT_ERROR', generation: 2, message: 'y' }],
    { status: 'error', targetReleaseNumber: 7, error: 'y' },
  ],
  [
    'stays shorter, but not for nothing',
    [{ type: 'SET_SPEED', speedMs: 100 }],
    { speedMs: 250, generation: 0 },
  ],
  ['rounds the time', [{ type: 'SET_SPEED', speedMs: 799.6 }], { speedMs: 800 }],
  [
    'begins anew with a list of another place, at the same speed',
    [
      ...shown,
      { type: 'SET_SPEED', speedMs: 800 },
      { type: 'RECONCILE_CATALOG', releaseNumbers: [], forcePreferred: false },
    ],
    { status: 'stopped', speedMs: 800, generation: 2 },
  ],
  [
    'keeps the choice that the new list still has',
    [
      ...shown,
      { type: 'RECONCILE_CATALOG', releaseNumbers: [7, 9], preferredReleaseNumber: 9, forcePreferred: false },
    ],
    { status: 'paused', targetReleaseNumber: 7 },
  ],
  [
    'takes the proposed picture while the user chose none',
    [
      ...shown,
      { type: 'RECONCILE_CATALOG', releaseNumbers: [7, 9], preferredReleaseNumber: 9, forcePreferred: true },
    ],
    { status: 'buffering', currentReleaseNumber: 7, targetReleaseNumber: 9 },
  ],
])('%s', (_, actions, expected) => {
  // Only the fields that a row names are compared, so a row says nothing about the rest of the
  // state.
  expect(play(...actions)).toMatchObject(expected);
});
