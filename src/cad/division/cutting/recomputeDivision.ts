/*
 * Turns a tract's ring and the division settings into a preview of lots, with whatever forbids
 * applying them. Rings with crossing sides are turned away first, undivided. Lots of a target area
 * along a road take a path of their own; the rest go through cutTract, where given cuts outrank
 * the mode. Frontages are checked after cutting, so a preview comes back even when they fail.
 */
import type { LatLon } from '../../../core/records';
import type { DivisionSettings } from '../divisionRecords';
import { squareMetresPerUnit } from '../divisionUnits';
import { hasCrossingSides } from './crossingSides';
import { cutAzimuthOf, frontEdgeOf } from './cutAzimuth';
import {
  divideByCuts,
  divideByWeights,
  type SubdivisionResult,
  type Surroundings,
  subdivideGrid,
} from './divideTract';
import { sweepFrame } from './divisionFrame';
import { checkFrontages, checkLotAreas, type FrontageCheck, subdivideByTargetArea } from './frontage';

export interface DivisionOutcome {
  preview: SubdivisionResult;
  error?: string;
  frontageCheck?: FrontageCheck;
}

/** The lots that the settings give, with what keeps them from being applied. */
export function recomputeDivision(
  ring: readonly LatLon[],
  settings: DivisionSettings,
  around?: Surroundings,
): DivisionOutcome {
  const { mode, minFront, areaTarget, cuts } = settings;
  if (hasCrossingSides(ring)) {
    return {
      preview: divideByCuts(ring, settings.az, []),
      error: 'Os lados da área se cruzam: corrija a ordem dos vértices antes de dividir.',
    };
  }
  const road = frontEdgeOf(ring, settings);
  // Given cuts, even an empty list, switch the target area off: the tract is then cut at them
  // below.
  if (mode === 'areafront' && road && !cuts) {
    const targetM2 = areaTarget * squareMetresPerUnit(settings);
    const { division, error } = subdivideByTargetArea(ring, road, { targetM2, minimumM: minFront }, around);
    return { preview: division, error, frontageCheck: checkFrontages(division, road, minFront) };
  }
  const preview = cutTract(ring, settings, around);
  return { preview, frontageCheck: road ? checkFrontages(preview, road, minFront) : checkLotAreas(preview) };
}

/**
 * Only a frontage check that says no blocks; an absent one doesn't. A tract left whole fails by
 * its single parcel.
 */
export function isApplicable({ preview, error, frontageCheck }: DivisionOutcome): boolean {
  return preview.parcels.length >= 2 && !error && frontageCheck?.ok !== false;
}

function cutTract(
  ring: readonly LatLon[],
  settings: DivisionSettings,
  around: Surroundings | undefined,
): SubdivisionResult {
  const { mode, parts, rows, cuts } = settings;
  const azimuthDeg = cutAzimuthOf(ring, settings);
  if (cuts) return divideByCuts(ring, azimuthDeg, cuts, around);
  if (mode === 'equal' && rows > 1) return subdivideGrid(ring, azimuthDeg, { columns: parts, rows }, around);
  return divideByWeights(ring, azimuthDeg, listWeights(ring, settings), around);
}

/** The ratio in which the lots share the tract. */
function listWeights(ring: readonly LatLon[], settings: DivisionSettings): readonly number[] {
  const { mode, parts, split, inputs } = settings;
  const areas = inputs.map((input) => input * squareMetresPerUnit(settings));
  if (mode === 'percent') return inputs;
  if (mode === 'custom') return areas;
  if (mode === 'fixed') return shareRest(areas, divisionTotalArea(ring));
  // Also reached by areafront when there is no road. A split of 0.3 gives the weights 0.3 and 0.7.
  return parts === 2 ? [split, 1 - split] : Array(parts).fill(1);
}

/** Lots without an area of their own share what the others leave. */
function shareRest(areas: readonly number[], total: number): number[] {
  const taken = areas.reduce((sum, area) => sum + Math.max(0, area), 0);
  // Zero and negative areas both count as open. Areas of 300, 0 and 0 in a tract of 1000 become
  // 300, 350 and 350; if the others exceed the tract, open lots get 0. With none open, the
  // division by 0 is never reached.
  const openCount = areas.filter((area) => !(area > 0)).length;
  return areas.map((area) => (area > 0 ? area : Math.max(0, total - taken) / openCount));
}

/** Square metres. Never 0, so that shares of it are numbers. */
export function divisionTotalArea(ring: readonly LatLon[]): number {
  return sweepFrame(ring, 0)?.total ?? 1;
}
