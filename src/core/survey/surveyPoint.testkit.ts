import type { SurveyPoint } from '../records';

/** A point without quality record; for tests. */
export function testPoint(e: number, n: number, values: Partial<SurveyPoint> = {}): SurveyPoint {
  const id = values.id ?? `${e} ${n}`;
  return { id, name: '', e, n, h: 0, solution: '', pdop: 0, hrms: 0, vrms: 0, ...values };
}
