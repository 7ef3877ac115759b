import { getMainPolygonRings } from '../../core/featureGeometry';
import { dropClosingPosition } from '../../core/geometry/ring';
import type { PublicFeature } from '../../core/publicFeature';
import { describeCorner, type RingVertex } from '../../core/ringVertex';
import type { VertexSource } from '../../core/vertexSources';
import type { Attributes } from '../attributes';

/** Files that the user brings onto the map are his; what a registry publishes was copied from there. */
export const sourceOfVertices = ({ sourceId }: PublicFeature): VertexSource =>
  sourceId.startsWith('imported-') ? 'file' : 'registry';

/** The main outline to draw on, with what is known of its vertices; empty without one. */
export function outlineOfFeature(feature: PublicFeature): RingVertex[] {
  const ring = dropClosingPosition(getMainPolygonRings(feature.geometry)?.[0] ?? []);
  const names = findVertexNames(feature.properties, ring.length);
  const source = sourceOfVertices(feature);
  return ring.map(([lon, lat], index) => {
    const surveyed = feature.survey?.points[index];
    return {
      lat,
      lon,
      source,
      ...(names && { name: names[index] }),
      ...(feature.heights?.[index] && { h: feature.heights[index] }),
      ...(surveyed && describeCorner(surveyed)),
      ...(feature.zone && { zone: feature.zone }),
    };
  });
}

/** Attributes that may hold the names of the vertices, in lower case. */
const vertexNameKeys = new Set([
  'vertices',
  'vertice',
  'vértices',
  'vertice_nomes',
  'vertexnames',
  'vertex_names',
  'nomes_vertices',
  'marcos',
  'pontos',
  'codigos_vertices',
  'cod_vertices',
  'labels',
]);

/** The first list of names with exactly one for each vertex. */
export function findVertexNames(attributes: Attributes, vertexCount: number): string[] | undefined {
  for (const [key, value] of Object.entries(attributes)) {
    if (!vertexNameKeys.has(key.toLowerCase()) || !Array.isArray(value)) continue;
    const names = value.map((name) => String(name ?? '').trim());
    if (names.length === vertexCount && names.every(Boolean)) return names;
  }
  return undefined;
}
