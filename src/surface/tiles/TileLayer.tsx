import { useCallback, useEffect, useLayoutEffect, useMemo, useRef, useSyncExternalStore } from 'react';
import { latLonToTile, tileSize } from '../../core/earth/webMercator';
import type { TaskLimiter } from '../../core/taskLimiter';
import { defaultSatelliteSource, type TileSource } from '../../platform/tiles/satelliteSource';
import { loadTileCacheIndex } from '../../platform/tiles/tileStore';
import { MovedGroup } from '../MovedGroup';
import type { Surface } from '../surface';
import styles from '../surface.module.css';
import { useRestingView, useStage } from '../useSurfaceView';
import { TileImage, useElapsed } from './TileImage';
import { buildTileGrid, showsViewOnly, type TileGrid, viewOfSource } from './tileGrid';
import { Underlay, useUnderlay } from './Underlay';

/** What can't be seen yet must not hold up the opening of a screen. */
const ringDelayMs = 700;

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
  requestPriority: priority = 0,
  requestScheduler: scheduler,
}: TileLayerProps) {
  const hasOpened = useElapsed(true, ringDelayMs);
  const grid = useTileGrid(surface, source, hasOpened ? buffer : 0);
  const view = useRestingView(surface);
  const [underlay, dropUnderlay] = useUnderlay(grid, source);
  const reported = useRef('');
  const keyOf = (key: string) => `${source.id}:${key}`;
  const needed = grid.needed.map(keyOf);
  const notePainted = useReadiness(needed, () => {
    dropUnderlay();
    const place = `${view.zoom}:${view.lat.toFixed(6)}:${view.lon.toFixed(6)}:${view.width}:${view.height}`;
    const signature = [source.id, place, grid.board.zoom, readinessKey, ...needed].join(':');
    if (reported.current === signature) return;
    reported.current = signature;
    onVisibleTilesReady?.(source.id);
  });

  const request = useMemo(
    () => ({ source, offline, priority, scheduler }),
    [source, offline, priority, scheduler],
  );
  useEffect(() => {
    if (source.persistentCache) void loadTileCacheIndex();
  }, [source]);

  return (
    <div className={styles.tiles} data-tile-source={source.id} data-tile-zoom={grid.board.zoom}>
      {underlay && <Underlay surface={surface} source={source} former={underlay} board={grid.board} />}
      <MovedGroup surface={surface} board={grid.board}>
        {grid.tiles.map(({ key, ...tile }) => (
          <TileImage
            key={`${keyOf(key)}:${grid.board.column + tile.left / tileSize}`}
            {...tile}
            tileKey={keyOf(key)}
            request={request}
            isHidden={isHidden}
            onPainted={notePainted}
          />
        ))}
      </MovedGroup>
    </div>
  );
}

/**
 * Calls `onReady` after every drawing and every painted tile that leaves none of these tiles to be painted. Returns a
 * function for the tiles to tell whether they are.
 */
function useReadiness(
  needed: readonly string[],
  onReady: () => void,
): (key: string, isPainted: boolean) => void {
  const painted = useRef(new Set<string>());
  const check = () => {
    if (needed.every((key) => painted.current.has(key))) onReady();
  };
  const latestCheck = useRef(check);
  useLayoutEffect(() => {
    latestCheck.current = check;
  });
  useEffect(() => latestCheck.current());
  return useCallback((key: string, isPainted: boolean) => {
    if (!isPainted) return void painted.current.delete(key);
    painted.current.add(key);
    latestCheck.current();
  }, []);
}

/** The tiles to show, another list only when the centre comes onto another tile. */
function useTileGrid(surface: Surface, source: TileSource, buffer: number): TileGrid {
  const { board } = useStage(surface);
  const key = useSyncExternalStore(surface.onFrame, () => gridKey(source, surface, buffer));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the view
  return useMemo(() => buildTileGrid(source, surface.latest(), buffer, board), [key, source, buffer, board]);
}

/** A list of the tiles in view alone changes within a tile too, at every eighth of it. */
const stepsWithinTile = 8;

function gridKey(source: TileSource, surface: Surface, buffer: number): string {
  const view = surface.latest();
  const shown = viewOfSource(source, view);
  const { x, y } = latLonToTile(shown.lat, shown.lon, shown.zoom);
  const steps = showsViewOnly(source, view, buffer) ? stepsWithinTile : 1;
  return `${view.zoom} ${Math.floor(x * steps)} ${Math.floor(y * steps)} ${view.width} ${view.height}`;
}
