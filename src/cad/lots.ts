import { formatDecimal } from '../core/format';
import type { LatLon } from '../core/records';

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
  return lotColorPalette[index % lotColorPalette.length]!;
}

const samePlaceDeg = 1e-7;

function isSamePlace(a: LatLon, b: LatLon): boolean {
  return Math.abs(a.lat - b.lat) < samePlaceDeg && Math.abs(a.lon - b.lon) < samePlaceDeg;
}

/** The ring without repeated vertices; fewer than three are no lot. */
export function cleanLotRing(ring: readonly LatLon[]): LatLon[] {
  const clean: LatLon[] = [];
  for (const vertex of ring) {
    const last = clean.at(-1);
    if (!last || !isSamePlace(last, vertex)) clean.push(vertex);
  }
  if (clean.length > 1 && isSamePlace(clean[0]!, clean.at(-1)!)) clean.pop();
  return clean;
}

/** Degrees clockwise from north, in [0, 360). */
export function computeLocalBearing(from: LatLon, to: LatLon): number {
  const north = to.lat - from.lat;
  const east = (to.lon - from.lon) * Math.cos((from.lat * Math.PI) / 180);
  const degrees = (Math.atan2(east, north) * 180) / Math.PI;
  return degrees < 0 ? degrees + 360 : degrees;
}

const lotSideParallelToleranceDeg = 6;

/** Whether a side runs along the cuts, whichever way it is travelled. */
export function isSideParallelToCut(from: LatLon, to: LatLon, cutAzimuthDeg: number): boolean {
  const turn = (((computeLocalBearing(from, to) - cutAzimuthDeg) % 180) + 180) % 180;
  return Math.min(turn, 180 - turn) < lotSideParallelToleranceDeg;
}

/** "1.23 ha · 12.345 m²"; the empty text without an area. */
export function formatLotArea(areaM2: number | null | undefined): string {
  if (!areaM2 || !Number.isFinite(areaM2)) return '';
  return `${(areaM2 / 10_000).toFixed(2)} ha · ${formatDecimal(areaM2, 0)} m²`;
}
