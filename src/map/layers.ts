import { type ComponentType, memo } from 'react';
import { MarksLayer, PhotosLayer } from '../field/FieldMarkers';
import { PositionLayer } from '../field/PositionLayer';
import { TrackLayer } from '../field/trackPanel/TrackLayer';
import type { LayerProps, MapGroups } from './groups';
import { AreaNamesLayer } from './layers/AreaNamesLayer';
import { BasemapLayer } from './layers/BasemapLayer';
import { CadDrawingLayer, DivisionLayer, LotsLayer } from './layers/CadLayers';
import { DrawnAreaLayer } from './layers/DrawnAreaLayer';
import { FeatureVerticesLayer } from './layers/FeatureVerticesLayer';
import { LineToCentre, NavigationLayer } from './layers/FieldLayers';
import { MunicipalitiesLayer, StatesLayer } from './layers/IbgeLayers';
import { ImageOverlayLayer } from './layers/ImageOverlayLayer';
import { ImportedFeaturesLayer } from './layers/ImportedFeaturesLayer';
import { RegistriesLayer, SelectedFeatureLayer } from './layers/RegistriesLayer';
import { WmsOverlaysLayer } from './layers/WmsOverlaysLayer';
import { ComparisonLayer, SatelliteLayer, SurveyYearsLayer } from './layers/YearsLayers';

export interface MapLayer {
  id: string;
  /**
   * `picture`: elements under everything, enlarged by a pinch. `drawing`: SVG shapes. `marker`: elements that can
   * be touched, each marked `data-map-control`.
   */
  kind: 'picture' | 'drawing' | 'marker';
  /** The layer isn't drawn when the map is farther away. */
  minZoom?: number;
  isOn?: (map: MapGroups) => boolean;
  Layer: ComponentType<LayerProps>;
}

/**
 * Everything that lies on the ground, from bottom to top. To add a layer write its component in `layers/` and its row
 * here, in its place. `map` is new at each change of anything: a layer of many things hands the lists that it draws to
 * a `memo` component.
 */
const rows: readonly MapLayer[] = [
  { id: 'satellite', kind: 'picture', Layer: SatelliteLayer },
  {
    id: 'comparison',
    kind: 'picture',
    isOn: ({ imagery }) => imagery.comparison !== undefined,
    Layer: ComparisonLayer,
  },
  { id: 'plan', kind: 'picture', isOn: ({ plan }) => plan.overlay !== undefined, Layer: ImageOverlayLayer },
  { id: 'overlays', kind: 'picture', Layer: WmsOverlaysLayer },
  {
    id: 'cad-drawing',
    kind: 'picture',
    isOn: ({ cad }) => cad.isDrawingShown && !cad.isOpen && cad.state !== undefined,
    Layer: CadDrawingLayer,
  },
  { id: 'line-to-centre', kind: 'drawing', isOn: ({ field }) => field.isReadoutOn, Layer: LineToCentre },
  { id: 'basemap', kind: 'drawing', isOn: ({ reference }) => reference.basemap.isOn, Layer: BasemapLayer },
  { id: 'features', kind: 'drawing', Layer: ImportedFeaturesLayer },
  {
    id: 'feature-vertices',
    kind: 'drawing',
    isOn: ({ survey }) => survey.feature === undefined,
    Layer: FeatureVerticesLayer,
  },
  { id: 'registries', kind: 'drawing', Layer: RegistriesLayer },
  { id: 'selected', kind: 'drawing', Layer: SelectedFeatureLayer },
  { id: 'states', kind: 'drawing', isOn: ({ reference }) => reference.ibge.active, Layer: StatesLayer },
  {
    id: 'municipalities',
    kind: 'drawing',
    isOn: ({ reference }) => reference.ibge.active,
    Layer: MunicipalitiesLayer,
  },
  {
    id: 'survey-years',
    kind: 'drawing',
    isOn: ({ survey }) => survey.feature !== undefined,
    Layer: SurveyYearsLayer,
  },
  { id: 'track', kind: 'drawing', Layer: TrackLayer },
  { id: 'area', kind: 'drawing', isOn: ({ area }) => area.vertices.length > 0, Layer: DrawnAreaLayer },
  {
    id: 'division',
    kind: 'drawing',
    isOn: ({ division }) => division.panel !== undefined,
    Layer: DivisionLayer,
  },
  {
    id: 'lots',
    kind: 'drawing',
    // In a review of the years their names would take the taps that outline a clearing.
    isOn: ({ division, survey }) => !division.panel && survey.feature === undefined,
    Layer: LotsLayer,
  },
  // Over the lots: the names of the area's lower vertices lie within them.
  { id: 'area-names', kind: 'drawing', isOn: ({ area }) => area.vertices.length > 0, Layer: AreaNamesLayer },
  { id: 'navigation', kind: 'drawing', Layer: NavigationLayer },
  { id: 'position', kind: 'drawing', Layer: PositionLayer },
  { id: 'marks', kind: 'marker', Layer: MarksLayer },
  { id: 'photos', kind: 'marker', Layer: PhotosLayer },
];

/** After a zoom the map is drawn twice, first with the former stage: as `memo` components the layers skip that. */
export const layers = rows.map((row) => ({ ...row, Layer: memo(row.Layer) }));
