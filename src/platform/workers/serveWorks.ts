import { failureText } from '../logs/failureText';
import type { Works } from './workAside';
import { addLiveOptions, type WorkReply, type WorkRequest } from './workMessages';

/** Characters of JSON that the page reads in a few milliseconds, also on a slow phone. */
const itemsTextLength = 100_000;

/**
 * The worker's side. The list that answers carry under the name `longList` travels in pieces. Does nothing on the page,
 * which loads the same file where no worker comes.
 */
export function serveWorks(works: Works, longList?: string): void {
  if (typeof DedicatedWorkerGlobalScope === 'undefined' || !(self instanceof DedicatedWorkerGlobalScope))
    return;
  self.onmessage = async ({ data, ports }: MessageEvent<WorkRequest>) => {
    const port = ports[0]!;
    const send = (reply: WorkReply, transfer: Transferable[] = []) => port.postMessage(reply, transfer);
    const canceling = new AbortController();
    port.onmessage = () => canceling.abort();
    try {
      const work = works[data.name] as (...facts: readonly unknown[]) => unknown;
      const answer = await work(...addLiveOptions(data, canceling.signal, send));
      const items =
        longList === undefined ? undefined : (answer as Record<string, unknown> | undefined)?.[longList];
      if (longList !== undefined && Array.isArray(items)) {
        sendItems(items, send);
        send({ answer: { ...(answer as object), [longList]: [] }, list: longList });
      } else send({ answer }, answer instanceof Uint8Array ? [answer.buffer] : []);
    } catch (error) {
      send({ error: { name: (error as Error)?.name ?? 'Error', message: failureText(error) } });
    }
  };
  self.postMessage('ready');
}

function sendItems(items: readonly unknown[], send: (reply: WorkReply) => void): void {
  let texts: string[] = [];
  let length = 0;
  const flush = () => {
    if (texts.length > 0) send({ items: `[${texts.join(',')}]` });
    texts = [];
    length = 0;
  };
  for (const item of items) {
    const text = JSON.stringify(item);
    texts.push(text);
    length += text.length;
    if (length >= itemsTextLength) flush();
  }
  flush();
}
