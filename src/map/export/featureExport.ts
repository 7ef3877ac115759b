/*
 * Writes a feature chosen on the map as KML, DXF or Shapefile parts and names its file. Each
 * writer asks requireModel for the polygons, attributes and zone, which throws when no polygon is
 * left, so no writer deals with an empty geometry. The file name is read from the feature itself
 * rather than from that model. downloadFeatureExport brings name and writers together and passes
 * them to deliverExport.
 */
import type { PublicFeature } from '../../core/earth/publicFeature';
import { buildAreasKml, kmlPolygonXml } from '../../core/files/kmlWriter';
import type { ZipEntry } from '../../core/files/zip';
import { hashText } from '../../core/hashText';
import { removeAccents } from '../../core/texts';
import type { DeliveryResult } from '../../platform/device/deliverFile';
import { deliverExport, type ExportFormat } from './deliverExport';
import { exportOriginCode, featurePolygons, requireModel } from './featureExportModel';
import { buildShapefileSet } from './shapefileSet';
import { buildUtmDxf } from './utmDxf';

/** A parcel or another polygon chosen on the map as a file to take along. */

export function buildFeatureKml(feature: PublicFeature): string {
  const { name, attributes, polygons } = requireModel(feature);
  const shapes = polygons.map((polygon) => kmlPolygonXml(polygon)).join('');
  // Several polygons need a MultiGeometry around them, since a placemark holds a single geometry;
  // a lone polygon goes in as it is.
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
  // The DXF gets a flat list of rings, in which a hole is one more outline on the same layer. The
  // label stands in the middle of the box around all polygons, which need not lie inside any of
  // them.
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
  // The parts need a base name, so the ending goes: "VELUNOR_CAR_X.zip" gives "VELUNOR_CAR_X". An
  // attribute that the feature lacks is passed as undefined, and STATUS falls back on situacao_i.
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

/** Hands the feature to the user as a file. Throws when it has no polygon. */
export async function downloadFeatureExport(
  feature: PublicFeature,
  format: ExportFormat,
): Promise<DeliveryResult> {
  // The name is worked out first, also for a feature without a polygon; the error for that comes
  // from the one writer that is run.
  return deliverExport(exportFileName(feature, format), format, {
    kml: () => buildFeatureKml(feature),
    dxf: () => buildFeatureDxf(feature),
    shp: () => buildFeatureShapefileFiles(feature),
  });
}

/** Names the file of a feature by its registry and its code or name there. */
export function exportFileName(feature: PublicFeature, format: ExportFormat): string {
  // Blank text counts as no name here, so the id, cut to 24 characters, takes its place without
  // going through the slug: "car_1" keeps its small letters.
  const name = readFirstName(feature);
  const base = name ? exportNameSlug(name) : featureExportId(feature).slice(0, 24);
  return `VELUNOR_${exportOriginCode(feature)}_${base}.${format === 'shp' ? 'zip' : format}`;
}

/**
 * The order is the priority: codes before the name. Keys are matched exactly as written here, in
 * lower case.
 */
const namingAttributes = ['cod_imovel', 'parcela_co', 'codigo_imo', 'nome_area'];

/** The text of the first of these attributes that the feature has, also a blank one. */
function readFirstName({ properties }: PublicFeature): string {
  // Only null and undefined are passed over. A blank cod_imovel therefore ends the search, and
  // nome_area is not tried after it.
  const value = namingAttributes.map((name) => properties[name]).find((each) => each != null);
  return String(value ?? '').trim();
}

function exportNameSlug(text: string): string {
  // Capitals and plain letters must come first, or the pattern would cut out "á" as a symbol. Each
  // run of other characters becomes one underscore, so removing a single one at either end is
  // enough: "Água Fria nº 2" gives "AGUA_FRIA_N_2".
  const slug = removeAccents(text.toUpperCase())
    .replace(/[^A-Z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
    .slice(0, 60);
  return slug || 'IMOVEL';
}

/** The feature's own id, else a hash of its outline. */
function featureExportId(feature: PublicFeature): string {
  if (feature.id) return feature.id;
  // Each ring adds its number of positions and its first position: four corners from -48.5, -2.5
  // give "4:-48.50000,-2.50000;". The fixed five decimals keep the text, and so the hash, the same
  // for the same outline.
  const signature = featurePolygons(feature.geometry)
    .flat()
    .flatMap((ring) => ring.slice(0, 1).map(([lon, lat]) => [ring.length, lon, lat] as const))
    .map(([count, lon, lat]) => `${count}:${lon.toFixed(5)},${lat.toFixed(5)};`)
    .join('');
  return `geom_${hashText(signature).toString(36)}`;
}
