import { availableParallelism } from 'node:os';
import { Worker } from 'node:worker_threads';
import { LRUCache } from 'lru-cache';
import type { TilePlace } from '../../src/core/earth/webMercator.ts';
import type { View } from './ground.ts';
import { type Extent, extentOfTile } from './tiles.ts';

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

const pictures = new LRUCache<string, Promise<Uint8Array>>({ max: keptPictures });
const idle: Draughtsman[] = [];
const waiting: Job[] = [];
let started = 0;

/** Answers a JPEG. */
export function drawPicture(key: string, picture: AskedPicture) {
  const kept = pictures.get(key);
  if (kept) return kept;
  const drawn = new Promise<Uint8Array>((resolve, reject) => waiting.push({ picture, resolve, reject }));
  pictures.set(key, drawn);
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
    // A server with nothing left to draw may end.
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
export async function drawTile(key: string, tile: TilePlace, view: View) {
  const picture = {
    extent: extentOfTile(tile),
    width: tilePixels,
    height: tilePixels,
    view,
    quality: tileQuality,
  };
  return { type: 'image/jpeg', body: await drawPicture(key, picture) };
}
