/*
 * Both services reduce the asked point to a cell of 0.05 degrees and draw their answer from the
 * cell's numbers, so points in one cell are answered alike. The number after the cell differs from
 * draw to draw, which keeps soil name, probability, clay, sand and aptitude apart.
 */
import { chance, choose } from './chance.ts';
import { type Ask, writeFeatures } from './service.ts';

/** Two services about the same ground: which soil there is, and what may be grown on it. */

/** Soil changes every few kilometres. */
const soilCell = (lon: number, lat: number) => [Math.floor(lon * 20), Math.floor(lat * 20)];

export function soilGrids({ path, query }: Ask) {
  // Rounds down, also below zero: longitude -48.23 gives -964.6 and so cell -965.
  const cell = soilCell(Number(query.get('lon')), Number(query.get('lat')));
  if (path === '/soilgrids/v2.0/classification/query') {
    const name = choose(['Ferralsols', 'Acrisols', 'Plinthosols', 'Gleysols'], ...cell, 1);
    return {
      body: JSON.stringify({
        wrb_class_name: name,
        wrb_class_probability: [[name, 30 + Math.floor(chance(...cell, 2) * 40)]],
      }),
    };
  }
  if (path !== '/soilgrids/v2.0/properties/query') return undefined;
  const clay = 180 + Math.floor(chance(...cell, 3) * 300);
  const sand = 250 + Math.floor(chance(...cell, 4) * 250);
  // Silt is the remainder, so the three add up to 1000: draws of 0.5 give clay 330, sand 375 and
  // silt 295.
  const amounts: Record<string, number> = { clay, sand, silt: 1000 - clay - sand };
  const layers = query
    .getAll('property')
    .filter((name) => Object.hasOwn(amounts, name))
    .map((name) => ({ name, depths: [{ label: '0-5cm', values: { mean: amounts[name] } }] }));
  return { body: JSON.stringify({ type: 'Feature', properties: { layers } }) };
}

/**
 * A code must begin with its class, because legenda_ap shows its first character.
 */
const aptitudes: [code: string, soil: string][] = [
  ['1aBC', 'Latossolo Amarelo distrófico'],
  ['2(b)c', 'Argissolo Vermelho-Amarelo'],
  ['4P', 'Latossolo Amarelo coeso'],
  ['4p', 'Plintossolo Argilúvico'],
  ['5(s)', 'Neossolo Quartzarênico'],
  ['6', 'Gleissolo Háplico'],
];

export function embrapa({ path, query }: Ask) {
  if (path !== '/geoserver/ows') return undefined;
  const point = /POINT\((\S+) (\S+)\)/.exec(query.get('cql_filter') ?? '');
  if (!point) return writeFeatures([]);
  // The filter's point has latitude first, unlike the positions elsewhere.
  const [, lat, lon] = point;
  const [code, soil] = choose(aptitudes, ...soilCell(Number(lon), Number(lat)), 5);
  const properties = {
    legenda: `${code} — ${soil}`,
    legenda_ap: `Classe de aptidão ${code[0]}`,
    solo_comp1: soil,
    apt_comp1: code,
    simb_apt: code,
  };
  return writeFeatures([{ type: 'Feature', geometry: null, properties }]);
}
