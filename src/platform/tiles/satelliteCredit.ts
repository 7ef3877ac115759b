/** The makers of the satellite picture, whom every document with one has to name. */
export const satelliteCredit = '© Mapbox © Maxar';
