import { isRecord } from '../core/isRecord';
import type { SurveyPoint } from '../core/records';

/**
 * Points as one list of values a field, or one value when all points share it: less than half the text, and so
 * less than half the writing, of one record each. Fields that a point lacks stand as null.
 */
interface PackedPoints {
  count: number;
  fields: Record<string, unknown[] | { all: unknown }>;
}

/** A perimeter mostly repeats points of the survey: those are written as their place in the list. */
interface PackedVertices {
  places: (number | SurveyPoint)[];
}

export function packPoints(points: SurveyPoint[]): PackedPoints | SurveyPoint[] {
  if (!points.every(isRecord)) return points;
  const names = new Set<keyof SurveyPoint>();
  // Neighbours in the list mostly have the same fields: those of the next ones need not be added again.
  let lastShape = '';
  for (const point of points) {
    const own = Object.keys(point) as (keyof SurveyPoint)[];
    const shape = own.join();
    if (shape !== lastShape) for (const name of own) names.add(name);
    lastShape = shape;
  }
  const fields: PackedPoints['fields'] = {};
  for (const name of names) {
    const values: unknown[] = points.map((point) => point[name]);
    if (values.includes(null)) return points;
    fields[name] = values.every((value) => value === values[0]) ? { all: values[0] } : values;
  }
  return { count: points.length, fields };
}

export function unpackPoints(packed: PackedPoints | SurveyPoint[]): SurveyPoint[] {
  if (Array.isArray(packed)) return packed;
  const points = Array.from({ length: packed.count }, (): Record<string, unknown> => ({}));
  for (const [name, values] of Object.entries(packed.fields)) {
    points.forEach((point, index) => {
      const value = Array.isArray(values) ? values[index] : values.all;
      if (value !== null && value !== undefined) point[name] = value;
    });
  }
  return points as unknown as SurveyPoint[];
}

export function packVertices(vertices: SurveyPoint[], points: SurveyPoint[]): PackedVertices | SurveyPoint[] {
  if (!vertices.every(isRecord) || !points.every(isRecord)) return vertices;
  const places = new Map(points.map(({ id }, place) => [id, place]));
  return {
    places: vertices.map((vertex) => {
      const place = places.get(vertex.id) ?? -1;
      const point = points[place];
      return point && sameFields(point, vertex) ? place : vertex;
    }),
  };
}

export function unpackVertices(packed: PackedVertices | SurveyPoint[], points: SurveyPoint[]): SurveyPoint[] {
  if (Array.isArray(packed)) return packed;
  // Both lists were written together, as one text.
  return packed.places.map((place) => (typeof place === 'number' ? points[place]! : place));
}

function sameFields(one: SurveyPoint, other: SurveyPoint): boolean {
  if (one === other) return true;
  let fieldsLeft = 0;
  for (const name in one) {
    if (one[name as keyof SurveyPoint] !== other[name as keyof SurveyPoint]) return false;
    fieldsLeft += 1;
  }
  for (const _ in other) fieldsLeft -= 1;
  return fieldsLeft === 0;
}
