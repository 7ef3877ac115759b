/*
 * Checks two decisions with tables of cases: what becomes of an edit, given the version last seen
 * and the one stored, and how an open project reacts to a change of the store. Rows of the second
 * table override single fields of one shared change.
 */
import { expect, test } from 'vitest';
import { decideOnStoreChange, decideSave } from './decideSave';

const known = { id: 'a', updatedAt: 5000 };

test.each([
  ['never saved by this window', null, 5000, 'save'],
  ['another project was open before', { id: 'b', updatedAt: 1 }, 5000, 'save'],
  ['as this window left it', known, 5000, 'save'],
  ['deleted meanwhile', known, undefined, 'save'],
  ['saved by another window', known, 7000, 'save as copy'],
] as const)('an edit, %s', (_name, seen, storedVersion, decision) => {
  // The edited project is 'a' in each row, so a seen version 1 of 'b' doesn't make the stored 5000
  // a conflict.
  expect(decideSave('a', seen, storedVersion)).toBe(decision);
});

/** Another window has just saved the project that is open here. */
const change = {
  openId: 'a',
  known,
  isStored: true,
  storedVersion: 9000,
  written: known,
  isBack: false,
  isRefused: false,
  isPending: false,
  isElsewhere: true,
};

// The limit lies 600 after the written 5000: 5599 still restores a copy, 5600 is taken over.
test.each([
  ['a newer version', {}, 'take over'],
  ['a newer version from a sync', { isElsewhere: false, storedVersion: 5100 }, 'take over'],
  ['one written over what this window had just saved', { storedVersion: 5599 }, 'restore as copy'],
  ['the version that this window had edited', { storedVersion: 4900, isBack: true }, 'put back'],
  ['one that came long after', { storedVersion: 5600 }, 'take over'],
  [
    'one just after a version that this window only took over',
    { storedVersion: 5100, written: null },
    'take over',
  ],
  ['its own save', { storedVersion: 5000 }, 'nothing'],
  ['edits that wait here', { isPending: true }, 'nothing'],
  ['a deletion', { isStored: false, storedVersion: undefined }, 'nothing'],
  ['another project opened since', { openId: 'b' }, 'nothing'],
  ['room after a refused save', { isRefused: true, storedVersion: 5000 }, 'save again'],
  ['room for a project never stored', { isRefused: true, known: null, isStored: false }, 'save again'],
  ['a refused project deleted', { isRefused: true, isStored: false, storedVersion: undefined }, 'nothing'],
] as const)('a change of the store: %s', (_name, fields, decision) => {
  // The row's fields come last, so an explicit undefined replaces the default 9000.
  expect(decideOnStoreChange({ ...change, ...fields })).toBe(decision);
});
