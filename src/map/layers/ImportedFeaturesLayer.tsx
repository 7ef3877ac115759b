import { memo, useMemo } from 'react';
import type { PublicFeature } from '../../core/publicFeature';
import { isFarmAlert } from '../../farm/farmFeatures';
import type { LayerProps } from '../layers';
import type { FeatureStyle } from '../registries/featureStyle';
import type { MapFeatures } from '../registries/useMapFeatures';
import styles from './drawings.module.css';
import { FeatureShapes } from './FeatureShapes';
import { listFeatureNames } from './featureNames';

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
