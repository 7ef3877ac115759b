import { useEffect, useMemo } from 'react';
import { askRegistries } from '../../registries/askRegistries';
import type { StaticLayerRow } from '../../registries/layersPanel/layerSections';
import { staticLayerCatalog } from '../../registries/publicLayers';
import { useLatestState } from '../../ui/hooks/useLatestState';
import type { FirstLayer } from '../opening';
import { recordLayerSwitch } from '../usage';
import { askPatiently } from './askPatiently';
import { listRows, noteDatasets, type RegistryState, switchLayer } from './registryState';
import { noLoads } from './sigefDebug';
import { type RegistryGroups, useParcelLoader } from './useParcelLoader';

export interface RegistryFeatures extends RegistryState, RegistryCommands {
  rows: readonly StaticLayerRow[];
}

interface RegistryCommands {
  latest: () => RegistryState;
  toggle: (layerId: string) => void;
  turnOn: (layerId: string) => void;
}

const bases = [...new Set(staticLayerCatalog.map(({ base }) => base))];

/** What is switched on here when the map opens with a layer. */
const initialLayerIds: Readonly<Record<FirstLayer, readonly string[]>> = {
  car: ['car-area-imovel'],
  sigef: ['sigef-parcela'],
  ambiental: staticLayerCatalog.filter(({ base }) => base === 'ambiental').map(({ id }) => id),
  // Its limits are no parcels.
  ibge: [],
};

/** The public layers whose parcels can be tapped: which there are, which are on, and their parcels in view. */
export function useRegistryFeatures(groups: RegistryGroups, initialLayer?: FirstLayer): RegistryFeatures {
  const { surface, isOffline } = groups;
  const { clear } = groups.notices;
  const state = useLatestState<RegistryState>(() => ({
    datasets: {},
    on: new Set(initialLayer && initialLayerIds[initialLayer]),
    features: new Map(),
    counters: noLoads,
  }));
  const { value, latest, update } = state;
  const loadSoon = useParcelLoader(groups, state);

  // Loads again when the network comes or goes, which changes what can be read.
  useEffect(() => {
    const cancel = new AbortController();
    loadSoon();
    void findDatasets(isOffline, cancel.signal).then((datasets) => {
      if (!cancel.signal.aborted) update((registries) => noteDatasets(registries, datasets));
    });
    return () => cancel.abort();
  }, [isOffline, update, loadSoon]);

  const commands = useMemo((): RegistryCommands => {
    const turn = (layerId: string, isOn: boolean) => {
      update((registries) => switchLayer(registries, layerId, isOn));
      if (!isOn) clear('layers');
      loadSoon();
    };
    return {
      latest,
      toggle(layerId) {
        const isOn = !latest().on.has(layerId);
        recordLayerSwitch({ toolId: `static_layer_${layerId}`, isOn, label: `Camada ${layerId}` }, surface);
        turn(layerId, isOn);
      },
      turnOn: (layerId) => turn(layerId, true),
    };
  }, [surface, clear, latest, update, loadSoon]);

  const rows = useMemo(() => listRows(value), [value]);
  return { ...value, ...commands, rows };
}

/** Asks for all of them again only while none answers: some may never have been published. */
async function findDatasets(offline: boolean, signal: AbortSignal): Promise<RegistryState['datasets']> {
  const summaries = await askPatiently(
    () =>
      Promise.all(
        bases.map((base) =>
          askRegistries('datasetSummary', base, { offline, signal }).catch(() => undefined),
        ),
      ),
    (answers) => answers.some((answer) => answer?.layerIds.length),
    signal,
  );
  return Object.fromEntries(
    bases.flatMap((base, index) => (summaries[index] ? [[base, summaries[index]]] : [])),
  );
}
