import type { IncomingMessage, ServerResponse } from 'node:http';

/** Answers true when the path is one of its own. */
export function handleMapServices(request: IncomingMessage, response: ServerResponse, url: URL): boolean;
