import { formatReportHa } from '../../../core/format/formatHectares';
import type { ProdesAnalysis } from '../prodesAnalysis';
import { leastPrintedHa } from '../prodesVerdict';

/** An overlap of up to this share of the cleared area comes from outlines that were drawn by hand. */
const drawnOverlapShare = 0.01;

/** What is said of ground that counts more than once, since polygons of the source overlap. */
export interface RepeatedGround {
  text: string;
  /** Much of it is a warning under the table of years, little of it a note on how the figures were measured. */
  isLarge: boolean;
}

/** Undefined when it would be printed as 0,00 ha. */
export function describeRepeatedGround({
  repeatedHa,
  totalDeforestedHa,
  hasAreaInconsistency,
}: Pick<ProdesAnalysis, 'repeatedHa' | 'totalDeforestedHa' | 'hasAreaInconsistency'>):
  | RepeatedGround
  | undefined {
  if (hasAreaInconsistency) {
    return {
      text: 'Atenção: a soma das áreas recortadas supera a área do imóvel — indício de polígonos sobrepostos na base de origem (emenda entre biomas do PRODES). O percentual foi limitado a 100%; confira na fonte oficial.',
      isLarge: true,
    };
  }
  if (repeatedHa < leastPrintedHa) return undefined;
  const area = `${formatReportHa(repeatedHa)} ha`;
  return repeatedHa > totalDeforestedHa * drawnOverlapShare
    ? {
        text: `Há polígonos sobrepostos na base de origem: ${area} contam mais de uma vez no total.`,
        isLarge: true,
      }
    : {
        text: `Polígonos vizinhos se sobrepõem em ${area}, que contam mais de uma vez no total.`,
        isLarge: false,
      };
}
