/*
 * Compares each vertex with the last one kept, then the end with the start.
 */
import type { LatLon } from '../../core/records';

/**
 * About a centimetre of latitude.
 */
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
  const [first, ...others] = clean;
  // Taken from the others, so that a lone vertex isn't matched with itself and dropped.
  const last = others.at(-1);
  if (first && last && isSamePlace(first, last)) clean.pop();
  return clean;
}
