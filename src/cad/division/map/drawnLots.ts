/*
 * Turns the lots of the open panel or of the applied division into one common form for drawing and
 * labelling. The order of the lots is kept, so an index in the result also points to the lot it
 * came from. An open panel takes precedence over the applied division, and with neither the list
 * is empty.
 */
import { formatAsHectares } from '../../../core/format/format';
import type { LatLon } from '../../../core/records';
import { listAppliedLots } from '../appliedLots';
import type { LotFillStyle } from '../divisionRecords';
import { formatSecondArea, formatUnitArea } from '../divisionUnits';
import type { LotPanel } from '../panel/useLotPanel';
import type { AppliedDivision, Division } from '../useDivision';

/** A lot as it is drawn, of the open panel or of the applied division. */
export interface DrawnLot {
  ring: readonly LatLon[];
  color: string;
  /**
   * 'faint' is not among the settings' own styles; remainders get it below.
   */
  fill: 'faint' | LotFillStyle;
  isSelected: boolean;
  isDashed: boolean;
  title: string;
  detail: string;
  /** Used where the whole labels would overlap. */
  shortDetail: string;
}

export function listDrawnPreviewLots({ lots, settings, pickedLot }: LotPanel): DrawnLot[] {
  return lots.map(({ ring, color, name, areaM2 }, i) => {
    const area = formatUnitArea(areaM2, settings);
    return {
      ring,
      color,
      fill: settings.fillStyle,
      isSelected: i === pickedLot,
      isDashed: false,
      title: name,
      detail: `${area} · ${formatSecondArea(areaM2, settings)}`,
      shortDetail: area,
    };
  });
}

export function listDrawnAppliedLots({ layer, selectedLot }: AppliedDivision): DrawnLot[] {
  return listAppliedLots(layer).map(({ ring, color, name, areaM2 }, i) => {
    // Relies on listAppliedLots keeping the order of parcels. The flag may be missing, which
    // counts as false.
    const isRemainder = layer.parcels[i]!.remanescente === true;
    // Serves as both details, so shortening does not narrow these labels; they can gain only from
    // places beside the middle.
    const area = formatAsHectares(areaM2);
    return {
      ring,
      color,
      fill: isRemainder ? 'faint' : layer.params.fillStyle,
      isSelected: i === selectedLot,
      isDashed: isRemainder,
      title: name,
      detail: area,
      shortDetail: area,
    };
  });
}

/** The lots that stand on the map now. */
export function listDrawnLots({ panel, applied }: Division): DrawnLot[] {
  if (panel) return listDrawnPreviewLots(panel);
  return applied ? listDrawnAppliedLots(applied) : [];
}
