/*
 * Turns areas between square metres and the unit that a division is set to, and writes them as
 * text for the user. Areas come in as square metres and are divided or rounded only for display.
 * Typed areas go the other way: `describeScaledAreas` multiplies them by `squareMetresPerUnit`
 * before it compares their sum with the tract.
 */
import { formatAsHectares, formatDecimal, squareMetresPerHectare } from '../../core/format/format';
import type { AreaUnit, DivisionSettings } from './divisionRecords';

const usualAlqueire = {
  id: 'mineiro',
  label: 'Alqueire Mineiro/Goiano (4,84 ha)',
  m2: 48_400,
} as const;

export const alqueireUnits = [
  { id: 'paulista', label: 'Alqueire Paulista (2,42 ha)', m2: 24_200 },
  usualAlqueire,
  { id: 'baiano', label: 'Alqueire Baiano/do Norte (9,68 ha)', m2: 96_800 },
] as const;

type AlqueireUnit = (typeof alqueireUnits)[number];

export type UnitSettings = Pick<DivisionSettings, 'unit' | 'regionId'>;

export function squareMetresPerUnit(settings: UnitSettings): number {
  if (settings.unit === 'hectare') return squareMetresPerHectare;
  return settings.unit === 'm2' ? 1 : regionOf(settings).m2;
}

function regionOf({ regionId }: UnitSettings): AlqueireUnit {
  // An id that is not in the list counts as the Mineiro one, so 48,400 m² still make one alqueire.
  return alqueireUnits.find(({ id }) => id === regionId) ?? usualAlqueire;
}

export const unitSymbols: Record<AreaUnit, string> = { alqueire: 'alq', hectare: 'ha', m2: 'm²' };

export function m2ToAlqueires(areaM2: number, unit: AlqueireUnit): number {
  return areaM2 / unit.m2;
}

const formatAlqueires = (areaM2: number, settings: UnitSettings) =>
  `${formatDecimal(m2ToAlqueires(areaM2, regionOf(settings)), 2)} alq`;

export function formatUnitArea(areaM2: number, settings: UnitSettings): string {
  if (settings.unit === 'm2') return `${formatDecimal(areaM2, 0)} m²`;
  return settings.unit === 'hectare' ? formatAsHectares(areaM2) : formatAlqueires(areaM2, settings);
}

/** The same area in the other unit that surveyors think in. */
export function formatSecondArea(areaM2: number, settings: UnitSettings): string {
  // The region matters here even when the unit is hectares, since the alqueires shown beside them
  // depend on it.
  return settings.unit === 'hectare' ? formatAlqueires(areaM2, settings) : formatAsHectares(areaM2);
}

/** What the user reads when typed areas are not the tract's: the lots share it in their ratio, or one gets nothing. */
export function describeScaledAreas(settings: DivisionSettings, totalM2: number): string | undefined {
  const { mode, inputs, cuts } = settings;
  if (cuts || (mode !== 'custom' && mode !== 'fixed')) return undefined;
  const factor = squareMetresPerUnit(settings);
  // Negative inputs count as zero, so they can't lower the sum.
  const sumM2 = inputs.reduce((sum, input) => sum + Math.max(0, input), 0) * factor;
  const takesRest = mode === 'fixed' && inputs.some((input) => !(input > 0));
  // Proposed areas have two decimals.
  const unseenM2 = mode === 'custom' ? Math.max(1, 0.005 * inputs.length * factor) : 1;
  // Four custom lots in hectares may miss the total by 0.005 × 4 × 10,000 = 200 m² through
  // rounding alone. When a lot takes the rest the difference keeps its sign, so a sum below the
  // total passes without a message.
  if (sumM2 === 0 || (takesRest ? sumM2 - totalM2 : Math.abs(sumM2 - totalM2)) <= unseenM2) return undefined;
  const hint =
    mode === 'fixed' && sumM2 < totalM2
      ? ' Deixe em branco a área de um lote: ele recebe o restante da gleba.'
      : '';
  const inUnit = [sumM2, totalM2].map((areaM2) => formatUnitArea(areaM2, settings));
  // Rounding can make both texts equal: 24,200 and 24,250 m² are both 1.00 alqueire paulista.
  // Whole square metres then show the difference.
  const isToldApart = inUnit[0] !== inUnit[1];
  const [sum, total] = isToldApart
    ? inUnit
    : [sumM2, totalM2].map((areaM2) => `${formatDecimal(areaM2, 0)} m²`);
  const result = takesRest ? 'nada resta para os lotes sem área' : 'os lotes serão ajustados em proporção';
  return `Soma: ${sum} de ${total} (${result}).${hint}`;
}
