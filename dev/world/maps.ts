/*
 * Ties each map server's path and layer name to a set of records and the colour they are painted
 * in. The records come ready from other modules or are reshaped here once, at load, into a
 * geometry, its box and the attributes to report. `serveMaps` turns each table into a function
 * that answers requests. `ibama` stands before one of these: it sends a single path to the
 * attribute search and passes the rest on, with both ways reading the same embargo records.
 */
import { queryArcgis } from './arcgisQuery.ts';
import { municipality } from './layout.ts';
import { boundary, neighbourMunicipalities, ways } from './municipality.ts';
import {
  carRecords,
  embargoRecords,
  indigenousLandRecords,
  parcelRecords,
  protectedAreaRecords,
} from './records.ts';
import type { Ask } from './service.ts';
import { areas, lines, serveMaps } from './wms.ts';

/** The government's map servers: pictures and attributes of the same places that the published data has. */

const municipalityRecords = [{ ...boundary, ...municipality }, ...neighbourMunicipalities].map(
  ({ ring, box, name, code }) => ({
    ring,
    box,
    properties: { cd_mun: code, nm_mun: name, sigla_uf: municipality.uf },
  }),
);
/**
 * Roads and tracks share `ways` with the streams and are left out here.
 */
const streamRecords = ways
  .filter(({ kind }) => kind === 'stream')
  .map(({ line, box, name }) => ({ line, box, properties: { noriocomp: name } }));

export const car = serveMaps({
  '/geoserver/wms': { 'SICAR:AREA_IMOVEL': areas(carRecords, [34, 197, 94]) },
});

export const sigef = serveMaps({
  '/geo/wms/': { 'sigef:parcela_certificada': areas(parcelRecords, [249, 115, 22]) },
});

/**
 * Neighbours are on this layer too, under the same `uf` as the municipality itself.
 */
export const ibgeMaps = serveMaps({
  '/geoserver/wms': { 'CGEO:municipio_2022': areas(municipalityRecords, [139, 92, 246]) },
});

export const ana = serveMaps({
  '/geo/wms': { 'snirh:trecho_drenagem': lines(streamRecords, [14, 165, 233]) },
});

export const inde = serveMaps({
  '/geoserver/ICMBio/wms': { 'ICMBio:limiteucsfederais_a': areas(protectedAreaRecords, [13, 148, 136]) },
});

export const funai = serveMaps({
  '/geoserver/ows': { 'CMR-PUBLICO:lim_terra_indigena_a': areas(indigenousLandRecords, [180, 83, 9]) },
});

/**
 * The layer's name is the number 0, which as an object key becomes the text '0'.
 */
const embargoMaps = serveMaps({
  '/server/services/SISCOM/embargos_a/MapServer/WMSServer': { 0: areas(embargoRecords, [220, 38, 38]) },
});

/** Embargoed areas, which can also be searched. */
export const ibama = (ask: Ask) =>
  ask.path === '/server/rest/services/SISCOM/embargos_a/FeatureServer/8/query'
    ? queryArcgis(embargoRecords, ask.query)
    : embargoMaps(ask);
