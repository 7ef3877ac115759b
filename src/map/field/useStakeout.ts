/*
 * Keeps the chosen target, the typed targets and the open or closed entry in one state record.
 * `choose` and `openEntry` change one field by spreading the former state, while `add` makes a
 * target from a place and sets all three fields. The hook returns the state and its commands
 * merged into one object.
 */
import { useMemo } from 'react';
import type { LatLon } from '../../core/records';
import { makeStakeoutTarget, type StakeoutTarget } from '../../field/stakeout/stakeout';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { recordMapUsage } from '../usage';

interface StakeoutState {
  target?: StakeoutTarget;
  /** Targets that were typed as coordinates. They are forgotten when the map is left. */
  manualTargets: readonly StakeoutTarget[];
  isEntryOpen: boolean;
}

export interface Stakeout extends StakeoutState, StakeoutCommands {}

interface StakeoutCommands {
  /** Without a target the navigation ends. */
  choose: (target?: StakeoutTarget) => void;
  openEntry: (isEntryOpen: boolean) => void;
  add: (place: LatLon & { name: string }) => void;
}

/** The target that the surveyor is led to. */
export function useStakeout(): Stakeout {
  const { value, latest, update } = useLatestState<StakeoutState>(() => ({
    manualTargets: [],
    isEntryOpen: false,
  }));
  const commands = useMemo(
    (): StakeoutCommands => ({
      choose: (target) => update((state) => ({ ...state, target })),
      openEntry: (isEntryOpen) => update((state) => ({ ...state, isEntryOpen })),
      add(place) {
        const target = makeStakeoutTarget(place);
        // A new list instead of a push, built before the update because the usage record needs its
        // length: the first typed target reports a count of 1.
        const manualTargets = [...latest().manualTargets, target];
        recordMapUsage('manual_utm_target', 'create', 'Adicionar coordenada UTM', {
          count: manualTargets.length,
        });
        // No field is carried over from the former state here, so a field added to `StakeoutState`
        // must be set here too.
        update(() => ({ target, manualTargets, isEntryOpen: false }));
      },
    }),
    [latest, update],
  );
  return { ...value, ...commands };
}
