/*
 * Checks how a plan's title follows from where its vertices came from and whether its coordinates
 * fit the named system. One vertex without a survey behind it is enough for the plainest title,
 * whatever the coordinates.
 */
import { expect, test } from 'vitest';
import type { SurveyPoint } from '../../core/records';
import { testPoint } from '../../core/survey/surveyPoint.testkit';
import { titlePlan } from './planParts';

const measured = { solution: 'Fixo', hrms: 0.01 };
/**
 * The same empty precision values each time, so that only the source can make the titles differ.
 */
const drawn = (source: SurveyPoint['source']) => ({
  solution: 'Autônomo',
  pdop: 0,
  hrms: 0,
  vrms: 0,
  source,
});
const [inUtm, inLocalGrid] = [[612_000, 7_512_000] as const, [1000, 5000] as const];

test.each([
  ['measured', inUtm, [measured], 'PLANTA TOPOGRÁFICA GEORREFERENCIADA'],
  ['measured in a local grid', inLocalGrid, [measured], 'PLANTA TOPOGRÁFICA'],
  ["measured in a town's own grid", [150_000, 250_000], [measured], 'PLANTA TOPOGRÁFICA'],
  ['measured, with E and N exchanged', [7_512_000, 612_000], [measured], 'PLANTA TOPOGRÁFICA'],
  ["taken from the surveyor's file", inUtm, [drawn('file')], 'PLANTA TOPOGRÁFICA GEORREFERENCIADA'],
  ['copied from a registry', inUtm, [drawn('registry')], 'PLANTA DO IMÓVEL'],
  ['divided', inUtm, [drawn('divided')], 'PLANTA DO IMÓVEL'],
  ['computed', inUtm, [drawn('computed')], 'PLANTA DO IMÓVEL'],
  ['measured but for one', inUtm, [measured, drawn('traced')], 'PLANTA DO IMÓVEL'],
])('the title of a plan whose vertices were %s', (_, [e, n], vertices, title) => {
  // All vertices and the centroid share one place, so the row's coordinates alone decide whether
  // the plan counts as georeferenced.
  const model = { vertices: vertices.map((vertex) => testPoint(e, n, vertex)), centroid: { e, n } };
  expect(titlePlan(model, 'SIRGAS 2000 / UTM zone 23S')).toBe(title);
});
