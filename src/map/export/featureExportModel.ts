import { listPolygons } from '../../core/earth/featureGeometry';
import { boxOfRings } from '../../core/earth/lonLatBox';
import type { FeatureGeometry, LonLatRing, PublicFeature } from '../../core/earth/publicFeature';
import { squareMetresPerHectare } from '../../core/format/format';
import { computeRingArea } from '../../core/geometry/ringMeasures';
import type { LonLat } from '../../core/records';
import { inferUtmZone } from '../../core/systems/utmCoordinates';

/** What the files of a feature say of it, whatever their format. */

/** The only attributes that reach a file. */
const exportAttributeKeys = [
  'cod_imovel',
  'municipio',
  'mod_fiscal',
  'area',
  'parcela_co',
  'art',
  'codigo_imo',
  'registro_m',
  'nome_area',
  'status',
  'situacao_i',
  'data_aprov',
  'num_certif',
  'num_proces',
] as const;
type ExportAttributes = Partial<Record<(typeof exportAttributeKeys)[number], string>>;

interface FeatureExportModel {
  polygons: LonLatRing[][];
  /** The middle of the box around all polygons. */
  centroid: LonLat;
  zone: string;
  attributes: ExportAttributes;
  origin: string;
  name: string;
  areaHa?: number;
}

/** Each polygon without heights, its outer ring first. None for a feature that has only attributes. */
export function featurePolygons(geometry: FeatureGeometry): LonLatRing[][] {
  return listPolygons(geometry)
    .map((polygon) => polygon.filter((ring) => ring.length >= 3).map((ring) => ring.map(dropHeight)))
    .filter((polygon) => polygon.length > 0);
}

const dropHeight = ([lon, lat]: LonLat): [number, number] => [lon, lat];

/** Whether the feature can be exported at all. */
export function hasExportablePolygon(feature: PublicFeature): boolean {
  return featurePolygons(feature.geometry).length > 0;
}

const originCodes: Record<string, string> = {
  'car-area-imovel': 'CAR',
  'sigef-parcela': 'SIGEF',
  'sigef-snci': 'SNCI',
  'sigef-assentamento': 'INCRA',
};

export function exportOriginCode({ sourceId, confidenceLevel }: PublicFeature): string {
  const known = Object.hasOwn(originCodes, sourceId) ? originCodes[sourceId] : undefined;
  if (known) return known;
  if (confidenceLevel === 'user') return 'IMPORTADO';
  return confidenceLevel === 'estimated' ? 'PROJETO' : 'PUBLICO';
}

/** Undefined when the feature has no polygon. */
export function buildFeatureExportModel(feature: PublicFeature): FeatureExportModel | undefined {
  const polygons = featurePolygons(feature.geometry);
  if (polygons.length === 0) return undefined;
  const [west, south, east, north] = boxOfRings(polygons.flat());
  const centroid: LonLat = [(west + east) / 2, (south + north) / 2];
  // On the equator the southern zone has a positive northing for every corner.
  const zone = feature.zone ?? inferUtmZone(centroid[0], south);
  const attributes = exportAttributes(feature);
  const origin = exportOriginCode(feature);
  return {
    polygons,
    centroid,
    zone,
    attributes,
    origin,
    name:
      attributes.nome_area || attributes.cod_imovel || attributes.parcela_co || feature.sourceLabel || origin,
    areaHa: feature.areaHa && feature.areaHa > 0 ? feature.areaHa : measureAreaHa(polygons, zone),
  };
}

function exportAttributes({ properties }: PublicFeature): ExportAttributes {
  const attributes: ExportAttributes = {};
  for (const [name, value] of Object.entries(properties)) {
    const key = name.toLowerCase();
    const text = String(value ?? '').trim();
    if (isExportAttribute(key) && text) attributes[key] = text;
  }
  return attributes;
}

function isExportAttribute(key: string): key is keyof ExportAttributes {
  return (exportAttributeKeys as readonly string[]).includes(key);
}

/** The area of the outer rings without their holes; undefined for polygons without area. */
function measureAreaHa(polygons: readonly LonLatRing[][], zone: string): number | undefined {
  let areaM2 = 0;
  for (const polygon of polygons) {
    polygon.forEach((ring, index) => {
      const ringM2 = computeRingArea(
        ring.map(([lon, lat]) => ({ lat, lon })),
        zone,
      );
      areaM2 += index === 0 ? ringM2 : -ringM2;
    });
  }
  return areaM2 > 0 ? areaM2 / squareMetresPerHectare : undefined;
}

export function requireModel(feature: PublicFeature): FeatureExportModel {
  const model = buildFeatureExportModel(feature);
  if (!model) throw new Error('Geometria inválida');
  return model;
}
