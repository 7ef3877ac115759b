import { valueAround } from '../../core/geometry/ring';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/survey/ringVertex';
import type { SubdivisionResult } from './cutting/divideTract';
import type { DivisionSettings, FrontLine } from './divisionRecords';

/** A lot as it is called on the map, in files and in other lots' documents. */
export interface NamedLot {
  ring: LatLon[];
  areaM2: number;
  name: string;
  color: string;
  /** Parts on both sides of a bay, with no land between them. */
  isInParts?: true;
}

/** A tract with the lots into which it was divided. */
export interface DividedTract {
  ring: readonly RingVertex[];
  lots: readonly NamedLot[];
  /** The side along which the lots have their fronts. */
  road?: FrontLine;
}

/** More than these would hold the page for seconds while they are cut. */
export const mostLots = 1000;

/** What the lots of a division are called, by their place in it. */
export const numberedLotName = (index: number) => `Lote ${index + 1}`;

const remainderName = 'Remanescente';

/** What lots are called on the map, in files and in each other's documents: each by a name of its own. */
export function nameLots(lots: readonly { remanescente?: boolean; label: string }[]): string[] {
  const remainders = lots.filter(({ remanescente }) => remanescente);
  const nameRemainder = (place: number) =>
    remainders.length > 1 ? `${remainderName} ${place + 1}` : remainderName;
  return lots.map((lot) => (lot.remanescente ? nameRemainder(remainders.indexOf(lot)) : lot.label));
}

/** On the map, in lists and in files alike. */
export const remainderColor = '#94a3b8';

/** Lot i takes entry i modulo 10. */
export const lotColorPalette: readonly string[] = [
  '#22c55e',
  '#eab308',
  '#3b82f6',
  '#ef4444',
  '#a855f7',
  '#f97316',
  '#14b8a6',
  '#ec4899',
  '#84cc16',
  '#06b6d4',
];

export function lotColor(index: number): string {
  return valueAround(lotColorPalette, index);
}

const mostNamed = 4;

/** A title describes one piece of land: such lots can be drawn, but not registered. */
export function describeLotsInParts(
  lots: readonly Pick<NamedLot, 'name' | 'isInParts'>[],
  remedy = 'mude o azimute ou as divisas',
): string | undefined {
  const names = lots.flatMap(({ isInParts, name }) => (isInParts ? name : []));
  if (names.length === 0) return undefined;
  const more = names.length > mostNamed ? ` e mais ${names.length - mostNamed}` : '';
  return `⚠ Em partes separadas: ${names.slice(0, mostNamed).join(', ')}${more}. Cada matrícula descreve uma só área contínua: ${remedy}.`;
}

/** Half of the palette: so far apart are the colours of lots side by side in two columns of a grid. */
const columnColorStep = 5;

export function previewLotColor(
  index: number,
  { colors, mode, rows }: Pick<DivisionSettings, 'colors' | 'mode' | 'rows'>,
): string {
  const isGrid = mode === 'equal' && rows > 1;
  const place = isGrid ? columnColorStep * Math.floor(index / rows) + (index % rows) : index;
  return colors[index] ?? lotColor(place);
}

export function listPreviewLots({ parcels }: SubdivisionResult, settings: DivisionSettings): NamedLot[] {
  return parcels.map((lot, i) => ({ ...lot, name: numberedLotName(i), color: previewLotColor(i, settings) }));
}
