import { nameUtmSystem } from './systemText';

/** UTM in the datums of Brazil by EPSG code, withdrawn ones too: first and last code, zone of the first. */
const utmCodes = [
  { first: 31965, last: 31976, zone: 11, hemisphere: 'N', datum: 'SIRGAS 2000' },
  { first: 6210, last: 6211, zone: 23, hemisphere: 'N', datum: 'SIRGAS 2000' },
  { first: 31977, last: 31985, zone: 17, hemisphere: 'S', datum: 'SIRGAS 2000' },
  { first: 32601, last: 32660, zone: 1, hemisphere: 'N', datum: 'WGS 84' },
  { first: 32701, last: 32760, zone: 1, hemisphere: 'S', datum: 'WGS 84' },
  { first: 29168, last: 29172, zone: 18, hemisphere: 'N', datum: 'SAD 69' },
  { first: 29118, last: 29122, zone: 18, hemisphere: 'N', datum: 'SAD 69' },
  { first: 29187, last: 29195, zone: 17, hemisphere: 'S', datum: 'SAD 69' },
  { first: 29177, last: 29185, zone: 17, hemisphere: 'S', datum: 'SAD 69' },
  { first: 5875, last: 5877, zone: 18, hemisphere: 'S', datum: 'SAD 69' },
  { first: 5531, last: 5535, zone: 21, hemisphere: 'S', datum: 'SAD 69' },
  { first: 5858, last: 5858, zone: 22, hemisphere: 'S', datum: 'SAD 69' },
  { first: 22521, last: 22525, zone: 21, hemisphere: 'S', datum: 'Córrego Alegre' },
] as const;

/** The text of a plane system that other programs name by its EPSG code. */
export function nameEpsgSystem(code: number): string | undefined {
  const row = utmCodes.find(({ first, last }) => code >= first && code <= last);
  return row && nameUtmSystem(row.datum, `${row.zone + code - row.first}${row.hemisphere}`);
}
