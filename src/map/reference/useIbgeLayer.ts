/*
 * Loads the state and municipality limits for the part of the map in view and keeps what the layer
 * shows: its status, its message and the municipality whose popup is open. The loading work is
 * handed to useWorkAfterRest and also scheduled by toggle and by a change of the network. It reads
 * latest() rather than the rendered value, because it goes on after the render that started it.
 * Every result, failures included, ends in the one shared state.
 */
import { useEffect, useMemo } from 'react';
import { askRegistries } from '../../registries/askRegistries';
import type { IbgeBoundary } from '../../registries/ibge/ibgeBoundaries';
import type { IbgeLayerState } from '../../registries/layersPanel/layerSections';
import { extentOf } from '../../surface/view';
import { useLatestState } from '../../ui/hooks/useLatestState';
import type { ReferenceGroups } from '../baseGroups';
import { recordLayerSwitch } from '../usage';
import { useWorkAfterRest } from '../view/useWorkAfterRest';

const loadDelayMs = 500;
const switchedOnText = 'Camada IBGE ativada — limites municipais e estaduais';

export interface IbgeState extends IbgeLayerState {
  states: readonly IbgeBoundary[];
  municipalities: readonly IbgeBoundary[];
  /** The municipality whose popup is open. */
  selected?: IbgeBoundary;
}

export interface IbgeLayer extends IbgeState, IbgeCommands {}

interface IbgeCommands {
  latest: () => IbgeState;
  toggle: () => void;
  /** Opens the popup of a municipality; without one it closes. */
  select: (boundary?: IbgeBoundary) => void;
}

/** The limits of states and municipalities. */
export function useIbgeLayer(
  { surface, notices: { tell, clear }, isOffline }: ReferenceGroups,
  isOnAtFirst: boolean,
): IbgeLayer {
  const { value, latest, update } = useLatestState<IbgeState>(() => ({
    active: isOnAtFirst,
    status: 'idle',
    message: '',
    states: [],
    municipalities: [],
  }));

  const schedule = useWorkAfterRest(surface, loadDelayMs, async (signal) => {
    if (!latest().active) return;
    const change = (next: Partial<IbgeState>) => update((state) => ({ ...state, ...next }));
    // Only the status and message change, so limits that were read before stay on the map while
    // offline.
    if (isOffline) {
      change({ status: 'error', message: 'Os limites do IBGE precisam de internet.' });
      return;
    }
    change({ status: 'loading', message: 'Carregando limites IBGE…' });
    const view = surface.resting();
    // A rejected request becomes undefined, so the check for a missing answer covers it.
    const answer = await askRegistries('ibgeInView', extentOf(view), view.zoom, { signal }).catch(
      () => undefined,
    );
    // The layer may have been switched off, or this run aborted, during the wait. A late answer
    // would then refill a state that toggle has emptied.
    if (signal.aborted || !latest().active) return;
    if (!answer) {
      change({ status: 'error', message: 'IBGE indisponível no momento.' });
      return;
    }
    const { states, municipalities } = answer;
    // The list falls back to empty, but describeIbge gets the count before that: undefined asks
    // the user to zoom in, 0 says that none were found, and 3 reports an active layer.
    change({ states, municipalities: municipalities ?? [], ...describeIbge(municipalities?.length) });
  });

  // Loads again when the network comes back, and says that it is missing when it goes.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the work asks for the network itself
  useEffect(schedule, [isOffline, schedule]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: said once, when the map opens
  useEffect(() => {
    if (isOnAtFirst) tell('boundaries', switchedOnText);
  }, []);

  const commands = useMemo(
    (): IbgeCommands => ({
      latest,
      toggle() {
        const active = !latest().active;
        recordLayerSwitch({ toolId: 'layer_ibge_boundaries', isOn: active, label: 'Camada IBGE' }, surface);
        // Builds a new state instead of spreading the old one: the states are kept, the
        // municipalities emptied and the selected one left out, which closes its popup.
        update(({ states }) => ({ active, status: 'idle', message: '', states, municipalities: [] }));
        if (active) tell('boundaries', switchedOnText);
        else clear('boundaries');
        // Called for switching off too; the work then stops at its first check.
        schedule();
      },
      select: (selected) => update((state) => ({ ...state, selected })),
    }),
    [surface, tell, clear, latest, update, schedule],
  );
  return { ...value, ...commands };
}

/** The count is undefined when the map is too far away for municipalities. */
function describeIbge(municipalityCount: number | undefined): Pick<IbgeState, 'status' | 'message'> {
  if (municipalityCount === undefined) {
    return { status: 'ready', message: 'Limites estaduais — aproxime para ver os municípios.' };
  }
  return municipalityCount > 0
    ? { status: 'ready', message: 'Camada IBGE ativa — limites municipais e estaduais.' }
    : { status: 'empty', message: 'Nenhum limite municipal encontrado nesta área.' };
}
