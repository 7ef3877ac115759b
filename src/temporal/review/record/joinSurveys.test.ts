/*
 * Checks that two copies of a review, changed on separate devices or in separate windows, come
 * together without losing either side's work. Many tests start from one shared survey, change it
 * twice and give each result a count that the other lacks, so that neither passes for the whole.
 * Several then compare the joined survey with its sources again and expect the very same object
 * back, which toBe proves: a fresh join at each comparison would never come to rest.
 */
import { expect, test, vi } from 'vitest';
import { squareRing, testObservation, testScene, testVector } from '../survey.testkit';
import { chooseYear, withoutObservation } from './chooseYear';
import { emptyTemporalSurvey } from './emptySurvey';
import { chooseLaterSurvey } from './joinSurveys';
import { prepareSurvey } from './prepareSurvey';
import { changeSurvey } from './surveyChanges';
import type { TemporalObservation, TemporalScene, TemporalSurvey } from './surveyModel';

const filled = (): TemporalSurvey => ({ ...emptyTemporalSurvey(), vectors: [testVector()] });

// The copies differ only in their time, so there is nothing to join and the later object itself
// comes back, in either order of the arguments.
test('of two copies the later one goes on', () => {
  const [early, late] = ['2026-01-01', '2026-02-01'].map((updatedAt) => ({ ...filled(), updatedAt }));
  expect(chooseLaterSurvey(early!, late!)).toBe(late);
  expect(chooseLaterSurvey(late!, early!)).toBe(late);
  expect(chooseLaterSurvey(null, early!)).toBe(early);
});

test('reviews begun on two devices go together, and merely looking at a property takes nothing away', () => {
  // Each call gets a campaign id of its own, so the counts of two such reviews are never compared.
  // Equal createdAt and updatedAt mark the review as opened but untouched.
  const begin = (day: string) => {
    const survey = prepareSurvey(null, { sourceLabel: 'CAR', sanitizedProperties: {} } as never);
    const at = `2026-01-${day}`;
    return { ...survey, campaign: { ...survey.campaign, createdAt: at }, updatedAt: at };
  };
  // Moves updatedAt past createdAt, so the review no longer passes for untouched.
  const draw = (survey: TemporalSurvey, id: string, lon: number, day: string) => {
    const { id: observationId, year } = survey.observations[0]!;
    const vector = testVector({ id, observationId, year, rings: [squareRing(lon, 0, 0.01)] });
    return { ...survey, vectors: [...survey.vectors, vector], updatedAt: `2026-01-${day}` };
  };
  const idsOf = (survey: TemporalSurvey | null) => survey!.vectors.map(({ id }) => id);
  const phone = draw(begin('01'), 'phone', 1, '02');
  const looked = begin('03');
  // The tablet's copy is later, 3 January against 2 January, but untouched, so the phone's wins
  // despite its age.
  expect(chooseLaterSurvey(looked, phone)).toBe(phone);
  // The polygon named same has the phone's square at longitude 1 under another id, so only its
  // shape can reveal it as a double.
  const tablet = draw(draw(looked, 'tablet', 2, '04'), 'same', 1, '04');
  const both = chooseLaterSurvey(phone, draw(tablet, 'more', 3, '05'))!;
  // The phone's polygon is dropped as a double of same. Its observation then has no polygon left
  // and was never edited, so it isn't taken over either.
  expect(idsOf(both)).toEqual(['tablet', 'same', 'more']);

  // Now the phone's copy is the later one, so its polygons come first and same is the double that
  // goes.
  const apart = chooseLaterSurvey(draw(phone, 'own', 5, '06'), tablet)!;
  expect(idsOf(apart)).toEqual(['phone', 'own', 'tablet']);
  // The tablet's observation comes along because the polygon named tablet belongs to it.
  expect(apart.observations).toHaveLength(2);
  // The campaign ids still differ, so this goes through the join again, which finds nothing new
  // and returns the later copy.
  expect(chooseLaterSurvey(apart, tablet)).toBe(apart);
});

const idsOf = (survey: TemporalSurvey | null) => survey!.vectors.map(({ id }) => id);
const observation = testObservation({ id: 'obs', notes: 'Pátio.', scenes: [], updatedAt: '2026-01-01' });
const common = changeSurvey(
  { ...filled(), campaign: { ...emptyTemporalSurvey().campaign, id: 'camp' } },
  { observations: [observation], vectors: [testVector({ id: 'old', observationId: 'obs' })] },
);
/** As another device changes it. */
const on = (device: string, survey: TemporalSurvey): TemporalSurvey => ({
  ...survey,
  changes: { ...common.changes, [device]: 1 },
});
/**
 * Keeps the shared polygon and adds a square at another longitude; with equal squares the second
 * would be dropped as a double.
 */
const add = (id: string, lon: number) => [
  ...common.vectors,
  testVector({ id, observationId: 'obs', rings: [squareRing(lon, 0, 0.01)] }),
];

