import { useState } from 'react';

export interface PdfWork {
  isBusy: boolean;
  during: <Result>(work: () => Promise<Result>) => Promise<Result>;
}

/** Whether any PDF of the screen is being made: several may be, and the last one to end counts. */
export function usePdfWork(): PdfWork {
  const [running, setRunning] = useState(0);
  return {
    isBusy: running > 0,
    during: async (work) => {
      setRunning((count) => count + 1);
      try {
        return await work();
      } finally {
        setRunning((count) => count - 1);
      }
    },
  };
}
