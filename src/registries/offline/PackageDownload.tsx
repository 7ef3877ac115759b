/*
 * Takes the user from a size estimate of the visible area through confirmation and progress to the
 * result of a package download. The hook keeps one step value, and the components draw from that
 * value alone, so each step brings its own button, card or notice. Confirming hands the estimated
 * box, not the current view, to the worker call, so what is downloaded is what was summarized. The
 * hook's run takes the work as a function, which lets different kinds of download share the same
 * refusal, progress, stopping and error handling.
 */
import { useRef, useState } from 'react';
import { countOf } from '../../core/format/format';
import type { LonLatBox } from '../../core/records';
import { type Connectivity, useConnectivity } from '../../platform/network/fieldMode';
import { requestPersistentStorage } from '../../platform/store/storageRoom';
import { Button } from '../../ui/Button';
import { Notice, Progress } from '../../ui/Notice';
import { askRegistries } from '../askRegistries';
import { isPropertyBase } from '../datasets/datasets';
import styles from './OfflinePackagesSheet.module.css';
import type { OfflinePackage } from './offlineRecords';
import type { PackageEstimate } from './packageEstimate';
import type { PackageDownloadProgress } from './packageFiles';
import { formatPackageSize, packageDoneMessage, tellPackageFailure } from './packageTexts';

/** One download on its way from the offer to its outcome. */
export function PackageDownload({ download }: { download: PackageDownloadState }) {
  const { state, isBusy, estimate, run, stop, reset } = download;
  // The start button is hidden while an estimate waits for an answer and while a download runs. It
  // returns after 'done' and 'error', so a new estimate can begin from there without a reset.
  return (
    <>
      {state.step !== 'estimated' && state.step !== 'downloading' && (
        <Button variant="primary" block disabled={isBusy} onClick={estimate}>
          {state.step === 'estimating' ? 'Calculando área…' : 'Baixar área visível'}
        </Button>
      )}
      {state.step === 'error' && <Notice tone="warn">{state.message}</Notice>}
      {state.step === 'estimated' && (
        <EstimateCard
          estimate={state.estimate}
          onConfirm={() => run((options) => askRegistries('downloadPackage', state.estimate.bbox, options))}
          onCancel={reset}
        />
      )}
      {state.step === 'downloading' && <DownloadCard progress={state.progress} onStop={stop} />}
      {state.step === 'done' && (
        <Notice tone={state.finished.status === 'complete' ? 'success' : 'warn'}>
          {packageDoneMessage(state.finished)}
        </Notice>
      )}
      {state.step === 'done' && !state.isPersistent && (
        <p className={styles.note}>
          O navegador não garantiu armazenamento persistente — em falta de espaço ou longa inatividade, os
          pacotes podem ser apagados. Re-baixe antes de ir a campo se fizer tempo.
        </p>
      )}
    </>
  );
}

function EstimateCard({
  estimate,
  onConfirm,
  onCancel,
}: {
  estimate: PackageEstimate;
  onConfirm: () => void;
  onCancel: () => void;
}) {
  const { imoveis, imoveisChunks, basemapFeats, hasBasemap } = summarizePackageEstimate(estimate);
  return (
    <section className={styles.card}>
      <h3 className={styles.heading}>Resumo do pacote</h3>
      <p>
        {countOf(imoveis, 'imóvel', 'imóveis')} (CAR/SIGEF) em {countOf(imoveisChunks, 'bloco', 'blocos')}
      </p>
      {hasBasemap && (
        <p>
          Mapa base IBGE: {countOf(basemapFeats, 'feição', 'feições')} de contexto (vias, rios, limites,
          localidades)
        </p>
      )}
      <p>
        Total: {countOf(estimate.totalChunks, 'bloco', 'blocos')} · ≈{' '}
        {formatPackageSize(estimate.estimatedSizeBytes)} (o real é medido no download)
      </p>
      <p className={styles.note}>
        Sem a imagem de satélite: baixe-a também, em “Satélite offline”, para ver o fundo do mapa sem
        internet.
      </p>
      <div className={styles.buttons}>
        <Button onClick={onCancel}>Cancelar</Button>
        <Button variant="primary" onClick={onConfirm}>
          Confirmar download
        </Button>
      </div>
    </section>
  );
}

/** What the bar shows until the number of files is known. */
const begunShare = 0.05;

function DownloadCard({ progress, onStop }: { progress: PackageDownloadProgress; onStop: () => void }) {
  // Failed files count as dealt with in the bar but not in the label: with 10 files, 6 downloaded
  // and 1 failed, the bar stands at 0.7 and the label says 6/10. A total of 0 takes begunShare
  // instead, which avoids dividing by zero.
  const { totalChunks, downloadedChunks, failedChunks, sizeBytes } = progress;
  const failures = failedChunks > 0 ? ` · ${failedChunks} falha(s)` : '';
  return (
    <section className={styles.card}>
      <h3 className={styles.heading}>Baixando pacote…</h3>
      <Progress
        label={`${downloadedChunks}/${totalChunks} blocos · ${formatPackageSize(sizeBytes)}${failures}`}
        value={totalChunks > 0 ? (downloadedChunks + failedChunks) / totalChunks : begunShare}
      />
      <Button onClick={onStop}>Parar</Button>
    </section>
  );
}

