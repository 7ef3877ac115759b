/*
 * Answers two kinds of request, told apart by the path: outlines as a GeoJSON collection, and
 * lists of municipalities with id and name. Within a state both draw on the same places, so their
 * codes agree. Any other path gets undefined.
 */
import { municipality } from './layout.ts';
import { boundary, neighbourMunicipalities } from './municipality.ts';
import type { Ask } from './service.ts';
import { stateOutlines, type Territory } from './states.ts';

/** IBGE's boundaries and names: this municipality with its neighbours, and the states in outline. */

interface Municipality extends Territory {
  name: string;
}

const around: Municipality[] = [{ ...boundary, ...municipality }, ...neighbourMunicipalities];

const ownState = municipality.code.slice(0, 2);

/** Of the other states there is one municipality each, as large as the state. */
function listMunicipalities(state?: string): Municipality[] | undefined {
  if (state === ownState) return around;
  const outline = stateOutlines.find(({ code }) => code === state);
  // An outline with the code 35, say, gives the municipality 3500001.
  return outline && [{ code: `${state}00001`, name: `Município de exemplo ${state}`, ring: outline.ring }];
}

const collect = (places: Territory[]) => ({
  type: 'FeatureCollection',
  features: places.map(({ code, ring }) => ({
    type: 'Feature',
    properties: { codarea: code },
    geometry: { type: 'Polygon', coordinates: [ring] },
  })),
});

const answer = (content: object) => ({ body: JSON.stringify(content) });

export function ibgeData({ path }: Ask) {
  // The path of the whole country matches without a state, so `mesh` tells whether it matched and
  // `state` which places are meant.
  const [mesh, state] = /^\/api\/v3\/malhas\/(?:paises\/BR|estados\/(\d\d))$/.exec(path) ?? [];
  if (mesh) {
    const places = state ? listMunicipalities(state) : stateOutlines;
    return places && answer(collect(places));
  }
  const [, listed] = /^\/api\/v1\/localidades\/estados\/(\d\d)\/municipios$/.exec(path) ?? [];
  // Without a match `listed` is undefined, which is no outline's code, so the answer is undefined
  // too.
  const municipalities = listMunicipalities(listed);
  return municipalities && answer(municipalities.map(({ code, name }) => ({ id: Number(code), nome: name })));
}
