/*
 * Draws the basemap styles whose least zoom the board has reached, in the order of
 * `basemapLayerStyles`, so a later style lies over an earlier one. `BasemapLayer` looks up the
 * loaded features by style id and hands point styles to `Places`, the others to `Lines`. `Lines`
 * needs only the board and joins all features of a style into one path string, while `Places`
 * takes the whole stage because it drops points outside the area.
 */
import { memo, useDeferredValue } from 'react';
import type { LonLat } from '../../core/records';
import type { BasemapFeature, BasemapGeometry } from '../../registries/ibge/basemap';
import { type BasemapLayerStyle, basemapHalo, basemapLayerStyles } from '../../registries/ibge/basemapStyles';
import { type Board, containsPixel, placeOnBoard } from '../../surface/board';
import type { Stage } from '../../surface/surface';
import { pathThrough } from '../../surface/svgPath';
import type { LayerProps } from '../groups';
import styles from './drawings.module.css';
import { buildPolygonPath } from './featurePaths';

/**
 * One shared array for styles without features: a new `[]` at each render would be a changed prop
 * and defeat the `memo` of `Lines` and `Places`.
 */
const noFeatures: never[] = [];

/** The background map: rivers, roads, limits and places, each kind in its own style. */
export function BasemapLayer({ map: { reference }, stage }: LayerProps) {
  // Newly loaded features are drawn in a later render of lower priority, so that building their
  // paths doesn't hold up an urgent one.
  const loaded = useDeferredValue(reference.basemap.features);
  return basemapLayerStyles
    .filter(({ minZoom }) => stage.board.zoom >= minZoom)
    .map((style) => {
      const drawn = { style, features: loaded.get(style.id) ?? noFeatures };
      return style.kind === 'point' ? (
        <Places key={style.id} {...drawn} stage={stage} />
      ) : (
        <Lines key={style.id} {...drawn} board={stage.board} />
      );
    });
}

interface DrawnFeatures {
  style: BasemapLayerStyle;
  features: readonly BasemapFeature[];
}

/** All of them, also beside the view: so a pan, which keeps the board, writes no path anew. */
const Lines = memo(function Lines({ style, features, board }: DrawnFeatures & { board: Board }) {
  const line = {
    d: features.map(({ geometry }) => buildGeometryPath(geometry, board)).join(''),
    strokeDasharray: style.dash,
    strokeLinejoin: 'round',
    strokeLinecap: 'round',
  } as const;
  // The halo comes first because SVG paints in document order: it is wider by `extraWidth`, so
  // half of that shows on either side of the line. Only the upper path takes the style's fill.
  return (
    <g opacity={0.9} fill="none">
      <path {...line} stroke={basemapHalo.color} strokeWidth={style.strokeWidth + basemapHalo.extraWidth} />
      <path {...line} stroke={style.stroke} strokeWidth={style.strokeWidth} fill={style.fill} />
    </g>
  );
});

/** Lines stay open, rings are closed. */
function buildGeometryPath({ type, coordinates }: BasemapGeometry, board: Board): string {
  const line = (positions: LonLat[]) =>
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

const firstNamedZoom = 11;

const Places = memo(function Places({
  style,
  features,
  stage: { board, area },
}: DrawnFeatures & { stage: Stage }) {
  // The index is part of the key because a MultiPoint gives several places under one feature id.
  return features.flatMap(({ id, name, geometry }) =>
    listPlaces(geometry).map(([lon, lat], index) => {
      const { x, y } = placeOnBoard(board, { lat, lon });
      if (!containsPixel(area, { x, y })) return null;
      return (
        <g
          key={`${id}:${index}`}
          className={styles.place}
          transform={`translate(${x.toFixed(1)} ${y.toFixed(1)})`}
        >
          <circle r={2.8} fill={style.stroke} />
          {style.showLabel && board.zoom >= firstNamedZoom && (
            <text x={6} y={4}>
              {name}
            </text>
          )}
        </g>
      );
    }),
  );
});

function listPlaces({ type, coordinates }: BasemapGeometry): LonLat[] {
  if (type === 'Point') return [coordinates];
  return type === 'MultiPoint' ? coordinates : [];
}
