import type { LatLon } from '../core/records';
import { locateVertex, type ManualVertex } from '../core/survey/manualSurvey';
import type { RingVertex } from '../core/survey/ringVertex';
import { coordinatesWanted } from './manualFields';

/** Where the vertices lie; an empty list while the zone is invalid, or one of them lies nowhere. */
export function locateVertices(vertices: readonly ManualVertex[], zoneLabel: string | undefined): LatLon[] {
  if (!zoneLabel) return [];
  const places = vertices.flatMap((vertex) => locateVertex(vertex, zoneLabel) ?? []);
  return places.length === vertices.length ? places : [];
}

/** The vertices as the map takes them. Throws a sentence for the user when one of them lies nowhere. */
export function toRingVertices(vertices: readonly ManualVertex[], zoneLabel: string): RingVertex[] {
  return vertices.map((vertex, index) => {
    const place = locateVertex(vertex, zoneLabel);
    if (!place) throw new Error(`Vértice ${index + 1}: ${coordinatesWanted}`);
    const { name, source = 'typed' } = vertex;
    return { ...place, name, source, zone: zoneLabel };
  });
}
