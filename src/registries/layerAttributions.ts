/*
 * Gathers the credit texts for the reference layers that are switched on: each visible WMS layer's
 * own text in list order, then fixed IBGE texts.
 */
import type { WmsOverlayLayer } from './wmsOverlays';

interface ShownLayers {
  layers: readonly WmsOverlayLayer[];
  /**
   * By layer id; a missing id counts as off.
   */
  visibility: Readonly<Record<string, boolean>>;
  hasBoundaries: boolean;
  hasBasemap: boolean;
}

/** Who made the reference layers that are switched on. */
export function listLayerAttributions({
  layers,
  visibility,
  hasBoundaries,
  hasBasemap,
}: ShownLayers): string[] {
  return [
    ...layers.filter(({ id }) => visibility[id]).map(({ attribution }) => attribution),
    ...(hasBoundaries ? ['© IBGE'] : []),
    ...(hasBasemap ? ['Fonte: IBGE / BC250'] : []),
  ];
}
