import type { PublicFeature } from '../core/earth/publicFeature';
import { prodesYearColor, readProdesYear } from '../core/prodesYears';
import type { DatasetId } from './datasets/datasets';

/** The published dataset that a layer is read from. */
export type LayerBase = Exclude<DatasetId, 'basemap'>;

export interface PublicLayer {
  id: string;
  label: string;
  color: string;
  base: LayerBase;
  /** Below it the layer is neither loaded nor drawn. */
  minZoom: number;
  /** One of its areas, and several. */
  noun: readonly [one: string, many: string];
  /** Its outlines may become a project. */
  isProperty?: boolean;
  /** Attribute that names an area, and what stands before it. */
  namedBy: readonly { attribute: string; after?: string }[];
  /** What the screen writes for the name of an attribute. */
  attributeLabels: Readonly<Record<string, string>>;
}

/** INPE's map of the clearings of each year. */
export const prodesLayerId = 'prodes-desmatamento';

const placeLabels = { municipio: 'Município', uf: 'UF' };
const property = ['imóvel', 'imóveis'] as const;

/**
 * Public layers that the map draws from published data, in the order of the layers panel. Whatever a screen says of
 * one of them stands in its row; what else is asked of the services themselves, in `publicSources`.
 */
export const staticLayerCatalog: readonly PublicLayer[] = [
  {
    id: 'car-area-imovel',
    label: 'CAR — Área do Imóvel',
    color: '#22c55e',
    base: 'car',
    minZoom: 14,
    noun: property,
    isProperty: true,
    namedBy: [{ attribute: 'nome_imovel' }],
    attributeLabels: {
      cod_imovel: 'Código do CAR',
      nome_imovel: 'Nome do imóvel',
      ...placeLabels,
      area: 'Área (ha)',
      mod_fiscal: 'Módulos fiscais',
      tipo_imovel: 'Tipo de imóvel',
      status: 'Situação (código)',
      situacao: 'Situação',
    },
  },
  {
    id: 'sigef-parcela',
    label: 'SIGEF — Parcela',
    color: '#f97316',
    base: 'sigef',
    minZoom: 12,
    noun: property,
    isProperty: true,
    namedBy: [{ attribute: 'nome_area' }],
    attributeLabels: {
      parcela_co: 'Código da parcela',
      nome_area: 'Denominação',
      codigo_imo: 'Código do imóvel (INCRA)',
      registro_m: 'Matrícula',
      art: 'ART',
      status: 'Situação da parcela',
      situacao_i: 'Situação do registro',
      data_submi: 'Envio',
      data_aprov: 'Certificação',
    },
  },
  {
    id: 'sigef-snci',
    label: 'SNCI — Certificado',
    color: '#fb923c',
    base: 'sigef',
    minZoom: 12,
    noun: property,
    isProperty: true,
    namedBy: [{ attribute: 'nome_imove' }],
    attributeLabels: {
      num_certif: 'Nº da certificação',
      num_proces: 'Processo',
      cod_imovel: 'Código do imóvel (INCRA)',
      nome_imove: 'Nome do imóvel',
      data_certi: 'Certificação',
      qtd_area_p: 'Área (ha)',
      cod_profis: 'Credenciado',
      municipio: 'Município',
      uf_municip: 'UF',
    },
  },
  {
    id: 'sigef-assentamento',
    label: 'INCRA — Assentamento',
    color: '#fbbf24',
    base: 'sigef',
    minZoom: 12,
    noun: ['assentamento', 'assentamentos'],
    namedBy: [{ attribute: 'nome_proje' }],
    attributeLabels: {
      cd_sipra: 'Código SIPRA',
      nome_proje: 'Projeto',
      ...placeLabels,
      area_hecta: 'Área (ha)',
      area_calc_: 'Área calculada (ha)',
      fase: 'Fase',
    },
  },
  {
    id: 'icmbio-uc',
    label: 'UC Federal / ICMBio',
    color: '#0d9488',
    base: 'ambiental',
    minZoom: 12,
    noun: ['unidade de conservação', 'unidades de conservação'],
    namedBy: [{ attribute: 'nomeuc' }],
    attributeLabels: {
      nomeuc: 'Unidade de Conservação',
      siglacateg: 'Categoria',
      grupouc: 'Grupo',
      esferaadm: 'Esfera',
      ufabrang: 'UF',
      biomas: 'Bioma',
      areahaalb: 'Área (ha)',
      criacaoano: 'Ano de criação',
      criacaoato: 'Ato de criação',
    },
  },
  {
    id: 'funai-ti',
    label: 'Terra Indígena / FUNAI',
    color: '#b45309',
    base: 'ambiental',
    minZoom: 12,
    noun: ['terra indígena', 'terras indígenas'],
    namedBy: [{ attribute: 'no_ti' }],
    attributeLabels: {
      no_ti: 'Terra Indígena',
      no_grupo_etnico: 'Etnia',
      ds_fase_ti: 'Fase',
      ds_modalidade: 'Modalidade',
      sg_uf: 'UF',
      no_municipio: 'Municípios',
      nu_area_ha: 'Área (ha)',
      dt_homologada: 'Homologação',
      ds_decreto_homologada: 'Decreto de homologação',
      dt_regularizada: 'Regularização',
    },
  },
  {
    id: 'ibama-embargo',
    label: 'Embargo IBAMA',
    color: '#dc2626',
    base: 'ambiental',
    minZoom: 12,
    noun: ['embargo', 'embargos'],
    namedBy: [{ attribute: 'num_tad', after: 'Embargo TAD' }],
    attributeLabels: {
      num_tad: 'Termo de Embargo (TAD)',
      nome_embargado: 'Embargado',
      ...placeLabels,
      num_auto_infracao: 'Auto de Infração',
      num_processo: 'Processo',
      des_tipo_bioma: 'Bioma',
      qtd_area_embargada: 'Área embargada (ha)',
      qtd_area_desmatada: 'Área desmatada (ha)',
      des_tad: 'Descrição',
    },
  },
  {
    id: prodesLayerId,
    label: 'PRODES — Desmatamento',
    color: '#e11d48',
    base: 'ambiental',
    minZoom: 13,
    noun: ['desmatamento', 'desmatamentos'],
    namedBy: [{ attribute: 'year', after: 'Desmatamento de' }],
    attributeLabels: {
      year: 'Ano do desmatamento',
      main_class: 'Classe',
      area_km: 'Área (km²)',
      state: 'UF',
      image_date: 'Data da imagem',
      satellite: 'Satélite',
    },
  },
  {
    id: 'iterpa-glebas',
    label: 'Glebas Estaduais / PA',
    color: '#d946ef',
    base: 'iterpa',
    minZoom: 12,
    noun: ['gleba', 'glebas'],
    namedBy: [{ attribute: 'nome_gleba' }, { attribute: 'nome' }],
    attributeLabels: {
      nome_gleba: 'Gleba',
      nome: 'Denominação',
      processo: 'Processo',
      ...placeLabels,
      area_ha: 'Área (ha)',
      situacao: 'Situação',
    },
  },
];

/** More of one layer than this are neither handed over nor drawn. */
export const maxFeaturesInView = 1500;

export function findPublicLayer(id: string): PublicLayer | undefined {
  return staticLayerCatalog.find((layer) => layer.id === id);
}

/** What covers whole regions lies at the bottom: a tap takes the topmost, and must reach what lies within. */
const fromBottom = [
  'iterpa-glebas',
  'funai-ti',
  'icmbio-uc',
  'sigef-assentamento',
  'car-area-imovel',
  'sigef-snci',
  'sigef-parcela',
  prodesLayerId,
  'ibama-embargo',
];

/** As they lie over each other on the map, the lowest first. */
export const layersFromBottom: readonly PublicLayer[] = fromBottom.map((id) => findPublicLayer(id)!);

/** A clearing has the colour of its year, any other area that of its layer; none for what is of no public layer. */
export function findLayerColor({
  sourceId,
  properties,
}: Pick<PublicFeature, 'sourceId' | 'properties'>): string | undefined {
  if (sourceId === prodesLayerId) return prodesYearColor(readProdesYear(properties));
  return findPublicLayer(sourceId)?.color;
}
