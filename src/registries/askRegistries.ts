import { featureBox } from '../core/featureGeometry';
import type { FeatureGeometry } from '../core/publicFeature';
import type { WorkAnswer, WorkContext, WorkFacts, WorkName, WorkReply, WorkRequest } from './registryWorker';

/** It lives on with what it read: the next view, and the same one without a network. `null` where none can run. */
let resident: Worker | null | undefined;

function getWorker(): Worker | null {
  if (resident !== undefined) return resident;
  try {
    resident = new Worker(new URL('./registryWorker.ts', import.meta.url), { type: 'module' });
  } catch {
    resident = null;
  }
  return resident;
}

/**
 * Does one of the works listed in `registryWorker` beside the page. Fails with the work's own error, or, when it reads,
 * as soon as the signal cancels it.
 */
export async function askRegistries<Name extends WorkName>(
  name: Name,
  facts: WorkFacts<Name>,
  context: WorkContext = {},
): Promise<WorkAnswer<Name>> {
  context.signal?.throwIfAborted();
  const request: WorkRequest = { name, facts };
  const worker = getWorker();
  return (worker ? askWorker(worker, request, context) : workHere(request, context)) as Promise<
    WorkAnswer<Name>
  >;
}

async function workHere(request: WorkRequest, context: WorkContext): Promise<unknown> {
  const { doRegistryWork } = await import('./registryWorker');
  return doRegistryWork(request, context);
}

function unpackFeatures(text: string): unknown[] {
  const features: { geometry?: FeatureGeometry }[] = JSON.parse(text);
  // Measured while they come in: drawing asks for all boxes at once.
  for (const { geometry } of features) if (geometry?.type.endsWith('Polygon')) featureBox(geometry);
  return features;
}

function askWorker(
  worker: Worker,
  request: WorkRequest,
  { signal, onProgress }: WorkContext,
): Promise<unknown> {
  const { port1: port, port2 } = new MessageChannel();
  const features: unknown[] = [];
  return new Promise<unknown>((resolve, reject) => {
    const cancel = () => {
      port.postMessage('cancel');
      // A download ends by itself, with what it has.
      if (!onProgress) reject(signal!.reason);
    };
    const breakDown = () => {
      if (resident === worker) resident = null;
      resolve(workHere(request, { signal, onProgress }));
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
    worker.postMessage(request, [port2]);
  });
}
