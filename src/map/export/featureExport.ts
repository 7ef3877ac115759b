import { buildAreasKml, kmlPolygonXml } from '../../core/kmlWriter';
import type { PublicFeature } from '../../core/publicFeature';
import type { ZipEntry } from '../../core/zip';
import type { DeliveryResult } from '../../platform/deliverFile';
import { deliverExport, type ExportFormat } from './deliverExport';
import { requireModel } from './featureExportModel';
import { exportFileName } from './featureFileName';
import { buildShapefileSet } from './shapefileSet';
import { buildUtmDxf } from './utmDxf';

/** A parcel or another polygon chosen on the map as a file to take along. */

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

/** Hands the feature to the user as a file. Throws when it has no polygon. */
export async function downloadFeatureExport(
  feature: PublicFeature,
  format: ExportFormat,
): Promise<DeliveryResult> {
  return deliverExport(exportFileName(feature, format), format, {
    kml: () => buildFeatureKml(feature),
    dxf: () => buildFeatureDxf(feature),
    shp: () => buildFeatureShapefileFiles(feature),
  });
}
