/*
 * Tests the analysis of a property together with the verdict, the sentence and the replanting plan
 * drawn from it. Shapes are laid out in metres on a plane and turned into degrees, so expected
 * hectares can be worked out by hand. The property is a square of 100 ha unless a test brings its
 * own. Areas are compared after rounding, since projecting there and back is not exact.
 */
import { expect, test } from 'vitest';
import type { PolygonGeometry } from '../../core/earth/publicFeature';
import { localProjection } from '../../core/geometry/localPlane';
import { analyzeProdes } from './prodesAnalysis';
import type { ProdesFeature } from './prodesPolygons';
import { classifyProdesProperty, estimatePrad, prodesSummarySentence } from './prodesVerdict';

/** Metres east and north of a place on the equator. */
const plane = localProjection(-50, 0);
/**
 * The first corner is repeated at the end, because a GeoJSON ring has to be closed.
 */
function square(x: number, y: number, width: number, height = width): PolygonGeometry {
  const corners = [
    [x, y],
    [x + width, y],
    [x + width, y + height],
    [x, y + height],
    [x, y],
  ];
  return { type: 'Polygon', coordinates: [corners.map(([x, y]) => plane.inverse({ x: x!, y: y! }))] };
}

/** One square kilometre. */
const property = square(0, 0, 1000);
/**
 * The strip starts at the property's southern edge and is 100 m high, so its width in metres
 * divided by 100 is its area in hectares. The given properties are spread last, which lets a case
 * replace the class, even by null.
 */
const cleared = (x: number, width: number, properties: Record<string, unknown>): ProdesFeature => ({
  geometry: square(x, 0, width, 100),
  properties: { main_class: 'DESMATAMENTO', ...properties },
});
/**
 * The assertion holds because the property has a polygon; the case without one calls analyzeProdes
 * itself.
 */
const analyze = (features: ProdesFeature[], embargoes: ProdesFeature[] = []) =>
  analyzeProdes(property, features, embargoes)!;

test('areas count within the property alone, by year, class and side of the date', () => {
  // Four of the six count: 1 ha of 2004, 1 ha of 2015 (100 of its 300 m lie inside), 2 ha without
  // a year and 1 ha burnt. The last one reaches in by 0.4 m, which makes 40 m² or 0.004 ha.
  const analysis = analyze(
    [
      cleared(0, 100, { year: 2004, satellite: 'landsat_8', image_date: '2004-07-01' }),
      cleared(900, 300, { year: '2015', main_class: 'D2015', satellite: 'cbers 4a' }),
      cleared(200, 200, { main_class: 'RESÍDUO de DESMATAMENTO' }),
      cleared(500, 100, { year: 2020, main_class: 'Cicatriz de queimada', image_date: '2020-08-01' }),
      // Beside the property, and over its edge by what would print as 0,00 ha.
      cleared(1100, 100, { year: 2019 }),
      cleared(999.6, 100, { year: 2018 }),
    ],
    [{ geometry: square(-50, 500, 100), properties: { num_tad: ' 71 ' }, areaHa: 1 }],
  );
  expect(analysis.propertyAreaHa).toBeCloseTo(100, 3);
  // The undated clearing and the burn scar have no row here.
  expect(
    analysis.years.map(({ year, areaHa, consolidated }) => [year, +areaHa.toFixed(3), consolidated]),
  ).toEqual([
    [2004, 1, true],
    [2015, 1, false],
  ]);
  // 1 + 1 + 2: the undated part counts, the burnt hectare does not.
  expect(analysis.totalDeforestedHa).toBeCloseTo(4, 3);
  expect(analysis.undatedHa).toBeCloseTo(2, 3);
  expect(analysis.queimadaHa).toBeCloseTo(1, 3);
  // The burn scar is among the four polygons but not the three clearings, and yet it supplies the
  // latest image date. Satellite names come out tidied and sorted.
  expect(analysis).toMatchObject({
    totalPolygons: 4,
    supressaoPolygons: 3,
    peakYear: 2004,
    satellites: ['CBERS-4A', 'Landsat 8'],
    lastImageDate: '2020-08-01',
  });
  // The number is trimmed, a missing name becomes an empty text, and the whole area is the one
  // given with the feature.
  expect(analysis.embargos).toEqual([expect.objectContaining({ tad: '71', embargado: '', areaHaTotal: 1 })]);
  expect(analysis.embargoAreaHa).toBeCloseTo(0.5, 3);
});

test('a neighbour’s clearing that reaches over the corner is no liability; an embargo is one', () => {
  // Reaches in by 5 m each way, so 25 m² lie inside: too little to count as a clearing, yet enough
  // for an embargo.
  const corner = { geometry: square(995, 995, 100), properties: { year: 2015, main_class: 'DESMATAMENTO' } };
  expect(classifyProdesProperty(analyze([corner])).level).toBe('limpo');
  expect(classifyProdesProperty(analyze([corner], [corner])).level).toBe('critico');
});

