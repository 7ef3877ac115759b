import { join } from 'node:path';
import { createAccounts } from './accounts.ts';
import { type Caller, openDatabase } from './database.ts';
import { lockFolder } from './folderLock.ts';
import { callProcedure, loadProcedures } from './procedures.ts';
import { Refusal } from './refusal.ts';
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

/** The backend without its HTTP server: accounts and procedures over one database. */
export async function openService({ dataDir, siteUrl, adminEmail, needsConfirmation, log }: ServiceOptions) {
  const unlock = await lockFolder(dataDir);
  const secret = loadSecret(dataDir);
  const database = await openDatabase(join(dataDir, 'database'));
  const procedures = await loadProcedures(database);
  const accounts = createAccounts({ database, secret, siteUrl, needsConfirmation, log });
  if (adminEmail) await accounts.nameAdministrator(adminEmail);

  /** Signed out, the client sends the public key in the place of a token. */
  function readCaller({ authorization, apiKey, address }: ServiceRequest): Caller {
    const token = authorization.replace(/^Bearer /i, '');
    if (!token || token === apiKey) return { claims: null, address };
    const claims = readToken(secret, token);
    if (!claims) throw new Refusal(401, 'PGRST301', 'JWT expired or invalid');
    return { claims, address };
  }

  async function answerRequest(request: ServiceRequest): Promise<ServiceAnswer> {
    if (isNestedTooDeep(request.body)) throw new Refusal(400, 'bad_json', 'Nested too deep');
    const { pathname, searchParams } = new URL(request.url, siteUrl);
    if (pathname.startsWith(proceduresPath) && request.method === 'POST') {
      const name = decodeURIComponent(pathname.slice(proceduresPath.length));
      const call = { name, argsJson: request.body, caller: readCaller(request) };
      const answer = await callProcedure(database, procedures, call);
      return answer ? json(200, answer) : { status: 204, headers: {}, body: '' };
    }
    const route = pathname.startsWith(accountsPath)
      ? accounts.findRoute(`${request.method} ${pathname.slice(accountsPath.length)}`)
      : undefined;
    if (!route) throw new Refusal(404, 'not_found', 'Not found');
    for (const [name, value] of searchParams) refuseUnstorable(name, value);
    const answer = await route({
      query: searchParams,
      body: JSON.parse(request.body || '{}', refuseUnstorable) ?? {},
      token: request.authorization.replace(/^Bearer /i, ''),
      address: request.address,
    });
    const { status = 200, body, location } = answer;
    if (location) return { status, headers: { location }, body: '' };
    return body ? json(status, JSON.stringify(body)) : { status, headers: {}, body: '' };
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
    async close() {
      await database.close();
      unlock();
    },
  };
}

const maxNesting = 200;

/** The database's own reader would run out of stack, and the next request would pay for it. */
function isNestedTooDeep(text: string) {
  let depth = 0;
  let isInText = false;
  for (let index = 0; index < text.length; index += 1) {
    const character = text[index];
    if (isInText) {
      if (character === '\\') index += 1;
      else if (character === '"') isInText = false;
    } else if (character === '"') isInText = true;
    else if (character === '{' || character === '[') {
      depth += 1;
      if (depth > maxNesting) return true;
    } else if (character === '}' || character === ']') depth -= 1;
  }
  return false;
}

/** The database takes neither NUL nor one half of a character. */
function refuseUnstorable(_name: string, value: unknown) {
  if (typeof value === 'string' && (value.includes('\0') || /\p{Surrogate}/u.test(value))) {
    throw new Refusal(400, 'validation_failed', 'Text holds characters that cannot be stored');
  }
  return value;
}

function json(status: number, body: string) {
  return { status, headers: { 'content-type': 'application/json; charset=utf-8' }, body };
}

/** The account client reads `error_code`, the procedure client `code`. */
function refuse({ status, code, message }: Refusal) {
  return json(status, JSON.stringify({ code, error_code: code, message }));
}
