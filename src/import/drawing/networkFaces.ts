import { polygonize } from '@turf/polygonize';
import { findInteriorPoint } from '../../core/geometry/interiorPoint';
import { type PlanePoint, ringPerimeter, sidesOf, signedRingArea } from '../../core/geometry/ring';
import type { Segment } from './snapGrid';

/** An area that lines close. */
export interface CadFace {
  vertices: PlanePoint[];
  area: number;
  /** A place well within it. */
  interior: PlanePoint;
}

/** A circle has 1, a long strip nearly 0: what is thinner is a sliver between lines that should be one. */
const smallestCompactness = 0.001;

/** The closed areas between the edges, without slivers; none when the polygonizer fails. */
export function polygonizeCadFaces(edges: readonly Segment[]): CadFace[] | undefined {
  if (edges.length < 3) return [];
  let rings: number[][][];
  try {
    const network = polygonize({
      type: 'FeatureCollection',
      features: edges.map(({ a, b }) => ({
        type: 'Feature',
        properties: {},
        geometry: {
          type: 'LineString',
          coordinates: [
            [a.x, a.y],
            [b.x, b.y],
          ],
        },
      })),
    });
    rings = network.features.map((feature) => feature.geometry.coordinates[0] ?? []);
  } catch {
    return undefined;
  }
  const faces: CadFace[] = [];
  for (const ring of rings) {
    if (ring.length < 4) continue;
    const vertices = ring.slice(0, -1).map(([x, y]) => ({ x: x!, y: y! }));
    const area = Math.abs(signedRingArea(vertices));
    if (area === 0 || (4 * Math.PI * area) / ringPerimeter(vertices) ** 2 < smallestCompactness) continue;
    faces.push({ vertices, area, interior: findInteriorPoint(vertices) });
  }
  return faces;
}

/**
 * Drops faces that come twice: the same vertices in any order are the same face. Around lots that touch nothing else
 * the polygonizer also returns their common outline, which is told by the sides that it shares with them.
 */
export function dropRepeatedFaces(faces: readonly CadFace[], tolerance: number): CadFace[] {
  const seen = new Set<string>();
  const single = faces.filter(({ vertices }) => {
    const key = vertices
      .map(({ x, y }) => `${Math.round(x / tolerance)} ${Math.round(y / tolerance)}`)
      .sort()
      .join();
    return !seen.has(key) && seen.add(key);
  });
  const smallestFirst = single.toSorted((a, b) => a.area - b.area);
  const sides = new Set<string>();
  const outlines = new Set<CadFace>();
  for (const face of smallestFirst) {
    const ring = signedRingArea(face.vertices) < 0 ? face.vertices.toReversed() : face.vertices;
    const own = sidesOf(ring).map(([from, to]) => `${from.x} ${from.y} ${to.x} ${to.y}`);
    if (own.some((side) => sides.has(side))) outlines.add(face);
    else for (const side of own) sides.add(side);
  }
  return single.filter((face) => !outlines.has(face));
}