test('ground under two embargoes is embargoed once', () => {
  // Two squares of 1 ha, the second 50 m further east, together cover 150 by 100 m. Their stated
  // 2.5 ha is taken over as the whole area, although the shapes are smaller.
  const embargoes = [0, 50].map((west) => ({
    geometry: square(west, 500, 100),
    properties: { qtd_area_embargada: 2.5 },
  }));
  const { embargos, embargoAreaHa } = analyzeProdes(square(0, 0, 1000), [], embargoes)!;
  expect(embargos.map(({ areaHaNoImovel }) => +areaHaNoImovel.toFixed(3))).toEqual([1, 1]);
  expect(embargos.map(({ areaHaTotal }) => areaHaTotal)).toEqual([2.5, 2.5]);
  expect(embargoAreaHa).toBeCloseTo(1.5, 3);
});

test('a property without a polygon has no analysis', () => {
  expect(analyzeProdes({ type: 'Polygon', coordinates: [] }, [], [])).toBeNull();
});

// Each row has a name, the features, the expected level and the start of the sentence. The years
// 2008 and 2009 mark the boundary: the first still counts as before the date, the second as after
// it.
test.each<[string, ProdesFeature[], string, RegExp]>([
  ['nothing', [], 'limpo', /^Não foi identificado polígono/],
  [
    'everything before the date',
    [cleared(0, 100, { year: 2008 })],
    'consolidado',
    /^Todo o desmatamento identificado \(1,00 ha\) é anterior/,
  ],
  [
    'everything after it',
    [cleared(0, 100, { year: 2009 })],
    'atencao',
    /^Todo o desmatamento identificado \(1,00 ha\) é posterior/,
  ],
  [
    'both',
    [cleared(0, 100, { year: 2004 }), cleared(200, 200, { year: 2010 })],
    'atencao',
    /^1,00 ha anteriores .* e 2,00 ha posteriores/,
  ],
  [
    'an undated part, of which nothing is claimed',
    [cleared(0, 100, { year: 2004 }), cleared(200, 200, {})],
    'atencao',
    /^Todo o desmatamento com ano informado \(1,00 ha\) é anterior.* Outros 2,00 ha .* não têm ano/,
  ],
  [
    'a clearing whose class nobody gives',
    [cleared(0, 100, { year: 2012, main_class: null })],
    'atencao',
    /^Todo o desmatamento identificado \(1,00 ha\) é posterior/,
  ],
  ['undated areas alone', [cleared(0, 100, {})], 'atencao', /^1,00 ha .* não podem ser enquadrados/],
])('in words: %s', (_, features, level, sentence) => {
  const analysis = analyze(features);
  expect(classifyProdesProperty(analysis).level).toBe(level);
  expect(prodesSummarySentence(analysis)).toMatch(sentence);
});

test('an embargo outweighs everything, and the plan covers what came after the date', () => {
  // One hectare on either side of the date, and an embargo of 10 by 10 m, which suffices for the
  // gravest level.
  const analysis = analyze(
    [cleared(0, 100, { year: 2012 }), cleared(200, 100, { year: 2004 })],
    [{ geometry: square(0, 0, 10), properties: {} }],
  );
  expect(classifyProdesProperty(analysis)).toMatchObject({ level: 'critico', tone: 'danger' });
  // At 3 m by 3 m a plant takes 9 m², so a hectare holds 10000 / 9, rounded to 1111. Only the
  // hectare of 2012 is planted.
  expect(estimatePrad(analysis)).toMatchObject({
    seedlings: 1111,
    spacingLabel: '3 m × 3 m (1111 mudas/ha)',
    yearsInvolved: [2012],
  });
  expect(estimatePrad(analysis, 0).seedlings).toBe(0);
});

test('overlapping polygons of the source are said to be so', () => {
  const twice = { geometry: square(0, 0, 800, 1000), properties: { year: 2012, main_class: 'DESMATAMENTO' } };
  // 80 ha counted twice make 160 on a property of 100. The share stops at 100 percent and the rest
  // at 0 instead of falling to -60.
  expect(analyze([twice, twice])).toMatchObject({
    hasAreaInconsistency: true,
    pctDeforested: 100,
    remainingHa: 0,
  });
  expect(classifyProdesProperty(analyze([twice, twice])).summary).toContain('(100,0% do imóvel)');
  // Also where the sum is still a possible one.
  const repeated = analyze([cleared(0, 200, { year: 2012 }), cleared(100, 200, { year: 2015 })]);
  // Two strips of 2 ha share the 100 m between 100 and 200. Their sum of 4 ha fits the property
  // easily, so just repeatedHa reveals the shared hectare.
  expect(repeated.hasAreaInconsistency).toBe(false);
  expect(repeated.repeatedHa).toBeCloseTo(1, 3);
});
