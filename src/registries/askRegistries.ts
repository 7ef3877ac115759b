import { featureBox } from '../core/featureGeometry';
import { isRecord } from '../core/isRecord';
import type { FeatureGeometry } from '../core/publicFeature';
import type { LiveOptions, WorkAnswer, WorkFacts, WorkName, WorkReply, WorkRequest } from './registryWorker';

/** One worker lives on with what it read, for the next view and without a network. `null` where none can run. */
let resident: Worker | null | undefined;

/** A worker without a sign of life by then never gives one: its file may have hung on the way. */
const startMs = 10_000;

function getWorker(): Worker | null {
  if (resident !== undefined) return resident;
  try {
    resident = startWorker();
  } catch {
    resident = null;
  }
  return resident;
}

function startWorker(): Worker {
  const worker = new Worker(new URL('./registryWorker.ts', import.meta.url), { type: 'module' });
  const giveUp = setTimeout(() => worker.dispatchEvent(new Event('error')), startMs);
  worker.addEventListener('message', () => clearTimeout(giveUp), { once: true });
  return worker;
}

/**
 * Does one of the works listed in `registryWorker` beside the page:
 *
 *   const { features, state } = await askRegistries('featuresInBox', 'car', 'car-area-imovel', box, { offline, signal });
 *
 * Fails with the work's own error, or, when it reads, as soon as the signal cancels it.
 */
export function askRegistries<Name extends WorkName>(
  name: Name,
  ...facts: WorkFacts<Name>
): Promise<WorkAnswer<Name>> {
  const worker = getWorker();
  return (worker ? askWorker(worker, name, facts) : workHere(name, facts)) as Promise<WorkAnswer<Name>>;
}

async function workHere(name: WorkName, facts: readonly unknown[]): Promise<unknown> {
  const { registryWork } = await import('./registryWorker');
  return (registryWork[name] as (...facts: readonly unknown[]) => Promise<unknown>)(...facts);
}

/** The options that a worker can't be sent, and the facts without them. */
function takeLiveOptions(facts: readonly unknown[]): Omit<WorkRequest, 'name'> & { live: LiveOptions } {
  const last = facts.at(-1);
  if (!isRecord(last) || !('signal' in last || 'onProgress' in last))
    return { facts, isLive: false, live: {} };
  const { signal, onProgress, ...options } = last as LiveOptions;
  return { facts: [...facts.slice(0, -1), options], isLive: true, live: { signal, onProgress } };
}

function unpackFeatures(text: string): unknown[] {
  const features: { geometry?: FeatureGeometry }[] = JSON.parse(text);
  // Measured while they come in: drawing asks for all boxes at once.
  for (const { geometry } of features) if (geometry?.type.endsWith('Polygon')) featureBox(geometry);
  return features;
}

function askWorker(worker: Worker, name: WorkName, allFacts: readonly unknown[]): Promise<unknown> {
  const { live, ...request } = takeLiveOptions(allFacts);
  const { signal, onProgress } = live;
  const { port1: port, port2 } = new MessageChannel();
  const features: unknown[] = [];
  return new Promise<unknown>((resolve, reject) => {
    signal?.throwIfAborted();
    const cancel = () => {
      port.postMessage('cancel');
      // A download ends by itself, with what it has.
      if (!onProgress) reject(signal!.reason);
    };
    const breakDown = () => {
      if (resident === worker) resident = null;
      worker.terminate();
      resolve(workHere(name, allFacts));
    };
    port.onmessage = ({ data }: MessageEvent<WorkReply>) => {
      if ('progress' in data) onProgress?.(data.progress);
      else if ('features' in data) features.push(...unpackFeatures(data.features));
      else if ('error' in data)
        reject(Object.assign(new Error(data.error.message), { name: data.error.name }));
      else resolve(features.length > 0 ? { ...(data.answer as object), features } : data.answer);
      if ('error' in data || 'answer' in data) {
        signal?.removeEventListener('abort', cancel);
        worker.removeEventListener('error', breakDown);
        port.close();
      }
    };
    signal?.addEventListener('abort', cancel, { once: true });
    worker.addEventListener('error', breakDown, { once: true });
    worker.postMessage({ name, ...request } satisfies WorkRequest, [port2]);
  });
}
