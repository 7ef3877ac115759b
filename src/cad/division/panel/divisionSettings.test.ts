/*
 * Checks the division from settings to applied layer on a plain rectangular tract whose results
 * can be worked out by hand. Most cases build settings by chaining setters, run
 * `recomputeDivision` and compare areas, labels or colours. Others turn the preview into a layer
 * with `buildSubdivisionLayer` and then recognise, redivide or correct it. Expected areas are in
 * hectares unless a case changes the unit, and they depend on the size of `tract`.
 */
import { describe, expect, it } from 'vitest';
import type { LatLon } from '../../../core/records';
import { utmToLatLon } from '../../../core/systems/utmCoordinates';
import {
  buildSubdivisionLayer,
  hasLaterWork,
  isTractCorrected,
  isTractOf,
  outcomeOfLayer,
  surroundingsOf,
  tractOfLot,
} from '../appliedLots';
import { isApplicable, recomputeDivision } from '../cutting/recomputeDivision';
import type { DivisionSettings } from '../divisionRecords';
import { describeScaledAreas, formatSecondArea, formatUnitArea } from '../divisionUnits';
import { listPreviewLots, lotColorPalette } from '../lots';
import { createNeighbourFinder } from '../projects/lotNeighbours';
import { replaceLot } from '../replaceLot';
import {
  beginDivision,
  cutAlike,
  cycleFrontEdge,
  defaultDivisionSettings,
  dragCut,
  selectMode,
  setInput,
  setMinFront,
  setParts,
  setRows,
  setSplit,
  setUnit,
  toggleFront,
} from './divisionSettings';

/** 10 ha, 500 m along the road in the north. */
const at = (e: number, n: number) => utmToLatLon(600_000 + e, 8_300_000 + n, '22S');
/**
 * The corner order matters: the side from the first corner to the second is the northern one,
 * which serves as the road in the frontage cases.
 */
const tract: [LatLon, LatLon, LatLon, LatLon] = [at(0, 200), at(500, 200), at(500, 0), at(0, 0)];

/**
 * The shape that the setters return: settings and ring in, new settings out. The ring lets a
 * setter propose values that suit the tract's area.
 */
type Change = (settings: DivisionSettings, ring: LatLon[]) => DivisionSettings;
/**
 * Applies the changes from left to right, and the order counts: `setParts(3)` before
 * `selectMode('percent')` yields three proposed fields. The unit is fixed to hectares so that
 * typed values and results can be compared directly.
 */
const configure = (...changes: Change[]) =>
  changes.reduce((settings, change) => change(settings, tract), {
    ...defaultDivisionSettings,
    unit: 'hectare' as const,
  } as DivisionSettings);
/**
 * Rounds to whole square metres before converting to hectares, so small differences from
 * projecting the corners do not show: 24,999.8 m² becomes 2.5.
 */
const areasOf = (settings: DivisionSettings) =>
  recomputeDivision(tract, settings).preview.parcels.map(({ areaM2 }) => Math.round(areaM2) / 10_000);

// All rows divide the same 10 ha. Wanted areas of 3 and 1 act as a ratio and give 7.5 and 2.5. A
// fixed 2 leaves 8 for the two empty lots, 4 each. Along the road, the proposed 2 ha a lot makes
// five lots.
it.each<[string, Change[], number[]]>([
  ['equal parts', [setParts(4)], [2.5, 2.5, 2.5, 2.5]],
  ['two parts by their share', [setSplit(0.3)], [3, 7]],
  ['a grid, whatever the share', [setSplit(0.3), setRows(2)], [2.5, 2.5, 2.5, 2.5]],
  [
    'percentages of any sum',
    [setParts(3), selectMode('percent'), setInput(0, 50), setInput(1, 30), setInput(2, 20)],
    [5, 3, 2],
  ],
  ['wanted areas as a ratio', [selectMode('custom'), setInput(0, 3), setInput(1, 1)], [7.5, 2.5]],
  ['fixed areas and an equal rest', [setParts(3), selectMode('fixed'), setInput(0, 2)], [2, 4, 4]],
  ['an area along the road', [selectMode('areafront')], [2, 2, 2, 2, 2]],
])('divides by %s', (_, changes, expected) => {
  expect(areasOf(configure(...changes))).toEqual(expected);
});

