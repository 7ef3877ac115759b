import type { MapGroups } from './groups';
import { sheets } from './sheets';

/** Whatever is open over the map. */
export function MapSheets({ map }: { map: MapGroups }) {
  return sheets.map(({ id, isOpen, Sheet }) => isOpen(map) && <Sheet key={id} map={map} />);
}
