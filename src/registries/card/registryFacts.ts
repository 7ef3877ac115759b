/*
 * Turns a public feature's attributes into the origin record of a project and the first entries of
 * its property form. Both read through one helper that takes alternative attribute names in order.
 * What can't be read is left undefined in the record and absent from the form.
 */
import { geometryAreaM2, squareMetresToHectares } from '../../core/geometry/trapezoids';
import type { PublicFeature } from '../../core/publicFeature';
import type { FundiarioMeta, PropertyInfo } from '../../core/records';
import { type Attributes, formatStatedNumber, nameInLowerCase } from '../attributes';
import { findLeftOut } from './leftOut';

/** The first attribute that is present decides, even when it says nothing. */
function readText(attributes: Attributes, ...keys: string[]): string | undefined {
  const known = nameInLowerCase(attributes);
  // A number counts as present but yields no text: with uf 15 and estado 'PA' the result is
  // undefined, not 'PA'.
  const value = keys.map((key) => known[key]).find((one) => one != null);
  return (typeof value === 'string' && value.trim()) || undefined;
}

/** Where the outline of a new project comes from. */
export function describeOrigin(feature: PublicFeature): FundiarioMeta {
  const { sourceId, sourceLabel, confidenceLevel, sanitizedProperties: shown } = feature;
  const { partCount, holeCount } = findLeftOut(feature);
  // The stated area and the one computed from the geometry are kept side by side, since they may
  // differ.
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

/**
 * The prefix covers a whole family of ids, while the others must match exactly; an unknown id
 * falls through to the general origin.
 */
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
  // 'pa' becomes 'PA', but 'Pará' is dropped.
  if (uf && /^[a-z]{2}$/i.test(uf)) info.uf = uf.toUpperCase();
  const municipio = readText(shown, 'municipio', 'nom_municipio', 'munic');
  // Digits alone are no name to show, so '123' leaves the field absent.
  if (municipio && !/^\d+$/.test(municipio)) info.municipio = municipio;
  // Undefined, zero, negative and NaN areas all fail here.
  if (areaHa && areaHa > 0) info.areaDeclared = `${formatStatedNumber(areaHa)} ha`;
  return info;
}
