import type { PublicFeature } from '../../core/earth/publicFeature';
import { formatReportHa } from '../../core/format/formatHectares';
import { type Attributes, findText, readStatedHectares } from '../../registries/attributes';
import { titleOfFeature } from '../../registries/card/featureTexts';

/** The name, code, place and declared area of a property, on the screen as in the reports. */

export interface ReportProperty {
  code: string;
  label: string;
  municipio: string;
  uf: string;
  /** The source of the perimeter. */
  sourceLabel: string;
}

/** The first of these attributes that has a text; empty when none has. */
export function firstNonEmptyProperty(
  properties: Attributes | null | undefined,
  keys: readonly string[],
): string {
  return findText(properties ?? {}, keys) ?? '';
}

/** The attributes that hold the name in the data of INCRA, of conservation units and of indigenous lands. */
const otherNames = ['nome_area', 'nome_imove', 'nome_proje', 'nomeuc', 'no_ti'];

/** Whether a feature comes from the user's own survey or file. Its attributes then are no statement of a registry. */
export const isBroughtAlong = ({ sourceId }: Pick<PublicFeature, 'sourceId'>) =>
  sourceId === 'imported-survey' || sourceId === 'imported-vector';

/** Reads name, code and place of a property from the attributes, which differ from source to source. */
export function identifyProperty(feature: PublicFeature): ReportProperty {
  const { properties, sourceLabel } = feature;
  const read = (...keys: string[]) => firstNonEmptyProperty(properties, keys);
  const code = read('cod_imovel', 'Código do imóvel', 'codigo_imovel', 'parcela_co', 'cd_sipra');
  // Some registries write numbers in the place of municipality and state.
  const readPlace = (...keys: string[]) =>
    keys.map((key) => read(key)).find((text) => text && !/^\d+$/.test(text)) ?? '';
  const isUsers = isBroughtAlong(feature);
  // The user's own feature is named as on its card, unless that only repeats the name of its project or file.
  const cardName = isUsers ? titleOfFeature(feature) : '';
  const ownName = cardName === sourceLabel ? '' : cardName;
  return {
    code,
    label:
      ownName ||
      read('Nome do imóvel', 'nom_imovel', 'nome_imovel', 'nome', 'Imóvel', ...otherNames, 'proprietario') ||
      cardName ||
      code ||
      'Imóvel sem identificação',
    municipio: readPlace('Município', 'municipio', 'nom_municipio', 'municipio_', 'no_municipio'),
    uf:
      readPlace('UF', 'uf', 'sigla_uf', 'estado', 'uf_id', 'uf_municip', 'sg_uf') ||
      (carCode.test(code) ? code.slice(0, 2).toUpperCase() : ''),
    // Not "surveyed": the outline of a file may have been drawn by anybody.
    sourceLabel: isUsers
      ? read('fonte_perimetro') || 'Perímetro informado pelo usuário'
      : (sourceLabel ?? ''),
  };
}

const carCode = /^[a-z]{2}-\d{7}-[0-9a-f]{16,}$/i;

/** The name to print. Without a real one, as when a registry gives only a code, the municipality stands for it. */
export function nameReportProperty({ label, code, municipio, uf }: ReportProperty): string {
  const isName = label !== '' && label !== code && !carCode.test(label.trim());
  if (isName) return label;
  return municipio ? `Imóvel Rural — ${municipio}${uf && `/${uf}`}` : 'Imóvel Rural';
}

const declaredAreaKeys = ['num_area', 'Área (ha)', 'area_ha', 'AREA_HA', 'area', 'Área do imóvel (ha)'];

export function readDeclaredAreaHa(properties: Attributes | null | undefined): number | null {
  const areas = declaredAreaKeys.map((key) => readStatedHectares(properties?.[key]));
  return areas.find((area) => area !== undefined) ?? null;
}

interface PropertyAreas {
  /** As the reports measure it. */
  propertyAreaHa: number;
  declaredAreaHa: number | null;
}

/** Explains the property's area when the registry declares another one; empty when both agree. */
export function describeMeasuredArea({ propertyAreaHa, declaredAreaHa }: PropertyAreas): string {
  if (!declaredAreaHa) return '';
  const measured = formatReportHa(propertyAreaHa);
  const declared = formatReportHa(declaredAreaHa);
  if (measured === declared) return '';
  return `O perímetro, medido do mesmo modo, tem ${measured} ha; o cadastro declara ${declared} ha. Os percentuais referem-se à área medida.`;
}
