import { waitAtMost } from '../network/limitTime';

/** Long enough for a slow phone connection; every document can be made without a picture. */
export const pictureWaitMs = 45_000;

/** The picture, or null when none comes in time: a nearly dead connection must not hold a document up. */
export function waitForPicture<Picture>(picture: Promise<Picture | null>): Promise<Picture | null> {
  return waitAtMost(pictureWaitMs, picture, () => null);
}
