/*
 * Keeps visibility, opacity and service status for the WMS overlays, each in a record by layer id.
 * The status comes from testWmsLayer: the effect tests the map's layers on mounting and when the
 * network returns, and retest repeats it for one layer. Switching a layer on or changing its
 * opacity doesn't wait for a test.
 */
import { useEffect, useMemo } from 'react';
import { testWmsLayer } from '../../registries/governmentMaps/testWmsLayer';
import {
  buildInitialWmsOpacity,
  buildInitialWmsStatus,
  buildInitialWmsVisibility,
  type WmsLayerStatus,
  type WmsOverlayLayer,
  wmsOverlayLayers,
} from '../../registries/governmentMaps/wmsOverlays';
import { useLatestState } from '../../ui/hooks/useLatestState';
import type { ReferenceGroups } from '../baseGroups';
import { recordLayerSwitch, recordMapUsage } from '../usage';

/**
 * Only these are tested by the effect, while retest looks an id up in the full list.
 */
export const mapWmsSources = wmsOverlayLayers.filter(({ isOnMap }) => isOnMap);

/** Each by the id of its layer. */
interface OverlayState {
  visibility: Readonly<Record<string, boolean>>;
  opacity: Readonly<Record<string, number>>;
  status: Readonly<Record<string, WmsLayerStatus>>;
}

export interface WmsOverlays extends OverlayState {
  latest: () => OverlayState;
  toggle: (id: string) => void;
  setOpacity: (id: string, opacity: number) => void;
  /** Tries once more whether the layer's service answers. */
  retest: (id: string) => void;
}

/** The maps of government services that can be laid over the satellite pictures. */
export function useWmsOverlays({
  surface,
  isOffline,
}: Pick<ReferenceGroups, 'surface' | 'isOffline'>): WmsOverlays {
  const { value, latest, update } = useLatestState<OverlayState>(() => ({
    visibility: buildInitialWmsVisibility(),
    opacity: buildInitialWmsOpacity(),
    status: buildInitialWmsStatus(),
  }));
  // The memo keeps test the same between renders; otherwise the effect below, which depends on it,
  // would test every service again after each status change. Being taken out of the actions, test
  // isn't handed to callers.
  const { test, ...actions } = useMemo(() => {
    const note = (id: string, answer: WmsLayerStatus) =>
      update((state) => ({ ...state, status: { ...state.status, [id]: answer } }));
    const test = async (layer: WmsOverlayLayer, signal?: AbortSignal) => {
      const answer = await testWmsLayer(layer, signal);
      // An aborted test must not overwrite the status that a later one sets. A retest passes no
      // signal, so its answer is noted whenever it comes.
      if (!signal?.aborted) note(layer.id, answer);
    };
    return {
      test,
      toggle(id: string) {
        // An id without an entry counts as off, so its first toggle switches it on.
        const isOn = !latest().visibility[id];
        recordLayerSwitch({ toolId: `wms_layer_${id}`, isOn, label: `Camada ${id}` }, surface);
        update((state) => ({ ...state, visibility: { ...state.visibility, [id]: isOn } }));
      },
      setOpacity(id: string, opacity: number) {
        recordMapUsage(`layer_opacity_${id}`, 'change', `Opacidade ${id}`, { opacity });
        update((state) => ({ ...state, opacity: { ...state.opacity, [id]: opacity } }));
      },
      retest(id: string) {
        const layer = wmsOverlayLayers.find((candidate) => candidate.id === id);
        if (!layer) return;
        recordMapUsage(`wms_layer_${id}`, 'retry', `Testar camada ${id}`);
        // Shown at once, then replaced when the test answers.
        note(id, { status: 'testing', message: 'Validando…' });
        void test(layer);
      },
    };
  }, [surface, latest, update]);

  // Again when the network comes back.
  useEffect(() => {
    // Offline the last known statuses stay as they are.
    if (isOffline) return undefined;
    const cancel = new AbortController();
    // The tests run side by side, and each notes its own answer without waiting for a slower
    // service.
    for (const layer of mapWmsSources) void test(layer, cancel.signal);
    return () => cancel.abort();
  }, [isOffline, test]);

  return { ...value, ...actions, latest };
}
