import type { LayerFeaturesResult } from '../../registries/staticDatasets';

/** Counts of how the public layers were loaded. */
export interface LoadCounters {
  /** The load that began last, and the one whose answer is shown. */
  seq: number;
  accepted: number;
  inFlight: boolean;
  abortedPrev: boolean;
  /** Parcels of the SIGEF layers: in the files, near the view, and without repeated ids. */
  raw: number;
  visible: number;
  deduped: number;
}

/** For the support: "?sigefdebug" in the program's address shows what the map does with the SIGEF layers. */
export const sigefDebugEnabled =
  typeof location !== 'undefined' && new URLSearchParams(location.search).has('sigefdebug');

export const noLoads: LoadCounters = {
  seq: 0,
  accepted: 0,
  inFlight: false,
  abortedPrev: false,
  raw: 0,
  visible: 0,
  deduped: 0,
};

export function addCounts(
  { raw, visible, deduped }: LoadCounters,
  answer: Pick<LayerFeaturesResult, 'rawCount' | 'visibleCount' | 'dedupedCount'>,
): Partial<LoadCounters> {
  return {
    raw: raw + answer.rawCount,
    visible: visible + answer.visibleCount,
    deduped: deduped + answer.dedupedCount,
  };
}
