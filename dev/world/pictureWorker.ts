import { parentPort } from 'node:worker_threads';
import { drawGround } from './ground';
import { encodeJpeg } from './jpegEncoder';
import type { AskedPicture } from './pictures';

const port = parentPort!;

port.on('message', ({ extent, width, height, view, quality }: AskedPicture) => {
  port.postMessage(encodeJpeg(drawGround(extent, width, height, view), width, height, quality));
});
