import { join } from 'node:path';
import { createAccounts } from './accounts.ts';
import { type Caller, openDatabase } from './database.ts';
import { callProcedure, loadProcedures } from './procedures.ts';
import { Refusal } from './refusal.ts';
import { refuseDeepNesting, refuseUnstorable } from './requestChecks.ts';
import { loadSecret, readToken } from './tokens.ts';

export interface ServiceRequest {
  method: string;
  url: string;
  authorization: string;
  apiKey: string;
  address: string;
  body: string;
}

export interface ServiceAnswer {
  status: number;
  headers: Record<string, string>;
  body: string;
}

export interface ServiceOptions {
  dataDir: string;
  siteUrl: string;
  adminEmail: string;
  needsConfirmation: boolean;
  log: (line: string) => void;
}

const accountsPath = '/backend/auth/v1';
const proceduresPath = '/backend/rest/v1/rpc/';
const notFound = () => new Refusal(404, 'not_found', 'Not found');

const readBearer = (authorization: string) => authorization.replace(/^Bearer /i, '');

/** The backend without its HTTP server: accounts and procedures over one database. */
export async function openService({ dataDir, siteUrl, adminEmail, needsConfirmation, log }: ServiceOptions) {
  const secret = loadSecret(dataDir);
  const database = await openDatabase(join(dataDir, 'database'));
  const procedures = await loadProcedures(database);
  const accounts = createAccounts({ database, secret, siteUrl, needsConfirmation, log });
  if (adminEmail) await accounts.nameAdministrator(adminEmail);

  /** Signed out, the client sends the public key in the place of a token. */
  function readCaller({ authorization, apiKey, address }: ServiceRequest): Caller {
    const token = readBearer(authorization);
    if (!token || token === apiKey) return { claims: null, address };
    const claims = readToken(secret, token);
    if (!claims) throw new Refusal(401, 'PGRST301', 'JWT expired or invalid');
    return { claims, address };
  }

  async function answerCall(name: string, request: ServiceRequest): Promise<ServiceAnswer> {
    const call = { name, argsJson: request.body, caller: readCaller(request) };
    const answer = await callProcedure(database, procedures, call);
    return answer ? json(200, answer) : { status: 204, headers: {}, body: '' };
  }

  async function answerAccountRequest(
    path: string,
    query: URLSearchParams,
    { method, body, authorization, address }: ServiceRequest,
  ): Promise<ServiceAnswer> {
    const route = accounts.findRoute(`${method} ${path}`);
    if (!route) throw notFound();
    for (const [name, value] of query) refuseUnstorable(name, value);
    const answer = await route({
      query,
      body: JSON.parse(body || '{}', refuseUnstorable) ?? {},
      token: readBearer(authorization),
      address,
    });
    const { status = 200, location } = answer;
    if (location) return { status, headers: { location }, body: '' };
    return answer.body ? json(status, JSON.stringify(answer.body)) : { status, headers: {}, body: '' };
  }

  async function answerRequest(request: ServiceRequest): Promise<ServiceAnswer> {
    refuseDeepNesting(request.body);
    const { pathname, searchParams } = new URL(request.url, siteUrl);
    if (pathname.startsWith(proceduresPath) && request.method === 'POST') {
      return answerCall(decodeURIComponent(pathname.slice(proceduresPath.length)), request);
    }
    if (!pathname.startsWith(accountsPath)) throw notFound();
    return answerAccountRequest(pathname.slice(accountsPath.length), searchParams, request);
  }

  return {
    async answer(request: ServiceRequest): Promise<ServiceAnswer> {
      try {
        return await answerRequest(request);
      } catch (error) {
        if (error instanceof Refusal) return refuse(error);
        if (error instanceof SyntaxError || error instanceof URIError)
          return refuse(new Refusal(400, 'bad_json', 'Malformed request'));
        log(`${request.method} ${request.url.split('?')[0]}: ${(error as Error).stack}`);
        return refuse(new Refusal(500, 'unexpected_failure', 'Internal error'));
      }
    },
    close: () => database.close(),
  };
}

function json(status: number, body: string) {
  return { status, headers: { 'content-type': 'application/json; charset=utf-8' }, body };
}

/** The account client reads `error_code`, the procedure client `code`. */
function refuse({ status, code, message }: Refusal) {
  return json(status, JSON.stringify({ code, error_code: code, message }));
}
