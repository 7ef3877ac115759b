import { featureBox } from '../../core/featureGeometry';
import type { PublicFeature } from '../../core/publicFeature';
import { isFarmAlert } from '../../farm/farmFeatures';
import { titleOfFeature } from '../../registries/featureTexts';
import { boxOnBoard } from '../../surface/board';
import type { Stage } from '../../surface/surface';
import type { Pixel } from '../../surface/view';
import { shortLabel } from '../../ui/shortLabel';
import { listShown } from './featurePaths';

/** An area that is smaller on the screen has no room for a name. */
const leastWidthPx = 46;
const leastHeightPx = 26;
const letterPx = 7;
const shortestName = 6;
const longestAlertName = 32;
/** An alert's name stands below its outline: the farm's name is in the middle. */
const belowAlertPx = 17;

interface FeatureName extends Pixel {
  id: string;
  text: string;
}

/** The names of the areas in view, no longer than their outlines are wide. */
export function listFeatureNames(features: readonly PublicFeature[], { board, area }: Stage): FeatureName[] {
  return listShown(features, board, area).flatMap((feature) => {
    const { left, top, right, bottom } = boxOnBoard(board, featureBox(feature.geometry));
    const widthPx = right - left;
    if (widthPx < leastWidthPx || bottom - top < leastHeightPx) return [];
    const isAlert = isFarmAlert(feature);
    const longest = isAlert ? longestAlertName : Math.max(shortestName, Math.floor(widthPx / letterPx));
    return {
      id: feature.id,
      text: shortLabel(titleOfFeature(feature), longest),
      x: (left + right) / 2,
      y: isAlert ? bottom + belowAlertPx : (top + bottom) / 2,
    };
  });
}
