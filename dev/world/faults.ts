import type { IncomingMessage, ServerResponse } from 'node:http';
import { setTimeout as pause } from 'node:timers/promises';

/**
 * Faults on demand, for one browser at a time: a cookie names them. /world/control?set=nominatim:fail sets one and
 * says which hold; several are parted by a comma, and "/world/control?set=" ends them all. A fault is
 *   <service or beginning of a path below /world/, or *>:<kind>[:<number>]
 * with the kinds slow (answers after so many ms, 3000 if none are given), fail (with a status, 500 if none is given),
 * nonsense (a web page instead of data), silent (never answers) and drop (breaks the connection off).
 * The kind edition is no fault: "publishedData:edition:2" publishes the registry data anew, "anm:edition:2" has news.
 */
const cookieName = 'world-faults';
const page =
  '<!doctype html><html lang="pt-BR"><title>Entrar</title><body>Faça login para continuar.</body></html>';

/** What each kind does, by the number that it was given. Answers whether the service has no part in it any more. */
type Effect = (
  request: IncomingMessage,
  response: ServerResponse,
  number?: number,
) => boolean | Promise<boolean>;

const effects: Record<string, Effect> = {
  slow: (_request, _response, ms = 3000) => pause(ms, false),
  fail(_request, response, status = 500) {
    response.writeHead(status).end();
    return true;
  },
  nonsense(_request, response) {
    response.writeHead(200, { 'content-type': 'text/html; charset=utf-8' }).end(page);
    return true;
  },
  silent: () => true,
  drop({ socket }) {
    socket.destroy();
    return true;
  },
  edition: () => false,
};

/** A misspelt kind is left out, so that the list of those that hold shows it. */
function readFaults(text: string) {
  return text
    .split(',')
    .map((fault) => fault.trim().split(':'))
    .flatMap(([place, kind, number]) =>
      place && kind && Object.hasOwn(effects, kind)
        ? [{ place, kind, number: number ? Number(number) : undefined }]
        : [],
    );
}

function readCookie(request: IncomingMessage) {
  const cookie = (request.headers.cookie ?? '')
    .split(/;\s*/)
    .find((entry) => entry.startsWith(`${cookieName}=`));
  return cookie ? decodeURIComponent(cookie.slice(cookieName.length + 1)) : '';
}

/** Sets the faults of the asking browser and lists them. */
export function answerControl(request: IncomingMessage, response: ServerResponse, query: URLSearchParams) {
  const text = query.get('set') ?? readCookie(request);
  response.writeHead(200, {
    'content-type': 'application/json; charset=utf-8',
    'set-cookie': `${cookieName}=${encodeURIComponent(text)}; Path=/; SameSite=Lax`,
  });
  response.end(JSON.stringify(readFaults(text)));
}

function listFaults(request: IncomingMessage, asked: string) {
  return readFaults(readCookie(request)).filter(({ place }) => place === '*' || asked.startsWith(place));
}

/** Answers true when a fault has answered in place of the service. */
export async function applyFaults(request: IncomingMessage, response: ServerResponse, place: string) {
  for (const { kind, number } of listFaults(request, place)) {
    if (await effects[kind]?.(request, response, number)) return true;
  }
  return false;
}

/** Which edition of a service's data the browser is given. */
export function readEdition(request: IncomingMessage, place: string) {
  return listFaults(request, place).find(({ kind }) => kind === 'edition')?.number ?? 1;
}