// Percentages are proposed with one decimal, so three of them add up to 99.9. Wanted areas start
// as equal shares of the 10 ha, and fixed areas start at 0, which stands for an equal part of the
// rest.
it('proposes what the fields begin with', () => {
  expect(configure(setParts(3), selectMode('percent')).inputs).toEqual([33.3, 33.3, 33.3]);
  expect(configure(selectMode('custom')).inputs).toEqual([5, 5]);
  expect(configure(selectMode('fixed')).inputs).toEqual([0, 0]);
});

// Changing the unit replaces the proposal instead of converting it: 2 ha would be 20,000 m², but
// 50,000 is expected, which is half of the tract.
it('proposes lots along the road that the tract has room for, in any unit', () => {
  expect(configure(selectMode('areafront')).areaTarget).toBe(2);
  expect(configure(selectMode('areafront'), setUnit({ unit: 'm2' })).areaTarget).toBe(50_000);
});

it('tells a divided tract whose corner moved from its neighbour', () => {
  const settings = configure(setParts(2));
  const layer = buildSubdivisionLayer(tract, recomputeDivision(tract, settings).preview, settings);
  // One corner moves by about 3 m and the tract is still recognised. The neighbour in the next
  // line has two of its four corners exactly in common and must not be.
  expect(isTractOf(layer, tract.with(0, at(3, 201)))).toBe(true);
  expect(isTractOf(layer, [tract[1], at(900, 200), at(900, 0), tract[2]])).toBe(false);
  // Along a winding stream they can have most corners in common.
  const stream = [0, 50, 100, 150, 200].map((y, i) => at(i % 2 === 0 ? 400 : 420, y));
  // Seven corners, five of them on the stream. The neighbour shares those five, so a majority of
  // common corners is not enough to call it the same tract.
  const west = [at(0, 200), at(0, 0), ...stream];
  const ofWest = buildSubdivisionLayer(west, recomputeDivision(west, settings).preview, settings);
  expect(isTractOf(ofWest, west.with(0, at(3, 201)))).toBe(true);
  expect(isTractOf(ofWest, [at(800, 0), at(800, 200), ...stream.toReversed()])).toBe(false);
});

it('knows a divided tract with most of its corners moved, but not one of its lots', () => {
  const corners = [at(0, 0), at(0, 200), at(250, 260), at(500, 200), at(500, 0)];
  const settings = configure(setParts(3));
  const layer = buildSubdivisionLayer(corners, recomputeDivision(corners, settings).preview, settings);
  // Two of the five corners move here, and the line after next moves a third, so fewer than half
  // are where they were.
  const corrected = corners.with(3, at(510, 205)).with(4, at(505, -10));
  expect(isTractCorrected(layer, corrected)).toBe(true);
  expect(isTractCorrected(layer, corrected.with(0, at(200, 10)))).toBe(true);
  const unequal = configure(setSplit(0.7));
  const ofTwo = buildSubdivisionLayer(corners, recomputeDivision(corners, unequal).preview, unequal);
  // The lot with 70% of the area, shifted by about a tenth of a millimetre so that its corners are
  // not exactly equal to the stored ones. Covering most of the tract must not make it pass for the
  // tract.
  const larger = ofTwo.parcels[0]!.ring.map(({ lat, lon }) => ({ lat: lat + 1e-9, lon }));
  expect(isTractOf(ofTwo, larger)).toBe(false);
});

// `isTractCorrected` is true only for the same tract with a changed outline. An unchanged outline,
// a neighbour and a drawing of two corners all give false, each for a different reason.
it.each([
  ['as it was', tract, false],
  ['with a corner that moved', tract.with(0, at(3, 201)), true],
  ['with one more corner', [...tract, at(-20, 100)], true],
  ['of a neighbour', [tract[1], at(900, 200), at(900, 0), tract[2]], false],
  ['that is hardly begun', tract.slice(0, 2), false],
])('calls lots outdated beside an area %s', (_, drawn, isOutdated) => {
  const settings = configure(setParts(2));
  const layer = buildSubdivisionLayer(tract, recomputeDivision(tract, settings).preview, settings);
  expect(isTractCorrected(layer, drawn)).toBe(isOutdated);
});

