/*
 * Routes requests below /world/ to the made-up service that the first path segment names.
 * handleWorld claims the request and catches failures; answer deals with the control address,
 * preflights and faults before any service is asked; send writes the result. answerService is the
 * common way in, so a service can also be asked without HTTP.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { anm } from './anm.ts';
import { brazilDataCube } from './brazilDataCube.ts';
import { answerControl, applyFaults, readEdition } from './faults.ts';
import { gibs } from './gibs.ts';
import { ibgeData } from './ibgeData.ts';
import { inpe } from './inpe.ts';
import { mapbiomas } from './mapbiomas.ts';
import { ana, car, funai, ibama, ibgeMaps, inde, sigef } from './maps.ts';
import { nasaPower } from './nasaPower.ts';
import { nominatim } from './nominatim.ts';
import { publishedData } from './publishedData.ts';
import { satellite, staticMap } from './satellite.ts';
import type { Answer, Ask, Service } from './service.ts';
import { embrapa, soilGrids } from './soil.ts';
import { terrain } from './terrain.ts';
import { arcgisItems, wayback, waybackCatalogue } from './wayback.ts';

/**
 * The outside services of a local run, by the names that the program's settings give them. All answers are computed
 * from one made-up municipality (municipality.ts), so that they agree with one another.
 */
const services = new Map<string, Service>(
  Object.entries({
    ana,
    anm,
    arcgisItems,
    brazilDataCube,
    car,
    embrapa,
    funai,
    gibs,
    ibama,
    ibgeMaps,
    inde,
    inpe,
    mapbiomas,
    nasaPower,
    soilGrids,
    satellite,
    staticMap,
    nominatim,
    terrain,
    publishedData,
    ibgeData,
    sigef,
    wayback,
    waybackCatalogue,
  }),
);

const root = '/world/';

/** What a service answers, without a server between. */
export async function answerService(name: string, ask: Partial<Ask>) {
  // The given fields come last and replace the defaults, even where a field is present but
  // undefined.
  const complete: Ask = {
    path: '/',
    query: new URLSearchParams(),
    method: 'GET',
    body: '',
    headers: {},
    world: '/world',
    edition: 1,
    ...ask,
  };
  // An unknown name gives undefined, just like a service with nothing at the path; send makes a
  // 404 of both.
  return services.get(name)?.(complete);
}

/** Answers true when the path is one of its own. */
export async function handleWorld(request: IncomingMessage, response: ServerResponse, url: URL) {
  // The response is still untouched here, so the caller can hand the request on.
  if (!url.pathname.startsWith(root)) return false;
  try {
    await answer(request, response, url);
  } catch (error) {
    console.error(`${request.method} ${request.url}: ${error instanceof Error ? error.stack : error}`);
    // Once the headers are out the status can no longer change, and the response can only be
    // ended.
    if (!response.headersSent) response.writeHead(500);
    response.end();
  }
  return true;
}

async function answer(request: IncomingMessage, response: ServerResponse, url: URL) {
  const place = url.pathname.slice(root.length);
  // Comes before applyFaults, so the control address stays reachable whatever faults are set.
  if (place === 'control') {
    answerControl(request, response, url.searchParams);
    return;
  }
  // Set ahead of the branches below, because writeHead merges it in: preflights, 404s and the 500
  // of a failure carry it too.
  response.setHeader('access-control-allow-origin', '*');
  if (request.method === 'OPTIONS') {
    const allowed = { 'access-control-allow-headers': '*', 'access-control-allow-methods': '*' };
    response.writeHead(204, allowed).end();
    return;
  }
  if (await applyFaults(request, response, place)) return;
  // For /world/gibs/a/b the place is "gibs/a/b" and the name "gibs"; readAsk then cuts the path
  // down to "/a/b".
  const [name = ''] = place.split('/', 1);
  send(request, response, await answerService(name, await readAsk(request, url, name)));
}

/** What a request asks of the service that it names. */
const readAsk = async (request: IncomingMessage, url: URL, name: string): Promise<Partial<Ask>> => ({
  path: decodeURIComponent(url.pathname.slice(root.length + name.length)) || '/',
  query: url.searchParams,
  method: request.method,
  body: await readBody(request),
  world: `http://${request.headers.host}/world`,
  headers: request.headers,
  edition: readEdition(request, url.pathname.slice(root.length)),
});

/** No answer means that there is nothing at the address. */
function send(request: IncomingMessage, response: ServerResponse, answer: Answer = { status: 404 }) {
  const { status = 200, type = 'application/json; charset=utf-8', body = '' } = answer;
  // The length must count bytes, not letters: "ã" is one letter but two bytes in UTF-8.
  const content = Buffer.from(body);
  response.writeHead(status, {
    'content-type': type,
    'content-length': content.length,
    'cache-control': type.startsWith('image/') ? 'public, max-age=86400' : 'no-cache',
  });
  // HEAD gets the same headers as GET, the length included, but no content.
  response.end(request.method === 'HEAD' ? undefined : content);
}

async function readBody(request: IncomingMessage) {
  if (request.method === 'GET' || request.method === 'HEAD') return '';
  const pieces: Buffer[] = [];
  for await (const piece of request) pieces.push(piece);
  // Decoded only once joined, since a letter of several bytes may be split between two pieces.
  return Buffer.concat(pieces).toString('utf8');
}
