import { useMemo } from 'react';
import { formatFileDay } from '../../core/fileNames';
import { countOf } from '../../core/format';
import { kmlMimeType } from '../../core/kmlWriter';
import { buildLotsKml } from '../../core/lotsKml';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/surveyFromRing';
import { deliverFile } from '../../platform/deliverFile';
import { recordToolUsage } from '../../platform/usageLog';
import { useLatestState } from '../../ui/hooks/useLatestState';
import {
  buildSubdivisionLayer,
  countLots,
  hasLaterWork,
  isTractCorrected,
  isTractOf,
  isUnchangedTractOf,
  listAppliedLots,
  outcomeOfLayer,
  repaintLayer,
  replaceLot,
  surroundingsOf,
  tractOfLot,
} from './appliedLots';
import type { SubdivisionResult } from './divideTract';
import {
  beginDivision,
  cutAlike,
  type DivisionChange,
  defaultDivisionSettings,
  dragCut,
  selectMode,
  setParts,
} from './divisionSettings';
import {
  clearSubdivisionLayer,
  type DivisionMode,
  type DivisionSettings,
  keepChosenUnit,
  loadChosenUnit,
  loadSubdivisionLayer,
  type SubdivisionLayer,
  type SubdivisionLot,
  saveSubdivisionLayer,
} from './divisionStore';
import type { NamedLot } from './lots';
import { type DivisionOutcome, isApplicable, listPreviewLots, recomputeDivision } from './recomputeDivision';
import { shareCorners } from './sharedCorners';
import { type DivisionPlan, useDivisionPlan } from './useDivisionPlan';

/** What the panel divides. */
type DividedGround =
  /** The drawn area, or the outline of an applied division whose area is gone from the map. */
  | { kind: 'tract'; ring?: readonly RingVertex[] }
  /** The same, with its lots as they were applied: the next change of the cuts divides it anew. */
  | { kind: 'applied'; ring?: readonly RingVertex[] }
  /** A lot of the applied division. */
  | { kind: 'lot'; ring: readonly RingVertex[]; index: number };

const drawnArea: DividedGround = { kind: 'tract' };