test('what two devices added to one review without a signal is there on both', () => {
  const phone = on('phone', changeSurvey(common, { vectors: add('phone', 1) }));
  const tablet = on('tablet', changeSurvey(common, { vectors: add('tablet', 2) }));
  const joined = chooseLaterSurvey(phone, tablet)!;
  // Sorted, because the order of the polygons depends on which copy is the later one.
  expect(idsOf(joined).sort()).toEqual(['old', 'phone', 'tablet']);
  // It goes on from either: neither comes back over it.
  for (const copy of [phone, tablet]) expect(chooseLaterSurvey(copy, joined)).toBe(joined);
});

test('polygons of a year that is still to come on this device’s clock all stay', () => {
  const copyOf = (device: string, lon: number) => {
    // For 2999 there is no key to compare shapes by. Two missing keys must not count as equal, or
    // one of the polygons would be lost.
    const vector = testVector({ id: device, year: 2999, rings: [squareRing(lon, 0, 0.01)] });
    return on(device, changeSurvey(common, { vectors: [vector] }));
  };
  expect(idsOf(chooseLaterSurvey(copyOf('phone', 1), copyOf('tablet', 2)))).toHaveLength(2);
});

test('two windows that name and describe the campaign at once keep both words', () => {
  const write = (device: string, words: Partial<TemporalSurvey['campaign']>) =>
    on(device, changeSurvey(common, { campaign: { ...common.campaign, ...words } }));
  const named = write('one', { name: 'Série A' });
  const described = write('two', { method: 'Visual' });
  // With the shared copy known, a field that only one side changed takes that side's value.
  // Without it the later copy's name and method would both stand, and one of the two edits would
  // be lost.
  for (const joined of [
    chooseLaterSurvey(named, described, common)!,
    chooseLaterSurvey(described, named, common)!,
  ]) {
    expect(joined.campaign).toMatchObject({ name: 'Série A', method: 'Visual' });
    expect(chooseLaterSurvey(named, joined)).toBe(joined);
  }
});

/** The functions as another device runs them, which counts its changes under its own name. */
async function onOtherDevice() {
  // Without the reset the import would return the module already loaded, and both edits would be
  // counted under one name.
  vi.resetModules();
  return import('./surveyChanges');
}

const picture: TemporalScene = { ...testScene('anterior'), attachmentSavedAt: '2026-01-01' };
/**
 * A removed picture leaves its scene behind with a newer attachmentSavedAt. That time lets the
 * removal win over the copy that still has the picture.
 */
const noPicture: TemporalScene = { ...picture, attachmentId: undefined, attachmentSavedAt: '2026-01-02' };
const otherPicture: TemporalScene = { ...picture, attachmentSavedAt: '2026-01-02' };
const reviewed = testObservation({ id: '2015', notes: 'Pasto formado.', scenes: [picture] });

type Fields = Partial<TemporalObservation>;
const words = (notes: string) => ({ notes });

// The joined column names only what differs from the reviewed observation. Where both wrote notes,
// the later text comes first, unless one contains the other: "Pasto formado. Ramal." already holds
// "Pasto formado." and stands alone. An emptied note survives because only the phone changed that
// year, so its observation is taken whole and the texts are never merged.
test.each<[string, { phone?: Fields; tablet?: Fields; joined: Fields; isCommonKnown?: boolean }]>([
  ['a corrected note', { phone: words('Floresta nativa.'), joined: words('Floresta nativa.') }],
  ['an emptied note', { phone: words(''), joined: words('') }],
  ['a removed picture', { phone: { scenes: [noPicture] }, joined: { scenes: [noPicture] } }],
  [
    'words written on both',
    {
      phone: words('Pasto formado. Ramal.'),
      tablet: words('Corte raso.'),
      joined: words('Corte raso.\n\nPasto formado. Ramal.'),
    },
  ],
  [
    'a picture removed here, words written there',
    {
      phone: { scenes: [noPicture] },
      tablet: words('Pasto formado. Ramal.'),
      joined: { scenes: [noPicture], notes: 'Pasto formado. Ramal.' },
    },
  ],
  [
    'a picture exchanged here, words written there',
    {
      phone: { scenes: [otherPicture] },
      tablet: words('Pasto formado. Ramal.'),
      joined: { scenes: [otherPicture], notes: 'Pasto formado. Ramal.' },
    },
  ],
  [
    'a picture from one, words from the other',
    {
      phone: { scenes: [picture, testScene('posterior')] },
      tablet: words('Corte raso.'),
      joined: { notes: 'Corte raso.', scenes: [picture, expect.objectContaining({ role: 'posterior' })] },
      isCommonKnown: true,
    },
  ],
  [
    'a note corrected here, a picture removed there',
    {
      phone: words('Floresta nativa.'),
      tablet: { scenes: [noPicture] },
      joined: { notes: 'Floresta nativa.', scenes: [noPicture] },
      isCommonKnown: true,
    },
  ],
  [
    'a picture removed here and described there',
    {
      phone: { scenes: [{ ...picture, provider: 'Ana' }] },
      tablet: { scenes: [noPicture] },
      joined: { scenes: [noPicture] },
      isCommonKnown: true,
    },
  ],
])(
  'of a year that two devices had, %s is there on both',
  async (_, { phone, tablet, joined, isCommonKnown }) => {
    const start = changeSurvey(common, {
      observations: [reviewed, testObservation({ id: '2018', year: 2018 })],
      vectors: [],
    });
    const edit = async (fields: Fields | undefined) => {
      const { changeObservation } = await onOtherDevice();
      // Both devices also change 2018, with random values that differ. Neither survey is then
      // complete, and the join has to look into 2015 even where just one device touched it.
      const busy = changeObservation(start, '2018', () => ({ reviewer: `${Math.random()}` }));
      return fields ? changeObservation(busy, '2015', () => fields) : busy;
    };
    const [one, other] = [await edit(phone), await edit(tablet)];
    // Both edits may fall within one millisecond. One more makes the tablet's survey the later
    // one, and that decides whose note comes first if the observations have equal times.
    other.updatedAt = new Date(Date.parse(one.updatedAt) + 1).toISOString();
    other.countedAt = other.updatedAt;
    for (const copies of [[one, other] as const, [other, one] as const]) {
      const both = chooseLaterSurvey(...copies, isCommonKnown ? start : undefined);
      const { notes, scenes } = both.observations.find(({ id }) => id === '2015')!;
      // Fields the row doesn't mention must be as they were before the edits.
      expect({ notes, scenes }).toEqual({ notes: reviewed.notes, scenes: reviewed.scenes, ...joined });
      for (const copy of copies) expect(chooseLaterSurvey(copy, both)).toBe(both);
    }
  },
);

