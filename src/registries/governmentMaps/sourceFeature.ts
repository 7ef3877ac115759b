import { isPolygonGeometry } from '../../core/earth/featureGeometry';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { type Attributes, readStatedHectares } from '../attributes';
import { dropPersonalData, pickPublicAttributes } from '../personalData';
import type { PublicSource } from './publicSources';

/** What a service knows of a place. */
export interface FeatureInfoHit {
  properties: Attributes;
  /** As it answers, if at all. */
  geometry?: unknown;
}

/** The hit as a feature of its source; `fetchedAt` in ISO 8601. */
export function buildSourceFeature(
  { properties: attributes, geometry }: FeatureInfoHit,
  source: PublicSource,
  fetchedAt: string,
): PublicFeature {
  const properties = dropPersonalData(attributes);
  const outline = isPolygonGeometry(geometry) ? geometry : undefined;
  return {
    id: `${source.id}_${fetchedAt}`,
    sourceId: source.id,
    sourceLabel: source.label,
    confidenceLevel: source.confidenceLevel,
    geometry: outline ?? { type: 'Polygon', coordinates: [] },
    properties,
    sanitizedProperties: source.displayFields
      ? applyDisplayFields(properties, source.displayFields)
      : pickPublicAttributes(attributes),
    areaHa: readStatedHectares(attributes.area_ha ?? attributes.area),
    fetchedAt,
    isUsableAsProject: outline !== undefined && source.supportsGeometry,
    warning: source.warning,
    externalLinks: source.externalLinks && [...source.externalLinks],
  };
}

/** The listed attributes that say something, under their labels. */
function applyDisplayFields(
  attributes: Attributes,
  displayFields: Readonly<Record<string, string>>,
): Attributes {
  const shown: Attributes = {};
  for (const [name, label] of Object.entries(displayFields)) {
    const value = attributes[name];
    // Some services write what they don't have as a word.
    if (value != null && value !== '' && value !== 'null') shown[label] = value;
  }
  return shown;
}
