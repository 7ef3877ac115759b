/*
 * Looks over a survey that has been read for signs of wrong coordinates or lost data, and words
 * the Portuguese notices about them. listWarnings takes a finished ImportResult and puts its own
 * findings on zone, outlying points and skipped rows after the reader's warnings. checkPointRanges
 * needs only the points; if its COORD_OUTSIDE_BRAZIL is among the result's warnings, the zone
 * check keeps silent. The points themselves are left unchanged.
 */
import { distanceBetween } from '../core/geometry/segment';
import type { SurveyPoint } from '../core/records';
import { isBaseStation } from '../core/survey/gnssSolution';
import { brazilianZones } from '../core/systems/namedSystem';
import { parseCoordinateSystem } from '../core/systems/systemText';
import { isEasting, largestNorthing, largestSurveyM, southernNorthing } from '../core/systems/utmZones';
import { nameFirst } from '../core/texts';
import { middleOf } from './rawPoints';
import type { ImportIssue, ImportResult } from './results';

/** The reader's own warnings, and what is to be said of any survey. */
export const listWarnings = (result: ImportResult): ImportIssue[] => [
  ...result.warnings,
  ...noticeForeignZone(result),
  ...noticeFarPoints(result),
  ...noticeSkippedRows(result),
];

const unsignedDegreesMessage =
  'Os pontos ficam fora do Brasil: confira o sinal dos graus no arquivo. Sul e oeste levam o sinal de menos (por exemplo -23,002812). Corrija a lista e importe de novo.';

/** Metres, in southern zones: Brazil ends at 33.8° S. */
const southernmostNorthing = 6_200_000;

/**
 * Warns of points outside Brazil's zones. Degrees that lost their minus sign lie in Arabia or the Atlantic, but their
 * metres look like those of any other zone.
 */
function noticeForeignZone({ points, coordSystem, warnings }: ImportResult): ImportIssue[] {
  // A system without a zone gets the first Brazilian one, so the zone limits don't fire for it.
  const { zone = brazilianZones.first, hemisphere } = parseCoordinateSystem(coordSystem);
  // In the north a single northing above the limit is enough. In the south all points must lie too
  // low, so one outlier doesn't condemn the zone; that is left to noticeFarPoints.
  const isForeign =
    zone < brazilianZones.first ||
    zone > brazilianZones.last ||
    (hemisphere === 'N' && points.some(({ n }) => n > southernNorthing)) ||
    (hemisphere === 'S' && points.every(({ n }) => n < southernmostNorthing));
  // The empty list needs its own test, because `every` is true for no points.
  if (!isForeign || points.length === 0 || warnings.some(({ code }) => code === 'COORD_OUTSIDE_BRAZIL'))
    return [];
  // Only converted degrees can have lost a sign. 23° S, 47° W without its minus signs falls into
  // zone 38, and there the advice is to check the signs, not the zone.
  const isOfDegrees = warnings.some(({ code }) => code === 'LAT_LON_CONVERTED');
  const message = isOfDegrees ? unsignedDegreesMessage : outsideBrazilMessage;
  return [{ code: 'COORD_OUTSIDE_BRAZIL', message, pointName: points[0]?.name }];
}

function noticeFarPoints({ points }: ImportResult): ImportIssue[] {
  const measured = points.filter((point) => !isBaseStation(point));
  // With two points nothing tells which of them is the wrong one.
  if (measured.length < 3) return [];
  // Each axis has its own middle, so this place needn't be one of the points.
  const middle = { x: middleOf(measured.map(({ e }) => e)), y: middleOf(measured.map(({ n }) => n)) };
  const far = measured.filter(({ e, n }) => distanceBetween({ x: e, y: n }, middle) > largestSurveyM);
  if (far.length === 0) return [];
  return [
    {
      code: 'COORD_OUTSIDE_BRAZIL',
      message: `A mais de 100 km dos outros pontos: ${nameFirst(far.map(({ name }) => `"${name}"`))}. Confira no arquivo se falta um algarismo ou se são de outro fuso.`,
      pointName: far[0]!.name,
    },
  ];
}

/** Rows left out of a survey must not go unnoticed, however the reader reports them. */
function noticeSkippedRows({ points, skipped }: ImportResult): ImportIssue[] {
  // Without any points nothing is added here about the skipped rows.
  if (points.length === 0 || skipped.length === 0) return [];
  // A missing name and one of blanks only are both listed as "sem nome".
  const names = skipped.map(({ name }) => (String(name ?? '').trim() ? `"${name}"` : 'sem nome'));
  const leftOut =
    skipped.length === 1 ? '1 registro do arquivo ficou' : `${skipped.length} registros do arquivo ficaram`;
  return [
    {
      code: 'INCOMPLETE_FILE',
      message: `${leftOut} de fora por falta de nome ou de coordenadas legíveis: ${nameFirst(names)}.`,
    },
  ];
}

export const outsideBrazilMessage =
  'Algumas coordenadas estão fora da faixa esperada para o Brasil. Verifique a zona UTM ou o sistema de coordenadas.';

/** Warns once about coordinates that cannot be in Brazil and once about missing GNSS quality, in the points' order. */
export function checkPointRanges(points: readonly SurveyPoint[]): { warnings: ImportIssue[] } {
  // If no point is outside, this is -1 and `points[-1]` is undefined. noticeOutside accepts that,
  // and its notice is dropped below.
  const outside = points.findIndex(({ e, n }) => !isEasting(e) || n < 0 || n > largestNorthing);
  const found = [
    { first: outside, warning: noticeOutside(points[outside]) },
    { first: points.findIndex(lacksQuality), warning: noticeMissingQuality(points) },
  ];
  // Both notices are built beforehand, and -1 marks the one that doesn't apply. If the first point
  // without quality is at 0 and the first outside at 4, the quality notice comes first; at the
  // same point the outside one does, as the sort is stable.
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
  // Base stations don't count against "all": a base and two points without quality give "Os
  // pontos", but one further point with a PDOP of 1.8 makes it "Alguns pontos".
  const areAll = points.every((point) => lacksQuality(point) || isBaseStation(point));
  return {
    code: 'MISSING_QUALITY',
    message: `${areAll ? 'Os pontos' : 'Alguns pontos'} não têm informação de qualidade GNSS (PDOP/RMS). Os documentos serão gerados mesmo assim.`,
  };
}

/**
 * Gives only the text; whoever raises it has to add a code.
 */
export const describeUnreadDatum = (datum: string) =>
  `O arquivo indica o datum ${datum}, que não é convertido aqui: lidos como SIRGAS 2000, os pontos ficam dezenas ou centenas de metros fora do lugar. Converta as coordenadas para SIRGAS 2000 no programa de origem e importe de novo.`;

/**
 * Only words the notice. The repeated vertex must be taken out by the caller, since the message
 * reports it as already removed.
 */
export const noticeClosingRepeat = (name: string): ImportIssue => ({
  code: 'DUPLICATE_CLOSING_VERTEX',
  message: `O vértice final duplicado (${name}) foi removido do fechamento do perímetro.`,
  pointName: name,
});

export const describeShiftedDegrees = (datum: string) =>
  `O arquivo indica ${datum}, mas os graus foram lidos como SIRGAS 2000. Se estiverem em ${datum}, os pontos ficam dezenas de metros fora do lugar: exporte a lista em UTM e importe de novo.`;
