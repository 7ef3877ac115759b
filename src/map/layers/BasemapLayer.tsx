import { memo, useDeferredValue } from 'react';
import type { BasemapFeature } from '../../registries/basemap';
import { type BasemapLayerStyle, basemapHalo, basemapLayerStyles } from '../../registries/basemapStyles';
import { type Board, containsPixel, placeOnBoard } from '../../surface/board';
import type { Stage } from '../../surface/surface';
import { pathThrough } from '../../surface/svgPath';
import type { LayerProps } from '../layers';
import styles from './drawings.module.css';
import { buildPolygonPath } from './featurePaths';

const noFeatures: never[] = [];

/** The background map: roads, rivers, places and limits as lines. */
export function BasemapLayer({ map: { reference }, stage }: LayerProps) {
  const loaded = useDeferredValue(reference.basemap.features);
  return basemapLayerStyles.map((style) => (
    <BasemapFeatures
      key={style.id}
      style={style}
      features={loaded.get(style.id) ?? noFeatures}
      stage={stage}
    />
  ));
}

interface BasemapFeaturesProps {
  style: BasemapLayerStyle;
  features: readonly BasemapFeature[];
  stage: Stage;
}

type Position = [lon: number, lat: number];

/** What the published files hold. */
type BasemapGeometry =
  | { type: 'Point'; coordinates: Position }
  | { type: 'MultiPoint' | 'LineString'; coordinates: Position[] }
  | { type: 'MultiLineString' | 'Polygon'; coordinates: Position[][] }
  | { type: 'MultiPolygon'; coordinates: Position[][][] };

const geometryOf = ({ geometry }: BasemapFeature) => geometry as BasemapGeometry;

const firstNamedZoom = 11;

/** Rivers, roads, limits and places of the background map, each kind in its own style. */
const BasemapFeatures = memo(function BasemapFeatures({ style, features, stage }: BasemapFeaturesProps) {
  const { board } = stage;
  if (board.zoom < style.minZoom) return null;
  if (style.kind === 'point') {
    return features.map((feature) => (
      <Places key={feature.id} style={style} feature={feature} stage={stage} />
    ));
  }
  const path = features.map((feature) => buildGeometryPath(geometryOf(feature), board)).join('');
  const line = {
    d: path,
    strokeDasharray: style.dash,
    strokeLinejoin: 'round',
    strokeLinecap: 'round',
  } as const;
  return (
    <g opacity={0.9} fill="none">
      <path {...line} stroke={basemapHalo.color} strokeWidth={style.strokeWidth + basemapHalo.extraWidth} />
      <path {...line} stroke={style.stroke} strokeWidth={style.strokeWidth} fill={style.fill ?? 'none'} />
    </g>
  );
});

function Places({
  style,
  feature,
  stage: { board, area },
}: Omit<BasemapFeaturesProps, 'features'> & { feature: BasemapFeature }) {
  return listPlaces(geometryOf(feature)).map(([lon, lat], index) => {
    const { x, y } = placeOnBoard(board, { lat, lon });
    if (!containsPixel(area, { x, y })) return null;
    return (
      <g key={index} className={styles.place} transform={`translate(${x.toFixed(1)} ${y.toFixed(1)})`}>
        <circle r={2.8} fill={style.stroke} />
        {style.showLabel && board.zoom >= firstNamedZoom && (
          <text x={6} y={4}>
            {feature.name}
          </text>
        )}
      </g>
    );
  });
}

function listPlaces({ type, coordinates }: BasemapGeometry): Position[] {
  if (type === 'Point') return [coordinates];
  return type === 'MultiPoint' ? coordinates : [];
}

/** Lines stay open, rings are closed. */
function buildGeometryPath({ type, coordinates }: BasemapGeometry, board: Board): string {
  const line = (positions: Position[]) =>
    pathThrough(positions.map(([lon, lat]) => placeOnBoard(board, { lat, lon })));
  switch (type) {
    case 'LineString':
      return line(coordinates);
    case 'MultiLineString':
      return coordinates.map(line).join('');
    case 'Polygon':
      return buildPolygonPath(coordinates, board);
    case 'MultiPolygon':
      return coordinates.map((polygon) => buildPolygonPath(polygon, board)).join('');
    default:
      return '';
  }
}
