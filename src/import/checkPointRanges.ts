/*
 * Turns a list of points into at most two warnings, each placed by the first point it concerns.
 * Both notices are built whether needed or not; an index of -1 from the searches then drops the
 * one without a hit.
 */
import { isBaseStation } from '../core/gnssSolution';
import type { SurveyPoint } from '../core/records';
import { isEasting, largestNorthing } from '../core/utmRanges';
import type { ImportIssue } from './results';

export const outsideBrazilMessage =
  'Algumas coordenadas estão fora da faixa esperada para o Brasil. Verifique a zona UTM ou o sistema de coordenadas.';

/** Warns once about coordinates that cannot be in Brazil and once about missing GNSS quality, in the points' order. */
export function checkPointRanges(points: readonly SurveyPoint[]): { warnings: ImportIssue[] } {
  const outside = points.findIndex(({ e, n }) => !isEasting(e) || n < 0 || n > largestNorthing);
  // Without a hit this reads `points[-1]`, which is undefined; `noticeOutside` takes that, and the
  // filter below removes the entry.
  const found = [
    { first: outside, warning: noticeOutside(points[outside]) },
    { first: points.findIndex(lacksQuality), warning: noticeMissingQuality(points) },
  ];
  return {
    warnings: found
      .filter(({ first }) => first >= 0)
      .sort((a, b) => a.first - b.first)
      .map(({ warning }) => warning),
  };
}

const noticeOutside = (point: SurveyPoint | undefined): ImportIssue => ({
  code: 'COORD_OUTSIDE_BRAZIL',
  message: outsideBrazilMessage,
  pointName: point?.name,
});

/** A base station's position was given to it. */
const lacksQuality = (point: SurveyPoint) =>
  point.pdop === 0 && point.hrms === 0 && point.vrms === 0 && !isBaseStation(point);

function noticeMissingQuality(points: readonly SurveyPoint[]): ImportIssue {
  // Base stations don't count against "all": one base among points that all lack quality still
  // gives "Os pontos", not "Alguns pontos".
  const areAll = points.every((point) => lacksQuality(point) || isBaseStation(point));
  return {
    code: 'MISSING_QUALITY',
    message: `${areAll ? 'Os pontos' : 'Alguns pontos'} não têm informação de qualidade GNSS (PDOP/RMS). Os documentos serão gerados mesmo assim.`,
  };
}
