import type { RingVertex } from '../../core/survey/ringVertex';
import {
  buildSubdivisionLayer,
  countLots,
  hasLaterWork,
  isTractOf,
  isUnchangedTractOf,
  repaintLayer,
  tractOfLot,
} from './appliedLots';
import type { SubdivisionResult } from './cutting/divideTract';
import type { DivisionSettings, SubdivisionLayer } from './divisionRecords';
import { loadChosenUnit, loadSubdivisionLayer } from './divisionStore';
import { previewLotColor } from './lots';
import {
  beginDivision,
  cutAlike,
  type DivisionChange,
  defaultDivisionSettings,
  setParts,
} from './panel/divisionSettings';
import { replaceLot, shareCorners } from './replaceLot';

/** What the panel divides. */
export type DividedGround =
  /** The drawn area, or the outline of an applied division whose area is gone from the map. */
  | { kind: 'tract'; ring?: readonly RingVertex[] }
  /** The same, with its lots as they were applied: the next change of the cuts divides it anew. */
  | { kind: 'applied'; ring?: readonly RingVertex[]; layer: SubdivisionLayer }
  /** A lot of the applied division. */
  | { kind: 'lot'; ring: readonly RingVertex[]; layer: SubdivisionLayer; index: number };

export interface DivisionState {
  /** Nothing while the panel is closed. */
  ground?: DividedGround;
  /** Of the open panel, or of the one that was open last. */
  settings: DivisionSettings;
  /** Lot of the panel whose colour is being chosen. */
  pickedLot?: number;
  /** The applied division, which stays on the map. */
  layer?: SubdivisionLayer;
  /** Its lot whose sheet is open. */
  selectedLot?: number;
}

export function loadDivision(): DivisionState {
  const layer = loadSubdivisionLayer();
  return {
    settings: { ...defaultDivisionSettings, ...loadChosenUnit() },
    // Earlier versions gave the new corners of a lot that was divided again to that lot only.
    layer: layer && { ...layer, parcels: shareCorners(layer.parcels, layer.parentVertices) },
  };
}

export function closePanel(state: DivisionState): DivisionState {
  return { ...state, ground: undefined, pickedLot: undefined };
}

export function openForArea(state: DivisionState, area: readonly RingVertex[]): DivisionState {
  return openPanel(state, beginDivision(state.settings, area), { kind: 'tract' });
}

function openPanel(state: DivisionState, settings: DivisionSettings, ground: DividedGround): DivisionState {
  return { ...state, settings, ground, pickedLot: undefined, selectedLot: undefined };
}

/** Opens the panel for one lot of the applied division; one without an outline can't be divided. */
export function openForLot(state: DivisionState, layer: SubdivisionLayer, index: number): DivisionState {
  const ring = tractOfLot(layer, index);
  if (ring.length < 3) return state;
  const settings = setParts(2)(beginDivision(state.settings, ring), ring);
  return openPanel(state, settings, { kind: 'lot', ring, layer, index });
}

/** Opens the panel with the settings of the applied division. */
export function openForLayer(
  state: DivisionState,
  layer: SubdivisionLayer,
  area: readonly RingVertex[],
): DivisionState {
  // Drawn may be the tract with a corner that was corrected since, or other land.
  const isDrawn = area.length >= 3 && isTractOf(layer, area);
  const isCorrected = isDrawn && !isUnchangedTractOf(layer, area);
  const colors = findChosenColors(layer);
  const settings = { ...state.settings, cuts: undefined, ...layer.params, colors };
  if (isCorrected) return openPanel(state, settings, { kind: 'tract' });
  return openPanel(state, settings, {
    kind: 'applied',
    ring: isDrawn ? undefined : layer.parentVertices,
    layer,
  });
}

/** Another number of lots gets colours of its own, but for those that the user chose. */
function findChosenColors(layer: SubdivisionLayer): DivisionSettings['colors'] {
  if (hasLaterWork(layer)) return {};
  const colors = layer.parcels.map(({ color }, i): [number, string] => [i, color]);
  const automatic = { ...layer.params, colors: {} };
  return Object.fromEntries(colors.filter(([i, color]) => color !== previewLotColor(i, automatic)));
}

export function changeDivision(
  state: DivisionState,
  change: DivisionChange,
  ring: readonly RingVertex[],
): DivisionState {
  const { ground } = state;
  const settings = change(state.settings, ring);
  const isCutAnew = ground?.kind === 'applied' && !cutAlike(state.settings, settings);
  return { ...state, settings, ground: isCutAnew ? { kind: 'tract', ring: ground.ring } : ground };
}

/** What applying the lots of the panel would take off the map. */
export interface DivisionLoss {
  what: 'another tract' | 'later work';
  /** Of the lots that are there. */
  lotCount: number;
}

export function findLoss(
  { layer, ground }: Pick<DivisionState, 'layer' | 'ground'>,
  ring: readonly RingVertex[],
): DivisionLoss | undefined {
  if (!layer || ground?.kind !== 'tract') return undefined;
  const lotCount = countLots(layer);
  if (!isTractOf(layer, ring)) return { what: 'another tract', lotCount };
  return hasLaterWork(layer) ? { what: 'later work', lotCount } : undefined;
}

/** The division on the map once the lots of the panel are applied. */
export function buildNextLayer(
  { layer, settings, ground }: DivisionState,
  ring: readonly RingVertex[],
  preview: SubdivisionResult,
): SubdivisionLayer {
  if (ground?.kind === 'lot') return replaceLot(ground.layer, ground.index, preview, settings);
  if (ground?.kind === 'applied') return repaintLayer(ground.layer, settings);
  // Who corrects a division types the title block of its plan once.
  const { planInfo, projectId } = layer && isTractOf(layer, ring) ? layer : {};
  return { ...buildSubdivisionLayer(ring, preview, settings), planInfo, projectId };
}
