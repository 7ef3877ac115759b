/*
 * Checks three decisions about saving: whether an edit is saved or goes on as a copy, how a window
 * answers a change of the store, and what follows when the project or the screen changed. The
 * functions are pure, so the tables need no store: a row hands in its arguments or overrides part
 * of a base case.
 */
import { expect, test } from 'vitest';
import { decideOnChange, decideOnStoreChange, decideSave } from './decideSave';

const known = { id: 'a', updatedAt: 5000 };

test.each([
  ['never saved by this window', null, 5000, 'save'],
  ['another project was open before', { id: 'b', updatedAt: 1 }, 5000, 'save'],
  ['as this window left it', known, 5000, 'save'],
  ['deleted meanwhile', known, undefined, 'save'],
  ['saved by another window', known, 7000, 'save as copy'],
] as const)('an edit, %s', (_name, seen, storedVersion, decision) => {
  expect(decideSave('a', seen, storedVersion)).toBe(decision);
});

/** Another window has just saved the project that is open here. */
const change = {
  known: { updatedAt: 5000, isOwn: true },
  stored: { updatedAt: 9000, isReplaced: false },
  isDeleted: false,
  isRefused: false,
  isPending: false,
  isElsewhere: true,
};
/**
 * With known at 5000 and saveDelayMs at 600, 5599 is 599 away and is restored as a copy, while
 * 5600 is exactly 600 away and is taken over, because the comparison is strict.
 */
const storedAt = (updatedAt: number, isReplaced = false) => ({ stored: { updatedAt, isReplaced } });

test.each([
  ['a newer version', {}, 'take over'],
  ['a newer version from a sync', { isElsewhere: false, ...storedAt(5100) }, 'take over'],
  ['one written over what this window had just saved', storedAt(5599), 'restore as copy'],
  ['the version that this window had edited', storedAt(4900, true), 'put back'],
  ['one that came long after', storedAt(5600), 'take over'],
  [
    'one just after a version that this window only took over',
    { ...storedAt(5100), known: { updatedAt: 5000, isOwn: false } },
    'take over',
  ],
  ['its own save', storedAt(5000), 'nothing'],
  ['edits that wait here', { isPending: true }, 'nothing'],
  ['a deletion', { isDeleted: true, stored: undefined }, 'nothing'],
  ['another project opened since', { known: undefined }, 'nothing'],
  ['room after a refused save', { isRefused: true, ...storedAt(5000) }, 'save again'],
  ['room for a project never stored', { isRefused: true, known: undefined, stored: undefined }, 'save again'],
  ['a refused project deleted', { isRefused: true, isDeleted: true, stored: undefined }, 'nothing'],
] as const)('a change of the store: %s', (_name, facts, decision) => {
  // The spread is shallow: a row with known or stored replaces that whole object, and an explicit
  // undefined takes it away.
  expect(decideOnStoreChange({ ...change, ...facts })).toBe(decision);
});

const typing = { isOpen: true, isAsStored: false, isEdited: true, isShown: true };

// The last two rows leave isEdited and isShown true, so they also pin the order of the checks:
// isOpen and isAsStored come before the screen.
test.each([
  ['an edit on one of its screens', {}, 'save soon'],
  ['another of its screens, which it reopens on', { isEdited: false }, 'save soon'],
  ['an edit from elsewhere, as from the map', { isShown: false }, 'save now'],
  ['leaving its screens', { isEdited: false, isShown: false }, 'save what waits'],
  ['opening it', { isAsStored: true }, 'leave as is'],
  ['closing it', { isOpen: false }, 'save nothing'],
] as const)('%s', (_name, facts, decision) => {
  expect(decideOnChange({ ...typing, ...facts })).toBe(decision);
});
