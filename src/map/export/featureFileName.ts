import { hashText } from '../../core/hashText';
import type { PublicFeature } from '../../core/publicFeature';
import { removeAccents } from '../../core/texts';
import type { ExportFormat } from './deliverExport';
import { exportOriginCode, featurePolygons } from './featureExportModel';

/** Names the file of a feature by its registry and its code there. */
export function exportFileName(feature: PublicFeature, format: ExportFormat): string {
  const name = readFirstAttribute(feature, ['cod_imovel', 'parcela_co', 'codigo_imo', 'nome_area']);
  const base = name ? exportNameSlug(name) : featureExportId(feature).slice(0, 24);
  return `VELUNOR_${exportOriginCode(feature)}_${base}.${format === 'shp' ? 'zip' : format}`;
}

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
