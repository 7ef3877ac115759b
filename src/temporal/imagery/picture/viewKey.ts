import type { SurfaceView } from '../../../surface/view';

/** Equal for two views only if the map shows the same in both. */
export const keyOfView = ({ zoom, lat, lon, width, height }: SurfaceView) =>
  [zoom, lat, lon, width, height].join(':');
