import type { LucideIcon } from 'lucide-react';
import { findLotAt } from '../../cad/division/appliedLots';
import type { Drag } from '../../surface/useGestures';
import { groundAt, type Pixel, type PixelOf, pixelOf } from '../../surface/view';
import type { MapGroups } from '../groups';

export interface MapModeRow {
  label: string;
  /** A longer explanation than the label. */
  title?: string;
  icon: LucideIcon;
  tone?: 'violet' | 'amber';
  /** The line over the mode bar. */
  hint: (map: MapGroups) => string;
  /** What a finger does that goes down here; undefined when it moves the map. */
  press?: (map: MapGroups, at: Pixel) => Drag | undefined;
  tap?: (map: MapGroups, at: Pixel, isDouble: boolean) => void;
  enter?: (map: MapGroups) => void;
}

/** Gives the pixels of places in the present view. */
export function pixelNow({ surface }: MapGroups): PixelOf {
  const view = surface.latest();
  return (place) => pixelOf(view, place);
}

/** Moves a vertex as far as the finger goes: it doesn't jump to the place where the finger went down. */
export function dragVertex(map: MapGroups, index: number): NonNullable<Drag['move']> {
  const { area, surface } = map;
  const { vertices } = area.latest();
  const start = pixelNow(map)(vertices[index]!);
  return (_, { dx, dy }) =>
    area.move(index, groundAt(surface.latest(), start.x + dx, start.y + dy), vertices);
}

/** For modes in which a double tap has no use of its own. */
export function zoomInOnDoubleTap({ surface }: MapGroups, at: Pixel, isDouble: boolean): void {
  if (isDouble) surface.zoomTo(surface.latest().zoom + 1, at);
}

/** Opens the sheet of the lot at this pixel. Returns whether there is one. */
export function openLotAt({ division, surface }: MapGroups, { x, y }: Pixel): boolean {
  const { panel, applied } = division;
  if (panel || !applied) return false;
  const index = findLotAt(applied.layer, groundAt(surface.latest(), x, y));
  if (index !== undefined) applied.selectLot(index);
  return index !== undefined;
}
