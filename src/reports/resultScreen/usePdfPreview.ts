import { useEffect, useState } from 'react';

type Bytes = Uint8Array<ArrayBuffer>;

export type PdfPreviewState = { status: 'loading' | 'failed' } | { status: 'ready'; bytes: Bytes };

/** Builds a PDF beside what is shown; `build` has to stay the same function while its inputs do. */
export function usePdfPreview(build: (signal: AbortSignal) => Promise<Bytes>): PdfPreviewState {
  const [state, setState] = useState<PdfPreviewState>({ status: 'loading' });
  useEffect(() => {
    const run = new AbortController();
    const settle = (next: PdfPreviewState) => {
      if (!run.signal.aborted) setState(next);
    };
    settle({ status: 'loading' });
    build(run.signal).then(
      (bytes) => settle(bytes.length > 0 ? { status: 'ready', bytes } : { status: 'failed' }),
      () => settle({ status: 'failed' }),
    );
    return () => run.abort();
  }, [build]);
  return state;
}
