import type { MinAvgMax } from '../../core/format/format';
import type { DocumentVertex } from '../../core/memorial/documentContext';
import { isBaseStation, pointHasGnssData } from '../../core/survey/gnssSolution';
import { findToldMethod } from '../../core/survey/positioningMethods';
import { tellHeights } from '../../core/survey/vertexHeights';
import { vertexSourceOf } from '../../core/survey/vertexSources';
import { trimOrNone } from '../../core/texts';
import {
  computeValueStats,
  countSolutions,
  listMeasurementFaults,
  type SolutionCounts,
} from '../../quality/gnss/gnssQuality';

/** What the GNSS report says of the measurement: its figures and its remarks. */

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

/** What the GNSS report can and can't attest, as far as the source file tells. */
export function listRemarks(figures: GnssFigures, vertices: readonly DocumentVertex[]): string[] {
  const { total, measured } = figures;
  const bases = listOnce(vertices.map(({ base }) => base));
  const solved = vertices.filter(pointHasGnssData);
  // SIGEF's spreadsheets name one for each vertex.
  const codes = listOnce(solved.map(({ positioningMethod }) => trimOrNone(positioningMethod)));
  const methods = listOnce(
    solved.map((vertex) => (vertex.positioningMethod ? undefined : findToldMethod(vertex)?.name)),
  );
  const heights = tellHeights(vertices).trim();
  const remarks = [
    measured > 0
      ? 'Quando disponíveis, os indicadores PDOP, HRMS e VRMS reproduzem os valores registrados pela coletora no momento do rastreio; sua avaliação e a certificação de precisão são atribuição do responsável técnico.'
      : 'Quando disponíveis, os indicadores PDOP, HRMS e VRMS devem reproduzir os valores registrados pela coletora no momento do rastreio. Neste relatório, tais indicadores não constam no arquivo de origem e, portanto, não são utilizados para atestar precisão GNSS/RTK.',
    bases.length > 0 && `Base/estação de referência informada no arquivo de origem: ${bases.join(', ')}.`,
    codes.length > 0 &&
      `Método de posicionamento informado no arquivo de origem (código do SIGEF): ${codes.join(', ')}.`,
    methods.length > 0 && `Método de posicionamento informado no arquivo de origem: ${methods.join(', ')}.`,
    tellMissingFacts(codes.length + methods.length > 0, bases.length > 0),
    countNeverMeasured(figures) > 0 &&
      'Vértices traçados sobre imagem, copiados de uma base pública, calculados ou obtidos com o GPS de um celular NÃO possuem medição GNSS/RTK.',
    measured < total &&
      'Nos vértices sem dados GNSS, os campos de precisão aparecem como "—" e não podem ser atestados.',
    heights !== '' && heights,
    'Este relatório é documento técnico de apoio, sujeito à conferência. Não substitui o processamento oficial, o memorial descritivo, a planta, nem a certificação SIGEF/INCRA.',
  ];
  return remarks.filter((remark) => remark !== false);
}

const listOnce = (texts: readonly (string | undefined)[]) => [
  ...new Set(texts.flatMap((text) => text ?? [])),
];

function tellMissingFacts(isMethodKnown: boolean, isBaseKnown: boolean): string {
  const method = isMethodKnown ? '' : 'método (RTK/PPK/estático), ';
  const base = isBaseKnown
    ? 'vínculo da base à RBMC/RBMC-IP'
    : 'base/estação de referência (vínculo à RBMC/RBMC-IP)';
  return `Equipamento/receptor GNSS, ${method}tempo de ocupação e ${base} NÃO constam deste relatório e devem ser informados pelo responsável técnico.`;
}
