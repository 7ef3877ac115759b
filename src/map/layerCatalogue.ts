import type { PublicFeature } from '../core/publicFeature';
import type { LatLon } from '../core/records';

/** The published dataset that a layer is read from. */
export type LayerBase = 'car' | 'sigef' | 'ambiental' | 'iterpa' | 'incra';

export interface StaticLayerEntry {
  id: string;
  label: string;
  color: string;
  base: LayerBase;
  /** Below it the layer is neither loaded nor drawn. */
  minZoom: number;
}

/** Public layers that the map draws from published data, in the order of the layers panel. */
export const staticLayerCatalog: readonly StaticLayerEntry[] = [
  { id: 'car-area-imovel', label: 'CAR — Área do Imóvel', color: '#22c55e', base: 'car', minZoom: 14 },
  { id: 'sigef-parcela', label: 'SIGEF — Parcela', color: '#f97316', base: 'sigef', minZoom: 12 },
  { id: 'sigef-snci', label: 'SNCI — Certificado', color: '#fb923c', base: 'sigef', minZoom: 12 },
  { id: 'sigef-assentamento', label: 'INCRA — Assentamento', color: '#fbbf24', base: 'sigef', minZoom: 12 },
  { id: 'icmbio-uc', label: 'UC Federal / ICMBio', color: '#0d9488', base: 'ambiental', minZoom: 12 },
  { id: 'funai-ti', label: 'Terra Indígena / FUNAI', color: '#b45309', base: 'ambiental', minZoom: 12 },
  { id: 'ibama-embargo', label: 'Embargo IBAMA', color: '#dc2626', base: 'ambiental', minZoom: 12 },
  {
    id: 'prodes-desmatamento',
    label: 'PRODES — Desmatamento',
    color: '#e11d48',
    base: 'ambiental',
    minZoom: 13,
  },
  { id: 'iterpa-glebas', label: 'Glebas Estaduais / PA', color: '#d946ef', base: 'iterpa', minZoom: 12 },
];

/** How much of the SIGEF layers is drawn. */
export type RenderLevel = 'hidden' | 'preview' | 'linework' | 'detailed';

export function renderLevelForZoom(zoom: number): RenderLevel {
  if (zoom < 12) return 'hidden';
  if (zoom < 14) return 'preview';
  return zoom < 16 ? 'linework' : 'detailed';
}

/** The so many features whose first vertex is nearest to the centre. */
export function nearestFeatures(
  features: readonly PublicFeature[],
  center: LatLon,
  count: number,
): readonly PublicFeature[] {
  if (features.length <= count) return features;
  return features
    .map((feature) => ({ feature, distance: squaredDegreesTo(feature, center) }))
    .sort((a, b) => a.distance - b.distance)
    .slice(0, count)
    .map(({ feature }) => feature);
}

function squaredDegreesTo({ geometry }: PublicFeature, { lat, lon }: LatLon): number {
  const first =
    geometry.type === 'Polygon' ? geometry.coordinates[0]?.[0] : geometry.coordinates[0]?.[0]?.[0];
  return first ? (first[0] - lon) ** 2 + (first[1] - lat) ** 2 : Number.POSITIVE_INFINITY;
}
