import { type DxfRecord, dxfGroupText } from './dxfRecords';

/** Learns from a DXF file's tables which layers are frozen or off, and tells which of its entities are hidden. */
export function watchHiddenLayers() {
  const hiddenLayers = new Set<string>();
  return {
    visitTable: (record: DxfRecord) => {
      if (record.type === 'LAYER' && isLayerHidden(record)) hiddenLayers.add(readLayer(record, 2));
    },
    isHidden: (record: DxfRecord) =>
      (hiddenLayers.size > 0 && hiddenLayers.has(readLayer(record, 8))) || isInvisible(record),
  };
}

const readLayer = (record: DxfRecord, code: number) => dxfGroupText(record, code).toLowerCase();

const frozenFlag = 1;

/** Frozen, or off: that is told by a colour below 0. */
const isLayerHidden = (layer: DxfRecord) =>
  (Number(dxfGroupText(layer, 70)) & frozenFlag) !== 0 || Number(dxfGroupText(layer, 62)) < 0;

/** Hidden by itself, on a layer that is shown. */
const isInvisible = (record: DxfRecord) => dxfGroupText(record, 60) === '1';
