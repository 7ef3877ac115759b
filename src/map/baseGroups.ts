import type { Connectivity } from '../platform/network/fieldMode';
import type { Surface } from '../surface/surface';
import type { DrawnArea } from './drawing/useDrawnArea';
import type { MapFeatures } from './parcels/useMapFeatures';
import type { MapModeState } from './useMapMode';
import type { MapNotices } from './useMapNotices';

/**
 * The groups of state that most others work with, and that know none of them: a hook takes those that it needs from
 * here, and whatever is made of the hooks from `groups.ts`.
 */
export interface BaseGroups extends GroundGroups {
  area: DrawnArea;
  /** Areas from files, searches and other screens. */
  features: MapFeatures;
}

/** What every other group needs. */
export interface GroundGroups {
  surface: Surface;
  network: Connectivity;
  notices: MapNotices;
  /** What a tap does. */
  mode: MapModeState;
}

/** What a layer for orientation works with. */
export interface ReferenceGroups extends Pick<GroundGroups, 'surface' | 'notices'> {
  isOffline: boolean;
}
