import { parentPort, workerData } from 'node:worker_threads';
import { openService } from './service.ts';

const port = parentPort;
if (!port) throw new Error('This file runs as a worker.');
const log = (line: string) => port.postMessage({ log: line });

const opening = openService({ ...workerData, log });
opening.catch((error) => log(`The backend could not start. ${error.message}`));

port.on('message', async ({ id, request }) => {
  try {
    const service = await opening;
    if (request) {
      port.postMessage({ id, answer: await service.answer(request) });
      return;
    }
    await service.close();
  } catch {
    // said above, once
  }
  port.postMessage({ id, answer: { status: 503, headers: {}, body: '' } });
});
