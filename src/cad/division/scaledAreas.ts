/*
 * Compares the sum of the typed areas with the tract in square metres, and words the two in the
 * user's unit only when they differ by more than a small tolerance.
 */
import { formatDecimal } from '../../core/format';
import type { DivisionSettings } from './divisionRecords';
import { formatUnitArea, squareMetresPerUnit } from './divisionUnits';

/** What the user reads when typed areas are not the tract's: the lots then share it in their ratio. */
export function describeScaledAreas(settings: DivisionSettings, totalM2: number): string | undefined {
  const { mode, inputs, cuts } = settings;
  if (cuts || (mode !== 'custom' && mode !== 'fixed')) return undefined;
  const factor = squareMetresPerUnit(settings);
  const sumM2 = inputs.reduce((sum, input) => sum + Math.max(0, input), 0) * factor;
  const takesRest = mode === 'fixed' && inputs.some((input) => !(input > 0));
  // Proposed areas have two decimals.
  const unseenM2 = mode === 'custom' ? Math.max(1, 0.005 * inputs.length * factor) : 1;
  // A blank lot in fixed mode takes up a shortfall, so then only an excess counts. In custom mode,
  // ten inputs at a factor of 10000 tolerate 0.005 * 10 * 10000 = 500 m².
  if (sumM2 === 0 || (takesRest ? sumM2 - totalM2 : Math.abs(sumM2 - totalM2)) <= unseenM2) return undefined;
  // A fixed sum below the total gets here only if no lot is blank; otherwise it returned above.
  const hint =
    mode === 'fixed' && sumM2 < totalM2
      ? ' Deixe em branco a área de um lote: ele recebe o restante da gleba.'
      : '';
  const inUnit = [sumM2, totalM2].map((areaM2) => formatUnitArea(areaM2, settings));
  const isToldApart = inUnit[0] !== inUnit[1];
  const [sum, total] = isToldApart
    ? inUnit
    : [sumM2, totalM2].map((areaM2) => `${formatDecimal(areaM2, 0)} m²`);
  return `Soma: ${sum} de ${total} (os lotes serão ajustados em proporção).${hint}`;
}
