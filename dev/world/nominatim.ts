/*
 * Answers a place search from a list built once, at load: the municipality with its streets,
 * villages and surroundings, and then the state capitals. Each place keeps the words of its full
 * address, and a query is cut into words by the same `listWords`, so both sides compare alike.
 * Matches keep the order of the list, which therefore decides what comes first and what the limit
 * cuts off.
 */
import { removeAccents } from '../../src/core/texts.ts';
import { middleOf } from './areas.ts';
import { municipality } from './layout.ts';
import {
  neighbourMunicipalities,
  protectedAreas,
  river,
  streets,
  townCentre,
  villages,
} from './municipality.ts';
import type { Position } from './plane.ts';
import type { Ask } from './service.ts';

const region = `${municipality.state}, Região Norte, Brasil`;

// biome-ignore format: one capital a line takes too much room
const capitals: [name: string, state: string, region: string, lon: number, lat: number][] = [
  ['Belém', 'Pará', 'Norte', -48.5039, -1.4558], ['Manaus', 'Amazonas', 'Norte', -60.0212, -3.1316],
  ['Macapá', 'Amapá', 'Norte', -51.0665, 0.0349], ['Boa Vista', 'Roraima', 'Norte', -60.6719, 2.8206],
  ['Porto Velho', 'Rondônia', 'Norte', -63.9039, -8.7619], ['Rio Branco', 'Acre', 'Norte', -67.8101, -9.9747],
  ['Palmas', 'Tocantins', 'Norte', -48.3336, -10.1844], ['São Luís', 'Maranhão', 'Nordeste', -44.3028, -2.5295],
  ['Teresina', 'Piauí', 'Nordeste', -42.8019, -5.0874], ['Fortaleza', 'Ceará', 'Nordeste', -38.5267, -3.7305],
  ['Natal', 'Rio Grande do Norte', 'Nordeste', -35.2094, -5.7945], ['João Pessoa', 'Paraíba', 'Nordeste', -34.8641, -7.1216],
  ['Recife', 'Pernambuco', 'Nordeste', -34.8811, -8.0539], ['Maceió', 'Alagoas', 'Nordeste', -35.7353, -9.6658],
  ['Aracaju', 'Sergipe', 'Nordeste', -37.0717, -10.9111], ['Salvador', 'Bahia', 'Nordeste', -38.5108, -12.9711],
  ['Belo Horizonte', 'Minas Gerais', 'Sudeste', -43.9378, -19.9208], ['Vitória', 'Espírito Santo', 'Sudeste', -40.3378, -20.3155],
  ['Rio de Janeiro', 'Rio de Janeiro', 'Sudeste', -43.2096, -22.9035], ['São Paulo', 'São Paulo', 'Sudeste', -46.6334, -23.5505],
  ['Curitiba', 'Paraná', 'Sul', -49.2731, -25.4284], ['Florianópolis', 'Santa Catarina', 'Sul', -48.5477, -27.5969],
  ['Porto Alegre', 'Rio Grande do Sul', 'Sul', -51.2302, -30.0331], ['Campo Grande', 'Mato Grosso do Sul', 'Centro-Oeste', -54.6462, -20.4427],
  ['Cuiabá', 'Mato Grosso', 'Centro-Oeste', -56.0967, -15.5989], ['Goiânia', 'Goiás', 'Centro-Oeste', -49.2532, -16.6864],
  ['Brasília', 'Distrito Federal', 'Centro-Oeste', -47.8828, -15.7939],
];

/**
 * `text` is the full address, which is both searched and shown. `position` has the longitude
 * first.
 */
interface Place {
  type: string;
  name: string;
  text: string;
  position: Position;
}

/** A place of the municipality's region; `within` names what is nearer around it. */
const placeIn = (within: string[], type: string, name: string, position: Position): Place => ({
  type,
  name,
  text: [name, ...within, region].join(', '),
  position,
});
const inMunicipality = [municipality.name];

/**
 * Words come from the whole address and not just the name, so a search for "centro" finds all the
 * streets. Areas and the river are placed at the middle of their box, which needn't lie inside
 * their outline.
 */
const places = [
  placeIn([], 'city', municipality.name, townCentre),
  ...streets.map(({ name, position }) =>
    placeIn(['Centro', ...inMunicipality], 'residential', name, position),
  ),
  ...villages.map(({ name, position }) => placeIn(inMunicipality, 'village', name, position)),
  ...neighbourMunicipalities.map(({ name, box }) => placeIn([], 'municipality', name, middleOf(box))),
  ...protectedAreas.map(({ name, box }) => placeIn(inMunicipality, 'protected_area', name, middleOf(box))),
  placeIn(inMunicipality, 'river', river.name, middleOf(river.box)),
  ...capitals.map(
    ([name, state, part, lon, lat]): Place => ({
      type: 'city',
      name,
      text: `${name}, ${state}, Região ${part}, Brasil`,
      position: [lon, lat],
    }),
  ),
].map((place) => ({ ...place, words: listWords(place.text) }));

/**
 * Accents must go before the split, which would otherwise break words at them: "São Luís" gives
 * "sao" and "luis". The filter drops the empty pieces that punctuation at either end leaves
 * behind.
 */
function listWords(text: string) {
  const plain = removeAccents(text).toLowerCase();
  return plain.split(/[^a-z0-9]+/).filter(Boolean);
}

/** OpenStreetMap's place search: the places that have every word asked for. */
export function nominatim({ path, query }: Ask) {
  if (path !== '/search') return undefined;
  const asked = listWords(query.get('q') ?? '');
  // From three letters on, the beginning of a word is enough, as while somebody is still typing:
  // "sao pau" finds São Paulo, but "sao pa" doesn't, since "pa" has to be a whole word.
  const isMeant = (word: string, own: string) => own === word || (word.length > 2 && own.startsWith(word));
  // Without the check on length an empty query would match every place, because `every` holds for
  // an empty list. The order of the words asked for doesn't matter.
  const found = places.filter(
    ({ words }) => asked.length > 0 && asked.every((word) => words.some((own) => isMeant(word, own))),
  );
  // A limit that isn't a number becomes NaN, which `slice` takes as 0, so the answer is an empty
  // list.
  const limit = Number(query.get('limit') ?? 10);
  // `place_id` counts the results of this one answer, so the same place can have another number in
  // the next. Coordinates go out as text with seven decimals.
  return {
    body: JSON.stringify(
      found.slice(0, limit).map(({ type, name, text, position: [lon, lat] }, index) => ({
        place_id: 1000 + index,
        lat: lat.toFixed(7),
        lon: lon.toFixed(7),
        type,
        name,
        display_name: text,
      })),
    ),
  };
}
