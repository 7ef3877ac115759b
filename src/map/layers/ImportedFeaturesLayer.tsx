import { memo, useMemo } from 'react';
import { featureBox } from '../../core/earth/featureGeometry';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { isFarmAlert } from '../../farm/farmFeatures';
import { titleOfFeature } from '../../registries/card/featureTexts';
import { boxOnBoard } from '../../surface/board';
import type { Stage } from '../../surface/surface';
import type { Pixel } from '../../surface/view';
import { shortLabel } from '../../ui/drawing/shortLabel';
import type { LayerProps } from '../groups';
import type { MapFeatures } from '../parcels/useMapFeatures';
import styles from './drawings.module.css';
import { FeatureShapes, type FeatureStyle } from './FeatureShapes';
import { listShown } from './featurePaths';

/** Areas from files, searches and other screens, in violet. */
export function ImportedFeaturesLayer({ map: { features }, stage }: LayerProps) {
  return <ImportedFeatures imported={features.imported} selected={features.selected} stage={stage} />;
}

type ImportedFeaturesProps = Pick<MapFeatures, 'imported' | 'selected'> & Pick<LayerProps, 'stage'>;

const plainStyle: FeatureStyle = {
  fill: 'rgba(196, 181, 253, 0.1)',
  stroke: '#c4b5fd',
  strokeWidth: 1.5,
  strokeOpacity: 0.9,
};

/** An alert has a colour of its own: it lies on the farm that it belongs to. */
const alertStyle: FeatureStyle = { ...plainStyle, fill: 'rgba(251, 191, 36, 0.14)', stroke: '#fbbf24' };

const ImportedFeatures = memo(function ImportedFeatures({
  imported,
  selected,
  stage,
}: ImportedFeaturesProps) {
  const alerts = useMemo(() => imported.filter(isFarmAlert), [imported]);
  const others = useMemo(() => imported.filter((feature) => !isFarmAlert(feature)), [imported]);
  return (
    <>
      <FeatureShapes features={alerts} stage={stage} style={alertStyle} />
      <FeatureShapes features={others} stage={stage} style={plainStyle} />
      {imported.length > 1 && <FeatureNames features={imported} selectedId={selected?.id} stage={stage} />}
    </>
  );
});

interface FeatureNamesProps extends Pick<LayerProps, 'stage'> {
  features: readonly PublicFeature[];
  selectedId?: string;
}

function FeatureNames({ features, selectedId, stage }: FeatureNamesProps) {
  return listFeatureNames(features, stage).map(({ id, x, y, text }) => (
    <text
      key={id}
      className={`${styles.featureName} ${id === selectedId ? styles.selectedName : ''}`}
      x={x}
      y={y}
    >
      {text}
    </text>
  ));
}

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
