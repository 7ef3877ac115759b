import type { FollowRequest } from './hearFix';

/** An open map that goes along with the position. */
export interface FollowingMap {
  follow: (request: FollowRequest) => void;
  /** Opened for another place, it stays there until the surveyor asks where he stands. */
  isElsewhere: boolean;
}

let openMap: FollowingMap | undefined;

export function setOpenMap(map: FollowingMap | undefined): void {
  openMap = map;
}

export function leadMap(request: FollowRequest): void {
  if (!openMap?.isElsewhere) openMap?.follow(request);
}

/** The surveyor asks where he stands: the map follows him from now on. */
export function bringMapBack(): void {
  if (openMap) openMap = { ...openMap, isElsewhere: false };
}
