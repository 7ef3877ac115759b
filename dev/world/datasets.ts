/*
 * Gathers the records of the generated world into layers and files them by folder name, all once
 * at load. Areas keep their full properties and gain a polygon through listAreas(), whereas
 * boundaries, water, ways and localities go through listNames(), which passes on nothing but the
 * name. The finished records go to buildLayer() with an id and a title, and for some layers with
 * notes on how far they can be relied on.
 */
import type { LonLatBox } from '../../src/core/records';

import { municipality } from './layout.ts';
import type { IndexedFields } from './lookUpIndex.ts';
import { boundary, neighbourMunicipalities, river, townCentre, villages, ways } from './municipality.ts';
import type { Position } from './plane.ts';
import { buildLayer, type Layer, type PublishedRecord } from './publishedLayer.ts';
import {
  type AreaRecord,
  carRecords,
  clearingRecords,
  embargoRecords,
  glebaRecords,
  indigenousLandRecords,
  oldCertificateRecords,
  parcelRecords,
  protectedAreaRecords,
  settlementRecords,
} from './records.ts';
import type { Geometry } from './service.ts';

/** Layers that are published together. */
export interface Dataset {
  /**
   * The id of a layer, the first argument of buildLayer(), is also its key under indexed.codes.
   * The two have to change together: 'car-area-imovel' stands in both places.
   */
  layers: Layer[];
  /** Only datasets with one have a look-up index. */
  indexed?: IndexedFields;
}

/**
 * GeoJSON wants a list of rings with the outer one first. This list holds a single ring, so no
 * polygon has a hole, and the ring must come in closed, because nothing here closes it.
 */
const polygonOf = ({ ring }: { ring: Position[] }): Geometry => ({ type: 'Polygon', coordinates: [ring] });

/**
 * Box and properties pass through unchanged for each record, and so does the ring, which then
 * stands beside the geometry made from it.
 */
const listAreas = (records: AreaRecord[]) =>
  records.map((record): PublishedRecord => ({ ...record, geometry: polygonOf(record) }));

/** Places of which only the name is told. */
const listNames = <Place extends { name?: string; box: LonLatBox }>(
  places: Place[],
  geometryOf: (place: Place) => Geometry,
) =>
  places.map(
    (place): PublishedRecord => ({
      box: place.box,
      properties: { nome: place.name },
      geometry: geometryOf(place),
    }),
  );

/**
 * Streams make one layer, roads and tracks share another. A way of a kind that no call names is
 * published nowhere.
 */
const listWays = (kinds: string[]) =>
  listNames(
    ways.filter(({ kind }) => kinds.includes(kind)),
    ({ line }) => ({ type: 'LineString', coordinates: line }),
  );

/**
 * A point has no extent, but listNames() needs a box, so the position is written twice: [-48.5,
 * -2.5] gives [-48.5, -2.5, -48.5, -2.5], whose west equals its east and whose south equals its
 * north. The town comes first and bears the name of the municipality.
 */
const localities = [{ name: municipality.name, position: townCentre }, ...villages].map(
  ({ name, position }) => ({ name, position, box: [...position, ...position] satisfies LonLatBox }),
);

/** By the name of the folder that each is published in. */
export const datasets: Readonly<Record<string, Dataset>> = {
  car: {
    layers: [
      buildLayer('car-area-imovel', 'CAR — Imóvel rural', listAreas(carRecords), {
        confidenceLevel: 'declaratory',
        usableAsProject: true,
        warning: 'Cadastro declaratório. Não substitui levantamento GNSS/RTK.',
      }),
    ],
    indexed: {
      codes: { 'car-area-imovel': ['cod_imovel'] },
      names: ['nome_imovel'],
    },
  },
  sigef: {
    layers: [
      buildLayer('sigef-parcela', 'SIGEF — Parcela certificada', listAreas(parcelRecords), {
        confidenceLevel: 'certified',
        usableAsProject: true,
        warning: 'Parcela certificada. Confira a situação atual no SIGEF.',
      }),
      buildLayer('sigef-snci', 'SNCI — Imóvel certificado', listAreas(oldCertificateRecords), {
        confidenceLevel: 'certified',
        usableAsProject: true,
        warning: 'Certificação anterior ao SIGEF. Confira a situação atual.',
      }),
      buildLayer('sigef-assentamento', 'INCRA — Projeto de assentamento', listAreas(settlementRecords)),
    ],
    indexed: {
      codes: {
        'sigef-parcela': ['parcela_co', 'art', 'codigo_imo', 'registro_m'],
        'sigef-snci': ['cod_imovel', 'num_certif', 'num_proces'],
        'sigef-assentamento': ['cd_sipra'],
      },
      names: ['nome_area', 'nome_imove', 'nome_proje'],
    },
  },
  ambiental: {
    layers: [
      buildLayer('icmbio-uc', 'UC Federal / ICMBio', listAreas(protectedAreaRecords)),
      buildLayer('funai-ti', 'Terra Indígena / FUNAI', listAreas(indigenousLandRecords)),
      buildLayer('ibama-embargo', 'Embargo IBAMA', listAreas(embargoRecords)),
      buildLayer('prodes-desmatamento', 'PRODES — Desmatamento', listAreas(clearingRecords)),
    ],
  },
  iterpa: {
    layers: [buildLayer('iterpa-glebas', 'ITERPA — Glebas estaduais', listAreas(glebaRecords))],
    indexed: { codes: { 'iterpa-glebas': ['processo'] }, names: ['nome'] },
  },
  basemap: {
    layers: [
      buildLayer(
        'basemap-limites',
        'Limites municipais',
        listNames([{ ...boundary, name: municipality.name }, ...neighbourMunicipalities], polygonOf),
      ),
      buildLayer('basemap-massa-dagua', "Massas d'água", listNames([river], polygonOf)),
      buildLayer('basemap-hidro', 'Hidrografia', listWays(['stream'])),
      buildLayer('basemap-vias', 'Vias', listWays(['road', 'track'])),
      buildLayer(
        'basemap-localidades',
        'Localidades',
        listNames(localities, ({ position }) => ({ type: 'Point', coordinates: position })),
      ),
    ],
  },
};
