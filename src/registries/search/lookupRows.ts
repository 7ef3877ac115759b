import { findText } from '../attributes';
import type { DatasetId } from '../datasets/datasets';
import type { GeoJsonFeature } from '../datasets/publishedFiles';
import type { LookupEntry } from '../offline/offlineRecords';
import { compactCode } from './searchText';

interface LookupFields {
  codes: readonly string[];
  names: readonly string[];
}

/** The layers whose properties are found without a network, with the attributes that name them. */
const lookupFieldsByLayer = {
  'car-area-imovel': {
    codes: ['cod_imovel', 'codigo_imovel'],
    names: ['nome_imovel', 'nome_imove', 'nom_imovel'],
  },
  'sigef-parcela': { codes: ['parcela_co', 'art', 'codigo_imo', 'registro_m'], names: ['nome_area'] },
  'sigef-snci': { codes: ['cod_imovel', 'num_certif', 'num_proces'], names: ['nome_imove'] },
} satisfies Record<string, LookupFields>;
const lookupMunicipalityFields = ['municipio', 'municipio_', 'nom_municipio', 'munic', 'nome_munic'];
const lookupUfFields = ['uf', 'estado', 'uf_id', 'uf_municip'];

/** The attributes that hold a property's codes, in any layer of the dataset. */
export const searchedCodeKeys = {
  car: lookupFieldsByLayer['car-area-imovel'].codes,
  sigef: [
    ...lookupFieldsByLayer['sigef-parcela'].codes,
    ...lookupFieldsByLayer['sigef-snci'].codes,
    // Packages have no row for it.
    'cd_sipra',
  ],
};

/** The rows by which the features of a file are found; none for a layer that isn't searched. */
export function buildLookupRows(
  baseId: DatasetId,
  layerId: string,
  chunkId: string,
  features: readonly GeoJsonFeature[],
): LookupEntry[] {
  const fields = (lookupFieldsByLayer as Readonly<Record<string, LookupFields>>)[layerId];
  if (!fields) return [];
  return features.flatMap(({ properties }, featureIndex) => {
    const attributes = properties ?? {};
    const codes = new Set(fields.codes.map((key) => compactCode(String(attributes[key] ?? ''))));
    codes.delete('');
    const place = {
      baseId,
      layerId,
      chunkId,
      featureIndex,
      nome: findText(attributes, fields.names)?.slice(0, 60),
      municipio: findText(attributes, lookupMunicipalityFields)?.slice(0, 40),
      uf: findText(attributes, lookupUfFields)?.slice(0, 12),
    };
    return [...codes].map((code) => ({ code, ...place }));
  });
}
