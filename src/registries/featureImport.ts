import { getMainPolygonRings } from '../core/featureGeometry';
import type { LonLatRing, PublicFeature } from '../core/publicFeature';
import type { FundiarioMeta, ParsedData, PropertyInfo, SurveyPoint } from '../core/records';
import { describeCorner, type RingVertex } from '../core/ringVertex';
import { inferUtmZone, latLonToUtm } from '../core/utmCoordinates';
import type { VertexSource } from '../core/vertexSources';
import { type Attributes, nameInLowerCase } from './attributes';
import { titleOfFeature } from './featureTexts';
import { findLeftOut } from './leftOut';

/** Attributes that may hold the names of the vertices, in lower case. */
const vertexNameKeys = new Set([
  'vertices',
  'vertice',
  'vértices',
  'vertice_nomes',
  'vertexnames',
  'vertex_names',
  'nomes_vertices',
  'marcos',
  'pontos',
  'codigos_vertices',
  'cod_vertices',
  'labels',
]);

/**
 * The survey of a new project over the feature's main polygon. Throws when the feature has none.
 * Every vertex lies in the UTM zone of the survey that it comes from, or else of the first.
 */
export function buildImportFromFeature(feature: PublicFeature): ParsedData {
  const ring = requireOutline(feature);
  const zone = feature.zone ?? inferUtmZone(...ring[0]!);
  const { survey } = feature;
  const { names, preserveVertexNames } = nameVertices(feature, ring.length);
  const { partCount } = findLeftOut(feature);
  const name = titleOfFeature(feature);
  // Without the stated area when only one of several parts is taken: it is that of all parts.
  const areaHa = partCount > 1 ? undefined : feature.areaHa;
  return {
    info: { name, coordinateSystem: `SIRGAS 2000 / UTM zone ${zone}`, distanceUnit: 'm' },
    points: ring.map(([lon, lat], index) => {
      const { e, n } = latLonToUtm(lat, lon, zone);
      return { ...describeVertex(feature, index, names[index]!), e, n };
    }),
    format: 'LS7',
    fundiarioMeta: survey ? survey.fundiarioMeta : describeOrigin(feature),
    prefilledInfo: {
      ...prefillPropertyInfo(feature.sanitizedProperties, name, areaHa),
      ...survey?.prefilledInfo,
    },
    importedSigef: survey?.importedSigef,
    boundaries: survey?.boundaries,
    preserveVertexNames,
  };
}

function requireOutline({ id, geometry }: PublicFeature): LonLatRing {
  const outer = getMainPolygonRings(geometry)?.[0];
  if (!outer) throw new Error(`Feição "${id}" não possui geometria vetorial válida para criar projeto.`);
  const ring = dropClosingPosition(outer);
  if (ring.length < 3) throw new Error(`Feição "${id}" tem menos de 3 vértices no anel externo.`);
  return ring;
}

/** All but its place: as it was surveyed, or as one that nobody measured. */
function describeVertex(feature: PublicFeature, index: number, name: string): Omit<SurveyPoint, 'e' | 'n'> {
  const source = sourceOfVertices(feature);
  const surveyed = feature.survey?.points[index];
  if (surveyed) return { ...surveyed, source: surveyed.source ?? source };
  return {
    id: `pub_${feature.id}_${index}`,
    name,
    h: feature.heights?.[index] ?? 0,
    solution: 'Autônomo',
    pdop: 0,
    hrms: 0,
    vrms: 0,
    source,
  };
}

/** What the vertices are called, and whether documents have to keep these names. */
function nameVertices({ survey, properties, sourceId }: PublicFeature, count: number) {
  const given = findVertexNames(properties, count);
  const preserveVertexNames = survey
    ? survey.preserveVertexNames
    : given !== undefined || /sigef|incra|snci/i.test(sourceId);
  const numberVertex = (_: unknown, index: number) =>
    preserveVertexNames ? `V-${String(index + 1).padStart(3, '0')}` : `P${index + 1}`;
  return { preserveVertexNames, names: given ?? Array.from({ length: count }, numberVertex) };
}

