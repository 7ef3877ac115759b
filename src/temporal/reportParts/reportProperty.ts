import type { PublicFeature } from '../../core/publicFeature';
import { titleOfFeature } from '../../registries/featureTexts';

/** What a property is called, on the screen as in the reports. */

export type Attributes = Record<string, unknown>;

export interface ReportProperty {
  code: string;
  label: string;
  municipio: string;
  uf: string;
  /** Where the perimeter comes from. */
  sourceLabel: string;
}

/** On one line: registries keep the breaks that somebody typed. */
export function firstNonEmptyProperty(
  properties: Attributes | null | undefined,
  keys: readonly string[],
): string {
  const read = (key: string) =>
    String(properties?.[key] ?? '')
      .replace(/\s+/g, ' ')
      .trim();
  return keys.map(read).find(Boolean) ?? '';
}

/** How INCRA's parcels, old certificates and settlements, conservation units and indigenous lands call their name. */
const otherNames = ['nome_area', 'nome_imove', 'nome_proje', 'nomeuc', 'no_ti'];

/** A survey or an area of a file: no registry says anything of it, whatever its attributes are called. */
export const isBroughtAlong = ({ sourceId }: Pick<PublicFeature, 'sourceId'>) =>
  sourceId === 'imported-survey' || sourceId === 'imported-vector';

/** The property of a feature, by whichever attributes its source has. */
export function identifyProperty(feature: PublicFeature): ReportProperty {
  const { properties, sourceLabel } = feature;
  const read = (...keys: string[]) => firstNonEmptyProperty(properties, keys);
  const code = read('cod_imovel', 'Código do imóvel', 'codigo_imovel', 'parcela_co', 'cd_sipra');
  // Some registries write numbers in the place of municipality and state.
  const readPlace = (...keys: string[]) =>
    keys.map((key) => read(key)).find((text) => text && !/^\d+$/.test(text)) ?? '';
  const isUsers = isBroughtAlong(feature);
  // Its own name as on its card, else that of its project or file, which says nothing of where it comes from.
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
    // Nobody needs to have measured what somebody brought along.
    sourceLabel: isUsers
      ? read('fonte_perimetro') || 'Perímetro informado pelo usuário'
      : (sourceLabel ?? ''),
  };
}

const carCode = /^[a-z]{2}-\d{7}-[0-9a-f]{16,}$/i;

/** A registry code is no name. */
export function nameReportProperty({ label, code, municipio, uf }: ReportProperty): string {
  const isName = label !== '' && label !== code && !carCode.test(label.trim());
  if (isName) return label;
  return municipio ? `Imóvel Rural — ${municipio}${uf && `/${uf}`}` : 'Imóvel Rural';
}