// Values outside the range are moved to the nearest limit and not refused. Stepping back from the
// first side wraps round to the last, index 3 on a tract of four.
it('keeps the settings in their limits', () => {
  expect([configure(setParts(1)).parts, configure(setParts(25)).parts]).toEqual([2, 20]);
  expect([configure(setRows(0)).rows, configure(setRows(30)).rows]).toEqual([1, 20]);
  expect(configure(setSplit(0.99)).split).toBe(0.95);
  expect(configure(cycleFrontEdge(-1)).frontEdgeIdx).toBe(3);
});

it('applies no lots without area, and none that miss the road', () => {
  // Two fixed areas of 6 exceed the 10 ha and are scaled down to 5 each, which leaves nothing for
  // the third lot. It remains in the preview with area 0, and the check names it as the reason for
  // not applying.
  const overfull = configure(setParts(3), selectMode('fixed'), setInput(0, 6), setInput(1, 6));
  const outcome = recomputeDivision(tract, overfull);
  expect(areasOf(overfull)).toEqual([5, 5, 0]);
  expect(isApplicable(outcome)).toBe(false);
  expect(outcome.frontageCheck?.issues[0]?.message).toBe('Lote 3: área quase nula.');
  // Two lots share the 500 m of road, 250 m each. They pass without a minimum front and fail with
  // one of 300 m. With two rows, the lots behind have no road at all.
  const facingRoad = configure(toggleFront);
  expect(isApplicable(recomputeDivision(tract, facingRoad))).toBe(true);
  expect(isApplicable(recomputeDivision(tract, setMinFront(300)(facingRoad, tract)))).toBe(false);
  expect(isApplicable(recomputeDivision(tract, configure(toggleFront, setRows(2))))).toBe(false);
});

// Undefined means that no note is due. A sum below the tract is fine while some lot is left empty
// to take the rest. In the case of 10.002 ha both figures would read 10,00 ha with two decimals,
// so the text changes to square metres.
it.each<[string, Change[], string | undefined]>([
  ['proposed areas', [setParts(3), selectMode('custom')], undefined],
  ['a lot that takes the rest', [selectMode('fixed'), setInput(0, 2)], undefined],
  ['the whole tract', [selectMode('fixed'), setInput(0, 2), setInput(1, 8)], undefined],
  [
    'less than the tract',
    [selectMode('fixed'), setInput(0, 2), setInput(1, 7.99)],
    'Soma: 9,99 ha de 10,00 ha (os lotes serão ajustados em proporção). Deixe em branco a área de um lote: ele recebe o restante da gleba.',
  ],
  [
    'what two decimals hide',
    [setParts(3), selectMode('fixed'), setInput(0, 5), setInput(1, 5), setInput(2, 0.002)],
    'Soma: 100.020 m² de 100.000 m² (os lotes serão ajustados em proporção).',
  ],
  [
    'more than the tract',
    [selectMode('fixed'), setInput(0, 6), setInput(1, 6)],
    'Soma: 12,00 ha de 10,00 ha (os lotes serão ajustados em proporção).',
  ],
  [
    'nothing left for the rest',
    [setParts(3), selectMode('fixed'), setInput(0, 6), setInput(1, 6)],
    'Soma: 12,00 ha de 10,00 ha (nada resta para os lotes sem área).',
  ],
])('says when typed areas are not what the lots get: %s', (_, changes, text) => {
  // The total is passed in square metres, whatever the unit of the typed areas: 100,000 is the 10
  // ha of the tract.
  expect(describeScaledAreas(configure(...changes), 100_000)).toBe(text);
});

