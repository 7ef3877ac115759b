/*
 * Leads the screen through one download: idle, estimating, estimated, downloading, then done or
 * error. The step is a single state value, so a progress report, a result and an error can't be
 * shown together. The estimate is asked of the registries by name, while the download itself is
 * handed in as a function and gets its abort signal and progress callback from here. Failures end
 * as a sentence in the state and are not thrown to the caller.
 */
import { useRef, useState } from 'react';
import type { LonLatBox } from '../../core/webMercator';
import { type Connectivity, useConnectivity } from '../../platform/fieldMode';
import { requestPersistentStorage } from '../../platform/storageRoom';
import { askRegistries } from '../askRegistries';
import type { OfflinePackage } from './offlineRecords';
import type { PackageEstimate } from './packageEstimate';
import type { PackageDownloadProgress } from './packageFiles';
import { tellPackageFailure } from './packageTexts';

interface DownloadOptions {
  signal: AbortSignal;
  onProgress: (progress: PackageDownloadProgress) => void;
}

/**
 * Each step carries just the data that its screen needs, so the step has to be checked before an
 * estimate, a progress or a message can be read.
 */
type DownloadStep =
  | { step: 'idle' | 'estimating' }
  | { step: 'estimated'; estimate: PackageEstimate }
  | { step: 'downloading'; progress: PackageDownloadProgress }
  /** The browser may delete what it doesn't keep persistently. */
  | { step: 'done'; finished: OfflinePackage; isPersistent: boolean }
  | { step: 'error'; message: string };

const noProgress: PackageDownloadProgress = {
  totalChunks: 0,
  downloadedChunks: 0,
  failedChunks: 0,
  sizeBytes: 0,
};

export interface PackageDownloadState {
  state: DownloadStep;
  isBusy: boolean;
  estimate: () => Promise<void>;
  /** Runs a download with its progress on the screen, and a way to stop it. */
  run: (
    work: (options: DownloadOptions) => Promise<OfflinePackage | undefined>,
    failure?: string,
  ) => Promise<void>;
  stop: () => void;
  reset: () => void;
}

/** Why nothing can be downloaded now, if so. */
function describeRefusal({ online, effectiveOffline }: Connectivity): string | undefined {
  // Field mode can be on while the network is there, so the two cases need different advice:
  // switch the mode off, or connect.
  if (!effectiveOffline) return undefined;
  return online
    ? 'Desative o Modo Campo para baixar novos pacotes.'
    : 'Conecte-se à internet para baixar um pacote.';
}

/** The way of one download at a time, from its estimate to its end. */
export function usePackageDownload(viewBbox: LonLatBox, reload: () => Promise<void>): PackageDownloadState {
  const connectivity = useConnectivity();
  const [state, setState] = useState<DownloadStep>({ step: 'idle' });
  // A ref, not state: stop must reach the controller of the latest run, and replacing it needs no
  // new render.
  const download = useRef<AbortController>(undefined);

  async function estimate() {
    const refusal = describeRefusal(connectivity);
    if (refusal) return setState({ step: 'error', message: refusal });
    setState({ step: 'estimating' });
    try {
      const estimate = await askRegistries('estimatePackage', viewBbox);
      // An estimate without files becomes an error here, so the "estimated" step always has
      // something to download.
      setState(
        estimate.totalChunks === 0
          ? { step: 'error', message: 'Nenhum imóvel CAR/SIGEF nesta área para baixar.' }
          : { step: 'estimated', estimate },
      );
    } catch (error) {
      const message = tellPackageFailure(error, 'Não foi possível estimar o pacote agora.');
      setState({ step: 'error', message });
    }
  }

  async function run(
    work: (options: DownloadOptions) => Promise<OfflinePackage | undefined>,
    failure = 'Falha no download do pacote.',
  ) {
    // Asked again, since the connection or field mode may have changed after the estimate.
    const refusal = describeRefusal(connectivity);
    if (refusal) return setState({ step: 'error', message: refusal });
    download.current = new AbortController();
    // Shows zeros until the first report comes, and replaces an earlier result or error.
    setState({ step: 'downloading', progress: noProgress });
    try {
      const finished = await work({
        signal: download.current.signal,
        onProgress: (progress) => setState({ step: 'downloading', progress }),
      });
      // Asked once the work has succeeded. Any answer but true counts as not persistent, so the
      // screen doesn't promise more than the browser granted.
      const isPersistent = (await requestPersistentStorage()) === true;
      setState(
        finished
          ? { step: 'done', finished, isPersistent }
          : { step: 'error', message: 'Pacote não encontrado para atualizar.' },
      );
    } catch (error) {
      setState({ step: 'error', message: tellPackageFailure(error, failure) });
    }
    // Runs after a failure too, because a download that broke off can leave a package behind that
    // the list has to show. A refusal returns earlier and changes nothing on the device.
    await reload();
  }

  return {
    state,
    isBusy: state.step === 'estimating' || state.step === 'downloading',
    estimate,
    run,
    // Only gives the signal. The step changes when the work itself settles; before the first run
    // there is nothing to abort.
    stop: () => download.current?.abort(),
    reset: () => setState({ step: 'idle' }),
  };
}
