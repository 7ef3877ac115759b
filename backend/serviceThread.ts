import { parentPort, workerData } from 'node:worker_threads';
import { openService, type ServiceAnswer, type ServiceRequest } from './service.ts';

/** What the thread is given: a request to answer, or none when it is to close the database. */
export interface ThreadTask {
  id: number;
  request?: ServiceRequest;
}

export type ThreadMessage = { id: number; answer: ServiceAnswer } | { line: string };

const port = parentPort;
if (!port) throw new Error('This file runs as a worker.');
const tell = (message: ThreadMessage) => port.postMessage(message);
const log = (line: string) => tell({ line });

const opening = openService({ ...workerData, log });
opening.catch((error) => log(`The backend could not start. ${error.message}`));

port.on('message', async ({ id, request }: ThreadTask) => {
  try {
    const service = await opening;
    if (request) {
      tell({ id, answer: await service.answer(request) });
      return;
    }
    await service.close();
  } catch {
    // said above, once
  }
  tell({ id, answer: { status: 503, headers: {}, body: '' } });
});
