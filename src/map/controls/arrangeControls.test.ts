/*
 * Checks which controls and which parts of the footer are there for each combination of open
 * things. Two helpers turn short flags into the shapes that `arrangeControls` and `arrangeFooter`
 * read, and each table row is compared with a whole arrangement, so an unexpected change in
 * another field fails too.
 */
import { expect, test } from 'vitest';
import { arrangeControls, arrangeFooter, type ControlsArrangement } from './arrangeControls';

/**
 * Only passed through and compared, so its content is irrelevant; `never` fits the type of a
 * feature.
 */
const reviewed = { id: 'parcel' } as never;

/** The row says what is open on the map; the rest is closed. */
const arrange = ({ plan = false, pictures = false, review = false, division = false, hidden = false }) =>
  arrangeControls({
    plan: { placing: plan || undefined },
    imagery: { isOpen: pictures },
    survey: { feature: review ? reviewed : undefined },
    division: { panel: division || undefined },
    mode: { areToolsHidden: hidden },
  });

/**
 * The values most rows share; a row spreads them and names only what differs.
 */
const plain = { reviewed: undefined, hasToolRow: true, isGroundFree: false, isAboutYears: false };

// The rows with two open things fix the order plan, pictures, review, division. What waits
// underneath still counts: a review under a plan keeps `reviewed`, and with it the tool row, even
// when the tools are hidden.
test.each<[string, Parameters<typeof arrange>[0], ControlsArrangement]>([
  ['nothing', {}, { ...plain, work: 'ground', isGroundFree: true }],
  ['nothing, and no tools', { hidden: true }, { ...plain, work: 'ground', hasToolRow: false }],
  ['a division', { division: true }, { ...plain, work: 'division' }],
  ['a plan over a division', { plan: true, division: true }, { ...plain, work: 'plan', hasToolRow: false }],
  ['old pictures', { pictures: true }, { ...plain, work: 'pictures', isAboutYears: true }],
  ['a review', { review: true, division: true }, { ...plain, work: 'review', reviewed, isAboutYears: true }],
  [
    'old pictures over a review',
    { pictures: true, review: true },
    { ...plain, work: 'pictures', reviewed, isAboutYears: true },
  ],
  [
    'a plan over a review, which keeps its tools',
    { plan: true, review: true, hidden: true },
    { ...plain, work: 'plan', reviewed, isAboutYears: true },
  ],
])('the controls stand for %s', (_, open, arrangement) => {
  expect(arrange(open)).toEqual(arrangement);
});

/**
 * Only the number of corners is read, so the array may hold nothing. Flags become undefined and
 * not false, because `arrangeFooter` compares with undefined and would take false for a chosen
 * target or an open card.
 */
const arrangeFoot = ({ hidden = false, corners = 0, card = false, navigating = false, target = false }) =>
  arrangeFooter({
    mode: { current: navigating ? 'navigate' : 'draw', areToolsHidden: hidden },
    area: { vertices: Array.from({ length: corners }) },
    stakeout: { target: target || undefined },
    features: { selected: card || undefined },
  });

const all = { hasModes: true, hasCaution: true, isAreaOffered: true };

// While navigating, the area is offered only with three corners or more and no target: four
// corners alone give `all`, and a target or an empty map takes the offer away.
test.each<[string, Parameters<typeof arrangeFoot>[0], ReturnType<typeof arrangeFooter>]>([
  ['an empty map', {}, all],
  ['hidden tools', { hidden: true }, { hasModes: false, hasCaution: false, isAreaOffered: true }],
  ['an area and hidden tools', { hidden: true, corners: 4 }, { ...all, hasModes: false }],
  ['a parcel’s card', { card: true, corners: 4 }, { ...all, isAreaOffered: false }],
  ['a target to be chosen', { navigating: true, corners: 4 }, all],
  ['a chosen target', { navigating: true, corners: 4, target: true }, { ...all, isAreaOffered: false }],
  [
    'navigating without an area, which hides the tools',
    { navigating: true, hidden: true },
    { hasModes: true, hasCaution: false, isAreaOffered: false },
  ],
])('the footer stands for %s', (_, ground, arrangement) => {
  expect(arrangeFoot(ground)).toEqual(arrangement);
});