describe('a dragged cut', () => {
  it('leaves the others where they are, also when it passes them', () => {
    // The azimuth is set to 0 so that cuts run north to south and the dragged point's easting
    // alone places them.
    const settings = { ...configure(setParts(3)), az: 0 };
    // The list holds the cuts that stay, as fractions. A point 100 m along the 500 m is 0.2, so
    // cuts at 0.2 and 0.5 give 2, 3 and 5 ha. At 400 m the dragged cut has passed the other one
    // and the lots are measured in the new order. At 900 m it lies outside the tract, yet three
    // lots remain.
    expect(areasOf(dragCut(settings, tract, [0.5], at(100, 50)))).toEqual([2, 3, 5]);
    expect(areasOf(dragCut(settings, tract, [0.5], at(400, 50)))).toEqual([5, 3, 2]);
    expect(areasOf(dragCut(settings, tract, [0.5], at(900, 50)))).toHaveLength(3);
  });

  it('moves the share of two lots, until the settings change', () => {
    // With no other cut the drag sets the share itself: 150 m of 500 m is 0.3. Setting the parts
    // discards it, even when the number stays at two, while a change of unit keeps it.
    const dragged = dragCut({ ...configure(), az: 0 }, tract, [], at(150, 50));
    expect(dragged.split).toBeCloseTo(0.3, 5);
    expect(areasOf(setParts(2)(dragged, tract))).toEqual([5, 5]);
    expect(areasOf(setUnit({ unit: 'm2' })(dragged, tract))).toEqual([3, 7]);
  });
});

it('divides no area whose sides cross, but a lot that has a bay', () => {
  // Taking the corners in this order makes two of the sides run diagonally across each other, like
  // a bow tie.
  const bowTie = [tract[0], tract[2], tract[1], tract[3]];
  expect(recomputeDivision(bowTie, configure())).toMatchObject({
    error: expect.stringContaining('se cruzam'),
  });
  const withBay = [
    at(0, 0),
    at(500, 0),
    at(500, 200),
    at(300, 200),
    at(300, 50),
    at(200, 50),
    at(200, 200),
    at(0, 200),
  ];
  const lots = recomputeDivision(withBay, configure()).preview.parcels;
  // Divides the resulting lots once more and asks that at least one of them can be; it does not
  // claim this for each lot.
  expect(lots.map(({ ring }) => isApplicable(recomputeDivision(ring, configure())))).toContain(true);
});

it('numbers the lots anew when one of them is divided, but not what remains', () => {
  const settings = configure(setParts(4));
  const layer = buildSubdivisionLayer(tract, recomputeDivision(tract, settings).preview, settings);
  // Marks the fourth lot as what remains. It keeps its label "Lote 4" and takes no part in the
  // numbering, so that label occurs twice in the expected list.
  layer.parcels = layer.parcels.map((lot, i) => (i === 3 ? { ...lot, remanescente: true } : lot));
  const second = tractOfLot(layer, 1);
  const three = beginDivision({ ...settings, parts: 3 }, second);
  // One lot gives way to three: five numbered lots and the remaining one, six in all.
  const next = replaceLot(layer, 1, recomputeDivision(second, three).preview, three);
  expect(next.parcels.map(({ label }) => label)).toEqual([
    'Lote 1',
    'Lote 2',
    'Lote 3',
    'Lote 4',
    'Lote 5',
    'Lote 4',
  ]);
  // Areas that were typed in hectares must not come back as alqueires.
  expect(layer.params).toMatchObject({ unit: 'hectare', parts: 4 });
  // Labels may repeat but ids may not, so identity has to go by id.
  expect(new Set(next.parcels.map(({ id }) => id)).size).toBe(6);
});

