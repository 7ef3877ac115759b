import type { SubdivisionResult } from './divideTract';
import type { DivisionSettings } from './divisionRecords';
import { lotColor, type NamedLot, numberedLotName } from './lots';

/** Half of the palette: so far apart are the colours of lots side by side in two columns of a grid. */
const columnColorStep = 5;

export function previewLotColor(
  index: number,
  { colors, mode, rows }: Pick<DivisionSettings, 'colors' | 'mode' | 'rows'>,
): string {
  const isGrid = mode === 'equal' && rows > 1;
  const place = isGrid ? columnColorStep * Math.floor(index / rows) + (index % rows) : index;
  return colors[index] ?? lotColor(place);
}

export function listPreviewLots({ parcels }: SubdivisionResult, settings: DivisionSettings): NamedLot[] {
  return parcels.map((lot, i) => ({ ...lot, name: numberedLotName(i), color: previewLotColor(i, settings) }));
}