interface DivisionState {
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

export interface Division extends DivisionState, DivisionPlan {
  ring: readonly RingVertex[];
  /** The lots as the settings give them; none while the panel is closed. */
  outcome?: DivisionOutcome;
  /** The lots by the names that the user reads. */
  lots: readonly NamedLot[];
  /** What applying them would take off the map, to be asked for: another tract's lots, or later work on these. */
  loses?: 'other-tract' | 'later-work';
  /** The area was corrected since the lots were applied, which still have its former outline. */
  isOutdated: boolean;
  start: () => void;
  /** Divides one lot of the applied division again. */
  divideLot: (index: number) => void;
  exit: () => void;
  change: (change: DivisionChange) => void;
  chooseMode: (mode: DivisionMode) => void;
  pickLot: (index?: number) => void;
  /** Lets a finger move a cut; the answer takes each place that it comes to. */
  grabCut: (index: number) => (place: LatLon) => void;
  apply: () => void;
  /** Opens the panel again with the settings of the applied division. */
  reopen: () => void;
  cancelLayer: () => void;
  selectLot: (index?: number) => void;
  editLot: (index: number, change: Partial<Pick<SubdivisionLot, 'color' | 'remanescente'>>) => void;
  downloadKml: () => Promise<void>;
}

function noteUsage(toolId: string, action: string, label: string, metadata?: Record<string, unknown>): void {
  recordToolUsage('satellite', toolId, action, { label, metadata });
}

/** Whether lots of this tract stand on the map: a tap there opens one, and must not draw on. */
export function hasAppliedLots(tract: readonly RingVertex[]): boolean {
  const layer = loadSubdivisionLayer();
  return layer !== undefined && isTractOf(layer, tract);
}

/** Earlier versions gave the new corners of a lot that was divided again to that lot only. */
function loadLayer(): SubdivisionLayer | undefined {
  const layer = loadSubdivisionLayer();
  return layer && { ...layer, parcels: shareCorners(layer.parcels, layer.parentVertices) };
}

/** The division on the map once the lots of the panel are applied. */
function buildNextLayer(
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

/** Whether the user got the lots as a file, or did without it. */
async function deliverLotsKml(lots: readonly NamedLot[]): Promise<boolean> {
  const { ok, canceled } = await deliverFile({
    filename: `subdivisao-velunor-${formatFileDay()}.kml`,
    mimeType: kmlMimeType,
    data: buildLotsKml(lots),
  });
  return ok || canceled === true;
}

/**
 * The division of the drawn area into lots, and the one that was applied. `say` tells the user in a line what came
 * of it, or that the device had no room.
 */
export function useDivision(
  vertices: readonly RingVertex[],
  say: (text: string, isStoreFull?: boolean) => void,
): Division {
  const { value, latest, update } = useLatestState<DivisionState>(() => ({
    isOpen: false,
    settings: { ...defaultDivisionSettings, ...loadChosenUnit() },
    ground: drawnArea,
    layer: loadLayer(),
  }));
  const { isOpen, settings, ground, layer } = value;
  const ring = ground.ring ?? vertices;
  const applied = ground.kind === 'applied' ? layer : undefined;
  const around = useMemo(
    () => (layer && ground.kind === 'lot' ? surroundingsOf(layer, ground.index) : undefined),
    [ground, layer],
  );
  const outcome = useMemo(() => {
    if (!isOpen) return undefined;
    return applied ? outcomeOfLayer(applied) : recomputeDivision(ring, settings, around);
  }, [isOpen, applied, ring, settings, around]);
  const lots = useMemo(() => {
    if (applied) return listAppliedLots(repaintLayer(applied, settings));
    return outcome ? listPreviewLots(outcome.preview, settings) : [];
  }, [applied, outcome, settings]);
  const loses = useMemo(() => {
    if (!isOpen || !layer || ground.kind !== 'tract') return undefined;
    if (!isTractOf(layer, ring)) return 'other-tract';
    return hasLaterWork(layer) ? 'later-work' : undefined;
  }, [isOpen, layer, ground, ring]);
  const set = (change: Partial<DivisionState>) => update((state) => ({ ...state, ...change }));
  const open = (change: Partial<DivisionState>) =>
    set({
      isOpen: true,
      ground: drawnArea,
      pickedLot: undefined,
      selectedLot: undefined,
      ...change,
    });
  const keepLayer = (next: SubdivisionLayer) => {
    set({ layer: next });
    return saveSubdivisionLayer(next);
  };
  const plan = useDivisionPlan(value, keepLayer, say);
  const change = (command: DivisionChange) => {
    const { unit, regionId } = latest().settings;
    update((state) => {
      const next = command(state.settings, ring);
      const isCutAnew = state.ground.kind === 'applied' && !cutAlike(state.settings, next);
      return {
        ...state,
        settings: next,
        ground: isCutAnew ? { kind: 'tract', ring: state.ground.ring } : state.ground,
      };
    });
    const chosen = latest().settings;
    if (chosen.unit !== unit || chosen.regionId !== regionId) keepChosenUnit(chosen);
  };
  const close = () => set({ isOpen: false, ground: drawnArea, pickedLot: undefined });

  const start = () => {
    noteUsage('land_division', 'open', 'Dividir area', { vertices: vertices.length });
    if (vertices.length < 3) return say('Desenhe a área (≥3 pontos) antes de dividir.');
    open({ settings: beginDivision(latest().settings, vertices) });
  };

  const apply = () => {
    if (!outcome || !isApplicable(outcome)) return;
    const { preview } = outcome;
    const count = preview.parcels.length;
    noteUsage('land_division_apply', 'apply', 'Aplicar subdivisao', { parcels: count, mode: settings.mode });
    const next = buildNextLayer(value, ring, preview);
    if (!keepLayer(next)) {
      say('Os lotes estão no mapa, mas não foram guardados: baixe o KML antes de sair.', true);
    } else if (layer && ground.kind === 'lot') {
      say(`✓ Lote re-subdividido em ${count} — agora ${countLots(next)} lotes.`);
    } else {
      say(
        `✓ ${countOf(count, 'lote aplicado', 'lotes aplicados')} ao projeto — use as outras ferramentas; a subdivisão fica no mapa.`,
      );
    }
    close();
  };

  const reopen = () => {
    noteUsage('land_division_reopen', 'open', 'Editar divisao aplicada', {
      parcels: layer?.parcels.length ?? 0,
    });
    if (!layer) return start();
    // Drawn may be the tract with a corner that was corrected since, or other land.
    const isDrawn = vertices.length >= 3 && isTractOf(layer, vertices);
    const colors = Object.fromEntries(layer.parcels.map(({ color }, i) => [i, color]));
    open({
      settings: { ...latest().settings, cuts: undefined, ...layer.params, colors },
      ground: {
        kind: !isDrawn || isUnchangedTractOf(layer, vertices) ? 'applied' : 'tract',
        ring: isDrawn ? undefined : layer.parentVertices,
      },
    });
  };

  return {
    ...value,
    ring,
    outcome,
    lots,
    loses,
    isOutdated: layer !== undefined && isTractCorrected(layer, vertices),
    start,
    apply,
    reopen,
    change,
    divideLot(index) {
      noteUsage('land_resubdivision', 'open', 'Subdividir lote', { layerIdx: index });
      const lot = layer?.parcels[index];
      if (!layer || !lot || lot.ring.length < 3) return;
      const ring = tractOfLot(layer, index);
      const begun = beginDivision(latest().settings, ring);
      open({ settings: setParts(2)(begun, ring), ground: { kind: 'lot', ring, index } });
    },
    exit() {
      noteUsage('land_division', 'close', 'Sair da divisao');
      close();
    },
    chooseMode(mode) {
      noteUsage(`land_division_mode_${mode}`, 'select', `Modo divisao ${mode}`, { parts: settings.parts });
      set({ pickedLot: undefined });
      change(selectMode(mode));
    },
    pickLot: (pickedLot) => set({ pickedLot }),
    grabCut(index) {
      const others = outcome?.preview.positions.toSpliced(index, 1) ?? [];
      return (place) => change((current) => dragCut(current, ring, others, place));
    },
    cancelLayer() {
      noteUsage('land_division_cancel', 'clear', 'Cancelar subdivisao', {
        parcels: layer?.parcels.length ?? 0,
      });
      clearSubdivisionLayer();
      set({ layer: undefined, selectedLot: undefined });
    },
    selectLot: (selectedLot) => set({ selectedLot }),
    editLot(index, lotChange) {
      noteUsage('land_division_parcel_edit', 'edit', 'Editar lote da camada', {
        idx: index,
        color: lotChange.color !== undefined,
        remanescente: lotChange.remanescente ?? null,
      });
      const lot = layer?.parcels[index];
      if (layer && lot) keepLayer({ ...layer, parcels: layer.parcels.with(index, { ...lot, ...lotChange }) });
    },
    async downloadKml() {
      noteUsage('land_division_kml', 'download', 'Baixar KML da subdivisao', {
        divideMode: isOpen,
        parcels: outcome?.preview.parcels.length ?? layer?.parcels.length ?? 0,
      });
      const named = !isOpen && layer ? listAppliedLots(layer) : lots;
      if (named.length < 2) return;
      if (!(await deliverLotsKml(named))) say('Não foi possível salvar o KML neste aparelho.');
    },
    ...plan,
  };
}
