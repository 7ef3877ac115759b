/*
 * Judges the vertices and the polygon built from them, one question per check. A check returns
 * undefined when it has nothing to say, an approved finding without penalty, or a problem with its
 * cost. The checks keep no state and don't call one another; where two could report the same
 * thing, they share a helper or a limit and one of them steps back. Checks that need the polygon
 * stay silent while it is null.
 */
import { countOf, formatArea, formatDecimal, formatDistance } from '../../core/format/format';
import { boxAround, visitMeetingBoxes } from '../../core/geometry/meetingBoxes';
import { computeSideDistance, findShortSide } from '../../core/geometry/ringGeometry';
import { areNeighbours } from '../../core/geometry/ringOrientation';
import { readDeclaredArea } from '../../core/memorial/declaredArea';
import type { SurveyPoint } from '../../core/records';
import { isHeightKnown } from '../../core/survey/vertexHeights';
import { describeVertexSources, listVertexSources, maySpeakOfSurvey } from '../../core/survey/vertexSources';
import { isEasting } from '../../core/systems/utmZones';
import { findCrossedSides } from '../ringFaults';
import { approved, type DiagnosisCheck, type DiagnosisInput, type Finding } from './diagnosisCheck';

/**
 * Below this distance two consecutive vertices count as the same point, which is an error. Between
 * it and the suspicious distance a side is only a warning.
 */
const identicalDistanceM = 0.001;
const suspiciousDistanceM = 0.5;
/**
 * Built from the limit, so the texts follow when the number changes.
 */
const suspiciousDistance = `${formatDecimal(suspiciousDistanceM, 1)} m`;
const suspiciousAreaM2 = 1;

/** Of the vertices and what they enclose, in the order in which the findings are shown. */
export const perimeterChecks: readonly DiagnosisCheck[] = [
  checkVertexCount,
  checkRepeatedVertices,
  checkCoordinates,
  checkSurvey,
  checkAltitudes,
  checkSegmentLengths,
  checkCloseVertices,
  checkArea,
  checkDeclaredArea,
];

/**
 * Always yields a finding, even for an empty list, so a project without vertices still loses 25
 * points.
 */
function checkVertexCount({ vertices: { length } }: DiagnosisInput): Finding {
  return length < 3
    ? {
        id: 'too-few-vertices',
        severity: 'error',
        penalty: 25,
        title: 'Perímetro incompleto',
        detail: `Apenas ${countOf(length, 'vértice selecionado', 'vértices selecionados')}. São necessários pelo menos 3 para fechar o polígono.`,
      }
    : approved(
        'vertices-ok',
        `${length} vértices selecionados`,
        'Quantidade suficiente para fechar o polígono.',
      );
}

/**
 * Compares consecutive vertices only. Two checks ask this: one reports the repetition, the other
 * keeps quiet because of it.
 */
const hasRepeatedVertices = (vertices: readonly SurveyPoint[]) =>
  findShortSide(vertices, identicalDistanceM) !== undefined;

function checkRepeatedVertices({ vertices }: DiagnosisInput): Finding | undefined {
  if (!hasRepeatedVertices(vertices)) return undefined;
  return {
    id: 'duplicate-points',
    severity: 'error',
    penalty: 15,
    title: 'Vértices duplicados detectados',
    detail:
      'Dois vértices consecutivos são praticamente idênticos. Remova a duplicata na etapa de ordenação.',
    mendAt: 'order-vertices',
  };
}

function checkCoordinates({ vertices }: DiagnosisInput): Finding | undefined {
  // Both coordinates must be 0. A vertex with only one of them at 0 isn't suspicious here.
  const isZero = ({ e, n }: SurveyPoint) => e === 0 && n === 0;
  // A drawing's own grid often begins at a corner of the property.
  const isLocal = vertices.filter((vertex) => !isZero(vertex)).some(({ e }) => !isEasting(e));
  // NaN and infinite values are invalid on any grid. The origin is invalid only while every other
  // vertex has a plausible easting: one (0, 0) among eastings near 500000 is reported, but among
  // values that isEasting rejects it passes as a corner of a local grid. If all vertices are at
  // the origin, no other vertex speaks for a local grid and they are reported.
  const isInvalid = (vertex: SurveyPoint) =>
    !Number.isFinite(vertex.e) || !Number.isFinite(vertex.n) || (isZero(vertex) && !isLocal);
  if (!vertices.some(isInvalid)) return undefined;
  return {
    id: 'invalid-coords',
    severity: 'error',
    penalty: 20,
    title: 'Coordenadas inválidas nos vértices',
    detail: 'Um ou mais vértices têm coordenadas zeradas ou inválidas. Verifique os dados importados.',
  };
}

