import { readPositioning } from '../files/sigefSheet';
import { groupByCommonest } from '../groupBy';
import type { SurveyPoint } from '../records';
import { pointHasGnssData } from './gnssSolution';

/**
 * How a vertex came about. "file" is a point of an imported file that says nothing of how it was measured, "walked" a
 * corner taken with the phone's own receiver, "divided" one that a division of a larger tract computed, "computed" one
 * constructed from others in a drawing, "sketched" one drawn on an empty sheet.
 */
export type VertexSource =
  'measured' | 'file' | 'typed' | 'walked' | 'traced' | 'registry' | 'divided' | 'computed' | 'sketched';

export type Sourced = Pick<
  SurveyPoint,
  'solution' | 'pdop' | 'hrms' | 'vrms' | 'positioningMethod' | 'source'
>;

/**
 * Only what a receiver or the surveyor's file says of the measurement makes a vertex a measured one. Of methods only
 * SIGEF's codes count: any other word may also mean that it was copied from a map.
 */
export function vertexSourceOf(point: Sourced): VertexSource {
  const positioning = readPositioning(point.positioningMethod);
  const isMeasured = pointHasGnssData(point) || (positioning !== undefined && positioning !== 'office');
  return isMeasured ? 'measured' : (point.source ?? 'file');
}

/** The different ways in which the vertices came about, the commonest first. */
export function listVertexSources(points: readonly Sourced[]): VertexSource[] {
  return groupByCommonest(points, vertexSourceOf).map(([source]) => source);
}

export function isWhollyMeasured(points: readonly Sourced[]): boolean {
  return points.length > 0 && points.every((point) => vertexSourceOf(point) === 'measured');
}

/** What the technician brings in a file or types may come from a survey; what was traced, copied or computed doesn't. */
export const mayBeSurveyed = (source: VertexSource) => ['measured', 'file', 'typed'].includes(source);

export function maySpeakOfSurvey(points: readonly Sourced[]): boolean {
  return points.every((point) => mayBeSurveyed(vertexSourceOf(point)));
}
