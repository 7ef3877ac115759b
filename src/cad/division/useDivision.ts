import { formatFileDay } from '../../core/fileNames';
import { countOf } from '../../core/format';
import { kmlMimeType } from '../../core/kmlWriter';
import { buildLotsKml } from '../../core/lotsKml';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/surveyFromRing';
import { deliverFile } from '../../platform/deliverFile';
import { recordToolUsage } from '../../platform/usageLog';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { countLots, isTractOf, listAppliedLots } from './appliedLots';
import type { DivisionMode, SubdivisionLayer, SubdivisionLot } from './divisionRecords';
import { type DivisionChange, dragCut, selectMode } from './divisionSettings';
import {
  buildNextLayer,
  changeDivision,
  closePanel,
  type DivisionState,
  loadDivision,
  openForArea,
  openForLayer,
  openForLot,
} from './divisionState';
import {
  clearSubdivisionLayer,
  keepChosenUnit,
  loadSubdivisionLayer,
  saveSubdivisionLayer,
} from './divisionStore';
import type { NamedLot } from './lots';
import { isApplicable } from './recomputeDivision';
import { type DividedLots, useDividedLots } from './useDividedLots';
import { type DivisionPlan, useDivisionPlan } from './useDivisionPlan';

export interface Division extends DivisionState, DividedLots, DivisionPlan {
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

function noteUsage(
  toolId: string,
  action: string,
  details: { label: string; metadata?: Record<string, unknown> },
): void {
  recordToolUsage('satellite', toolId, action, details);
}

/** Whether lots of this tract stand on the map: a tap there opens one, and must not draw on. */
export function hasAppliedLots(tract: readonly RingVertex[]): boolean {
  const layer = loadSubdivisionLayer();
  return layer !== undefined && isTractOf(layer, tract);
}

/** What the user reads once the lots of the panel are on the map. */
function describeApplied({ ground }: DivisionState, lotCount: number, next: SubdivisionLayer): string {
  return ground.kind === 'lot'
    ? `✓ Lote re-subdividido em ${lotCount} — agora ${countLots(next)} lotes.`
    : `✓ ${countOf(lotCount, 'lote aplicado', 'lotes aplicados')} ao projeto — use as outras ferramentas; a subdivisão fica no mapa.`;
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
  area: readonly RingVertex[],
  say: (text: string, isStoreFull?: boolean) => void,
): Division {
  const { value, latest, update } = useLatestState(loadDivision);
  const { isOpen, settings, layer } = value;
  const divided = useDividedLots(value, area);
  const { ring, outcome, lots } = divided;
  const appliedCount = layer?.parcels.length ?? 0;

  const set = (change: Partial<DivisionState>) => update((state) => ({ ...state, ...change }));
  const keepLayer = (next: SubdivisionLayer) => {
    set({ layer: next });
    return saveSubdivisionLayer(next);
  };
  const change = (command: DivisionChange) => {
    const { unit, regionId } = latest().settings;
    update((state) => changeDivision(state, command, ring));
    const chosen = latest().settings;
    if (chosen.unit !== unit || chosen.regionId !== regionId) keepChosenUnit(chosen);
  };
  const start = () => {
    noteUsage('land_division', 'open', { label: 'Dividir area', metadata: { vertices: area.length } });
    if (area.length < 3) return say('Desenhe a área (≥3 pontos) antes de dividir.');
    update((state) => openForArea(state, area));
  };

  return {
    ...value,
    ...divided,
    ...useDivisionPlan(value, keepLayer, say),
    start,
    change,
    divideLot(index) {
      noteUsage('land_resubdivision', 'open', { label: 'Subdividir lote', metadata: { layerIdx: index } });
      update((state) => openForLot(state, index));
    },
    reopen() {
      noteUsage('land_division_reopen', 'open', {
        label: 'Editar divisao aplicada',
        metadata: { parcels: appliedCount },
      });
      if (layer) update((state) => openForLayer(state, layer, area));
      else start();
    },
    exit() {
      noteUsage('land_division', 'close', { label: 'Sair da divisao' });
      update(closePanel);
    },
    chooseMode(mode) {
      noteUsage(`land_division_mode_${mode}`, 'select', {
        label: `Modo divisao ${mode}`,
        metadata: { parts: settings.parts },
      });
      set({ pickedLot: undefined });
      change(selectMode(mode));
    },
    pickLot: (pickedLot) => set({ pickedLot }),
    grabCut(index) {
      const others = outcome?.preview.positions.toSpliced(index, 1) ?? [];
      return (place) => change((current) => dragCut(current, ring, others, place));
    },
    apply() {
      if (!outcome || !isApplicable(outcome)) return;
      const { preview } = outcome;
      const lotCount = preview.parcels.length;
      noteUsage('land_division_apply', 'apply', {
        label: 'Aplicar subdivisao',
        metadata: { parcels: lotCount, mode: settings.mode },
      });
      const next = buildNextLayer(value, ring, preview);
      if (keepLayer(next)) say(describeApplied(value, lotCount, next));
      else say('Os lotes estão no mapa, mas não foram guardados: baixe o KML antes de sair.', true);
      update(closePanel);
    },
    cancelLayer() {
      noteUsage('land_division_cancel', 'clear', {
        label: 'Cancelar subdivisao',
        metadata: { parcels: appliedCount },
      });
      clearSubdivisionLayer();
      set({ layer: undefined, selectedLot: undefined });
    },
    selectLot: (selectedLot) => set({ selectedLot }),
    editLot(index, lotChange) {
      noteUsage('land_division_parcel_edit', 'edit', {
        label: 'Editar lote da camada',
        metadata: {
          idx: index,
          color: lotChange.color !== undefined,
          remanescente: lotChange.remanescente ?? null,
        },
      });
      const lot = layer?.parcels[index];
      if (layer && lot) keepLayer({ ...layer, parcels: layer.parcels.with(index, { ...lot, ...lotChange }) });
    },
    async downloadKml() {
      noteUsage('land_division_kml', 'download', {
        label: 'Baixar KML da subdivisao',
        metadata: { divideMode: isOpen, parcels: outcome?.preview.parcels.length ?? appliedCount },
      });
      const named = !isOpen && layer ? listAppliedLots(layer) : lots;
      if (named.length < 2) return;
      if (!(await deliverLotsKml(named))) say('Não foi possível salvar o KML neste aparelho.');
    },
  };
}
