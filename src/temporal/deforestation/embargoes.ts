import type { LonLatRing } from '../../core/earth/publicFeature';
import { type ClipIndex, clipToIndex, makeDisjoint, piecesToLonLatRings } from '../../core/geometry/pieces';
import { polygonRings } from '../../core/geometry/polygonRings';
import { piecesAreaM2, squareMetresToHectares } from '../../core/geometry/trapezoids';
import { readStatedHectares } from '../../registries/attributes';
import { firstNonEmptyProperty } from '../reportParts/reportProperty';
import type { ProdesFeature } from './prodesPolygons';

export interface EmbargoRow {
  tad: string;
  embargado: string;
  municipio: string;
  uf: string;
  autoInfracao: string;
  processo: string;
  bioma: string;
  descricao: string;
  areaHaNoImovel: number;
  /** 0 when nobody states it. */
  areaHaTotal: number;
}

/** The embargoes on a property. */
export interface EmbargoAnalysis {
  /** The largest on the property first. */
  embargos: EmbargoRow[];
  /** The area under at least one embargo; the same ground is often embargoed more than once. */
  embargoAreaHa: number;
  clippedEmbargo: LonLatRing[];
  /** Whole polygons, which the maps clip themselves. */
  mapEmbargoFeatures: { rings: LonLatRing[] }[];
}

/** An embargo counts however little of the property it takes. */
const leastEmbargoedM2 = 1;

export function analyzeEmbargoes(features: readonly ProdesFeature[], index: ClipIndex): EmbargoAnalysis {
  const onProperty = features
    .map((feature) => ({ feature, ...clipToIndex(feature.geometry, index) }))
    .filter(({ areaM2 }) => areaM2 >= leastEmbargoedM2);
  const pieces = onProperty.flatMap((clipped) => clipped.pieces);
  return {
    embargos: onProperty
      .map(({ feature, areaM2 }) => readEmbargo(feature, squareMetresToHectares(areaM2)))
      .sort((a, b) => b.areaHaNoImovel - a.areaHaNoImovel),
    embargoAreaHa: squareMetresToHectares(piecesAreaM2(makeDisjoint(pieces))),
    clippedEmbargo: piecesToLonLatRings(pieces, index.proj),
    mapEmbargoFeatures: onProperty.map(({ feature }) => ({ rings: polygonRings(feature.geometry) })),
  };
}

/** Reads an embargo in the program's own data or in IBAMA's, whose attributes are called otherwise. */
function readEmbargo({ properties, areaHa }: ProdesFeature, areaHaNoImovel: number): EmbargoRow {
  const read = (...keys: string[]) => firstNonEmptyProperty(properties, keys);
  const stated = readStatedHectares(properties['Área embargada (ha)'] ?? properties.qtd_area_embargada);
  return {
    tad: read('Termo de Embargo (TAD)', 'num_tad'),
    embargado: read('Embargado', 'nome_embargado'),
    municipio: read('Município', 'municipio'),
    uf: read('UF', 'uf'),
    autoInfracao: read('Auto de Infração', 'num_auto_infracao'),
    processo: read('Processo', 'num_processo'),
    bioma: read('Bioma', 'des_tipo_bioma'),
    descricao: read('Descrição', 'des_tad'),
    areaHaNoImovel,
    areaHaTotal: areaHa ?? stated ?? 0,
  };
}
