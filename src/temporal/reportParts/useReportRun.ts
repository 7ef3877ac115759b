import { useRef, useState } from 'react';

interface ReportRun {
  isBusy: boolean;
  /**
   * Makes a report, unless another one is being made. The work returns a sentence for the user if something went wrong.
   */
  run: (make: () => Promise<string | undefined>) => Promise<void>;
}

/** Makes one report at a time. `tell` shows why it failed; `failure` is what is said when its program can't be loaded. */
export function useReportRun(tell: (problem: string) => void, failure: string): ReportRun {
  const [isBusy, setBusy] = useState(false);
  const isRunning = useRef(false);
  return {
    isBusy,
    async run(make) {
      if (isRunning.current) return;
      isRunning.current = true;
      setBusy(true);
      const problem = await make().catch(() => failure);
      isRunning.current = false;
      setBusy(false);
      if (problem) tell(problem);
    },
  };
}
