import { availableParallelism } from 'node:os';
import { Worker } from 'node:worker_threads';
import type { View } from './ground.ts';
import { type Extent, extentOfTile, type Tile } from './tiles.ts';

/**
 * Draws the ground beside the server, which goes on answering for the other services meanwhile. What was drawn is kept
 * under its key for the next time.
 */
const workerCount = Math.min(4, Math.max(1, availableParallelism() - 1));
const keptPictures = 2000;

export interface AskedPicture {
  extent: Extent;
  width: number;
  height: number;
  view?: View;
  /** Of the JPEG, 1 to 100. */
  quality: number;
}

interface Job {
  picture: AskedPicture;
  resolve: (jpeg: Uint8Array) => void;
  reject: (error: Error) => void;
}

interface Draughtsman {
  thread: Worker;
  job?: Job;
}

/** The one used longest ago first. */
const pictures = new Map<string, Promise<Uint8Array>>();
const idle: Draughtsman[] = [];
const waiting: Job[] = [];
let started = 0;

/** Answers a JPEG. */
export function drawPicture(key: string, picture: AskedPicture) {
  const drawn =
    pictures.get(key) ??
    new Promise<Uint8Array>((resolve, reject) => waiting.push({ picture, resolve, reject }));
  pictures.delete(key);
  pictures.set(key, drawn);
  const [oldest] = pictures.keys();
  if (oldest !== undefined && pictures.size > keptPictures) pictures.delete(oldest);
  drawn.catch(() => pictures.delete(key));
  giveOut();
  return drawn;
}

function giveOut() {
  while (idle.length > 0 || started < workerCount) {
    const job = waiting.shift();
    if (!job) return;
    const draughtsman = idle.pop() ?? startDraughtsman();
    draughtsman.job = job;
    // A server with nothing left to draw may end.
    draughtsman.thread.ref();
    draughtsman.thread.postMessage(job.picture);
  }
}

function startDraughtsman() {
  started++;
  const thread = new Worker(new URL('./pictureWorker.ts', import.meta.url), {
    execArgv: ['--import', import.meta.resolve('@oxc-node/core/register')],
  });
  const draughtsman: Draughtsman = { thread };
  thread.on('message', (jpeg: Uint8Array) => {
    draughtsman.job?.resolve(jpeg);
    draughtsman.job = undefined;
    thread.unref();
    idle.push(draughtsman);
    giveOut();
  });
  thread.on('error', (error: Error) => {
    started--;
    if (idle.includes(draughtsman)) idle.splice(idle.indexOf(draughtsman), 1);
    draughtsman.job?.reject(error);
    giveOut();
  });
  return draughtsman;
}

const tilePixels = 256;
const tileQuality = 82;

/** Answers a map's tile as a service does. */
export async function drawTile(key: string, tile: Tile, view: View) {
  const picture = {
    extent: extentOfTile(tile),
    width: tilePixels,
    height: tilePixels,
    view,
    quality: tileQuality,
  };
  return { type: 'image/jpeg', body: await drawPicture(key, picture) };
}
