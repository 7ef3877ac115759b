import { getMainPolygonRings } from '../../core/earth/featureGeometry';
import type { LonLatRing, PublicFeature } from '../../core/earth/publicFeature';
import { openRing } from '../../core/geometry/ring';
import { zoneOfRing } from '../../core/geometry/ringMeasures';
import { geometryAreaM2, squareMetresToHectares } from '../../core/geometry/trapezoids';
import type { FundiarioMeta, ParsedData, PropertyInfo, SurveyPoint } from '../../core/records';
import { latLonToUtm } from '../../core/systems/utmCoordinates';
import { type Attributes, formatStatedNumber, nameInLowerCase, trimmedTextOrNone } from '../attributes';
import { findLeftOut, findVertexNames, sourceOfVertices } from './featureOutline';
import { titleOfFeature } from './featureTexts';

/**
 * The survey of a new project over the feature's main polygon. Throws when the feature has none.
 * Every vertex lies in the UTM zone of the survey that it comes from, or else in that of a drawn area.
 */
export function buildImportFromFeature(feature: PublicFeature): ParsedData {
  const ring = requireOutline(feature);
  const zone = feature.zone ?? zoneOfRing(ring.map(([lon, lat]) => ({ lat, lon })))!;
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
  const ring = openRing(outer);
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

/** Where the outline of a new project comes from. */
export function describeOrigin(feature: PublicFeature): FundiarioMeta {
  const { sourceId, sourceLabel, confidenceLevel, sanitizedProperties: shown } = feature;
  const { partCount, holeCount } = findLeftOut(feature);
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
    isWhole: partCount === 1 && holeCount === 0,
    wholeHa: squareMetresToHectares(geometryAreaM2(feature.geometry)),
  };
}

function nameOrigin(sourceId: string): string {
  if (sourceId.startsWith('sigef-')) return 'SIGEF_SNCI_PUBLIC_GEOMETRY';
  if (sourceId === 'imported-vector') return 'IMPORTED_PUBLIC_LAYER';
  return sourceId === 'car-area-imovel' ? 'CAR_STATIC_VECTOR' : 'PUBLIC_GEOMETRY';
}

/** The first attribute that is present decides, even when it says nothing. */
function readText(attributes: Attributes, ...keys: string[]): string | undefined {
  const known = nameInLowerCase(attributes);
  const value = keys.map((key) => known[key]).find((one) => one != null);
  return trimmedTextOrNone(value);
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
  if (areaHa && areaHa > 0) info.areaDeclared = `${formatStatedNumber(areaHa)} ha`;
  return info;
}
