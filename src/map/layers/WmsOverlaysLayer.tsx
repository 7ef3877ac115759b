/*
 * Lays the visible government maps over the board as image tiles. The layer component picks the
 * sources by visibility, zoom and network; WmsTiles then works out which tiles the shown area
 * touches and puts them in a group that is given the surface and the board.
 */
import { memo } from 'react';
import { tileSize } from '../../core/earth/webMercator';
import type { WmsOverlayLayer } from '../../registries/governmentMaps/wmsOverlays';
import { buildWmsTileUrl } from '../../registries/governmentMaps/wmsRequests';
import { type Board, shownArea } from '../../surface/board';
import { MovedGroup } from '../../surface/MovedGroup';
import type { Surface } from '../../surface/surface';
import { useRestingView } from '../../surface/useSurfaceView';
import type { LayerProps } from '../groups';
import { mapWmsSources } from '../reference/useWmsOverlays';
import styles from './drawings.module.css';

/** Maps of government services, laid over the satellite pictures as transparent tiles. */
export function WmsOverlaysLayer({ map: { surface, reference, network }, stage: { board } }: LayerProps) {
  if (network.effectiveOffline) return null;
  const { visibility, opacity } = reference.overlays;
  // A source that is switched off, or whose least zoom isn't reached, yields a falsy value, which
  // React draws as nothing.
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
  const { left, top, right, bottom } = shownArea(board, useRestingView(surface));
  const tiles = [];
  // Rows and columns count from the board's own tile and can be negative. Rounding down takes in a
  // tile that is cut by the top or left edge.
  for (let row = Math.floor(top / tileSize); row * tileSize < bottom; row++) {
    for (let column = Math.floor(left / tileSize); column * tileSize < right; column++) {
      tiles.push({ column, row });
    }
  }
  // The position uses the offset within the board, while the key and the address use the tile's
  // absolute numbers. A tile thus keeps its key when the board starts at another column or row.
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
            currentTarget.hidden = true;
          }}
        />
      ))}
    </MovedGroup>
  );
});
