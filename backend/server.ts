import type { IncomingMessage, ServerResponse } from 'node:http';
import { Worker } from 'node:worker_threads';
import { compress } from './compress.ts';
import { lockFolder } from './folderLock.ts';
import type { ServiceAnswer, ServiceOptions, ServiceRequest } from './service.ts';
import type { ThreadMessage, ThreadTask } from './serviceThread.ts';

const maxProjectBytes = 64 * 1024 * 1024;
const maxBodyBytes = 256 * 1024;

/** The phone shell's pages have an address of their own. Sessions travel in headers, never in cookies. */
const openToAllPages = {
  'access-control-allow-origin': '*',
  'access-control-allow-methods': 'GET, POST, PUT, OPTIONS',
  'access-control-max-age': '86400',
};

const unavailable: ServiceAnswer = { status: 503, headers: {}, body: '' };

/**
 * The local backend, mounted under /backend/. It runs in a thread of its own, so that opening the database
 * holds up nothing else that the server does.
 */
export async function createBackend({ log, ...options }: ServiceOptions) {
  const unlock = await lockFolder(options.dataDir);
  const thread = new Worker(new URL('./serviceThread.ts', import.meta.url), {
    execArgv: ['--import', import.meta.resolve('@oxc-node/core/register')],
    workerData: options,
  });

  const waiting = new Map<number, (answer: ServiceAnswer) => void>();
  let lastId = 0;
  let isRunning = true;

  thread.on('message', (message: ThreadMessage) => {
    if ('line' in message) return log(message.line);
    waiting.get(message.id)?.(message.answer);
    waiting.delete(message.id);
  });
  thread.on('error', (error) => log(`The backend stopped: ${error.stack}`));
  thread.on('exit', () => {
    isRunning = false;
    for (const answer of waiting.values()) answer(unavailable);
    waiting.clear();
  });

  /** Without a request the service closes its database and answers. */
  function ask(request?: ServiceRequest): Promise<ServiceAnswer> {
    if (!isRunning) return Promise.resolve(unavailable);
    return new Promise((resolve) => {
      lastId += 1;
      waiting.set(lastId, resolve);
      thread.postMessage({ id: lastId, request } satisfies ThreadTask);
    });
  }

  return {
    async handle(request: IncomingMessage, response: ServerResponse) {
      const { method = 'GET', url = '/', headers } = request;
      if (method === 'OPTIONS') {
        const allowed = { 'access-control-allow-headers': headers['access-control-request-headers'] ?? '' };
        response.writeHead(204, { ...openToAllPages, ...allowed }).end();
        return;
      }
      const isProject = /^[^?]*\/rpc\/upsert_user_project_rpc(\?|$)/.test(url);
      const body = await readBody(request, isProject ? maxProjectBytes : maxBodyBytes);
      if (body === undefined) {
        response.writeHead(413, { ...openToAllPages, connection: 'close' }).end();
        return;
      }
      const answer = await ask({
        method,
        url,
        authorization: headers.authorization ?? '',
        apiKey: String(headers.apikey ?? ''),
        address: (request.socket.remoteAddress ?? '').replace(/^::ffff:/, ''),
        body,
      });
      const mediaType = answer.headers['content-type'] ?? '';
      const sent = await compress(headers, mediaType, Buffer.from(answer.body));
      response.writeHead(answer.status, {
        ...openToAllPages,
        'cache-control': 'no-store',
        ...answer.headers,
        ...sent.headers,
      });
      response.end(sent.body);
    },

    async close() {
      await ask();
      await thread.terminate();
      unlock();
    },
  };
}

/** The request's text, or undefined when it is too long. */
async function readBody(request: IncomingMessage, maxBytes: number) {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request.iterator({ destroyOnReturn: false })) {
    size += chunk.length;
    if (size > maxBytes) return undefined;
    chunks.push(chunk);
  }
  return Buffer.concat(chunks).toString('utf8');
}
