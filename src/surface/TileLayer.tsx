import {
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import type { TaskLimiter } from '../core/taskLimiter';
import { latLonToTile, tileSize } from '../core/webMercator';
import { defaultSatelliteSource, type TileSource } from '../platform/satelliteSource';
import { loadTileCacheIndex } from '../platform/tileStore';
import { MovedGroup } from './MovedGroup';
import type { Surface } from './surface';
import styles from './surface.module.css';
import { TileImage } from './TileImage';
import { buildTileGrid, placeFormerTiles, showsViewOnly, type TileGrid, viewOfSource } from './tileGrid';
import { getMemoryTile } from './tileMemory';
import { useRestingView, useStage } from './useSurfaceView';
import type { Board } from './view';

interface TileLayerProps {
  surface: Surface;
  /** Only tiles that the device holds. */
  offline: boolean;
  source?: TileSource;
  /** Rings of tiles beyond those of the view. */
  buffer?: number;
  /** With another key `onVisibleTilesReady` tells again. */
  readinessKey?: string;
  onVisibleTilesReady?: (sourceId: string) => void;
  /** Nobody sees the layer before all of it is painted: nothing stands in for its pictures. */
  isHidden?: boolean;
  requestPriority?: number;
  requestScheduler?: TaskLimiter;
}

const underlayHoldMs = 2500;
const underlayMaxZoomJump = 4;

/**
 * Pictures of one source under everything else, by default the satellite's. They follow every pan by
 * themselves; after a change of the zoom the former ones stay beneath until the new ones are painted.
 */
export function TileLayer({
  surface,
  offline,
  source = defaultSatelliteSource,
  buffer = 1,
  readinessKey = '',
  onVisibleTilesReady,
  isHidden = false,
  requestPriority,
  requestScheduler,
}: TileLayerProps) {
  const grid = useTileGrid(surface, source, useLater(buffer));
  const view = useRestingView(surface);
  const painted = useRef(new Set<string>());
  const reported = useRef('');
  const [underlay, dropUnderlay] = useUnderlay(grid, source);

  const isReady = () => grid.needed.every((key) => painted.current.has(`${source.id}:${key}`));
  const checkReady = () => {
    if (!isReady()) return;
    dropUnderlay();
    const place = `${view.zoom}:${view.lat.toFixed(6)}:${view.lon.toFixed(6)}:${view.width}:${view.height}`;
    const signature = [source.id, place, grid.board.zoom, readinessKey, ...grid.needed].join(':');
    if (reported.current === signature) return;
    reported.current = signature;
    onVisibleTilesReady?.(source.id);
  };
  const latestCheck = useRef(checkReady);
  useLayoutEffect(() => {
    latestCheck.current = checkReady;
  });
  useEffect(() => latestCheck.current());
  const handlePainted = useCallback((key: string) => {
    painted.current.add(key);
    latestCheck.current();
  }, []);
  const handleUnmounted = useCallback((key: string) => void painted.current.delete(key), []);

  useEffect(() => {
    if (source.persistentCache) void loadTileCacheIndex();
  }, [source]);

  return (
    <div className={styles.tiles} data-tile-source={source.id} data-tile-zoom={grid.board.zoom}>
      {underlay && <Underlay surface={surface} source={source} former={underlay} board={grid.board} />}
      <MovedGroup surface={surface} board={grid.board}>
        {grid.tiles.map(({ key, ...tile }) => (
          <TileImage
            key={`${source.id}:${key}:${grid.board.column + tile.left / tileSize}`}
            {...tile}
            source={source}
            offline={offline}
            onPainted={handlePainted}
            onUnmounted={handleUnmounted}
            isHidden={isHidden}
            requestPriority={requestPriority}
            requestScheduler={requestScheduler}
          />
        ))}
      </MovedGroup>
    </div>
  );
}

interface UnderlayProps {
  surface: Surface;
  source: TileSource;
  former: TileGrid;
  board: Board;
}

/**
 * Drawn at the size in which it is seen and no further than the view: the former tiles scaled as a group took a
 * phone's memory for all of them at full size.
 */
function Underlay({ surface, source, former, board }: UnderlayProps) {
  const { area, tiles } = placeFormerTiles(former, board, viewOfSource(source, useRestingView(surface)));
  const { left, top } = area;
  return (
    <MovedGroup surface={surface} board={board}>
      <div
        className={styles.underlay}
        style={{ left, top, width: area.right - left, height: area.bottom - top }}
      >
        {tiles.map(({ key, zoom, column, row, size, ...tile }) => {
          const src = getMemoryTile(source.tileUrl(zoom, row, column));
          return (
            src && (
              <img
                key={`${key} ${tile.left}`}
                alt=""
                draggable={false}
                className={styles.tile}
                src={src}
                style={{ left: tile.left - left, top: tile.top - top, width: size, height: size }}
              />
            )
          );
        })}
      </div>
    </MovedGroup>
  );
}

const ringDelayMs = 700;

/** None at first: what can't be seen yet must not hold up the opening of a screen. */
function useLater(rings: number): number {
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    const timer = setTimeout(setOpen, ringDelayMs, true);
    return () => clearTimeout(timer);
  }, []);
  return isOpen ? rings : 0;
}

/** The tiles to show, another list only when the centre comes onto another tile. */
function useTileGrid(surface: Surface, source: TileSource, buffer: number): TileGrid {
  const { board } = useStage(surface);
  const key = useSyncExternalStore(surface.onFrame, () => gridKey(source, surface, buffer));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the view
  return useMemo(() => buildTileGrid(source, surface.latest(), buffer, board), [key, source, buffer, board]);
}

function gridKey(source: TileSource, surface: Surface, buffer: number): string {
  const view = surface.latest();
  const shown = viewOfSource(source, view);
  const { x, y } = latLonToTile(shown.lat, shown.lon, shown.zoom);
  // A list of the tiles in view alone changes within a tile too.
  const steps = showsViewOnly(source, view, buffer) ? 8 : 1;
  return `${view.zoom} ${Math.floor(x * steps)} ${Math.floor(y * steps)} ${view.width} ${view.height}`;
}

/** The tiles of the former zoom, while they help. */
function useUnderlay(grid: TileGrid, source: TileSource): [TileGrid | undefined, () => void] {
  const [{ former, underlay }, setGrids] = useState<{
    former: { grid: TileGrid; source: TileSource };
    underlay?: TileGrid;
  }>({ former: { grid, source } });
  if (former.grid !== grid || former.source !== source) {
    const jump = Math.abs(former.grid.board.zoom - grid.board.zoom);
    const isSameSource = former.source.id === source.id;
    const next = jump === 0 ? underlay : jump <= underlayMaxZoomJump ? former.grid : undefined;
    setGrids({ former: { grid, source }, underlay: isSameSource ? next : undefined });
  }
  const drop = useCallback(
    () => setGrids((grids) => (grids.underlay ? { ...grids, underlay: undefined } : grids)),
    [],
  );
  useEffect(() => {
    if (!underlay) return;
    const timer = setTimeout(drop, underlayHoldMs);
    return () => clearTimeout(timer);
  }, [underlay, drop]);
  return [underlay, drop];
}
