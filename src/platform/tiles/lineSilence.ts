/** A line that brings nothing for this long, not even the head of an answer, is given up. */
export const silenceMs = 15_000;
/** After a line was found silent nothing else waits for it for this long. */
const rememberedMs = 20_000;

let foundSilentMs = Number.NEGATIVE_INFINITY;

/** Whether nothing came a moment ago, though the device says that it has a network. */
export const isLineSilent = () => performance.now() - foundSilentMs < rememberedMs;

/** What goes along with everything that one work loads. */
export interface Line {
  /** Ends it. */
  signal?: AbortSignal;
  /** Called for everything that arrives from the network. */
  notePiece?: () => void;
}

/**
 * Lets the work load what it needs, and ends it through its signal once the line is silent. The work tells of every piece
 * that arrives: a slow line keeps its time.
 */
export async function loadUntilSilence<Result>(
  work: (line: Line) => Promise<Result>,
  signal?: AbortSignal,
): Promise<Result> {
  const ending = new AbortController();
  const end = () => ending.abort(signal?.reason);
  if (signal?.aborted) end();
  else signal?.addEventListener('abort', end);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const listen = () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      foundSilentMs = performance.now();
      ending.abort();
    }, silenceMs);
  };
  listen();
  try {
    return await work({ signal: ending.signal, notePiece: listen });
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', end);
  }
}

/**
 * What an address answers, or null when it refuses; tells of the answer's head and of every piece that follows. Reading a
 * `fetch` piece by piece would take 20 MB more for the pictures of one document.
 */
export function fetchInPieces(address: string, { signal, notePiece = () => {} }: Line): Promise<Blob | null> {
  return new Promise((resolve, reject) => {
    signal?.throwIfAborted();
    const request = new XMLHttpRequest();
    const cancel = () => request.abort();
    request.open('GET', address);
    request.responseType = 'blob';
    request.onreadystatechange = () => {
      // Its end is told as well, also when nothing came.
      if (request.readyState === 2) notePiece();
    };
    request.onprogress = notePiece;
    request.onload = () => resolve(request.status >= 200 && request.status < 300 ? request.response : null);
    request.onerror = () => reject(new TypeError('the connection was lost'));
    request.onabort = () => reject(signal?.reason);
    request.onloadend = () => signal?.removeEventListener('abort', cancel);
    signal?.addEventListener('abort', cancel);
    request.send();
  });
}
