import type { IncomingMessage, ServerResponse } from 'node:http';

export interface Backend {
  handle(request: IncomingMessage, response: ServerResponse): Promise<void>;
  close(): Promise<void>;
}

/** The local backend, mounted under /backend/. */
export function createBackend(options: {
  dataDir: string;
  siteUrl: string;
  log: (line: string) => void;
}): Promise<Backend>;
