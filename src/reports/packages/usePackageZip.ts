import { useState } from 'react';
import { type ExportJob, tellNotMade, useExportJob } from '../../delivery/useExportJob';
import { buildPackageZip, type DeliveryPackageRequest, type PackageOutcome } from './deliveryPackage';

export interface PackageZip {
  job: ExportJob;
  isWorking: boolean;
  /** How far the last package got, from 0 to 1. */
  progress: number;
  /** What there is to say of it. */
  outcome: PackageOutcome | undefined;
  start: (request: DeliveryPackageRequest) => void;
}

/** Makes packages and hands them over. */
export function usePackageZip(): PackageZip {
  const job = useExportJob(() => tellNotMade('este pacote'));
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
