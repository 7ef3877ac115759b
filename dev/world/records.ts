/*
 * Turns the properties and the areas of the municipality into registry records, with the column
 * names that each register uses. The lists are built once on import, in the order of their
 * sources, and all pass through record, which joins a ring and its box to the attributes. One
 * property can stand in several registers: carRecords takes them all, the certificate lists a
 * part, and values such as incraCode and areaHa come from the same property, so the registers
 * agree with one another.
 */
import type { LonLatBox } from '../../src/core/records';

import type { Area } from './areas.ts';
import { clearings, embargoes } from './clearings.ts';
import { municipality } from './layout.ts';
import { glebas, indigenousLands, protectedAreas, settlementProjects } from './municipality.ts';
import type { Position } from './plane.ts';
import { properties } from './properties.ts';
import type { Attributes } from './service.ts';

/** A place in a registry's layer; every service that has the layer answers from the same ones. */
export interface AreaRecord {
  ring: Position[];
  box: LonLatBox;
  properties: Attributes;
}

/**
 * Renamed to the column's name, so that the records below can use the shorthand.
 */
const { name: municipio, uf } = municipality;

/**
 * Takes just ring and box from the area, so its other fields reach a record only when they are
 * written out as attributes.
 */
const record = ({ ring, box }: Area, attributes: Attributes): AreaRecord => ({
  ring,
  box,
  properties: attributes,
});
/**
 * Turns "2019-03-07" into "07/03/2019".
 */
const brazilianDate = (isoDate: string) => isoDate.split('-').reverse().join('/');
/**
 * A property counts as certified when it has a parcelCode; the others have undefined there.
 */
const certified = properties.filter(({ parcelCode }) => parcelCode);

/** The least piece of land that a family lives on there, by which properties are called small or large. */
const fiscalModuleHa = 55;
/** Some registrations wait for an answer of their owner. */
const isPending = ({ index }: { index: number }) => index % 19 === 7;

/**
 * Every property is declared here, certified or not. mod_fiscal is the area in modules to two
 * decimals: 100 ha / 55 gives 1.82. status and situacao both come from isPending and must tell the
 * same: indexes 7, 26 and 45 are pending.
 */
export const carRecords = properties.map((property) =>
  record(property, {
    cod_imovel: property.carCode,
    nome_imovel: property.name,
    nom_proprietario: property.owner,
    municipio,
    uf,
    area: property.areaHa,
    mod_fiscal: Math.round((property.areaHa / fiscalModuleHa) * 100) / 100,
    tipo_imovel: property.settlement ? 'AST' : 'IRU',
    status: isPending(property) ? 'PE' : 'AT',
    situacao: isPending(property) ? 'Pendente' : 'Ativo',
  }),
);

/**
 * The index is padded to eight digits to keep art at one length and different for each property:
 * 42 gives "1020200000042-" and the state.
 */
export const parcelRecords = certified.map((property) =>
  record(property, {
    parcela_co: property.parcelCode,
    rt: 'XYZ1',
    art: `10202${String(property.index).padStart(8, '0')}-${uf}`,
    situacao_i: 'REGISTRADA',
    codigo_imo: property.incraCode,
    data_submi: property.date,
    data_aprov: property.date,
    status: 'CERTIFICADA',
    nome_area: property.name,
    registro_m: property.registration,
    municipio_: municipio,
    uf_id: uf,
    titular: property.owner,
  }),
);

/**
 * Shares no property with parcelRecords, since an oldCertificate is given only to properties that
 * aren't certified. Dates are written day first here, unlike in the parcels.
 */
export const oldCertificateRecords = properties
  .filter(({ oldCertificate }) => oldCertificate)
  .map((property) =>
    record(property, {
      num_proces: `54100.${String(property.index).padStart(6, '0')}/2008-11`,
      num_certif: property.oldCertificate,
      cod_imovel: property.incraCode,
      nome_imove: property.name,
      data_certi: brazilianDate(property.date),
      qtd_area_p: property.areaHa,
      cod_profis: 'XYZ',
      municipio,
      uf_municip: uf,
    }),
  );

/**
 * The number of families follows from the lots, at 92 in 100: 50 lots give 46 families.
 */
export const settlementRecords = settlementProjects.map((settlement) =>
  record(settlement, {
    cd_sipra: settlement.code,
    nome_proje: settlement.name,
    municipio,
    area_hecta: settlement.areaHa,
    capacidade: settlement.lots,
    num_famili: Math.round(settlement.lots * 0.92),
    fase: 5,
    data_de_cr: `12/05/${settlement.year}`,
    uf,
  }),
);

export const protectedAreaRecords = protectedAreas.map((area) =>
  record(area, {
    nomeuc: area.name.toUpperCase(),
    siglacateg: area.category,
    grupouc: area.group,
    esferaadm: 'federal',
    ufabrang: uf,
    biomas: 'Amazônia',
    areahaalb: area.areaHa,
    criacaoano: area.year,
    criacaoato: area.act,
  }),
);

/**
 * Both dates follow from the one year: 2005 gives 27/10/2005 and 15/03/2007.
 */
export const indigenousLandRecords = indigenousLands.map((land) =>
  record(land, {
    no_ti: land.name,
    no_grupo_etnico: land.people,
    ds_fase_ti: land.phase,
    ds_modalidade: 'Tradicionalmente ocupada',
    sg_uf: uf,
    no_municipio: municipio,
    nu_area_ha: land.areaHa,
    dt_homologada: `27/10/${land.year}`,
    ds_decreto_homologada: land.act,
    dt_regularizada: `15/03/${land.year + 2}`,
  }),
);

/**
 * The embargoed and the cleared area are the same figure, and the description repeats it with two
 * decimals, so 12.5 ha reads "12.50".
 */
export const embargoRecords = embargoes.map((embargo) =>
  record(embargo, {
    num_tad: embargo.number,
    nome_embargado: embargo.name.toUpperCase(),
    municipio: municipio.toUpperCase(),
    uf,
    num_auto_infracao: embargo.fine,
    num_processo: embargo.process,
    des_tipo_bioma: 'Amazônia',
    qtd_area_embargada: embargo.areaHa,
    qtd_area_desmatada: embargo.areaHa,
    des_tad: `Desmatamento de ${embargo.areaHa.toFixed(2)} ha de floresta nativa sem autorização, em ${embargo.year}.`,
  }),
);

/**
 * area_km is in square kilometres, rounded to a hundredth of a hectare: 37.5 ha gives 3750 /
 * 10,000 = 0.375. The satellite changes with the year, 2013 being the first of Landsat-8.
 */
export const clearingRecords = clearings.map((clearing) =>
  record(clearing, {
    uid: 15_000_000 + clearing.index,
    year: clearing.year,
    main_class: 'desmatamento',
    class_name: `d${clearing.year}`,
    area_km: Math.round(clearing.areaHa * 100) / 10_000,
    state: uf,
    image_date: clearing.date,
    satellite: clearing.year < 2013 ? 'Landsat-5' : 'Landsat-8',
  }),
);

/**
 * The name stands in two columns; nome is the one that the look-up index of this layer reads.
 */
export const glebaRecords = glebas.map((gleba) =>
  record(gleba, {
    nome_gleba: gleba.name,
    nome: gleba.name,
    processo: gleba.process,
    municipio,
    uf,
    area_ha: gleba.areaHa,
    situacao: 'Arrecadada',
  }),
);
