import { hashText } from '../../core/hashText';
import type { PublicFeature } from '../../core/publicFeature';
import { removeAccents } from '../../core/texts';
import type { ExportFormat } from './deliverExport';
import { exportOriginCode, featurePolygons } from './featureExportModel';

/** Names the file of a feature by its registry and its code or name there. */
export function exportFileName(feature: PublicFeature, format: ExportFormat): string {
  const name = readFirstName(feature);
  const base = name ? exportNameSlug(name) : featureExportId(feature).slice(0, 24);
  return `VELUNOR_${exportOriginCode(feature)}_${base}.${format === 'shp' ? 'zip' : format}`;
}

const namingAttributes = ['cod_imovel', 'parcela_co', 'codigo_imo', 'nome_area'];

/** The text of the first of these attributes that the feature has, also a blank one. */
function readFirstName({ properties }: PublicFeature): string {
  const value = namingAttributes.map((name) => properties[name]).find((each) => each != null);
  return String(value ?? '').trim();
}

function exportNameSlug(text: string): string {
  const slug = removeAccents(text.toUpperCase())
    .replace(/[^A-Z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
    .slice(0, 60);
  return slug || 'IMOVEL';
}

/** The feature's own id, else a hash of its outline. */
function featureExportId(feature: PublicFeature): string {
  if (feature.id) return feature.id;
  const signature = featurePolygons(feature.geometry)
    .flat()
    .flatMap((ring) => ring.slice(0, 1).map(([lon, lat]) => [ring.length, lon, lat] as const))
    .map(([count, lon, lat]) => `${count}:${lon.toFixed(5)},${lat.toFixed(5)};`)
    .join('');
  return `geom_${hashText(signature).toString(36)}`;
}
