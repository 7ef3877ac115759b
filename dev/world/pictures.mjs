import { availableParallelism } from 'node:os';
import { Worker } from 'node:worker_threads';

/**
 * Draws the ground beside the server, which goes on answering for the other services meanwhile. What was drawn is kept
 * under its key for the next time.
 */
const workerCount = Math.min(4, Math.max(1, availableParallelism() - 1));
const keptPictures = 2000;

/** The one used longest ago first. */
const pictures = new Map();
const idle = [];
const waiting = [];
let started = 0;

/**
 * @param {string} key
 * @param {{ extent: object, width: number, height: number, view?: object, quality: number }} picture
 * @returns {Promise<Uint8Array>} a JPEG
 */
export function drawPicture(key, picture) {
  const drawn =
    pictures.get(key) ?? new Promise((resolve, reject) => waiting.push({ picture, resolve, reject }));
  pictures.delete(key);
  pictures.set(key, drawn);
  if (pictures.size > keptPictures) pictures.delete(pictures.keys().next().value);
  drawn.catch(() => pictures.delete(key));
  giveOut();
  return drawn;
}

function giveOut() {
  while (waiting.length > 0 && (idle.length > 0 || started < workerCount)) {
    const worker = idle.pop() ?? startWorker();
    worker.job = waiting.shift();
    // A server with nothing left to draw may end.
    worker.ref();
    worker.postMessage(worker.job.picture);
  }
}

function startWorker() {
  started++;
  const worker = new Worker(new URL('./pictureWorker.mjs', import.meta.url));
  worker.on('message', (body) => {
    worker.job.resolve(body);
    worker.job = undefined;
    worker.unref();
    idle.push(worker);
    giveOut();
  });
  worker.on('error', (error) => {
    started--;
    worker.job?.reject(error);
    giveOut();
  });
  return worker;
}
