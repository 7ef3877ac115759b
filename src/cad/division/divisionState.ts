import type { RingVertex } from '../../core/ringVertex';
import {
  buildSubdivisionLayer,
  hasLaterWork,
  isTractOf,
  isUnchangedTractOf,
  repaintLayer,
  tractOfLot,
} from './appliedLots';
import type { SubdivisionResult } from './divideTract';
import type { DivisionSettings, SubdivisionLayer } from './divisionRecords';
import {
  beginDivision,
  cutAlike,
  type DivisionChange,
  defaultDivisionSettings,
  setParts,
} from './divisionSettings';
import { loadChosenUnit, loadSubdivisionLayer } from './divisionStore';
import { replaceLot } from './replaceLot';
import { shareCorners } from './sharedCorners';

/** What the panel divides. */
export type DividedGround =
  /** The drawn area, or the outline of an applied division whose area is gone from the map. */
  | { kind: 'tract'; ring?: readonly RingVertex[] }
  /** The same, with its lots as they were applied: the next change of the cuts divides it anew. */
  | { kind: 'applied'; ring?: readonly RingVertex[] }
  /** A lot of the applied division. */
  | { kind: 'lot'; ring: readonly RingVertex[]; index: number };

const drawnArea: DividedGround = { kind: 'tract' };

export interface DivisionState {
  /** Whether the panel is open. */
  isOpen: boolean;
  settings: DivisionSettings;
  ground: DividedGround;
  /** Lot of the preview whose colour is being chosen. */
  pickedLot?: number;
  /** The applied division, which stays on the map. */
  layer?: SubdivisionLayer;
  /** Its lot whose sheet is open. */
  selectedLot?: number;
}

export function loadDivision(): DivisionState {
  const layer = loadSubdivisionLayer();
  return {
    isOpen: false,
    settings: { ...defaultDivisionSettings, ...loadChosenUnit() },
    ground: drawnArea,
    // Earlier versions gave the new corners of a lot that was divided again to that lot only.
    layer: layer && { ...layer, parcels: shareCorners(layer.parcels, layer.parentVertices) },
  };
}

function openPanel(state: DivisionState, settings: DivisionSettings, ground: DividedGround): DivisionState {
  return { ...state, isOpen: true, settings, ground, pickedLot: undefined, selectedLot: undefined };
}

export function closePanel(state: DivisionState): DivisionState {
  return { ...state, isOpen: false, ground: drawnArea, pickedLot: undefined };
}

export function openForArea(state: DivisionState, area: readonly RingVertex[]): DivisionState {
  return openPanel(state, beginDivision(state.settings, area), drawnArea);
}

/** Opens the panel for one lot of the applied division; one without an outline can't be divided. */
export function openForLot(state: DivisionState, index: number): DivisionState {
  const { layer, settings } = state;
  const lot = layer?.parcels[index];
  if (!layer || !lot || lot.ring.length < 3) return state;
  const ring = tractOfLot(layer, index);
  return openPanel(state, setParts(2)(beginDivision(settings, ring), ring), { kind: 'lot', ring, index });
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
  const colors = Object.fromEntries(layer.parcels.map(({ color }, i) => [i, color]));
  return openPanel(
    state,
    { ...state.settings, cuts: undefined, ...layer.params, colors },
    { kind: isCorrected ? 'tract' : 'applied', ring: isDrawn ? undefined : layer.parentVertices },
  );
}

export function changeDivision(
  state: DivisionState,
  change: DivisionChange,
  ring: readonly RingVertex[],
): DivisionState {
  const { ground } = state;
  const settings = change(state.settings, ring);
  const isCutAnew = ground.kind === 'applied' && !cutAlike(state.settings, settings);
  return { ...state, settings, ground: isCutAnew ? { kind: 'tract', ring: ground.ring } : ground };
}

/** Another tract's lots, or later work on these. */
export type DivisionLoss = 'other-tract' | 'later-work';

/** What applying the lots of the panel would take off the map. */
export function findLoss(
  { isOpen, layer, ground }: Pick<DivisionState, 'isOpen' | 'layer' | 'ground'>,
  ring: readonly RingVertex[],
): DivisionLoss | undefined {
  if (!isOpen || !layer || ground.kind !== 'tract') return undefined;
  if (!isTractOf(layer, ring)) return 'other-tract';
  return hasLaterWork(layer) ? 'later-work' : undefined;
}

/** The division on the map once the lots of the panel are applied. */
export function buildNextLayer(
  { layer, settings, ground }: DivisionState,
  ring: readonly RingVertex[],
  preview: SubdivisionResult,
): SubdivisionLayer {
  if (layer && ground.kind === 'lot') return replaceLot(layer, ground.index, preview, settings);
  if (layer && ground.kind === 'applied') return repaintLayer(layer, settings);
  // Who corrects a division types the title block of its plan once.
  const planInfo = layer && isTractOf(layer, ring) ? layer.planInfo : undefined;
  return { ...buildSubdivisionLayer(ring, preview, settings), planInfo };
}
