/*
 * Lets the tiles of the zoom just left stand in beneath the new ones. `useUnderlay` compares each
 * grid with the last one it saw and holds the older one across a change of zoom; `Underlay` places
 * its tiles on the present board. The hold ends when the caller drops it or its time runs out.
 */
import { useCallback, useEffect, useState } from 'react';
import type { TileSource } from '../../platform/tiles/satelliteSource';
import type { Board } from '../board';
import { MovedGroup } from '../MovedGroup';
import type { Surface } from '../surface';
import styles from '../surface.module.css';
import { useRestingView } from '../useSurfaceView';
import { getMemoryTile } from './knownTiles';
import { placeFormerTiles, type TileGrid, viewOfSource } from './tileGrid';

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
export function Underlay({ surface, source, former, board }: UnderlayProps) {
  const { area, tiles } = placeFormerTiles(former, board, viewOfSource(source, useRestingView(surface)));
  const { left, top } = area;
  return (
    <MovedGroup surface={surface} board={board}>
      <div
        className={styles.underlay}
        style={{ left, top, width: area.right - left, height: area.bottom - top }}
      >
        {tiles.map(({ key, zoom, column, row, size, ...tile }) => {
          // Nothing is loaded here: a tile that the memory has let go leaves a gap.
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

const underlayHoldMs = 2500;
const underlayMaxZoomJump = 4;

/** The tiles of the former zoom, while they help. */
export function useUnderlay(grid: TileGrid, source: TileSource): [TileGrid | undefined, () => void] {
  const [{ former, underlay }, setGrids] = useState<{
    former: { grid: TileGrid; source: TileSource };
    underlay?: TileGrid;
  }>({ former: { grid, source } });
  // Set while drawing, so React draws again at once. It settles only because an unchanged view
  // keeps the identical grid object.
  if (former.grid !== grid || former.source !== source) {
    const jump = Math.abs(former.grid.board.zoom - grid.board.zoom);
    const isSameSource = former.source.id === source.id;
    // A pan keeps what is held; zoom 12 to 14 holds the grid of 12, while 12 to 17 is a jump of 5
    // and holds nothing.
    const next = jump === 0 ? underlay : jump <= underlayMaxZoomJump ? former.grid : undefined;
    setGrids({ former: { grid, source }, underlay: isSameSource ? next : undefined });
  }
  // Answers the same state when nothing is held: `TileLayer` may call this after every drawing,
  // and a new object would cause another one each time.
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
