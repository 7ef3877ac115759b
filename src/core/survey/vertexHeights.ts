import { formatDecimal } from '../format/format';
import { missingMark } from '../format/formatText';
import type { SurveyPoint } from '../records';
import { maySpeakOfSurvey, type Sourced, vertexSourceOf } from './vertexSources';

/** Which heights of a survey are known, and whether they are above the sea or above the ellipsoid. */

type Heighted = Sourced & Pick<SurveyPoint, 'h' | 'lacksHeight'>;

/** Ground at sea level can be measured; a height of 0 that nobody measured is none. */
export function isHeightKnown(point: Heighted): boolean {
  return point.h !== 0 || (!point.lacksHeight && vertexSourceOf(point) === 'measured');
}

/**
 * The height of a vertex that nobody measured comes from a model of the terrain, which is not exact to the centimetre:
 * whole metres.
 */
export const countHeightDecimals = (point: Sourced, decimals = 3) =>
  maySpeakOfSurvey([point]) ? decimals : 0;

export function formatHeight(point: Heighted, decimals?: number): string {
  if (!isHeightKnown(point) || !Number.isFinite(point.h)) return missingMark;
  return formatDecimal(point.h, countHeightDecimals(point, decimals));
}

/** Whether the height was read off a model of the ground: it is above the sea, and nobody measured it. */
const hasTerrainHeight = (point: Heighted) => isHeightKnown(point) && !maySpeakOfSurvey([point]);

/** A sentence after another one, or nothing. */
export const tellTerrainHeights = (points: readonly Heighted[]) =>
  points.some(hasTerrainHeight)
    ? ' As altitudes dos vértices sem medição provêm de um modelo digital do relevo.'
    : '';

type TwiceHeighted = Heighted & Pick<SurveyPoint, 'ellipsoidalH' | 'isOrthometric' | 'isEllipsoidal'>;

const hasBothHeights = (points: readonly TwiceHeighted[]) =>
  points.some(({ ellipsoidalH }) => ellipsoidalH !== undefined);

/**
 * SIGEF's heights are above the ellipsoid, metres beside those above the sea. A source that has both has the latter in
 * `h`, and so has whatever took its height from a terrain model.
 */
export function findEllipsoidalHeights(points: readonly TwiceHeighted[]): (number | undefined)[] {
  const hasBoth = hasBothHeights(points);
  return points.map((point) => {
    const isAboveSea = hasBoth || point.isOrthometric || hasTerrainHeight(point);
    const isEllipsoidal = isHeightKnown(point) && !isAboveSea;
    return point.ellipsoidalH ?? (isEllipsoidal ? point.h : undefined);
  });
}

/**
 * The heights for documents that go to SIGEF beside its sheet: like the sheet, they give those above the ellipsoid
 * where the survey has both kinds.
 */
export function formatSigefHeights(points: readonly TwiceHeighted[], decimals = 3): string[] {
  if (!hasBothHeights(points)) return points.map((point) => formatHeight(point, decimals));
  return findEllipsoidalHeights(points).map((height) =>
    height === undefined ? missingMark : formatDecimal(height, decimals),
  );
}

/**
 * What a document's heights are, as far as the survey tells: "ortométricas". Where it has both kinds, documents differ
 * by metres.
 */
export function nameHeights(points: readonly TwiceHeighted[]) {
  if (hasBothHeights(points) || points.some((point) => point.isOrthometric)) return 'ortométricas';
  // A lot's new corners have none.
  const known = points.filter(isHeightKnown);
  return known.length > 0 && known.every((point) => point.isEllipsoidal) ? 'elipsoidais' : undefined;
}

/** The same for documents that go to SIGEF. */
export const nameSigefHeights = (points: readonly TwiceHeighted[]) =>
  hasBothHeights(points) ? 'elipsoidais' : nameHeights(points);

const tellKind = (kind: string | undefined) => (kind ? ` As altitudes são ${kind}.` : '');

/** Says what a document's heights count from, as a sentence after another one. */
export const tellHeights = (points: readonly TwiceHeighted[]) =>
  tellTerrainHeights(points) + tellKind(nameHeights(points));

export const tellSigefHeights = (points: readonly TwiceHeighted[]) =>
  hasBothHeights(points) ? tellKind(nameSigefHeights(points)) : tellHeights(points);
