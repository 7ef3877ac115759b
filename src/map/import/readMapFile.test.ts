/*
 * Runs `readMapFile` over a table of small files made in memory, each beside the part of the
 * answer that matters. The cases cover GeoJSON, a zipped shapefile, cut off files and point lists
 * in several coordinate systems. They expect either areas, with or without a caution, or a refusal
 * whose message tells the user what to do.
 */
import { expect, test } from 'vitest';
import { readMapFile } from './readMapFile';

const file = (name: string, text: string) => new File([text], name);
/**
 * Starts with a line break so that it can follow a header directly. Its first 44 characters hold
 * two whole points and the "M" of the third, which makes the case with too few points.
 */
const points = '\nM1;779338;9727050;10\nM2;779838;9727050;10\nM3;779838;9726550;10\n';
/**
 * The ring is left open: the first corner isn't repeated at the end.
 */
const area = '{"type":"Polygon","coordinates":[[[-48,-2],[-47,-2],[-47,-1]]]}';
/**
 * Kept as text so that cases can swap the geometry's type or cut it short: the first 60 characters
 * end right after the key "coordinates".
 */
const polygon = `{"type":"Feature","geometry":${area}}`;

// Names and contents disagree on purpose in places: `pontos.json` holds a point table and is still
// expected as a survey.
test.each([
  [file('area.geojson', polygon), { features: [{ sourceLabel: 'area' }], isSurvey: false }],
  [
    file('linha.geojson', polygon.replace('Polygon', 'LineString')),
    { message: expect.stringContaining('não tem polígonos') },
  ],
  [
    file('colecao.geojson', polygon.replace(area, `{"type":"GeometryCollection","geometries":[${area}]}`)),
    { features: [{ geometry: { type: 'Polygon' } }], caution: undefined },
  ],
  [
    file(
      'sem-atributos.json',
      `{"type":"GeometryCollection","geometries":[${[area, area, area.replace('Polygon', 'Point')]}]}`,
    ),
    { features: { length: 2 }, caution: expect.stringContaining('1 ponto') },
  ],
  [
    file('lotes.zip', 'PK\x03\x04\0\0\0\0lotes.shp\0\0'),
    { message: expect.stringContaining('salve a camada como KML') },
  ],
  [file('cortado.geojson', polygon.slice(0, 60)), { message: expect.stringContaining('termina no meio') }],
  [
    file('cortado.js', `var lotes = ${polygon.slice(0, 60)}`),
    { message: expect.stringContaining('termina no meio') },
  ],
  [
    file(
      'mista.geojson',
      `{"type":"FeatureCollection","features":[${[
        polygon,
        polygon.replace('Polygon', 'LineString'),
        polygon.replace('Polygon', 'Point'),
        '{"type":"Feature","geometry":null}',
      ]}]}`,
    ),
    {
      features: { length: 1 },
      caution: expect.stringContaining(
        '1 linha, 1 ponto e 1 área ou objeto sem contorno legível; o mapa mostra só as áreas',
      ),
    },
  ],
  [
    file('pontos.csv', `Nome;E;N;Altitude${points}`),
    { isSurvey: true, caution: expect.stringContaining('colocados no fuso 22S') },
  ],
  [
    file('norte.csv', 'Nome;E;N;Altitude\nP1;310841;754583;1\nP2;310754;755195;1\nP3;310439;755626;1\n'),
    { kind: 'refusal', message: expect.stringContaining('Use “Importar” na tela inicial') },
  ],
  [
    file('falta.csv', `Sistema SIRGAS 2000 UTM 22S\nNome;E;N;Altitude${points}M4;779338;?;10\n`),
    { isSurvey: true, caution: expect.stringMatching(/^1 registro do arquivo ficou de fora.*"M4"\.$/) },
  ],
  [file('pontos.json', `Nome;E;N;Altitude${points}`), { isSurvey: true }],
  [
    file('dois.csv', `Nome;E;N;Altitude${points.slice(0, 44)}`),
    { message: expect.stringContaining('menos de 3 pontos') },
  ],
  [
    file('estacao-total.csv', 'Nome;E;N;Altitude\nP1;1000;1000;10\nP2;1100;1000;10\nP3;1100;1100;10\n'),
    { kind: 'refusal', message: expect.stringContaining('coordenadas locais') },
  ],
  [
    file('graus.csv', 'Nome;Latitude;Longitude\nP1;-2.1;-48.1\nP2;-2.1;-48.2\nP3;-2.2;-48.2\n'),
    { isSurvey: true },
  ],
  [file('colunas.csv', `a;b;c;d${points}`), { message: expect.stringContaining('mapeamento de colunas') }],
  [file('vazio.csv', ''), { message: 'O arquivo está vazio.' }],
])('reads %o', async (picked, answer) => {
  // Fields that a case doesn't name are not compared, but a case with `caution: undefined` fails
  // as soon as there is a caution.
  expect(await readMapFile(picked)).toMatchObject(answer);
});