interface PackageEstimateSummary {
  imoveis: number;
  imoveisChunks: number;
  /** Features of the background map and of the environmental layers. */
  basemapFeats: number;
  /**
   * Decided by files, not by features: a layer with one file and a feature count of 0 still makes
   * this true.
   */
  hasBasemap: boolean;
}

/** What the user reads of an estimate before the download. */
export function summarizePackageEstimate({ sources }: PackageEstimate): PackageEstimateSummary {
  // Layers are flattened across the bases before summing. Two property layers with 3 features in 1
  // file and 5 features in 2 files give imoveis 8 and imoveisChunks 3; a group without layers
  // gives 0.
  const properties = sources.filter(({ baseId }) => isPropertyBase(baseId)).flatMap(({ layers }) => layers);
  const others = sources.filter(({ baseId }) => !isPropertyBase(baseId)).flatMap(({ layers }) => layers);
  return {
    imoveis: properties.reduce((sum, { featureCount }) => sum + featureCount, 0),
    imoveisChunks: properties.reduce((sum, { chunkCount }) => sum + chunkCount, 0),
    basemapFeats: others.reduce((sum, { featureCount }) => sum + featureCount, 0),
    hasBasemap: others.some(({ chunkCount }) => chunkCount > 0),
  };
}

interface DownloadOptions {
  signal: AbortSignal;
  /**
   * Takes the full totals so far, not a difference, because each call replaces the progress on the
   * screen.
   */
  onProgress: (progress: PackageDownloadProgress) => void;
}

/**
 * The step name decides which other fields exist, so check it before reading estimate, progress,
 * finished or message.
 */
type DownloadStep =
  | { step: 'idle' | 'estimating' }
  | { step: 'estimated'; estimate: PackageEstimate }
  | { step: 'downloading'; progress: PackageDownloadProgress }
  /** The browser may delete what it doesn't keep persistently. */
  | { step: 'done'; finished: OfflinePackage; isPersistent: boolean }
  | { step: 'error'; message: string };

/**
 * Its total of 0 is what makes the card show begunShare until the first real progress arrives.
 */
const noProgress: PackageDownloadProgress = {
  totalChunks: 0,
  downloadedChunks: 0,
  failedChunks: 0,
  sizeBytes: 0,
};

export interface PackageDownloadState {
  state: DownloadStep;
  /**
   * False while an estimate waits for confirmation, since nothing is running then.
   */
  isBusy: boolean;
  estimate: () => Promise<void>;
  /** Runs a download with its progress on the screen, and a way to stop it. */
  run: (
    work: (options: DownloadOptions) => Promise<OfflinePackage | undefined>,
    failure?: string,
  ) => Promise<void>;
  /**
   * Only asks for the end: the step stays 'downloading' until the work settles.
   */
  stop: () => void;
  reset: () => void;
}

/** The way of one download at a time, from its estimate to its end. */
export function usePackageDownload(viewBbox: LonLatBox, reload: () => Promise<void>): PackageDownloadState {
  const connectivity = useConnectivity();
  const [state, setState] = useState<DownloadStep>({ step: 'idle' });
  // A ref rather than state, so that stop reaches the current controller from whichever render it
  // was taken, and replacing it draws nothing anew.
  const download = useRef<AbortController>(undefined);

  async function estimate() {
    const refusal = describeRefusal(connectivity);
    if (refusal) return setState({ step: 'error', message: refusal });
    setState({ step: 'estimating' });
    try {
      // An estimate without files becomes an error message rather than a card, so an empty package
      // can't be confirmed.
      const estimate = await askRegistries('estimatePackage', viewBbox);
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
    // Checked again here, because the connection or the field mode may have changed since the
    // estimate was made.
    const refusal = describeRefusal(connectivity);
    if (refusal) return setState({ step: 'error', message: refusal });
    // Each run needs its own controller: an aborted signal stays aborted and would stop the next
    // download at once.
    download.current = new AbortController();
    setState({ step: 'downloading', progress: noProgress });
    try {
      const finished = await work({
        signal: download.current.signal,
        onProgress: (progress) => setState({ step: 'downloading', progress }),
      });
      // Asked only after the work has ended. Any answer other than true counts as not persistent
      // and brings the warning about deletion.
      const isPersistent = (await requestPersistentStorage()) === true;
      setState(
        finished
          ? { step: 'done', finished, isPersistent }
          : { step: 'error', message: 'Pacote não encontrado para atualizar.' },
      );
    } catch (error) {
      setState({ step: 'error', message: tellPackageFailure(error, failure) });
    }
    // Runs after failure as well as success, because a download that ends with an error can still
    // leave a partial package on the device. A refusal returns earlier and reloads nothing.
    await reload();
  }

  return {
    state,
    isBusy: state.step === 'estimating' || state.step === 'downloading',
    estimate,
    run,
    stop: () => download.current?.abort(),
    // Changes only what is shown and aborts nothing, so it suits steps in which no work is
    // running.
    reset: () => setState({ step: 'idle' }),
  };
}

/** Why nothing can be downloaded now, if so. */
function describeRefusal({ online, effectiveOffline }: Connectivity): string | undefined {
  // effectiveOffline alone decides the refusal; online only picks its text. A device with a
  // connection that is still treated as offline is told to leave field mode.
  if (!effectiveOffline) return undefined;
  return online
    ? 'Desative o Modo Campo para baixar novos pacotes.'
    : 'Conecte-se à internet para baixar um pacote.';
}
