import { createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';

export interface LineSpeed {
  bytesPerSecond: number;
  latencyMs: number;
}

/**
 * Stands before a server like the line of a phone out of town: all connections share the rate, and every answer
 * waits its turn.
 */
export async function openSlowLine(port: number, { bytesPerSecond, latencyMs }: LineSpeed) {
  let freeAt = 0;
  let sentBytes = 0;
  const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
  const server = createServer((asked, answer) => {
    const options = { port, method: asked.method, path: asked.url, headers: asked.headers };
    const forwarded = request(options, async (response) => {
      await wait(latencyMs);
      answer.writeHead(response.statusCode ?? 502, response.headers);
      for await (const chunk of response) {
        sentBytes += chunk.length;
        freeAt = Math.max(freeAt, Date.now()) + (chunk.length / bytesPerSecond) * 1000;
        await wait(freeAt - Date.now());
        answer.write(chunk);
      }
      answer.end();
    });
    forwarded.on('error', () => answer.destroy());
    asked.pipe(forwarded);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    sentBytes: () => sentBytes,
    close() {
      server.closeAllConnections();
      return new Promise((resolve) => server.close(resolve));
    },
  };
}
