/*
 * Checks how a list's header row becomes a mapping from fields to column numbers. Headings are
 * first brought to one spelling, because the rules compare that form. Whole header rows then go
 * through the rules in turn: name and heights take their columns first, coordinates and other
 * fields next, precisions last, since these lean on what was found. A finished mapping, handed
 * back with its header, tells what heights and precisions count from.
 */
import { expect, test } from 'vitest';
import { areHeightsAboveSea, arePrecisionsAt95, mapHeaderColumns, normalizeHeader } from './columnHeadings';
import { isHeaderRow } from './listLayout';

// The capital inside "AltitudeOrtométrica" parts its words, which works only because lower-casing
// comes after it. The unit stays in "n_m", so the rules can accept metres and refuse a heading
// that ends in "_mm" or "_ft".
test.each([
  ['Coord. E (m)', 'coord_e_m'],
  ['AltitudeOrtométrica', 'altitude_ortometrica'],
  ['Nº', 'no'],
  ['N (m)', 'n_m'],
  ['σE', 'sigma_e'],
])('"%s" counts as %s', (text, heading) => {
  expect(normalizeHeader(text)).toBe(heading);
});

// Columns count from 0, and a field left out must find none, as the height in "Elevation (ft)". In
// "Ponto;Este;95%;Norte;95%;Cota;95%" the repeated heading takes its meaning from the column
// before it: 2 follows `e` at 1 and becomes `sigmaE`, 6 follows `h` at 5 and becomes `vrms`. "D.P.
// h" alone gives `hrms`, but "Prec. H" beside deviations of E and N gives `vrms`.
test.each([
  ['Ponto;Coord E;Coord N;Altitude', { name: 0, e: 1, n: 2, h: 3 }],
  ['Vértices;E;N;Nível', { name: 0, e: 1, n: 2, h: 3 }],
  ['Ponto;E;N;Quota', { name: 0, e: 1, n: 2, h: 3 }],
  ['Nome;Leste (m);Norte (m)', { name: 0, e: 1, n: 2 }],
  ['Nº;E (m);N (m);Cota', { name: 0, e: 1, n: 2, h: 3 }],
  ['Nº;ID;E;N', { name: 1, e: 2, n: 3 }],
  ['Ponto;N°;E;N', { name: 0, e: 2, n: 3 }],
  ['Vértice;E;N', { name: 0, e: 1, n: 2 }],
  ['Estação;Ponto Alvo;E;N;Altura do Alvo', { name: 1, e: 2, n: 3 }],
  ['Point;Measured Northing;Measured Easting;Measured Elevation', { name: 0, n: 1, e: 2, h: 3 }],
  ['Vértice;Nome;E;N', { name: 1, e: 2, n: 3 }],
  ['id;nome;x;y', { name: 1, e: 2, n: 3 }],
  ['Nº;Vértice;E(m);N(m);H(m)', { name: 1, e: 2, n: 3, h: 4 }],
  ['Ponto;Este Local;Norte Local;Este UTM;Norte UTM;Cota', { name: 0, e: 3, n: 4, h: 5 }],
  ['Ponto;Local X;Local Y;Coord. UTM X;Coord. UTM Y', { name: 0, e: 3, n: 4 }],
  ['Ponto;Leste Local;Norte Local;Leste SIRGAS 2000 23S;Norte SIRGAS 2000 23S', { name: 0, e: 3, n: 4 }],
  ['Ponto;Este Local;Norte Local', { name: 0, e: 1, n: 2 }],
  ['Ponto;Lado Norte (m);Coord. Norte;Coord. Este', { name: 0, n: 2, e: 3 }],
  ['Ponto;Confrontante Norte;Confrontante Leste;Latitude;Longitude', { name: 0, lat: 3, lon: 4 }],
  ['Ponto;E;N;Precisão Horizontal;Precisão Vertical', { name: 0, e: 1, n: 2, hrms: 3, vrms: 4 }],
  ['Ponto;E;N;Precisão Horizontal (mm)', { name: 0, e: 1, n: 2 }],
  ['name;lat;lon;ele;geoidheight', { name: 0, lat: 1, lon: 2, h: 3 }],
  ['Descrição;Latitude;Longitude;Cota (m)', { code: 0, lat: 1, lon: 2, h: 3 }],
  ['Vértice;E;N;h;Nome do confrontante', { name: 0, e: 1, n: 2, h: 3 }],
  ['Marco;E;N;Número da matrícula;Ponto de referência', { name: 0, e: 1, n: 2 }],
  ['E;N;Código do vértice;Método de posicionamento', { e: 0, n: 1, name: 2, positioningMethod: 3 }],
  ['Est.;PointName;Eastings;Easting;Northing', { name: 1, e: 3, n: 4 }],
  ['Ponto;E;N;Ellip. Hgt.;Ortho. Hgt.;Hgt. Qlty', { name: 0, e: 1, n: 2, ellipsoidalH: 3, h: 4, vrms: 5 }],
  ['Nome;N;E;Z;B;L;H', { name: 0, n: 1, e: 2, h: 3, lat: 4, lon: 5, ellipsoidalH: 6 }],
  ['Ponto;σE;σN;σH;E;N;H', { name: 0, sigmaE: 1, sigmaN: 2, vrms: 3, e: 4, n: 5, h: 6 }],
  ['Ponto;E;N;Erro H (m);Erro V (m)', { name: 0, e: 1, n: 2, hrms: 3, vrms: 4 }],
  ['Ponto;Este;95%;Norte;95%;Cota;95%', { name: 0, e: 1, sigmaE: 2, n: 3, sigmaN: 4, h: 5, vrms: 6 }],
  ['Ponto;E;Desvio;N;Desvio;H;Desvio', { name: 0, e: 1, sigmaE: 2, n: 3, sigmaN: 4, h: 5, vrms: 6 }],
  ['Ponto;E;N;RMSE Horizontal;RMSE Vertical', { name: 0, e: 1, n: 2, hrms: 3, vrms: 4 }],
  ['Ponto;E;N;RMSE H;RMSE V', { name: 0, e: 1, n: 2, hrms: 3, vrms: 4 }],
  ['Ponto;E;N;RMSE;RMSN', { name: 0, e: 1, n: 2, sigmaE: 3, sigmaN: 4 }],
  ['Ponto;E;N;HRMS;σH', { name: 0, e: 1, n: 2, hrms: 3, vrms: 4 }],
  ['Ponto;E;N;σE;σN;Erro V;Erro H', { name: 0, e: 1, n: 2, sigmaE: 3, sigmaN: 4, vrms: 5, hrms: 6 }],
  ['Ponto;E;N;Precisão E/N', { name: 0, e: 1, n: 2 }],
  ['Ponto;Abscissa;Ordenada;Horz. RMS', { name: 0, e: 1, n: 2, hrms: 3 }],
  ['Ponto;E;N;H;Precisão', { name: 0, e: 1, n: 2, h: 3 }],
  [
    'Ponto;E;N;Desvio padrão E;Desvio padrão N;Prec. H',
    { name: 0, e: 1, n: 2, sigmaE: 3, sigmaN: 4, vrms: 5 },
  ],
  [
    'Nombre de punto;Norte;Este;Elevación;Latitud;Longitud;Altura elipsoidal;Sigma U;Fecha',
    { name: 0, n: 1, e: 2, h: 3, lat: 4, lon: 5, ellipsoidalH: 6, vrms: 7, date: 8 },
  ],
  ['Point;Easting;Northing;Elevation (ft)', { name: 0, e: 1, n: 2 }],
  [
    'Ponto;Lat.;Long.;Alt. Geom.;Desv. Pad. Lat;Desv. Pad. Long;Desv. Pad. Alt',
    { name: 0, lat: 1, lon: 2, h: 3, sigmaN: 4, sigmaE: 5, vrms: 6 },
  ],
  ['Nombre del punto;E;N;D.P. h', { name: 0, e: 1, n: 2, hrms: 3 }],
  ['Ponto;E;N;Alt. Elip.;Alt. Ant.;Alt. Sinal', { name: 0, e: 1, n: 2, h: 3 }],
  ['Ponto;E;N;Base;Base Easting;Base Northing', { name: 0, e: 1, n: 2, base: 3, baseE: 4, baseN: 5 }],
  ['Ponto;E;N;Qualidade 2D;Qualidade 1D', { name: 0, e: 1, n: 2, hrms: 3, vrms: 4 }],
  [
    'ID;UTM_N;UTM_E;Elev;Solução;PDOP;HRMS;VRMS;Data;Hora',
    {
      name: 0,
      n: 1,
      e: 2,
      h: 3,
      solution: 4,
      pdop: 5,
      hrms: 6,
      vrms: 7,
      date: 8,
      time: 9,
    },
  ],
])('maps the header %s', (header, mapping) => {
  const cells = header.split(';');
  expect(isHeaderRow(cells)).toBe(true);
  // `matchedFields` counts distinct columns, so it equals the number of fields only while no two
  // of them share one. Each row above has E and N or latitude and longitude, hence
  // `hasCoordinates`.
  expect(mapHeaderColumns(cells)).toEqual({
    mapping,
    matchedFields: Object.keys(mapping).length,
    hasCoordinates: true,
  });
});

test('tells from the headings what heights and precisions count from', () => {
  // Both questions need the header beside the mapping, as they look up a heading by its column
  // number. The answer for heights comes first.
  const read = (...header: string[]) => {
    const { mapping } = mapHeaderColumns(header);
    return [areHeightsAboveSea(header, mapping), arePrecisionsAt95(header, mapping)];
  };
  expect(read('E', 'N', 'Alt. ortométrica', 'Este 95%')).toEqual([true, true]);
  expect(read('E', 'N', 'Altitude', 'σE')).toEqual([false, false]);
  // With `h` at 2 and `ellipsoidalH` at 3 there is no single kind of height to report, so the
  // first answer is false although column 2 says "ortométrica".
  expect(read('E', 'N', 'Alt. ortométrica', 'Alt. elipsoidal')).toEqual([false, false]);
});
