import { formatFileDay } from '../../core/fileNames';
import { countOf } from '../../core/format';
import { kmlMimeType } from '../../core/kmlWriter';
import { buildLotsKml } from '../../core/lotsKml';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/ringVertex';
import { deliverFile } from '../../platform/deliverFile';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { countLots, listAppliedLots } from './appliedLots';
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
import { clearSubdivisionLayer, keepChosenUnit, saveSubdivisionLayer } from './divisionStore';
import { divisionUsage } from './divisionUsage';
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
    divisionUsage.opened(area.length);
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
      divisionUsage.lotOpened(index);
      update((state) => openForLot(state, index));
    },
    reopen() {
      divisionUsage.reopened(appliedCount);
      if (layer) update((state) => openForLayer(state, layer, area));
      else start();
    },
    exit() {
      divisionUsage.left();
      update(closePanel);
    },
    chooseMode(mode) {
      divisionUsage.modeChosen(mode, settings.parts);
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
      divisionUsage.applied(lotCount, settings.mode);
      const next = buildNextLayer(value, ring, preview);
      if (keepLayer(next)) say(describeApplied(value, lotCount, next));
      else say('Os lotes estão no mapa, mas não foram guardados: baixe o KML antes de sair.', true);
      update(closePanel);
    },
    cancelLayer() {
      divisionUsage.cancelled(appliedCount);
      clearSubdivisionLayer();
      set({ layer: undefined, selectedLot: undefined });
    },
    selectLot: (selectedLot) => set({ selectedLot }),
    editLot(index, lotChange) {
      divisionUsage.lotEdited(index, lotChange);
      const lot = layer?.parcels[index];
      if (layer && lot) keepLayer({ ...layer, parcels: layer.parcels.with(index, { ...lot, ...lotChange }) });
    },
    async downloadKml() {
      divisionUsage.kmlDownloaded(isOpen, outcome?.preview.parcels.length ?? appliedCount);
      const named = !isOpen && layer ? listAppliedLots(layer) : lots;
      if (named.length < 2) return;
      if (!(await deliverLotsKml(named))) say('Não foi possível salvar o KML neste aparelho.');
    },
  };
}
