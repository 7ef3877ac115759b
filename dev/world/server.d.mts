import type { IncomingMessage, ServerResponse } from 'node:http';

interface Ask {
  /** Below the service's own address, beginning with "/". */
  path: string;
  query: URLSearchParams;
  method: string;
  body: string;
  headers: Record<string, string | undefined>;
  /** Address of the whole stand-in world, for services that answer with addresses. */
  world: string;
  /** Counts the publications of the registry data. */
  edition: number;
}

interface Answer {
  status?: number;
  type?: string;
  body?: string | Uint8Array;
}

/** Answers true when the path is one of its own. */
export function handleWorld(request: IncomingMessage, response: ServerResponse, url: URL): Promise<boolean>;

/** What a service answers, without a server between. */
export function answerService(name: string, ask: Partial<Ask>): Promise<Answer | undefined>;
