import type { FeatureGeometry, PublicFeature } from '../core/earth/publicFeature';
import { squareMetresPerHectare } from '../core/format/format';
import { geometryAreaM2 } from '../core/geometry/trapezoids';
import { knownOutline } from './farmOutline';
import type { FarmAlert, WatchedFarm } from './farmRecords';
import { nameFarm } from './farmTexts';

/** Shown like a property, but none. */
export const isFarmAlert = ({ sourceId }: PublicFeature) => sourceId === 'farm-alert';
/** A farm or an alert: too coarse to begin a drawing with. */
export const isOfWatchlist = (feature: PublicFeature) =>
  feature.sourceId === 'watched-farm' || isFarmAlert(feature);

/** A watched farm as the map and the dossier take a property. Its outline is too coarse for documents. */
export function farmFeature(farm: WatchedFarm): PublicFeature {
  const { id, titulo, codigo, sourceLabel, areaHa, ring, municipio, uf, surveyKey } = farm;
  const outline = knownOutline(farm);
  return toFeature(
    'watched-farm',
    id,
    // What is measured on it is not the registry's outline.
    outline ? sourceLabel : `${sourceLabel} · contorno aproximado`,
    outline ?? { type: 'Polygon', coordinates: ring ? [ring] : [] },
    {
      properties: { nome_area: nameFarm(farm), cod_imovel: codigo, municipio, uf },
      sanitizedProperties: { nome_area: titulo, cod_imovel: codigo },
      areaHa: areaHa ?? measureHa(outline),
      surveyKey,
    },
  );
}

/** Hectares; none without an outline. */
export function measureHa(geometry: FeatureGeometry | undefined): number | undefined {
  return geometryAreaM2(geometry) / squareMetresPerHectare || undefined;
}

/** The farm, and where its alerts are; of the fires only the latest, which names all that burnt then. */
export function farmMapFeatures(farm: WatchedFarm, newestFirst: readonly FarmAlert[]): PublicFeature[] {
  const ofFarm = newestFirst.filter(({ farmId }) => farmId === farm.id);
  const latestFires = ofFarm.find(({ kind }) => kind === 'queimada');
  const places = ofFarm.flatMap((alert) => {
    const { id, kind, titulo, detalhe, local } = alert;
    if (!local || (kind === 'queimada' && alert !== latestFires)) return [];
    return [toFeature('farm-alert', id, detalhe, local, { sanitizedProperties: { nome_area: titulo } })];
  });
  // The map's card takes a given area for the registry's own.
  const outlined = { ...farmFeature(farm), areaHa: undefined };
  return [outlined, ...places].filter(({ geometry }) => geometry.coordinates.length > 0);
}

function toFeature(
  sourceId: 'watched-farm' | 'farm-alert',
  id: string,
  sourceLabel: string,
  geometry: FeatureGeometry,
  facts: Pick<PublicFeature, 'sanitizedProperties' | 'areaHa'> &
    Partial<Pick<PublicFeature, 'properties' | 'surveyKey'>>,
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
