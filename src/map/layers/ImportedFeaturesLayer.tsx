import { memo, useMemo } from 'react';
import { getMainPolygonRings } from '../../core/featureGeometry';
import type { PublicFeature } from '../../core/publicFeature';
import { isFarmAlert } from '../../farm/farmFeatures';
import { dropClosingPosition } from '../../registries/featureImport';
import { titleOfFeature } from '../../registries/featureTexts';
import { contains, placeOnBoard } from '../../surface/view';
import type { LayerProps } from '../layers';
import type { FeatureStyle } from '../registries/featureStyle';
import type { MapFeatures } from '../registries/useMapFeatures';
import styles from './drawings.module.css';
import { FeatureShapes } from './FeatureShapes';
import { boxOnBoard, listShown } from './featurePaths';
import { shortLabel, shortVertexName } from './shortLabel';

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
    const { left, top, right, bottom } = boxOnBoard(geometry, board);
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

const mostMarkedFeatures = 2;
const mostMarkedVertices = 80;
/** The least extent of a feature whose vertices are marked, and of one whose vertices are named too. */
const leastMarkedPx = 44;
const leastNamedPx = 130;
const leastPlatePx = 24;
const platePaddingPx = 10;

/** The vertices of one or two imported features, with the names that their file gives them. */
export function FeatureVerticesLayer({ map, stage }: LayerProps) {
  const { imported } = map.features;
  if (imported.length > mostMarkedFeatures) return null;
  return imported.map((feature) => <FeatureVertices key={feature.id} feature={feature} stage={stage} />);
}

function FeatureVertices({
  feature,
  stage: { board, area },
}: Pick<LayerProps, 'stage'> & { feature: PublicFeature }) {
  const ring = dropClosingPosition(getMainPolygonRings(feature.geometry)?.[0] ?? []);
  if (ring.length === 0 || ring.length > mostMarkedVertices) return null;
  const places = ring.map(([lon, lat]) => placeOnBoard(board, { lat, lon }));
  const xs = places.map(({ x }) => x);
  const ys = places.map(({ y }) => y);
  const extent = Math.max(Math.max(...xs) - Math.min(...xs), Math.max(...ys) - Math.min(...ys));
  if (extent < leastMarkedPx) return null;
  const names: unknown = feature.properties.vertices;
  const written: { x: number; y: number; width: number }[] = [];
  return places.map(({ x, y }, index) => {
    if (!contains(area, { left: x, right: x, top: y, bottom: y })) return null;
    const ownName = Array.isArray(names) && names[index] != null ? String(names[index]) : '';
    const name = shortVertexName(ownName || `P${index + 1}`);
    const width = Math.max(leastPlatePx, name.length * namePxPerLetter + platePaddingPx);
    // A name that would cover another one is left out.
    const hasRoom = written.every(
      (other) => Math.abs(other.x - x) > (other.width + width) / 2 || Math.abs(other.y - y) > nameHeightPx,
    );
    const isNamed = extent >= leastNamedPx && hasRoom;
    if (isNamed) written.push({ x, y, width });
    return (
      <g key={index} className={styles.vertex} transform={`translate(${x.toFixed(1)} ${y.toFixed(1)})`}>
        <circle r={4} />
        {isNamed && (
          <>
            <rect x={-width / 2} y={-24} width={width} height={16} rx={3} />
            <text y={-12}>{name}</text>
          </>
        )}
      </g>
    );
  });
}
