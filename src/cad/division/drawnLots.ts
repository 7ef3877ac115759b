/*
 * Brings lots from two sources into the one shape that the map draws: those of the open panel and
 * those of the applied layer. `listDrawnLots` picks the source by `isOpen`, so the two are not
 * listed together. Both lists keep the order of their source, because selection is matched by
 * index.
 */
import { formatHectares } from '../../core/format';
import type { LatLon } from '../../core/records';
import type { LotFillStyle } from './divisionRecords';
import type { DivisionState } from './divisionState';
import { formatSecondArea, formatUnitArea } from './divisionUnits';
import { lotName, remainderColor } from './lots';
import type { DividedLots } from './useDividedLots';

/** A lot as it is drawn, of the open panel or of the applied division. */
export interface DrawnLot {
  ring: readonly LatLon[];
  color: string;
  fill: 'faint' | LotFillStyle;
  isSelected: boolean;
  isDashed: boolean;
  title: string;
  detail: string;
  /** Used where the whole labels would overlap. */
  shortDetail: string;
}

type DrawnDivision = DivisionState & DividedLots;

export function listDrawnPreviewLots({ lots, settings, pickedLot }: DrawnDivision): DrawnLot[] {
  return lots.map(({ ring, color, name, areaM2 }, i) => {
    // Serves as the whole short detail and as the first half of the long one, which adds the
    // second unit.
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

export function listDrawnAppliedLots({ layer, selectedLot }: DrawnDivision): DrawnLot[] {
  if (!layer) return [];
  return layer.parcels.map((lot, i) => {
    // A lot without the flag is an ordinary one.
    const { ring, color, areaM2, remanescente: isRemainder = false } = lot;
    const area = formatHectares(areaM2);
    // A remainder is grey, faint and dashed whatever its own colour and the layer's fill style
    // are. The area is in hectares only, so both details are the same text.
    return {
      ring,
      color: isRemainder ? remainderColor : color,
      fill: isRemainder ? 'faint' : layer.params.fillStyle,
      isSelected: i === selectedLot,
      isDashed: isRemainder,
      title: lotName(lot),
      detail: area,
      shortDetail: area,
    };
  });
}

/** The lots that stand on the map now. */
export const listDrawnLots = (division: DrawnDivision) =>
  division.isOpen ? listDrawnPreviewLots(division) : listDrawnAppliedLots(division);
