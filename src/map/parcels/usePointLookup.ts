import { useMemo, useRef } from 'react';
import type { LatLon } from '../../core/records';
import { queryActiveSources } from '../../registries/governmentMaps/pointLookup';
import type { MapGroups } from '../groups';

/** The question to the public services what lies at a place that was tapped. */
export interface PointLookup {
  /** Opens the card of what the services have there, or says that there is nothing. */
  ask: (sourceIds: readonly string[], place: LatLon & { zoom: number }) => Promise<void>;
  cancel: () => void;
}

export function usePointLookup({
  features: { select },
  notices: { tell, clear },
}: Pick<MapGroups, 'features' | 'notices'>): PointLookup {
  const running = useRef<AbortController>(undefined);
  return useMemo(
    () => ({
      async ask(sourceIds, place) {
        const { signal } = (running.current = new AbortController());
        tell('lookup', 'Consultando imóvel…');
        const answer = await queryActiveSources(sourceIds, place, signal);
        if (signal.aborted) return;
        clear('lookup');
        if ('feature' in answer) select(answer.feature);
        else tell('selection', answer.message);
      },
      cancel() {
        running.current?.abort();
        clear('lookup');
      },
    }),
    [select, tell, clear],
  );
}
