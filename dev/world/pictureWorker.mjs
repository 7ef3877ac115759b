/*
 * Draws and encodes one picture for each message; answers carry no key, so the sender must
 * remember whose job it was.
 */
import { parentPort } from 'node:worker_threads';
import { drawGround } from './ground.mjs';
import { encodeJpeg } from './jpegEncoder.mjs';

parentPort.on('message', ({ extent, width, height, view, quality }) => {
  parentPort.postMessage(encodeJpeg(drawGround(extent, width, height, view), width, height, quality));
});