test('a polygon stays in the year that was chosen for it, whatever another window wrote since', () => {
  const blank = testObservation({ id: 'obs', year: 2020, status: 'rascunho', scenes: [] });
  const start = changeSurvey(common, { observations: [blank], vectors: [] });
  // The observation is a blank draft and 2019 has none, so it keeps its id and only changes its
  // year.
  const moved = chooseYear(start, { id: 'obs' }, 2019).survey;
  const drawn = changeSurvey(moved, { vectors: [testVector({ year: 2019, observationId: 'obs' })] });
  const updatedAt = new Date(Date.parse(drawn.updatedAt) + 1).toISOString();
  // Still has the observation in 2020 and is 1 ms later, so going by time alone would undo the
  // move to 2019.
  const described = {
    ...on('tablet', { ...start, imagerySource: 'Landsat' }),
    updatedAt,
    countedAt: updatedAt,
  };
  const { observations, vectors, imagerySource } = chooseLaterSurvey(drawn, described);
  expect([observations[0]!.year, vectors[0]!.year, imagerySource]).toEqual([2019, 2019, 'Landsat']);
});

test('what was taken out on one device stays out, but for a year to which the other has added a polygon', () => {
  // The other copy still has the polygon; the id in removed is what keeps it from coming back.
  const cleaned = on('phone', changeSurvey(common, { vectors: [], removed: ['old'] }));
  const described = on('tablet', changeSurvey(common, { imagerySource: 'Landsat' }));
  expect(chooseLaterSurvey(cleaned, described).vectors).toEqual([]);

  const without = on('phone', withoutObservation(common, 'obs'));
  expect(chooseLaterSurvey(without, described)).toMatchObject({ observations: [], vectors: [] });
  // The new polygon belongs to the observation that the phone deleted, which therefore has to
  // return with it.
  const drawn = on('tablet', changeSurvey(common, { vectors: add('new', 1) }));
  const joined = chooseLaterSurvey(without, drawn);
  expect(idsOf(joined)).toEqual(['new']);
  expect(joined.observations).toEqual([observation]);
  // The observation's id leaves the list, or the next join could delete it again; the old polygon
  // stays deleted.
  expect(joined.removed).toEqual(['old']);
});

/** As versions that count no changes leave it. */
const editUncounted = (survey: TemporalSurvey, updatedAt: string, vectors = survey.vectors) => ({
  ...survey,
  vectors,
  updatedAt,
});

test('what a device with an older version adds is not taken for a copy that is behind', () => {
  const { changes: _, countedAt: __, ...plain } = common;
  const older = editUncounted(plain, '2026-01-02');
  // Once without any counts and once with counts that the older version carried along unchanged.
  for (const start of [older, common]) {
    const phone = changeSurvey(changeSurvey(start, {}), { vectors: add('phone', 1) });
    // The uncounted edit falls 1 ms before or after the phone's, and must be noticed either way.
    for (const laterMs of [-1, 1]) {
      const time = new Date(Date.parse(phone.updatedAt) + laterMs).toISOString();
      const tablet = editUncounted(start, time, add('tablet', 2));
      const joined = chooseLaterSurvey(phone, tablet)!;
      expect(idsOf(joined).sort()).toEqual(['old', 'phone', 'tablet']);
      for (const copy of [phone, tablet]) expect(chooseLaterSurvey(copy, joined)).toBe(joined);
    }
    // One that the phone went on from brings nothing back that was taken out since, whichever version did it.
    const cleaned = changeSurvey(editUncounted(start, phone.updatedAt, []), { imagerySource: 'Landsat' });
    // A join would bring the old polygon back, since the uncounted edit put no id into removed.
    expect(chooseLaterSurvey(start, cleaned)).toBe(cleaned);
  }
});
