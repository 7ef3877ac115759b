/*
 * Checks the pure decisions about a recording's turn with plain values, so no lock, store or clock
 * is needed. The tables pair a state of the recording with the expected answer, and the single
 * tests after them change one condition at a time, such as whether the page is in view.
 */
import { expect, test } from 'vitest';
import { hourMs } from '../../core/dates';
import { decideOnButton, decideOnSignIn, findLeftSession, isToHandOver } from './recordingTurn';
import { isHeldElsewhere, type TrackSession } from './trackSession';

// Now is hour 100 and the limit is 12 hours: alive at 95 leaves a gap of 5 and goes on, alive at
// 88 leaves exactly 12, which is not less than the limit. The phone's recorder outranks the time:
// once it has stopped, even a gap of 1 hour is off.
test.each([
  ['was ended', {}, 'off'],
  ['was cut off this morning', { aliveAt: 95 * hourMs }, 'cut off'],
  ['was cut off the day before', { aliveAt: 88 * hourMs }, 'off'],
  ['goes on in the phone', { phone: { running: true } }, 'cut off'],
  [
    'was ended in the phone while the program was closed',
    { phone: { running: false }, aliveAt: 99 * hourMs },
    'off',
  ],
] as const)('a recording that %s', (_name, traces, session) => {
  expect(findLeftSession(traces, 100 * hourMs)).toBe(session);
});

/** By how the recording stands: the button, a hidden page while another waits, another user. */
const cases: [TrackSession, string, boolean, string][] = [
  ['off', 'start', false, 'show own track'],
  ['starting', 'nothing', false, 'show own track'],
  ['running', 'end', true, 'end and show own track'],
  ['elsewhere', 'start', false, 'show own track'],
  ['cut off', 'start', false, 'show own track'],
];

test.each(cases)('a recording that is %s', (session, onButton, isHandedOver, onOtherUser) => {
  expect(decideOnButton(session, true)).toBe(onButton);
  expect(isToHandOver(session, false, true)).toBe(isHandedOver);
  expect(decideOnSignIn(session, true)).toBe(onOtherUser);
});

test('a recording is kept in view, without a window that waits, and by its own user', () => {
  expect(isToHandOver('running', true, true)).toBe(false);
  expect(isToHandOver('running', false, false)).toBe(false);
  expect(decideOnSignIn('running', false)).toBe('nothing');
});

// The running state is asked before the disclosure, so ending works without it.
test('the user reads what is collected before the first recording, and may always end one', () => {
  expect(decideOnButton('off', false)).toBe('disclose');
  expect(decideOnButton('running', false)).toBe('end');
});

test('a track that another window records, or is about to go on with, is left alone', () => {
  const held = (['off', 'starting', 'running', 'elsewhere', 'cut off'] as const).filter(isHeldElsewhere);
  expect(held).toEqual(['elsewhere', 'cut off']);
});