/** A sound ring may still be ground that nobody surveyed. */
function checkSurvey({ vertices, polygon }: DiagnosisInput): Finding | undefined {
  if (maySpeakOfSurvey(vertices)) return undefined;
  // Undefined without a polygon; the description then has to do without the labels.
  const names = polygon?.segments.map(({ fromLabel }) => fromLabel);
  // Asked vertex by vertex, because the answer for the whole list doesn't tell whether all of them
  // or only some lack a survey. It merely picks the wording of the title.
  const isWhole = vertices.every((vertex) => !maySpeakOfSurvey([vertex]));
  // A single vertex from one of these sources is enough to raise the penalty from 8 to 25 and to
  // add the sentence about measured vertices.
  const isToBeMeasured = listVertexSources(vertices).some((source) =>
    ['traced', 'walked', 'sketched'].includes(source),
  );
  return {
    id: 'no-survey',
    severity: 'warning',
    penalty: isToBeMeasured ? 25 : 8,
    title: `${isWhole ? 'Perímetro' : 'Parte dos vértices'} sem levantamento topográfico próprio`,
    detail: `Coordenadas ${describeVertexSources(vertices, names)}.${isToBeMeasured ? ' Cartório e INCRA pedem vértices medidos.' : ''}`,
  };
}

/**
 * The cases run from the most to the least sweeping and the first that fits is reported, so
 * altitude costs 5 points at most. An empty list is left to the vertex count; without that guard,
 * 0 unknown of 0 vertices would read as "no altitude at all".
 */
function checkAltitudes({ vertices }: DiagnosisInput): Finding | undefined {
  if (vertices.length === 0) return undefined;
  const problem = (title: string, detail: string): Finding => ({
    id: 'missing-altitude',
    severity: 'warning',
    penalty: 5,
    title,
    detail,
  });
  const unknownCount = vertices.filter((vertex) => !isHeightKnown(vertex)).length;
  if (unknownCount === vertices.length) {
    return problem(
      'Altitude não disponível',
      'Nenhum vértice possui cota altimétrica. O memorial será gerado sem informação de altitude.',
    );
  }
  // Stands before the partial case, so a survey whose heights are all 0 gets this message even if
  // some of them also count as unknown.
  if (vertices.every(({ h }) => h === 0)) {
    return problem(
      'Altitude 0,000 m em todos os vértices',
      'Os documentos trazem a altitude como o arquivo a informa. Confira se ela foi medida.',
    );
  }
  if (unknownCount > 0) {
    return problem(
      `${countOf(unknownCount, 'vértice')} sem altitude`,
      'Nos documentos, um traço fica no lugar da altitude que falta. O SIGEF pede a de todos os vértices.',
    );
  }
  return approved(
    'altitude-ok',
    'Altitude registrada nos vértices',
    'Os vértices possuem cotas altimétricas.',
  );
}

function checkSegmentLengths({ polygon }: DiagnosisInput): Finding | undefined {
  if (!polygon?.segments.length) return undefined;
  // The limit itself is still fine: a side of 0.5 m passes, one of 0.49 m counts. The penalty
  // stays at 8 however many sides are short.
  const short = polygon.segments.filter(({ distance }) => distance < suspiciousDistanceM).length;
  return short > 0
    ? {
        id: 'short-segment',
        severity: 'warning',
        penalty: 8,
        title: countOf(short, 'segmento muito curto', 'segmentos muito curtos'),
        detail: `${countOf(short, 'segmento')} com menos de ${suspiciousDistance}. Pode haver erro de campo ou vértice desnecessário.`,
      }
    : approved(
        'segments-ok',
        'Comprimentos de segmento normais',
        'Nenhum segmento anormalmente curto detectado.',
      );
}

