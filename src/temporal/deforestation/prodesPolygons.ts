import type { FeatureGeometry } from '../../core/earth/publicFeature';
import { type ClipIndex, clipToIndex } from '../../core/geometry/pieces';
import type { Piece } from '../../core/geometry/trapezoids';
import { readProdesYear } from '../../core/prodesYears';
import type { Attributes } from '../../registries/attributes';
import { readIsoDay } from '../isoDays';
import { firstNonEmptyProperty } from '../reportParts/reportProperty';
import {
  normalizeSatelliteName,
  type ProdesCategory,
  prodesCategory,
  readProdesClass,
} from './prodesAttributes';

/** The polygons of INPE's yearly map, cut to a property. */

export interface ProdesFeature {
  geometry: FeatureGeometry;
  properties: Attributes;
  /** The area of the whole feature, as its source states it. */
  areaHa?: number;
}

/** A clearing of which less lies within the property is ignored: its outline only touches the boundary. */
export const leastClippedM2 = 50;

/** A polygon of the yearly map: what it says, and the part of it within the property. */
export interface ClippedPolygon {
  geometry: FeatureGeometry;
  areaM2: number;
  pieces: Piece[];
  className: string;
  category: ProdesCategory;
  year: number | null;
  /** Either may be empty. */
  satellite: string;
  imageDate: string;
}

export function clipPolygons(features: readonly ProdesFeature[], index: ClipIndex): ClippedPolygon[] {
  return features.flatMap(({ geometry, properties }) => {
    const { areaM2, pieces } = clipToIndex(geometry, index);
    if (areaM2 < leastClippedM2) return [];
    const read = (...keys: string[]) => firstNonEmptyProperty(properties, keys);
    const className = readProdesClass(properties);
    return {
      geometry,
      areaM2,
      pieces,
      className,
      category: prodesCategory(className),
      year: readProdesYear(properties),
      satellite: normalizeSatelliteName(read('Satélite', 'satellite', 'sensor')),
      imageDate: readIsoDay(read('Data da imagem', 'image_date', 'view_date')),
    };
  });
}

export interface DatedPolygon extends ClippedPolygon {
  year: number;
}

export const isDated = (polygon: ClippedPolygon): polygon is DatedPolygon => polygon.year !== null;
