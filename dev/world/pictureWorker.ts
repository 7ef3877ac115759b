/*
 * Draws and encodes one picture for each message, answering with bare JPEG bytes that the sender
 * matches to its job.
 */
import { parentPort } from 'node:worker_threads';
import { drawGround } from './ground.ts';
import { encodeJpeg } from './jpegEncoder.ts';
import type { AskedPicture } from './pictures.ts';

const port = parentPort;
// parentPort is null on the main thread.
if (!port) throw new Error('This file runs as a worker.');

port.on('message', ({ extent, width, height, view, quality }: AskedPicture) => {
  port.postMessage(encodeJpeg(drawGround(extent, width, height, view), width, height, quality));
});
