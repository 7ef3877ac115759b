import type { LonLat } from '../earth/webMercator';
import type { PlaneVertex } from '../geometry/ringGeometry';
import { readCoordinateSystem, surveyToLatLon } from './coordinateSystem';

/** Geographic positions of plane vertices, in the system of the survey that they belong to. */
export function vertexToLatLon(vertices: readonly PlaneVertex[], coordinateSystem: string): LonLat[] {
  const system = readCoordinateSystem(coordinateSystem);
  return vertices.map((vertex) => {
    const { lat, lon } = surveyToLatLon(vertex, system);
    return [lon, lat];
  });
}
