import { isRecord } from '../../core/checks';
import { featureContainsPoint } from '../../core/earth/featureGeometry';
import { bboxesOverlap } from '../../core/earth/lonLatBox';
import { ibgeStates } from '../../core/ibgeStates';
import type { LonLatBox } from '../../core/records';
import { limitTime } from '../../platform/network/limitTime';
import { serviceUrl } from '../../platform/settings';
import { spreadPlaces } from '../boxes';
import { type IbgeBoundary, ibgeStatesInBbox, parseIbgeBoundaries } from './ibgeBoundaries';

const meshPath = '/api/v3/malhas';
const localitiesPath = '/api/v1/localidades';
const ibgeTimeoutMs = 30_000;

/** Kept once they were read whole. */
let states: IbgeBoundary[] | undefined;

/** From here on municipalities are drawn. */
const ibgeMunicipalityMinZoom = 9;
/** Further ones would bring more outlines than a phone draws. */
const ibgeMaxStatesInView = 2;

interface IbgeBoundariesInView {
  states: IbgeBoundary[];
  /** None while the view is too far away. */
  municipalities?: IbgeBoundary[];
}

/** The states, and from near the municipalities that meet the view. Fails when IBGE can't be read. */
export async function loadIbgeBoundariesInView(
  view: LonLatBox,
  zoom: number,
  { signal }: { signal?: AbortSignal } = {},
): Promise<IbgeBoundariesInView> {
  const states = await loadIbgeStates(signal);
  if (zoom < ibgeMunicipalityMinZoom) return { states };
  const codes = ibgeStatesInBbox(rankByShare(states, view), view).slice(0, ibgeMaxStatesInView);
  const lists = await Promise.all(codes.map((code) => loadIbgeMunicipalities(code, signal)));
  return { states, municipalities: lists.flat().filter(({ bbox }) => bboxesOverlap(bbox, view)) };
}

/** The outlines of all states. */
async function loadIbgeStates(signal?: AbortSignal): Promise<IbgeBoundary[]> {
  if (states) return states;
  const boundaries = parseIbgeBoundaries(await fetchMesh('paises/BR', 'minima', 'UF', signal), 'state');
  if (boundaries.length === 0) throw new Error('IBGE sem limites');
  states = boundaries.map((boundary) => ({ ...boundary, name: ibgeStates[boundary.code]?.nome }));
  return states;
}

function fetchMesh(place: string, quality: string, parts: string, signal?: AbortSignal): Promise<unknown> {
  const format = encodeURIComponent('application/vnd.geo+json');
  return fetchIbgeJson(
    `${meshPath}/${place}?formato=${format}&qualidade=${quality}&intrarregiao=${parts}`,
    signal,
  );
}

async function fetchIbgeJson(path: string, signal?: AbortSignal): Promise<unknown> {
  const response = await fetch(serviceUrl('ibgeData', path), {
    headers: { Accept: 'application/json' },
    signal: limitTime(ibgeTimeoutMs, signal),
  });
  if (!response.ok) throw new Error(`IBGE HTTP ${response.status}`);
  return response.json();
}

/** Of the view, on each side. */
const shareSteps = 5;

/**
 * The states that hold most of the view first. Their boxes overlap widely: that of Minas Gerais and that of Goiás both
 * hold Brasília, whose own state is the third.
 */
function rankByShare(states: readonly IbgeBoundary[], view: LonLatBox): IbgeBoundary[] {
  const places = spreadPlaces(view, shareSteps);
  const shareOf = (state: IbgeBoundary) =>
    places.filter(([lon, lat]) => featureContainsPoint(lon, lat, state)).length;
  return states
    .map((state) => ({ state, share: shareOf(state) }))
    .sort((a, b) => b.share - a.share)
    .map(({ state }) => state);
}

const municipalitiesByState = new Map<string, IbgeBoundary[]>();

/** The municipalities of a state. Without their names they are not kept, so that the next call asks again. */
async function loadIbgeMunicipalities(state: string, signal?: AbortSignal): Promise<IbgeBoundary[]> {
  const known = municipalitiesByState.get(state);
  if (known) return known;
  const [mesh, names] = await Promise.all([
    fetchMesh(`estados/${state}`, 'intermediaria', 'municipio', signal),
    loadIbgeMunicipalityNames(state, signal).catch(() => undefined),
  ]);
  const boundaries = parseIbgeBoundaries(mesh, 'municipality').map((boundary) => ({
    ...boundary,
    name: names?.get(boundary.code),
  }));
  signal?.throwIfAborted();
  if (names && boundaries.length > 0) municipalitiesByState.set(state, boundaries);
  return boundaries;
}

const namesByState = new Map<string, Map<string, string>>();

async function loadIbgeMunicipalityNames(state: string, signal?: AbortSignal): Promise<Map<string, string>> {
  const known = namesByState.get(state);
  if (known) return known;
  const list = await fetchIbgeJson(`${localitiesPath}/estados/${state}/municipios`, signal);
  if (!Array.isArray(list)) throw new Error('IBGE sem nomes');
  const names = new Map<string, string>();
  for (const { id, nome } of list.filter(isRecord)) {
    if (id != null && typeof nome === 'string') names.set(String(id), nome);
  }
  namesByState.set(state, names);
  return names;
}