/**
 * Not for neighbours on the ring, whose side is reported as too short, nor where repeated vertices are reported
 * already.
 */
function checkCloseVertices({ vertices }: DiagnosisInput): Finding | undefined {
  if (vertices.length < 3 || hasRepeatedVertices(vertices)) return undefined;
  // The boxes narrow the search to pairs that can be near each other, and the callback then
  // measures the real distance. Boxes can meet at their corners although the points lie too far
  // apart, so the second test is needed. Neighbours are skipped, including the last vertex and the
  // first.
  const isClose = visitMeetingBoxes(
    vertices.map((vertex) => boxAround(vertex, vertex, suspiciousDistanceM)),
    (i, j) =>
      !areNeighbours(i, j, vertices.length) &&
      computeSideDistance(vertices[i]!, vertices[j]!) < suspiciousDistanceM,
  );
  if (!isClose) return undefined;
  return {
    id: 'points-too-close',
    severity: 'warning',
    penalty: 8,
    title: 'Vértices não adjacentes muito próximos',
    detail: `Dois vértices não consecutivos estão a menos de ${suspiciousDistance} — possível erro de levantamento de campo.`,
  };
}

/**
 * The size is tested first, so a perimeter under 1 m² is reported as too small and not searched
 * for crossings. Only one of the two penalties can apply.
 */
function checkArea({ polygon }: DiagnosisInput): Finding | undefined {
  if (!polygon) return undefined;
  const { area, perimeter, vertices } = polygon;
  if (area < suspiciousAreaM2) {
    return {
      id: 'suspicious-area',
      severity: 'warning',
      penalty: 10,
      title: 'Área do polígono muito pequena',
      detail: `Área calculada: ${formatDecimal(area, 4)} m². Verifique se os vértices estão na ordem correta.`,
    };
  }
  // What such a perimeter encloses is counted partly twice, partly not at all.
  if (findCrossedSides(vertices)) {
    return {
      id: 'crossed-perimeter',
      severity: 'error',
      penalty: 25,
      title: 'Perímetro com lados que se cruzam',
      detail: 'A área calculada não vale enquanto os lados se cruzam. Corrija a ordem dos vértices.',
      mendAt: 'order-vertices',
    };
  }
  return approved(
    'area-ok',
    'Área e perímetro calculados',
    `Área: ${formatArea(area)} | Perímetro: ${formatDistance(perimeter)}`,
  );
}

/** Above a twentieth, a difference between deed and survey has to be explained. */
const largestAreaDifference = 0.05;

function checkDeclaredArea({ polygon, propertyInfo }: DiagnosisInput): Finding | undefined {
  // A tiny polygon has its own warning already, and comparing it with the deed would only add a
  // meaningless percentage.
  if (!polygon || polygon.area < suspiciousAreaM2) return undefined;
  const declared = readDeclaredArea(propertyInfo.areaDeclared, polygon.area);
  // Leaves out a declaration that couldn't be read and also one of 0, by which the next line would
  // divide.
  if (!declared?.squareMetres) return undefined;
  // Relative to the declared area and positive when the survey is larger: 106000 m² against 100000
  // m² gives 0.06 and a warning, 103000 m² gives 0.03 and is approved. The limit works in both
  // directions.
  const difference = polygon.area / declared.squareMetres - 1;
  const percent = formatSignedPercent(difference);
  const detail = `Declarada: ${declared.text} · Calculada: ${formatArea(polygon.area)} · Diferença: ${percent}`;
  return Math.abs(difference) > largestAreaDifference
    ? {
        id: 'declared-area',
        severity: 'warning',
        penalty: 8,
        title: 'Área calculada difere da declarada',
        detail,
      }
    : approved('declared-area-ok', 'Área declarada × calculada', detail);
}

/** "+1,25 %"; what is rounded to nothing has no sign. */
function formatSignedPercent(ratio: number): string {
  // Formatted without its sign, which is added afterwards. A ratio of -0.031 becomes "−3,10 %",
  // while -0.00004 is rounded to "0,00" and stays unsigned.
  const text = formatDecimal(Math.abs(100 * ratio), 2);
  const sign = ratio < 0 ? '−' : '+';
  return `${text === formatDecimal(0, 2) ? '' : sign}${text} %`;
}
