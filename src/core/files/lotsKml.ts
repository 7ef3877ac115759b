/*
 * Turns the lots of a division into one KML text, each lot a placemark with its area as
 * description.
 */
import { squareMetresPerHectare } from '../format/format';
import type { LatLon } from '../records';
import { buildAreasKml, clampedToGround, kmlPolygonXml } from './kmlWriter';

/** The lots of a division, in their order. */
export function buildLotsKml(
  lots: readonly { name: string; ring: readonly LatLon[]; areaM2: number }[],
): string {
  // Rings come as lat and lon but KML wants longitude first; 25000 m² reads "25000.00 m² (2.50
  // ha)".
  return buildAreasKml(
    'Subdivisão Velunor',
    lots.map(({ name, ring, areaM2 }) => ({
      name,
      description: `Área: ${areaM2.toFixed(2)} m² (${(areaM2 / squareMetresPerHectare).toFixed(2)} ha)`,
      geometryXml: kmlPolygonXml([ring.map(({ lat, lon }) => [lon, lat] as const)], clampedToGround),
    })),
  );
}
