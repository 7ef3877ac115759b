import { type ComponentType, memo } from 'react';
import { MarksLayer, PhotosLayer } from '../field/FieldMarkers';
import { PositionLayer } from '../field/PositionLayer';
import { TrackLayer } from '../field/TrackLayer';
import type { Stage } from '../surface/surface';
import type { MapGroups } from './groups';
import { CadDrawingLayer, DivisionLayer, LotsLayer } from './layers/CadLayers';
import { DrawnAreaLayer } from './layers/DrawnAreaLayer';
import { LineToCentre, NavigationLayer } from './layers/FieldLayers';
import { ImageOverlayLayer } from './layers/ImageOverlayLayer';
import { FeatureVerticesLayer, ImportedFeaturesLayer } from './layers/ImportedFeaturesLayer';
import { BasemapLayer, MunicipalitiesLayer, StatesLayer, WmsOverlaysLayer } from './layers/ReferenceDrawings';
import { RegistriesLayer } from './layers/RegistriesLayer';
import { SatelliteLayer } from './layers/SatelliteLayer';
import { SelectedFeatureLayer } from './layers/SelectedFeatureLayer';
import { ComparisonLayer, SurveyYearsLayer } from './layers/YearsLayers';

export interface LayerProps {
  map: MapGroups;
  /** Where to draw: places go through `placeOnBoard(stage.board, place)`; outside `stage.area` nothing is seen. */
  stage: Stage;
}

export interface MapLayer {
  /**
   * `picture`: elements under everything, enlarged by a pinch. `drawing`: SVG shapes. `marker`: elements that can
   * be touched, each marked `data-map-control`.
   */
  kind: 'picture' | 'drawing' | 'marker';
  /** Below it the layer isn't drawn. */
  minZoom?: number;
  isOn?: (map: MapGroups) => boolean;
  Layer: ComponentType<LayerProps>;
}

/**
 * Everything that lies on the ground, from bottom to top. To add a layer write its component in `layers/` and its
 * row in `rows`, under its name here. `map` is another one at each change of anything: a layer of many things hands
 * the group that it draws to a `memo` component.
 */
const order = [
  'satellite',
  'comparison',
  'plan',
  'overlays',
  'line-to-centre',
  'basemap',
  'features',
  'cad-drawing',
  'feature-vertices',
  'registries',
  'selected',
  'states',
  'municipalities',
  'survey-years',
  'track',
  'area',
  'division',
  'lots',
  'navigation',
  'position',
  'marks',
  'photos',
] as const;

export type LayerId = (typeof order)[number];

const rows: Partial<Record<LayerId, MapLayer>> = {
  satellite: { kind: 'picture', Layer: SatelliteLayer },
  comparison: {
    kind: 'picture',
    isOn: ({ imagery }) => imagery.comparison !== undefined,
    Layer: ComparisonLayer,
  },
  'survey-years': {
    kind: 'drawing',
    isOn: ({ survey }) => survey.feature !== undefined,
    Layer: SurveyYearsLayer,
  },
  plan: { kind: 'picture', isOn: ({ plan }) => plan.overlay !== undefined, Layer: ImageOverlayLayer },
  'line-to-centre': { kind: 'drawing', isOn: ({ field }) => field.isReadoutOn, Layer: LineToCentre },
  features: { kind: 'drawing', Layer: ImportedFeaturesLayer },
  'feature-vertices': {
    kind: 'drawing',
    isOn: ({ survey }) => survey.feature === undefined,
    Layer: FeatureVerticesLayer,
  },
  track: { kind: 'drawing', Layer: TrackLayer },
  overlays: { kind: 'picture', Layer: WmsOverlaysLayer },
  basemap: { kind: 'drawing', isOn: ({ reference }) => reference.basemap.isOn, Layer: BasemapLayer },
  registries: { kind: 'drawing', Layer: RegistriesLayer },
  selected: { kind: 'drawing', Layer: SelectedFeatureLayer },
  states: { kind: 'drawing', isOn: ({ reference }) => reference.ibge.active, Layer: StatesLayer },
  municipalities: {
    kind: 'drawing',
    isOn: ({ reference }) => reference.ibge.active,
    Layer: MunicipalitiesLayer,
  },
  'cad-drawing': {
    kind: 'picture',
    isOn: ({ cad }) => cad.isDrawingShown && !cad.isOpen && cad.state !== undefined,
    Layer: CadDrawingLayer,
  },
  division: { kind: 'drawing', isOn: ({ division }) => division.isOpen, Layer: DivisionLayer },
  lots: {
    kind: 'drawing',
    isOn: ({ division }) => division.layer !== undefined && !division.isOpen,
    Layer: LotsLayer,
  },
  area: { kind: 'drawing', isOn: ({ area }) => area.vertices.length > 0, Layer: DrawnAreaLayer },
  navigation: { kind: 'drawing', Layer: NavigationLayer },
  position: { kind: 'drawing', Layer: PositionLayer },
  marks: { kind: 'marker', Layer: MarksLayer },
  photos: { kind: 'marker', Layer: PhotosLayer },
};

export const layers = order.flatMap((id) => {
  const row = rows[id];
  return row ? [{ ...row, id, Layer: memo(row.Layer) }] : [];
});
