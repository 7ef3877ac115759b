import type { AppStep } from '../project/records';

/**
 * Rooms that this version does not have yet; each shows `ComingSoon`. Whoever builds one takes its row away.
 * A room with a step of its own names the step that "Voltar" leads to; the others lie over the calling screen.
 */
export const unbuiltRooms = {
  'satellite-draw': 'new-project',
  'cad-editor': 'new-project',
  parcels: 'home',
  'farm-alerts': 'overlay',
} as const satisfies Partial<Record<AppStep | 'farm-alerts', AppStep | 'overlay'>>;

export type UnbuiltRoom = keyof typeof unbuiltRooms;

export function isUnbuilt(step: AppStep): step is AppStep & UnbuiltRoom {
  return step in unbuiltRooms;
}
