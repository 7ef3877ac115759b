import { groupBy } from '../../../core/groupBy';
import type { TemporalVector } from '../record/surveyModel';
import { readGeoJsonVectors } from './geoJsonVectors';
import type { ImportDefaults } from './importedAttributes';
import { readKmlVectors } from './kmlVectors';
import type { Finding, ImportFailure } from './vectorFindings';

/** Reads polygons that were drawn in another program, with year and class from their attributes or names. */

export const vectorImportMessages = {
  'projected-coordinates':
    'Coordenadas projetadas detectadas. Reprojete/exporte para WGS 84 (EPSG:4326), em longitude/latitude; EPSG:3857 e UTM não podem ser importados diretamente.',
  'invalid-coordinates': 'Há polígonos com coordenadas inválidas ou degeneradas; eles não foram importados.',
  'unsupported-geometry': 'Há feições que não são Polygon/MultiPolygon; elas não foram importadas.',
  'kmz-not-supported':
    'Arquivos KMZ ainda não são suportados. No Google Earth ou QGIS, salve como KML antes de importar.',
  'invalid-format': 'O arquivo não é um GeoJSON ou KML válido.',
} as const satisfies Record<ImportFailure, string>;

export interface TemporalVectorImportIssue {
  code: ImportFailure;
  message: string;
  count: number;
}

export interface TemporalVectorImportResult {
  vectors: TemporalVector[];
  /** How many features and polygons were left out. */
  skipped: number;
  /** In the order in which they occurred. */
  issues: TemporalVectorImportIssue[];
  /** The ids of the polygons whose file has no year, or no class, and which got the default one. */
  assumed?: Record<'year' | 'classe', readonly string[]>;
}

/** Never throws: anything wrong with the file is in the list of issues. */
export function importTemporalVectors(
  text: string,
  fileName: string,
  defaults: ImportDefaults,
): TemporalVectorImportResult {
  if (/\.kmz$/i.test(fileName)) return refuseFile('kmz-not-supported');
  const isKml = /\.kml$/i.test(fileName) || /<(?:[\w.-]+:)?kml[\s>]/i.test(text.slice(0, 2000));
  // The name may be wrong: a file that can't be read as one kind is read as the other.
  const findings = isKml
    ? (readKmlVectors(text, defaults) ?? readGeoJsonVectors(text, defaults))
    : (readGeoJsonVectors(text, defaults) ?? readKmlVectors(text, defaults));
  return findings ? buildResult(findings) : refuseFile('invalid-format');
}

const refuseFile = (code: ImportFailure) => buildResult([{ kind: 'failure', code, isSkipped: false }]);

function buildResult(findings: readonly Finding[]): TemporalVectorImportResult {
  const found = findings.filter((finding) => finding.kind === 'vector');
  const failures = findings.filter((finding) => finding.kind === 'failure');
  const listWithout = (field: 'year' | 'classe') =>
    found.filter(({ hasOwn }) => !hasOwn[field]).map(({ vector }) => vector.id);
  const assumed = { year: listWithout('year'), classe: listWithout('classe') };
  return {
    vectors: found.map(({ vector }) => vector),
    skipped: failures.filter(({ isSkipped }) => isSkipped).length,
    issues: [...groupBy(failures, ({ code }) => code)].map(([code, { length }]) => ({
      code,
      message: vectorImportMessages[code],
      count: length,
    })),
    ...(assumed.year.length + assumed.classe.length > 0 && { assumed }),
  };
}
