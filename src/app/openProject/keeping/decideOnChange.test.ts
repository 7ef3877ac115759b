/*
 * Runs decideOnChange over a table in which each row overrides some flags of one base change, an
 * edit typed on a shown screen, so that a row shows only what leads to its decision.
 */
import { expect, test } from 'vitest';
import { decideOnChange } from './decideOnChange';

const typing = { isOpen: true, isAsStored: false, isEdited: true, isShown: true };

test.each([
  ['an edit on one of its screens', {}, 'save soon'],
  ['another of its screens, which it reopens on', { isEdited: false }, 'save soon'],
  ['an edit from elsewhere, as from the map', { isShown: false }, 'save now'],
  ['leaving its screens', { isEdited: false, isShown: false }, 'save what waits'],
  ['opening it', { isAsStored: true }, 'leave as is'],
  ['closing it', { isOpen: false }, 'save nothing'],
] as const)('%s', (_name, change, decision) => {
  expect(decideOnChange({ ...typing, ...change })).toBe(decision);
});
