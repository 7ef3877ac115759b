import { computeNiceStep } from '../../core/niceStep';

/** In page units. */
const usualScaleBar = 80;
const shortestScaleBar = 45;

/** The length in metres that a scale bar of about the usual length stands for. */
export function computeScaleBarStep(extentM: number, extentUnits: number): number {
  return computeNiceStep(extentM / (extentUnits / usualScaleBar));
}

export interface ScaleBar {
  stepM: number;
  /** The step's own length on the page: a bar must never be drawn longer or shorter than it says. */
  length: number;
}

/** Steps and their halves are round numbers: the shortest text is exact. */
export function formatStep(metres: number): string {
  return metres.toLocaleString('pt-BR', { maximumSignificantDigits: 3 });
}

/** A scale bar for the extent, or another round length where that one's bar would be too short or too long. */
export function planScaleBar(
  extentM: number,
  extentUnits: number,
  unitsPerMetre: number,
  longest: number,
): ScaleBar {
  const usualStep = computeScaleBarStep(extentM, extentUnits);
  const usualLength = usualStep * unitsPerMetre;
  if (usualLength >= shortestScaleBar && usualLength <= longest) {
    return { stepM: usualStep, length: usualLength };
  }
  const stepM = computeNiceStep(usualScaleBar / unitsPerMetre);
  return { stepM, length: stepM * unitsPerMetre };
}

/** The multiples of the step from minimum to maximum. */
export function listGridTicks(minimum: number, maximum: number, step: number): number[] {
  const ticks: number[] = [];
  // Counted in whole steps, so that no rounding error adds up along the list.
  for (let index = Math.ceil(minimum / step); index * step <= maximum; index += 1) {
    ticks.push(index * step);
  }
  return ticks;
}
