import { useState } from 'react';
import { useExportJob } from '../delivery/useExportJob';
import { buildPackageZip, type DeliveryPackageRequest, type PackageOutcome } from './deliveryPackage';

/** Makes packages and hands them over, with how far the last one got and what it lacks. */
export function usePackageZip() {
  const job = useExportJob();
  const [progress, setProgress] = useState(0);
  const [outcome, setOutcome] = useState<PackageOutcome>();
  const start = (request: DeliveryPackageRequest) => {
    setProgress(0);
    setOutcome(undefined);
    void job.start(async () => {
      const { file, ...rest } = await buildPackageZip({ ...request, onProgress: setProgress });
      setOutcome(rest);
      return file;
    });
  };
  return { job, progress, outcome, isWorking: job.state === 'working', start };
}
