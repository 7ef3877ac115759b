import { getMainPolygonRings, listOuterRings } from '../../core/earth/featureGeometry';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { openRing } from '../../core/geometry/ring';
import type { VertexSource } from '../../core/records';
import { describeCorner, type RingVertex } from '../../core/survey/ringVertex';
import type { Attributes } from '../attributes';

/** Files that the user brings onto the map are his; what a registry publishes was copied from there. */
export const sourceOfVertices = ({ sourceId }: PublicFeature): VertexSource =>
  sourceId.startsWith('imported-') ? 'file' : 'registry';

/** The main outline to draw on, with what is known of its vertices; empty without one. */
export function outlineOfFeature(feature: PublicFeature): RingVertex[] {
  const ring = openRing(getMainPolygonRings(feature.geometry)?.[0] ?? []);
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

/** A project or a drawing is one outline: what it leaves out of a property of several parts, or with a hole. */
interface LeftOut {
  /** All separate parts, the one that is taken among them. */
  partCount: number;
  /** Of the part that is taken. */
  holeCount: number;
}

export function findLeftOut({ geometry }: Pick<PublicFeature, 'geometry'>): LeftOut {
  return {
    partCount: listOuterRings(geometry).length,
    holeCount: Math.max(0, (getMainPolygonRings(geometry)?.length ?? 0) - 1),
  };
}

const nameHoles = (count: number) => (count === 1 ? 'o vazio interno' : `os ${count} vazios internos`);

/** Said beside the button that begins a project; none when the outline is everything. */
export function describeProjectOutline({ partCount, holeCount }: LeftOut): string | undefined {
  if (partCount < 2 && holeCount === 0) return undefined;
  const taken = partCount > 1 ? `só a maior das ${partCount} partes deste imóvel` : 'só a divisa externa';
  return `O projeto leva ${taken}${holeCount > 0 ? `, sem descontar ${nameHoles(holeCount)}` : ''}.`;
}

/** Said when the outline has become the drawing, and the other parts stay on the map. */
export function describeDrawnOutline({ partCount, holeCount }: LeftOut): string | undefined {
  const others = partCount > 1 && `O desenho é a maior das ${partCount} partes; o restante continua no mapa.`;
  const holes = holeCount > 0 && `A área do desenho não desconta ${nameHoles(holeCount)}.`;
  return [others, holes].filter(Boolean).join(' ') || undefined;
}

/** The other parts of a feature whose main one was taken. */
export function withoutMainPart(feature: PublicFeature): PublicFeature | undefined {
  const { id, geometry } = feature;
  const main = getMainPolygonRings(geometry);
  const rest = geometry.type === 'MultiPolygon' ? geometry.coordinates.filter((part) => part !== main) : [];
  if (rest.length === 0) return undefined;
  // The declared area was that of all parts, the heights were those of the main one.
  return {
    ...feature,
    id: `${id}-rest`,
    geometry: { type: 'MultiPolygon', coordinates: rest },
    areaHa: undefined,
    heights: undefined,
  };
}
