/*
 * Draws what lies around the user's own areas: tiles of government maps as images, and the
 * background map, states and municipalities as vector lines. The layers take their data from
 * `reference` and place it on the stage's board. Long lists pass through deferred values and
 * memoised children, so that a change elsewhere needn't draw them again at once.
 */
import { memo, useDeferredValue } from 'react';
import { tileSize } from '../../core/webMercator';
import { basemapLayerStyles } from '../../registries/basemapStyles';
import { type IbgeBoundary, ibgeBoundaryColor } from '../../registries/ibgeBoundaries';
import { buildWmsTileUrl, type WmsOverlayLayer } from '../../registries/wmsOverlays';
import { MovedGroup } from '../../surface/MovedGroup';
import type { Surface } from '../../surface/surface';
import { useRestingView } from '../../surface/useSurfaceView';
import { type Board, shownArea } from '../../surface/view';
import type { LayerProps } from '../layers';
import { mapWmsSources } from '../registries/useWmsOverlays';
import { BasemapFeatures } from './BasemapFeatures';
import styles from './drawings.module.css';
import { buildFeaturePath } from './featurePaths';

/** Maps of government services, laid over the satellite pictures as transparent tiles. */
export function WmsOverlaysLayer({ map: { surface, reference, network }, stage: { board } }: LayerProps) {
  // Without the images in the tree the browser asks for no tiles.
  if (network.effectiveOffline) return null;
  const { visibility, opacity } = reference.overlays;
  // The opacity is on the wrapper, not among the props of WmsTiles, so changing it leaves the
  // memoised tiles alone.
  return mapWmsSources.map(
    (layer) =>
      visibility[layer.id] &&
      board.zoom >= layer.minZoom && (
        <div key={layer.id} style={{ opacity: opacity[layer.id] }}>
          <WmsTiles surface={surface} board={board} layer={layer} />
        </div>
      ),
  );
}

interface WmsTilesProps {
  surface: Surface;
  board: Board;
  layer: WmsOverlayLayer;
}

/** Loads only the tiles in view, since these services are slow. A tile that fails stays invisible. */
const WmsTiles = memo(function WmsTiles({ surface, board, layer }: WmsTilesProps) {
  // The area is in pixels from the board's corner and may start below zero. With tiles of 256
  // pixels, a left of -100 and a right of 300 give columns -1, 0 and 1; a tile that would begin
  // right at the edge is left out.
  const { left, top, right, bottom } = shownArea(board, useRestingView(surface));
  const tiles = [];
  for (let row = Math.floor(top / tileSize); row * tileSize < bottom; row++) {
    for (let column = Math.floor(left / tileSize); column * tileSize < right; column++) {
      tiles.push({ column, row });
    }
  }
  return (
    <MovedGroup surface={surface} board={board}>
      {tiles.map(({ column, row }) => (
        <img
          key={`${board.zoom} ${board.column + column} ${board.row + row}`}
          alt=""
          className={styles.overlayTile}
          draggable={false}
          src={buildWmsTileUrl(layer, board.column + column, board.row + row, board.zoom)}
          style={{ left: column * tileSize, top: row * tileSize }}
          onError={({ currentTarget }) => {
            // This is set on the element, outside React's props. The key holds zoom, column and
            // row, so another tile gets an element of its own and starts visible.
            currentTarget.hidden = true;
          }}
        />
      ))}
    </MovedGroup>
  );
});

/**
 * One shared list, so that a style without loaded features gets the same prop at each render; a
 * new [] would look like a change.
 */
const noFeatures: never[] = [];

/** The background map: roads, rivers, places and limits as lines. */
export function BasemapLayer({ map: { reference }, stage }: LayerProps) {
  // While new features are being drawn in the background, React keeps showing the former ones.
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

export function StatesLayer({ map: { reference }, stage: { board } }: LayerProps) {
  return (
    <g fill="none" stroke={ibgeBoundaryColor} strokeWidth={2.2}>
      <Outlines boundaries={reference.ibge.states} board={board} />
    </g>
  );
}

/**
 * The chosen municipality comes after the outlines, so its fill and wider line lie over them. It
 * takes its stroke colour from the group.
 */
export function MunicipalitiesLayer({ map: { reference }, stage: { board } }: LayerProps) {
  const { selected } = reference.ibge;
  // Only the long list may lag behind; `selected` is read directly, so a choice shows at once.
  const municipalities = useDeferredValue(reference.ibge.municipalities);
  return (
    <g fill="none" stroke="#c4b5fd" strokeWidth={1.2}>
      <Outlines boundaries={municipalities} board={board} />
      {selected && (
        <path
          d={buildFeaturePath(selected.geometry, board)}
          strokeWidth={2.6}
          fill="rgba(167,139,250,0.22)"
        />
      )}
    </g>
  );
}

/**
 * Choosing a municipality renders the layer again, but these paths are built anew only when the
 * list or the board is another object.
 */
const Outlines = memo(function Outlines({
  boundaries,
  board,
}: {
  boundaries: readonly IbgeBoundary[];
  board: Board;
}) {
  return boundaries.map(({ code, geometry }) => <path key={code} d={buildFeaturePath(geometry, board)} />);
});
