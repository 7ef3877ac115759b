import { useCallback, useEffect } from 'react';
import { askRegistries } from '../../registries/askRegistries';
import type { BasemapFeature } from '../../registries/ibge/basemap';
import { basemapLayerStyles } from '../../registries/ibge/basemapStyles';
import { extentOf, type SurfaceView } from '../../surface/view';
import { useLatestState } from '../../ui/hooks/useLatestState';
import type { ReferenceGroups } from '../baseGroups';
import { askPatiently } from '../registries/askPatiently';
import { recordLayerSwitch } from '../usage';
import { useWorkAfterRest } from '../view/useWorkAfterRest';

const loadDelayMs = 250;
/** After this time a part that could not be read is asked for again, even if the map isn't moved. */
const retryMs = 12_000;

type FeaturesByLayer = ReadonlyMap<string, readonly BasemapFeature[]>;

interface BasemapState {
  isOn: boolean;
  isAvailable: boolean;
  /** The features by the id of their layer. */
  features: FeaturesByLayer;
  /** A sentence that says why something may be missing. */
  failure?: string;
}

export interface BasemapLayer extends BasemapState {
  toggle: () => void;
}

/** The background map of roads, rivers, places and limits. */
export function useBasemapLayer({
  surface,
  notices: { tell, clear },
  isOffline,
}: ReferenceGroups): BasemapLayer {
  const { value, latest, update } = useLatestState<BasemapState>(() => ({
    isOn: false,
    isAvailable: true,
    features: new Map(),
  }));

  const schedule = useWorkAfterRest(surface, loadDelayMs, async (signal) => {
    if (!latest().isOn) return;
    const answers = await readBasemap(surface.resting(), isOffline, signal);
    if (signal.aborted || !latest().isOn) return;
    const isWhole = answers.every(({ isComplete }) => isComplete);
    const failure = isWhole ? undefined : describeMissingBasemap(isOffline);
    update((state) => ({ ...state, features: joinRead(state.features, answers), failure }));
    if (!failure) return clear('basemap');
    tell('basemap', failure, { retry: isOffline ? undefined : schedule });
    if (isOffline) return;
    const again = setTimeout(schedule, retryMs);
    signal.addEventListener('abort', () => clearTimeout(again));
  });

  // Loads again when the network comes or goes, which changes what can be read.
  useEffect(() => {
    const cancel = new AbortController();
    schedule();
    void isPublished(isOffline, cancel.signal).then((isAvailable) => {
      if (!cancel.signal.aborted) update((state) => ({ ...state, isAvailable }));
    });
    return () => cancel.abort();
  }, [isOffline, schedule, update]);

  const toggle = useCallback(() => {
    const isOn = !latest().isOn;
    recordLayerSwitch({ toolId: 'basemap_vector_context', isOn, label: 'Mapa base vetorial' }, surface);
    update((state) => ({ ...state, isOn, features: new Map(), failure: undefined }));
    clear('basemap');
    schedule();
  }, [surface, clear, latest, update, schedule]);
  return { ...value, toggle };
}

interface LayerAnswer {
  layerId: string;
  /** Everything in view was read. */
  isComplete: boolean;
  features: readonly BasemapFeature[];
}

function readBasemap(view: SurfaceView, offline: boolean, signal: AbortSignal): Promise<LayerAnswer[]> {
  const layers = basemapLayerStyles.filter(({ minZoom }) => view.zoom >= minZoom);
  return Promise.all(
    layers.map(async ({ id: layerId }) => {
      const answer = await askRegistries('basemapInView', layerId, extentOf(view), { offline, signal }).catch(
        () => undefined,
      );
      return { layerId, isComplete: answer?.state === 'complete', features: answer?.features ?? [] };
    }),
  );
}

/** What was read of a layer before stays when a new reading fails. */
function joinRead(former: FeaturesByLayer, answers: readonly LayerAnswer[]): FeaturesByLayer {
  return new Map(
    answers.map(({ layerId, isComplete, features }) => {
      const isRead = isComplete || features.length > 0;
      return [layerId, isRead ? features : (former.get(layerId) ?? [])];
    }),
  );
}

const describeMissingBasemap = (offline: boolean) =>
  offline
    ? 'Sem internet, o mapa base aparece só onde há um pacote baixado.'
    : 'Não foi possível ler todo o mapa base desta área.';

/** False only when it is known not to be published. If the list of its layers couldn't be read, it may well be there. */
async function isPublished(offline: boolean, signal: AbortSignal): Promise<boolean> {
  const answer = await askPatiently(
    () => askRegistries('datasetSummary', 'basemap', { offline, signal }).catch(() => undefined),
    (summary) => Boolean(summary?.layerIds.length),
    signal,
  );
  return answer === undefined || answer.layerIds.length > 0;
}
