/*
 * Joins the three orientation layers and the panel's open state into one object for the map. Each
 * layer hook keeps its own state and gets the same groups; nothing passes between them here.
 */
import { useCallback, useState } from 'react';
import type { ReferenceGroups } from '../baseGroups';
import type { FirstLayer } from '../opening';
import { recordMapUsage } from '../usage';
import { type BasemapLayer, useBasemapLayer } from './useBasemapLayer';
import { type IbgeLayer, useIbgeLayer } from './useIbgeLayer';
import { useWmsOverlays, type WmsOverlays } from './useWmsOverlays';

/** The layers for orientation, and the panel in which they and the registries' layers are switched on. */
export interface ReferenceLayers {
  overlays: WmsOverlays;
  basemap: BasemapLayer;
  ibge: IbgeLayer;
  isPanelOpen: boolean;
  openPanel: (isOpen: boolean) => void;
}

export function useReferenceLayers(groups: ReferenceGroups, initialLayer?: FirstLayer): ReferenceLayers {
  // Opening the map with this layer does two things: the panel starts open and the limits start
  // switched on. Later changes of initialLayer don't move the panel, since useState takes its
  // argument only once.
  const opensWithIbge = initialLayer === 'ibge';
  const [isPanelOpen, setPanelOpen] = useState(opensWithIbge);
  const openPanel = useCallback((isOpen: boolean) => {
    recordMapUsage('layers_panel', isOpen ? 'open' : 'close', 'Painel de camadas');
    setPanelOpen(isOpen);
  }, []);
  return {
    overlays: useWmsOverlays(groups),
    basemap: useBasemapLayer(groups),
    ibge: useIbgeLayer(groups, opensWithIbge),
    isPanelOpen,
    openPanel,
  };
}
