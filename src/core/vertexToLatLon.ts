import { readCoordinateSystem, surveyToLatLon } from './coordinateSystem';
import type { PlaneVertex } from './ringGeometry';
import type { LonLat } from './webMercator';

/** Geographic positions of plane vertices, in the system of the survey that they belong to. */
export function vertexToLatLon(vertices: readonly PlaneVertex[], coordinateSystem: string): LonLat[] {
  const system = readCoordinateSystem(coordinateSystem);
  return vertices.map((vertex) => {
    const { lat, lon } = surveyToLatLon(vertex, system);
    return [lon, lat];
  });
}
