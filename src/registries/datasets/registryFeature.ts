import { isPolygonGeometry } from '../../core/earth/featureGeometry';
import type { FeatureGeometry, LonLatRing, PublicFeature } from '../../core/earth/publicFeature';
import { type Attributes, findText, readStatedHectares } from '../attributes';
import { dropPersonalData, splitFeatureProperties } from '../personalData';
import { codeAttributeKeys, type DatasetId, type DatasetLayer, featureRules } from './datasets';
import type { GeoJsonFeature } from './publishedFiles';

/** A published feature as the map takes it; none without a polygon. */
export function buildRegistryFeature(
  { geometry, properties }: GeoJsonFeature,
  layer: DatasetLayer,
  dataset: DatasetId,
): PublicFeature | undefined {
  if (!isPolygonGeometry(geometry)) return undefined;
  const { keepAllProps, defaultDiagnostic } = featureRules[dataset];
  const attributes = properties ?? {};
  return {
    id: `${dataset}_${layer.id}_${identify(attributes, geometry, dataset)}`,
    sourceId: layer.id,
    sourceLabel: layer.label,
    confidenceLevel: layer.confidenceLevel,
    geometry,
    // Reports read every attribute of the environmental layers; screens and projects never show persons.
    ...(keepAllProps
      ? { properties: attributes, sanitizedProperties: dropPersonalData(attributes) }
      : splitFeatureProperties(attributes)),
    areaHa: readAreaAttribute(attributes),
    isUsableAsProject: layer.usableAsProject,
    warning: layer.warning,
    diagnosticMessage: layer.usableAsProject
      ? (layer.diagnostic ?? defaultDiagnostic ?? layer.warning)
      : layer.warning,
  };
}

const areaAttributeKeys = ['area_ha', 'area', 'area_hecta', 'area_calc_', 'qtd_area_p', 'area_total'];

export function readAreaAttribute(attributes: Attributes): number | undefined {
  return areaAttributeKeys
    .map((key) => readStatedHectares(attributes[key]))
    .find((area) => area !== undefined);
}

export const readCodeAttribute = (attributes: Attributes) => findText(attributes, codeAttributeKeys);

/**
 * What tells a feature from the others of its layer. INCRA's registries name every parcel of a property by the
 * property's code: there the parcel's own code counts, or the outline does.
 */
function identify(attributes: Attributes, geometry: FeatureGeometry, base: DatasetId): string {
  const code = readCodeAttribute(attributes);
  if (base !== 'sigef') return code || geometrySignature(geometry);
  const parcelCode = findText(attributes, ['parcela_co']);
  return parcelCode || [code, geometrySignature(geometry)].filter(Boolean).join('~');
}

/** Stands in the id of a feature without a code of its own. */
function geometrySignature(geometry: FeatureGeometry): string {
  const ring = geometry.type === 'Polygon' ? geometry.coordinates[0] : geometry.coordinates[0]?.[0];
  if (!ring?.length) return 'g0';
  const describe = ([lon, lat]: LonLatRing[number]) => `${lon.toFixed(5)},${lat.toFixed(5)}`;
  return `${describe(ring[0]!)}~${describe(ring.at(-1)!)}~${ring.length}`;
}

const haveSameAttributes = (one: PublicFeature, other: PublicFeature) =>
  JSON.stringify(one.properties) === JSON.stringify(other.properties);

/**
 * Each feature once. Without a code of their own two embargoes on the same ground have one id, and so can two
 * neighbouring parcels: they are two, and the later one is numbered.
 */
export function dedupeFeaturesById(id: DatasetId, features: readonly PublicFeature[]): PublicFeature[] {
  const { keepAllProps } = featureRules[id];
  const areSame = (known: PublicFeature, feature: PublicFeature) =>
    haveSameGround(known, feature) && (!keepAllProps || haveSameAttributes(known, feature));
  const byId = new Map<string, PublicFeature>();
  for (const feature of features) {
    let ownId = feature.id;
    let known = byId.get(ownId);
    for (let number = 2; known && !areSame(known, feature); number++) {
      ownId = `${feature.id}~${number}`;
      known = byId.get(ownId);
    }
    if (!known) byId.set(ownId, ownId === feature.id ? feature : { ...feature, id: ownId });
  }
  return [...byId.values()];
}

/** Ids made of an outline say only where it begins: neighbours can begin at the corner that they share. */
const haveSameGround = (known: PublicFeature, { id, geometry }: PublicFeature) =>
  !id.endsWith(geometrySignature(geometry)) ||
  JSON.stringify(known.geometry.coordinates) === JSON.stringify(geometry.coordinates);
