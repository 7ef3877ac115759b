import { grabDivision } from '../../cad/division/map/grabDivision';
import { hideLocationError } from '../../field/fieldState';
import type { Drag } from '../../surface/useGestures';
import type { Pixel } from '../../surface/view';
import type { MapGroups } from '../groups';
import { recordMapUsage } from '../usage';
import type { MapMode } from '../useMapMode';
import { drawMode } from './draw';
import { editMode, grabCorner } from './edit';
import type { MapModeRow } from './mode';
import { navigateMode } from './navigate';
import { panMode } from './pan';
import { selectMode } from './select';

/**
 * What a touch of the map means. A mode is a file of this folder and its row in `modes`. What can be grabbed in every
 * mode (a picture, a handle) is a row of `grips`: the first that returns a drag gets the finger.
 */
export const modes: Record<MapMode, MapModeRow> = {
  draw: drawMode,
  edit: editMode,
  pan: panMode,
  'select-public': selectMode,
  navigate: navigateMode,
};

type Grip = (map: MapGroups, at: Pixel, target: Element) => Drag | undefined;

const grips: readonly Grip[] = [
  (map) => map.plan.grab(),
  // The label of an applied lot may lie on a corner of the tract, which could not be edited then.
  (map, at) => (map.mode.current === 'edit' && map.division.applied ? grabCorner(map, at) : undefined),
  // On the way to a corner the label that lies on it opens no lot.
  ({ mode, division, surface }, _, target) =>
    grabDivision(mode.current === 'navigate' ? { panel: division.panel } : division, surface, target),
];

export function pressMap(map: MapGroups, at: Pixel, target: Element): Drag | undefined {
  map.area.cancelClearing();
  for (const grip of grips) {
    const drag = grip(map, at, target);
    if (drag) return drag;
  }
  const drag = modes[map.mode.current].press?.(map, at);
  if (drag) return drag;
  hideLocationError();
  return undefined;
}

export function tapMap(map: MapGroups, at: Pixel, isDouble: boolean): void {
  modes[map.mode.current].tap?.(map, at, isDouble);
}

export function chooseMode(map: MapGroups, mode: MapMode): void {
  recordMapUsage(`mode_${mode}`, 'select', modes[mode].label, { vertices: map.area.vertices.length });
  map.area.select();
  map.area.cancelClearing();
  if (map.mode.sought === mode) map.mode.seek();
  map.mode.set(mode);
  modes[mode].enter?.(map);
}
