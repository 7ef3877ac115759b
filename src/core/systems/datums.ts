/**
 * Datums that lie tens or hundreds of metres beside SIRGAS 2000: ellipsoid and shift. WGS 84 agrees with it. IBGE's shift
 * of SAD 69 is in force since 2005.
 */
export const shiftedDatums: Record<string, string> = {
  'SAD 69': '+ellps=aust_SA +towgs84=-67.35,3.88,-38.22,0,0,0,0',
  'Córrego Alegre': '+ellps=intl +towgs84=-206.05,168.28,-3.82,0,0,0,0',
};

/** The datums that forms offer. */
export const offeredDatums: readonly string[] = ['SIRGAS 2000', 'WGS 84', 'SAD 69'];

/** Whether places in this datum lie beside those of SIRGAS 2000. */
export const isShiftedDatum = (datum: string) => datum in shiftedDatums;

/** Whether numbers in the datum can stand for SIRGAS 2000, as INCRA wants them. */
export function agreesWithSirgas(datum: string): boolean {
  return !isShiftedDatum(datum);
}