it('shows the applied lots as they are until the cuts change', () => {
  const settings = configure(setParts(2));
  const layer = buildSubdivisionLayer(tract, recomputeDivision(tract, settings).preview, settings);
  // Two lots have one cut between them. Once the second is divided again the layer holds three
  // parcels and counts as having later work.
  expect([hasLaterWork(layer), outcomeOfLayer(layer).preview.cuts.length]).toEqual([false, 1]);
  const second = tractOfLot(layer, 1);
  const redivided = replaceLot(layer, 1, recomputeDivision(second, settings).preview, settings);
  expect([hasLaterWork(redivided), outcomeOfLayer(redivided).preview.parcels.length]).toEqual([true, 3]);
  // Colours and fill do not affect where the cuts run, so settings that differ in these alone
  // still count as alike.
  expect(cutAlike(settings, { ...settings, colors: { 0: '#000000' }, fillStyle: 'solid' })).toBe(true);
  expect(cutAlike(settings, setParts(3)(settings, tract))).toBe(false);
  const typed = { ...settings, mode: 'fixed', inputs: [2, 0] } as const;
  // The arrays are separate objects with equal content, so `inputs` must be compared by value;
  // comparing references would report a change where there is none.
  expect(cutAlike({ ...typed, inputs: [2, 0] }, { ...typed, inputs: [2, 0] })).toBe(true);
  expect(cutAlike({ ...typed, inputs: [2, 0] }, { ...typed, inputs: [2, 1] })).toBe(false);
});

// For each side of each lot, the finder returns the indexes of the lots that touch it, and none of
// these may have the lot's own colour. At three columns and up to twenty rows the grid reaches
// sixty lots.
it('gives no two lots side by side one colour, in a grid of any height', () => {
  for (const rows of [2, 5, 9, 10, 20]) {
    const settings = configure(setParts(3), setRows(rows));
    const lots = listPreviewLots(recomputeDivision(tract, settings).preview, settings);
    const findNeighbours = createNeighbourFinder(lots.map(({ ring }) => ring));
    lots.forEach(({ color, ring }, lot) => {
      const beside = ring.flatMap((_, side) => findNeighbours(lot, side));
      expect(beside.map((other) => lots[other]?.color)).not.toContain(color);
    });
  }
});

it('gives a lot that is divided again no colour that was chosen for the one beside it', () => {
  const [green, yellow, blue] = lotColorPalette;
  const settings = configure(setParts(2));
  const layer = buildSubdivisionLayer(tract, recomputeDivision(tract, settings).preview, settings);
  // The surroundings of the divided lot are passed in so that its new lots can be coloured with
  // the one next door in view.
  const second = recomputeDivision(tractOfLot(layer, 1), settings, surroundingsOf(layer, 1)).preview;
  // Yellow is chosen for the second of the new lots. The first lies between the green lot that
  // stayed and the yellow one, so it must differ from both and becomes blue.
  const { parcels } = replaceLot(layer, 1, second, { ...settings, colors: { 1: yellow! } });
  expect(parcels.map(({ color }) => color)).toEqual([green, blue, yellow]);
});

it('writes areas in both units', () => {
  const hectares = { unit: 'hectare', regionId: 'mineiro' } as const;
  expect([formatUnitArea(12_345, hectares), formatSecondArea(12_345, hectares)]).toEqual([
    '1,23 ha',
    '0,26 alq',
  ]);
  expect(formatUnitArea(12_345.4, { ...hectares, unit: 'm2' })).toBe('12.345 m²');
});

it('cuts a tract that was drawn straight up the map along its sides', () => {
  // The outline follows meridians and parallels, which are not quite parallel to the UTM grid, and
  // it crosses 48° W, where two UTM zones meet. Its sides are therefore slightly off the grid's
  // own north and east.
  const [west, east, south, north] = [-48.0022, -47.9998, -15.0014, -14.9996];
  const ring = [
    { lat: north, lon: west },
    { lat: north, lon: east },
    { lat: south, lon: east },
    { lat: south, lon: west },
  ];
  // Four parts by three rows make twelve lots. Four corners on each is what cuts along the sides
  // leave, for an azimuth of 0 as for 90.
  for (const az of [0, 90]) {
    const { preview } = recomputeDivision(ring, { ...defaultDivisionSettings, az, parts: 4, rows: 3 });
    expect(preview.parcels.map((parcel) => parcel.ring.length)).toEqual(Array(12).fill(4));
  }
  // Another azimuth that was chosen is kept.
  const slanted = recomputeDivision(ring, { ...defaultDivisionSettings, az: 3 });
  // At 3° the chosen azimuth must come back exactly, not pulled towards the nearby side of the
  // tract.
  expect(slanted.preview.azimuthDeg).toBe(3);
});
