import { memo, useMemo } from 'react';
import { featureBox } from '../../core/featureGeometry';
import type { PublicFeature } from '../../core/publicFeature';
import { isFarmAlert } from '../../farm/farmFeatures';
import { titleOfFeature } from '../../registries/featureTexts';
import { boxOnBoard } from '../../surface/board';
import type { LayerProps } from '../layers';
import type { FeatureStyle } from '../registries/featureStyle';
import type { MapFeatures } from '../registries/useMapFeatures';
import styles from './drawings.module.css';
import { FeatureShapes } from './FeatureShapes';
import { listShown } from './featurePaths';
import { shortLabel } from './shortLabel';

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

const leastNamedWidthPx = 46;
const leastNamedHeightPx = 26;
const namePxPerLetter = 7;
const nameHeightPx = 17;
const shortestName = 6;
const longestAlertName = 32;

interface FeatureNamesProps extends Pick<LayerProps, 'stage'> {
  features: readonly PublicFeature[];
  selectedId?: string;
}

function FeatureNames({ features, selectedId, stage: { board, area } }: FeatureNamesProps) {
  return listShown(features, board, area).map((feature) => {
    const { id, geometry } = feature;
    const { left, top, right, bottom } = boxOnBoard(board, featureBox(geometry));
    if (right - left < leastNamedWidthPx || bottom - top < leastNamedHeightPx) return null;
    const isAlert = isFarmAlert(feature);
    const longest = isAlert
      ? longestAlertName
      : Math.max(shortestName, Math.floor((right - left) / namePxPerLetter));
    return (
      <text
        key={id}
        className={`${styles.featureName} ${id === selectedId ? styles.selectedName : ''}`}
        x={(left + right) / 2}
        // An alert's name stands below its outline: the farm's name is in the middle.
        y={isAlert ? bottom + nameHeightPx : (top + bottom) / 2}
      >
        {shortLabel(titleOfFeature(feature), longest)}
      </text>
    );
  });
}
