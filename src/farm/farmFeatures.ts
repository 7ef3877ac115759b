import { geometryAreaM2 } from '../core/geometry/pieces';
import type { FeatureGeometry, PublicFeature } from '../core/publicFeature';
import { knownOutline } from './farmGeometry';
import type { FarmAlert, WatchedFarm } from './watchlist';

/** A watched farm as the map and the dossier take a property. Its outline is too coarse for documents. */
export function farmFeature(farm: WatchedFarm): PublicFeature {
  const { id, titulo, codigo, sourceLabel, areaHa, ring } = farm;
  const outline = knownOutline(farm);
  return toFeature(
    'watched-farm',
    id,
    sourceLabel,
    outline ?? { type: 'Polygon', coordinates: ring ? [ring] : [] },
    {
      sanitizedProperties: { nome_area: titulo, cod_imovel: codigo },
      areaHa: areaHa ?? measureHa(outline),
    },
  );
}

/** Hectares; none without an outline. */
export function measureHa(geometry: FeatureGeometry | undefined): number | undefined {
  return geometryAreaM2(geometry) / 10_000 || undefined;
}

/** The farm, and where the latest alert of each kind is. */
export function farmMapFeatures(farm: WatchedFarm, newestFirst: readonly FarmAlert[]): PublicFeature[] {
  const ofFarm = newestFirst.filter(({ farmId }) => farmId === farm.id);
  const latest = ofFarm.filter((alert) => ofFarm.find(({ kind }) => kind === alert.kind) === alert);
  const places = latest.flatMap(({ id, titulo, detalhe, local }) =>
    local
      ? [
          toFeature('farm-alert', id, titulo, local, {
            sanitizedProperties: { nome_area: titulo, descricao: detalhe },
          }),
        ]
      : [],
  );
  // The map's card takes a given area for the registry's own.
  const outlined = { ...farmFeature(farm), areaHa: undefined };
  return [outlined, ...places].filter(({ geometry }) => geometry.coordinates.length > 0);
}

function toFeature(
  sourceId: 'watched-farm' | 'farm-alert',
  id: string,
  sourceLabel: string,
  geometry: FeatureGeometry,
  facts: Pick<PublicFeature, 'sanitizedProperties' | 'areaHa'>,
): PublicFeature {
  return {
    id,
    sourceId,
    sourceLabel,
    confidenceLevel: 'reference',
    geometry,
    properties: {},
    isUsableAsProject: false,
    warning: '',
    ...facts,
  };
}
