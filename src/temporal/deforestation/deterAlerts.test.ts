/*
 * Checks how alerts are summed up and how class names are sorted into categories. The alerts pass
 * through `parseDeterFeature` first, so the summary gets them in their parsed form.
 */
import { expect, test } from 'vitest';
import type { PolygonGeometry } from '../../core/earth/publicFeature';
import { squareRing } from '../review/survey.testkit';
import { deterCategory, summarizeDeter } from './deterAlerts';
import { parseDeterFeature } from './fetchDeterAlerts';

const property: PolygonGeometry = { type: 'Polygon', coordinates: [squareRing(-55, -12, 0.01)] };
/**
 * Each alert has the same square inside the property, so shares of area equal shares of the count.
 */
const alertOf = (day: string) =>
  parseDeterFeature({
    geometry: { type: 'Polygon', coordinates: [squareRing(-54.999, -11.999, 0.001)] },
    properties: { classname: 'DESMATAMENTO_CR', view_date: day && `${day}T00:00:00` },
  })!;

test('the latest fourteen alerts are listed, and a year back is counted from the latest', () => {
  const dates = Array.from({ length: 20 }, (_, i) => `2025-${String(1 + (i % 12)).padStart(2, '0')}-15`);
  const alerts = [...dates, '2024-02-28', ''].map(alertOf);
  const summary = summarizeDeter(property, alerts, true);
  expect(summary.totalAlerts).toBe(22);
  expect(summary.alerts).toHaveLength(14);
  expect(summary).toMatchObject({ firstDate: '2024-02-28', lastDate: '2025-12-15' });
  // A year before 2025-12-15 leaves out the alert of 2024-02-28 and the undated one: 20 of 22
  // remain.
  expect(summary.recentAreaHa / summary.totalAreaHa).toBeCloseTo(20 / 22, 6);
  expect(parseDeterFeature({ geometry: { type: 'LineString' }, properties: {} })).toBeNull();
});

// The mining class also contains DESMATAMENTO, so this row guards the order of the patterns.
test.each([
  ['CS_GEOMETRICO', 'corte_seletivo'],
  ['MINERACAO_DESMATAMENTO', 'mineracao'],
  ['CICATRIZ_DE_QUEIMADA', 'queimada'],
  ['DEGRADACAO', 'degradacao'],
  ['NUVEM', 'outro'],
])('the alert class %s is of the category %s', (text, category) => {
  expect(deterCategory(text)).toBe(category);
});