/** Files that the user brings onto the map are his; what a registry publishes was copied from there. */
const sourceOfVertices = ({ sourceId }: PublicFeature): VertexSource =>
  sourceId.startsWith('imported-') ? 'file' : 'registry';

/** The main outline to draw on, with what is known of its vertices; empty without one. */
export function outlineOfFeature(feature: PublicFeature): RingVertex[] {
  const ring = dropClosingPosition(getMainPolygonRings(feature.geometry)?.[0] ?? []);
  const names = findVertexNames(feature.properties, ring.length);
  const source = sourceOfVertices(feature);
  return ring.map(([lon, lat], index) => {
    const surveyed = feature.survey?.points[index];
    return {
      lat,
      lon,
      source,
      ...(names && { name: names[index] }),
      ...(feature.heights?.[index] && { h: feature.heights[index] }),
      ...(surveyed && describeCorner(surveyed)),
      ...(feature.zone && { zone: feature.zone }),
    };
  });
}

export function dropClosingPosition(ring: LonLatRing): LonLatRing {
  const [first, last] = [ring[0], ring.at(-1)];
  const isClosed = ring.length >= 2 && first![0] === last![0] && first![1] === last![1];
  return isClosed ? ring.slice(0, -1) : ring;
}

/** The first list of names with exactly one for each vertex. */
function findVertexNames(attributes: Attributes, vertexCount: number): string[] | undefined {
  for (const [key, value] of Object.entries(attributes)) {
    if (!vertexNameKeys.has(key.toLowerCase()) || !Array.isArray(value)) continue;
    const names = value.map((name) => String(name ?? '').trim());
    if (names.length === vertexCount && names.every(Boolean)) return names;
  }
  return undefined;
}

function trimmedTextOrNone(value: unknown): string | undefined {
  return (typeof value === 'string' && value.trim()) || undefined;
}

/** The first attribute that is present decides, even when it says nothing. */
function readText(attributes: Attributes, ...keys: string[]): string | undefined {
  const known = nameInLowerCase(attributes);
  return trimmedTextOrNone(keys.map((key) => known[key]).find((value) => value != null));
}

function describeOrigin(feature: PublicFeature): FundiarioMeta {
  const { sourceId, sourceLabel, confidenceLevel, sanitizedProperties: shown } = feature;
  return {
    sourceId,
    sourceLabel,
    confidenceLevel,
    origin: nameOrigin(sourceId),
    codImovel: readText(shown, 'cod_imovel', 'codigo_imo', 'parcela_co'),
    numCertif: readText(shown, 'num_certif'),
    numProces: readText(shown, 'num_proces', 'num_processo'),
    dataCertif: readText(shown, 'data_certif', 'data_certi', 'data_aprov'),
    areaFonte: feature.areaHa,
    fetchedAt: feature.fetchedAt,
  };
}

function nameOrigin(sourceId: string): string {
  if (sourceId.startsWith('sigef-')) return 'SIGEF_SNCI_PUBLIC_GEOMETRY';
  if (sourceId === 'imported-vector') return 'IMPORTED_PUBLIC_LAYER';
  return sourceId === 'car-area-imovel' ? 'CAR_STATIC_VECTOR' : 'PUBLIC_GEOMETRY';
}

/** What the public attributes already tell of the property. */
export function prefillPropertyInfo(
  shown: Attributes,
  projectName: string,
  areaHa: number | undefined,
): Partial<PropertyInfo> {
  const info: Partial<PropertyInfo> = { nomeImovel: projectName };
  // The number of INCRA's certification is no number of the registry office.
  const matricula = readText(shown, 'registro_m');
  if (matricula) info.matricula = matricula;
  const uf = readText(shown, 'uf', 'estado', 'uf_municip');
  if (uf && /^[a-z]{2}$/i.test(uf)) info.uf = uf.toUpperCase();
  const municipio = readText(shown, 'municipio', 'nom_municipio', 'munic');
  if (municipio && !/^\d+$/.test(municipio)) info.municipio = municipio;
  if (areaHa && areaHa > 0) info.areaDeclared = `${areaFormat.format(areaHa)} ha`;
  return info;
}

const areaFormat = new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 4 });
