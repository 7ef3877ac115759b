import type { DocumentVertex } from '../../core/documentContext';
import type { MinAvgMax } from '../../core/format';
import { isBaseStation, pointHasGnssData } from '../../core/gnssSolution';
import { vertexSourceOf } from '../../core/vertexSources';
import {
  computeValueStats,
  countSolutions,
  listMeasurementFaults,
  type SolutionCounts,
} from '../../quality/gnssQuality';

/** How many vertices a receiver measured, and how well: what the GNSS report counts. */

export interface ValueStats extends MinAvgMax {
  n: number;
}

export function computeValueStatsWithCount(values: readonly number[]): ValueStats | undefined {
  const stats = computeValueStats(values);
  return stats && { ...stats, n: values.length };
}

export interface GnssFigures extends SolutionCounts {
  total: number;
  /** Vertices measured by a receiver. */
  measured: number;
  /** Measured by a total station, or otherwise without any word on a receiver. */
  measuredOtherwise: number;
  /** Typed, or from a list without a word on their quality: measured or not. */
  untold: number;
  /** Stations whose own position was given to them: no solution, good or bad, is theirs. */
  bases: number;
  attention: number;
  pdop?: ValueStats;
  hrms?: ValueStats;
  vrms?: ValueStats;
}

export const isMeasuredOtherwise = (vertex: DocumentVertex) =>
  vertexSourceOf(vertex) === 'measured' && !pointHasGnssData(vertex);

export const isUntold = (vertex: DocumentVertex) => ['file', 'typed'].includes(vertexSourceOf(vertex));

/** What the receiver recorded: only measured vertices count. */
export function summarizeMeasuredVertices(vertices: readonly DocumentVertex[]): GnssFigures {
  const measured = vertices.filter(pointHasGnssData);
  const solved = measured.filter((vertex) => !isBaseStation(vertex));
  const statsOf = (key: 'pdop' | 'hrms' | 'vrms') =>
    computeValueStatsWithCount(solved.map((vertex) => vertex[key]).filter((value) => value > 0));
  return {
    total: vertices.length,
    measured: measured.length,
    measuredOtherwise: vertices.filter(isMeasuredOtherwise).length,
    untold: vertices.filter(isUntold).length,
    ...countSolutions(solved),
    bases: measured.length - solved.length,
    attention: solved.filter((vertex) => listMeasurementFaults(vertex).length > 0).length,
    pdop: statsOf('pdop'),
    hrms: statsOf('hrms'),
    vrms: statsOf('vrms'),
  };
}

/** Traced on a picture, copied from a public base, computed, or taken with a phone. */
export const countNeverMeasured = ({ total, measured, measuredOtherwise, untold }: GnssFigures) =>
  total - measured - measuredOtherwise - untold;
