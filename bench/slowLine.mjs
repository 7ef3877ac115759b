import { createServer, request } from 'node:http';

/**
 * Stands before a server like the line of a phone out of town: all connections share the rate, and every answer
 * waits its turn.
 */
export async function openSlowLine(port, { bytesPerSecond, latencyMs }) {
  let freeAt = 0;
  let sentBytes = 0;
  const wait = (ms) => new Promise((resolve) => setTimeout(resolve, ms));
  const server = createServer((asked, answer) => {
    const options = { port, method: asked.method, path: asked.url, headers: asked.headers };
    const forwarded = request(options, async (response) => {
      await wait(latencyMs);
      answer.writeHead(response.statusCode, response.headers);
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
  await new Promise((resolve) => server.listen(0, '127.0.0.1', resolve));
  return {
    url: `http://127.0.0.1:${server.address().port}/`,
    sentBytes: () => sentBytes,
    close() {
      server.closeAllConnections();
      return new Promise((resolve) => server.close(resolve));
    },
  };
}
