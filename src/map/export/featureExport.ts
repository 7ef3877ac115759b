import { boxOfRings } from '../../core/featureGeometry';
import { removeAccents } from '../../core/format';
import { hashText } from '../../core/hashText';
import { buildAreasKml, kmlMimeType, kmlPolygonXml } from '../../core/kml';
import type { FeatureGeometry, LonLatRing, PublicFeature } from '../../core/publicFeature';
import { computeRingArea } from '../../core/surveyFromRing';
import { inferUtmZone } from '../../core/utmCoordinates';
import type { LonLat } from '../../core/webMercator';
import { buildZipBlob, type ZipEntry } from '../../core/zip';
import { type DeliveryResult, deliverFile } from '../../platform/deliverFile';
import type { AreaExportFormat } from './areaExport';
import { buildShapefileSet } from './shapefileSet';
import { buildUtmDxf, dxfMimeType } from './utmDxf';

/** A parcel or another polygon chosen on the map as a file to take along. */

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
  centroid: LonLat;
  zone: string;
  attributes: ExportAttributes;
  origin: string;
  name: string;
  areaHa?: number;
}

function featurePolygons(geometry: FeatureGeometry): LonLatRing[][] {
  const polygons =
    geometry.type === 'Polygon'
      ? [geometry.coordinates]
      : geometry.type === 'MultiPolygon'
        ? geometry.coordinates
        : [];
  return polygons
    .map((polygon) => polygon.filter((ring) => ring.length >= 3).map((ring) => ring.map(dropHeight)))
    .filter((polygon) => polygon.length > 0);
}

const dropHeight = ([lon, lat]: LonLat): [number, number] => [lon, lat];

/** Whether the feature can be exported at all. */
export function hasExportablePolygon(feature: PublicFeature): boolean {
  return featurePolygons(feature.geometry).length > 0;
}

function isExportAttribute(key: string): key is keyof ExportAttributes {
  return (exportAttributeKeys as readonly string[]).includes(key);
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

const originCodes: Record<string, string> = {
  'car-area-imovel': 'CAR',
  'sigef-parcela': 'SIGEF',
  'sigef-snci': 'SNCI',
  'sigef-assentamento': 'INCRA',
};

function exportOriginCode({ sourceId, confidenceLevel }: PublicFeature): string {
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
  const zone = feature.zone ?? inferUtmZone(...centroid);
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
  return areaM2 > 0 ? areaM2 / 10_000 : undefined;
}

function requireModel(feature: PublicFeature): FeatureExportModel {
  const model = buildFeatureExportModel(feature);
  if (!model) throw new Error('Geometria inválida');
  return model;
}

export function buildFeatureKml(feature: PublicFeature): string {
  const { name, attributes, polygons } = requireModel(feature);
  const shapes = polygons.map((polygon) => kmlPolygonXml(polygon)).join('');
  return buildAreasKml(name, [
    {
      name,
      data: Object.entries(attributes),
      geometryXml: polygons.length > 1 ? `<MultiGeometry>${shapes}</MultiGeometry>` : shapes,
    },
  ]);
}

export function buildFeatureDxf(
  feature: PublicFeature,
  { includeVertices = true, includeLabel = true } = {},
): string {
  const { name, origin, zone, polygons, centroid } = requireModel(feature);
  return buildUtmDxf({
    comments: [
      'Velunor - Exportacao de geometria',
      `Sistema: SIRGAS 2000 / UTM zona ${zone}`,
      `Origem da feicao: ${origin}`,
      'Geometria derivada de base publica/declaratoria, conferir em campo para uso tecnico oficial.',
    ],
    layer: 'VELUNOR_IMOVEL',
    zone,
    rings: polygons.flat(),
    withVertices: includeVertices,
    label: includeLabel
      ? { position: centroid, text: `${origin} ${name} - SIRGAS2000 UTM ${zone}` }
      : undefined,
  });
}

export function buildFeatureShapefileFiles(feature: PublicFeature): ZipEntry[] {
  const { polygons, origin, attributes, areaHa } = requireModel(feature);
  const text = (name: string, length: number, value?: string) => ({
    name,
    type: 'C' as const,
    length,
    value,
  });
  const files = buildShapefileSet(exportFileName(feature, 'shp').replace(/\.zip$/, ''), polygons, [
    text('ORIGEM', 20, origin),
    text('COD_IMOV', 60, attributes.cod_imovel),
    text('PARCELA', 40, attributes.parcela_co),
    text('ART', 36, attributes.art),
    text('CODIGO', 20, attributes.codigo_imo),
    text('REGISTRO', 20, attributes.registro_m),
    text('NOME_AREA', 80, attributes.nome_area),
    text('MUNICIPIO', 40, attributes.municipio),
    text('STATUS', 30, attributes.status ?? attributes.situacao_i),
    { name: 'AREA_HA', type: 'N', length: 16, decimals: 4, value: areaHa },
  ]);
  if (!files) throw new Error('Geometria inválida');
  return files;
}

// -- File names ------------------------------------------------------------------------------------------------------

/** The trimmed text of the first attribute that the feature has, blank ones included. */
function readFirstAttribute({ properties }: PublicFeature, names: readonly string[]): string {
  const name = names.find((each) => properties[each] !== null && properties[each] !== undefined);
  return name ? String(properties[name]).trim() : '';
}

function exportNameSlug(text: string): string {
  const slug = removeAccents(text.toUpperCase())
    .replace(/[^A-Z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
    .slice(0, 60);
  return slug || 'IMOVEL';
}

/** The feature's code in a registry, else its own id, else a hash of its outline. */
function featureExportId(feature: PublicFeature): string {
  const code = readFirstAttribute(feature, ['cod_imovel', 'parcela_co', 'codigo_imo']);
  if (code) return code.toUpperCase().replace(/[^A-Z0-9]/g, '');
  if (feature.id) return feature.id;
  const signature = featurePolygons(feature.geometry)
    .flat()
    .flatMap((ring) => ring.slice(0, 1).map(([lon, lat]) => [ring.length, lon, lat] as const))
    .map(([count, lon, lat]) => `${count}:${lon.toFixed(5)},${lat.toFixed(5)};`)
    .join('');
  return `geom_${hashText(signature).toString(36)}`;
}

export function exportFileName(feature: PublicFeature, format: AreaExportFormat): string {
  const name = readFirstAttribute(feature, ['cod_imovel', 'parcela_co', 'codigo_imo', 'nome_area']);
  const base = name ? exportNameSlug(name) : featureExportId(feature).slice(0, 24);
  return `VELUNOR_${exportOriginCode(feature)}_${base}.${format === 'shp' ? 'zip' : format}`;
}

function buildFeatureExportBlob(feature: PublicFeature, format: AreaExportFormat): Blob {
  if (format === 'kml') return new Blob([buildFeatureKml(feature)], { type: kmlMimeType });
  if (format === 'dxf') return new Blob([buildFeatureDxf(feature)], { type: dxfMimeType });
  return buildZipBlob(buildFeatureShapefileFiles(feature));
}

/** Hands the feature to the user as a file. Throws when it has no polygon. */
export async function downloadFeatureExport(
  feature: PublicFeature,
  format: AreaExportFormat,
): Promise<DeliveryResult> {
  const data = buildFeatureExportBlob(feature, format);
  return deliverFile({ filename: exportFileName(feature, format), mimeType: data.type, data });
}
