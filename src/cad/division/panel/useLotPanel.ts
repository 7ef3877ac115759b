import { useMemo } from 'react';
import { buildLotsKml, kmlMimeType } from '../../../core/files/kmlWriter';
import { formatFileDay } from '../../../core/format/fileNames';
import { countOf } from '../../../core/format/format';
import type { LatLon } from '../../../core/records';
import type { RingVertex } from '../../../core/survey/ringVertex';
import { deliverFile } from '../../../platform/device/deliverFile';
import type { LatestState } from '../../../ui/hooks/useLatestState';
import { countLots, listAppliedLots, outcomeOfLayer, repaintLayer, surroundingsOf } from '../appliedLots';
import { type DivisionOutcome, recomputeDivision } from '../cutting/recomputeDivision';
import type { DivisionMode, DivisionSettings, SubdivisionLayer } from '../divisionRecords';
import {
  buildNextLayer,
  changeDivision,
  closePanel,
  type DividedGround,
  type DivisionLoss,
  type DivisionState,
  findLoss,
} from '../divisionState';
import { keepChosenUnit } from '../divisionStore';
import { divisionUsage } from '../divisionUsage';
import { listPreviewLots, type NamedLot } from '../lots';
import { type DivisionChange, dragCut, selectMode } from './divisionSettings';

/** The lots as the settings give them. */
interface DividedLots {
  outcome: DivisionOutcome;
  /** By the names that the user reads. */
  lots: readonly NamedLot[];
}

/** The open panel: land that is being divided, and what the user does with it. */
export interface LotPanel extends DividedLots {
  ground: DividedGround;
  /** The outline of the ground. */
  ring: readonly RingVertex[];
  settings: DivisionSettings;
  pickedLot?: number;
  /** What applying the lots would take off the map, to be asked for. */
  loss?: DivisionLoss;
  change: (change: DivisionChange) => void;
  chooseMode: (mode: DivisionMode) => void;
  pickLot: (index?: number) => void;
  /** Lets a finger move a cut; the answer takes each place that it comes to. */
  grabCut: (index: number) => (place: LatLon) => void;
  apply: () => void;
  downloadKml: () => Promise<void>;
  exit: () => void;
}

interface PanelEffects {
  /** Puts the lots on the map. False when the device has no room for them. */
  keepLayer: (layer: SubdivisionLayer) => boolean;
  say: (text: string, isStoreFull?: boolean) => void;
  /** Finds the project that a tract belongs to. */
  findProjectId?: (tract: readonly RingVertex[]) => string | undefined;
}

/** The open panel; nothing while it is closed. */
export function useLotPanel(
  { value, latest, update }: LatestState<DivisionState>,
  area: readonly RingVertex[],
  { keepLayer, say, findProjectId }: PanelEffects,
): LotPanel | undefined {
  const { ground, layer, settings, pickedLot } = value;
  const ring = ground?.ring ?? area;
  const divided = useMemo(() => ground && divideGround(ground, ring, settings), [ground, ring, settings]);
  const loss = useMemo(() => findLoss({ layer, ground }, ring), [layer, ground, ring]);
  if (!ground || !divided) return undefined;

  const { preview } = divided.outcome;
  const lotCount = preview.parcels.length;
  const pickLot = (index?: number) => update((state) => ({ ...state, pickedLot: index }));
  const change = (command: DivisionChange) => {
    const { unit, regionId } = latest().settings;
    update((state) => changeDivision(state, command, ring));
    const chosen = latest().settings;
    if (chosen.unit !== unit || chosen.regionId !== regionId) keepChosenUnit(chosen);
  };
  return {
    ...divided,
    ground,
    ring,
    settings,
    pickedLot,
    loss,
    change,
    pickLot,
    chooseMode(mode) {
      divisionUsage.modeChosen(mode, settings.parts);
      pickLot();
      change(selectMode(mode));
    },
    grabCut(index) {
      const others = preview.positions.toSpliced(index, 1);
      return (place) => change((current) => dragCut(current, ring, others, place));
    },
    apply() {
      divisionUsage.applied(lotCount, settings.mode);
      const applied = buildNextLayer(value, ring, preview);
      const next = { ...applied, projectId: findProjectId?.(applied.parentVertices) ?? applied.projectId };
      if (keepLayer(next)) say(describeApplied(ground, lotCount, next));
      else say('Os lotes estão no mapa, mas não foram guardados: baixe o KML antes de sair.', true);
      update(closePanel);
    },
    async downloadKml() {
      divisionUsage.kmlDownloaded(true, lotCount);
      await deliverLotsKml(divided.lots, say);
    },
    exit() {
      divisionUsage.left();
      update(closePanel);
    },
  };
}

function divideGround(
  ground: DividedGround,
  ring: readonly RingVertex[],
  settings: DivisionSettings,
): DividedLots {
  if (ground.kind === 'applied') {
    const { layer } = ground;
    return { outcome: outcomeOfLayer(layer), lots: listAppliedLots(repaintLayer(layer, settings)) };
  }
  const around = ground.kind === 'lot' ? surroundingsOf(ground.layer, ground.index) : undefined;
  const outcome = recomputeDivision(ring, settings, around);
  return { outcome, lots: listPreviewLots(outcome.preview, settings) };
}

/** What the user reads once the lots of the panel are on the map. */
function describeApplied(ground: DividedGround, lotCount: number, next: SubdivisionLayer): string {
  return ground.kind === 'lot'
    ? `✓ Lote re-subdividido em ${lotCount} — agora ${countLots(next)} lotes.`
    : `✓ ${countOf(lotCount, 'lote aplicado', 'lotes aplicados')} ao projeto — use as outras ferramentas; a subdivisão fica no mapa.`;
}

/** Hands the lots over as a file, and says so when that fails. */
export async function deliverLotsKml(lots: readonly NamedLot[], say: (text: string) => void): Promise<void> {
  const { ok, canceled } = await deliverFile({
    filename: `subdivisao-velunor-${formatFileDay()}.kml`,
    mimeType: kmlMimeType,
    data: buildLotsKml(lots),
  });
  if (!ok && !canceled) say('Não foi possível salvar o KML neste aparelho.');
}
