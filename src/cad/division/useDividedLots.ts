import { useMemo } from 'react';
import type { RingVertex } from '../../core/ringVertex';
import {
  isTractCorrected,
  listAppliedLots,
  outcomeOfLayer,
  repaintLayer,
  surroundingsOf,
} from './appliedLots';
import { type DivisionLoss, type DivisionState, findLoss } from './divisionState';
import type { NamedLot } from './lots';
import { listPreviewLots } from './previewLots';
import { type DivisionOutcome, recomputeDivision } from './recomputeDivision';

export interface DividedLots {
  /** The outline that the panel divides. */
  ring: readonly RingVertex[];
  /** The lots as the settings give them; none while the panel is closed. */
  outcome?: DivisionOutcome;
  /** The lots by the names that the user reads. */
  lots: readonly NamedLot[];
  /** What applying them would take off the map, to be asked for. */
  loses?: DivisionLoss;
  /** The area was corrected since the lots were applied, which still have its former outline. */
  isOutdated: boolean;
}

/** The lots that follow from the division's state and the drawn area, computed anew only when they change. */
export function useDividedLots(state: DivisionState, area: readonly RingVertex[]): DividedLots {
  const { isOpen, settings, ground, layer } = state;
  const ring = ground.ring ?? area;
  const applied = ground.kind === 'applied' ? layer : undefined;
  const around = useMemo(
    () => (layer && ground.kind === 'lot' ? surroundingsOf(layer, ground.index) : undefined),
    [ground, layer],
  );
  const outcome = useMemo(() => {
    if (!isOpen) return undefined;
    return applied ? outcomeOfLayer(applied) : recomputeDivision(ring, settings, around);
  }, [isOpen, applied, ring, settings, around]);
  const lots = useMemo(() => {
    if (applied) return listAppliedLots(repaintLayer(applied, settings));
    return outcome ? listPreviewLots(outcome.preview, settings) : [];
  }, [applied, outcome, settings]);
  const loses = useMemo(() => findLoss({ isOpen, layer, ground }, ring), [isOpen, layer, ground, ring]);
  return {
    ring,
    outcome,
    lots,
    loses,
    isOutdated: layer !== undefined && isTractCorrected(layer, area),
  };
}
