import type { LayerFeaturesResult } from '../../registries/datasets/staticDatasets';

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

export const countBegin = ({ seq, accepted, inFlight }: LoadCounters): LoadCounters => ({
  ...noLoads,
  seq: seq + 1,
  accepted,
  inFlight: true,
  abortedPrev: inFlight,
});

export const countEnd = (counters: LoadCounters): LoadCounters => ({
  ...counters,
  accepted: counters.seq,
  inFlight: false,
});

export function addCounts(
  counters: LoadCounters,
  answer: Pick<LayerFeaturesResult, 'rawCount' | 'visibleCount' | 'dedupedCount'>,
): LoadCounters {
  return {
    ...counters,
    raw: counters.raw + answer.rawCount,
    visible: counters.visible + answer.visibleCount,
    deduped: counters.deduped + answer.dedupedCount,
  };
}
