import { useMemo } from 'react';
import type { RingVertex } from '../../core/survey/ringVertex';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { isTractCorrected, listAppliedLots } from './appliedLots';
import type { SubdivisionLayer, SubdivisionLot } from './divisionRecords';
import { loadDivision, openForArea, openForLayer, openForLot } from './divisionState';
import { clearSubdivisionLayer, saveSubdivisionLayer } from './divisionStore';
import { divisionUsage } from './divisionUsage';
import { deliverLotsKml, type LotPanel, useLotPanel } from './panel/useLotPanel';
import { type PlanFormState, usePlanForm } from './plan/PlanDataForm';

/** The lots that stand on the map until the user takes them off. */
export interface AppliedDivision {
  layer: SubdivisionLayer;
  plan: PlanFormState;
  /** The area was corrected since, and the lots still have its former outline. */
  isOutdated: boolean;
  /** The lot whose sheet is open. */
  selectedLot?: number;
  selectLot: (index?: number) => void;
  editLot: (index: number, change: Partial<Pick<SubdivisionLot, 'color' | 'remanescente'>>) => void;
  /** Opens the panel for one of the lots. */
  divideLot: (index: number) => void;
  /** Opens the panel with the settings that gave the lots. */
  reopen: () => void;
  remove: () => void;
  downloadKml: () => Promise<void>;
}

/** The division of land into lots. */
export interface Division {
  /** Opens the panel for the drawn area, or one that has just taken its place. */
  start: (ring?: readonly RingVertex[]) => void;
  /** Nothing while it is closed. */
  panel?: LotPanel;
  applied?: AppliedDivision;
}

/**
 * `say` tells the user in a line what came of something, or that the device had no room for it; `findProjectId` finds the
 * project that a tract belongs to.
 */
export function useDivision(
  area: readonly RingVertex[],
  say: (text: string, isStoreFull?: boolean) => void,
  findProjectId?: (tract: readonly RingVertex[]) => string | undefined,
): Division {
  const store = useLatestState(loadDivision);
  const { value, latest, update } = store;
  const { layer, selectedLot } = value;
  const keepLayer = (next: SubdivisionLayer) => {
    update((state) => ({ ...state, layer: next }));
    return saveSubdivisionLayer(next);
  };
  const panel = useLotPanel(store, area, { keepLayer, say, findProjectId });
  const plan = usePlanForm(layer, keepLayer, say);
  // Not at each frame while a cut is dragged.
  const isOutdated = useMemo(() => layer !== undefined && isTractCorrected(layer, area), [layer, area]);

  return {
    start(ring = area) {
      divisionUsage.opened(ring.length);
      if (ring.length < 3) return say('Desenhe a área (≥3 pontos) antes de dividir.');
      update((state) => openForArea(state, ring));
    },
    panel,
    applied: layer && {
      layer,
      plan,
      isOutdated,
      selectedLot,
      selectLot: (index) => update((state) => ({ ...state, selectedLot: index })),
      editLot(index, change) {
        divisionUsage.lotEdited(index, change);
        const { layer: current = layer } = latest();
        const lot = { ...current.parcels[index]!, ...change };
        keepLayer({ ...current, parcels: current.parcels.with(index, lot) });
      },
      divideLot(index) {
        divisionUsage.lotOpened(index);
        update((state) => openForLot(state, layer, index));
      },
      reopen() {
        divisionUsage.reopened(layer.parcels.length);
        update((state) => openForLayer(state, layer, area));
      },
      remove() {
        divisionUsage.cancelled(layer.parcels.length);
        clearSubdivisionLayer();
        update((state) => ({ ...state, layer: undefined, selectedLot: undefined }));
      },
      async downloadKml() {
        divisionUsage.kmlDownloaded(false, layer.parcels.length);
        await deliverLotsKml(listAppliedLots(layer), say);
      },
    },
  };
}
