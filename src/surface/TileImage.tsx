import { memo, useCallback, useEffect, useState } from 'react';
import type { TilePlace } from '../core/webMercator';
import { useTimer } from '../ui/hooks/useTimer';
import { findFirstLevel, findStandIns, minFallbackZoom } from './knownTiles';
import type { TileRequest } from './loadTile';
import { TilePiece } from './PictureInCell';
import styles from './surface.module.css';
import { TilePicture } from './TilePicture';

/** Plain values, so that a pan draws none of the tiles anew. */
interface TileImageProps extends TilePlace {
  /** Its corner on the grid's board. */
  left: number;
  top: number;
  request: TileRequest;
  /** Nothing has to stand in for its picture. */
  isHidden: boolean;
  /** Under which its painting is told. */
  tileKey: string;
  /** Called when it is painted, and when it leaves the screen after that. */
  onPainted: (tileKey: string, isPainted: boolean) => void;
}

/** A weak line comes and goes without the device noticing: what it kept away is asked for again. */
const retryMs = 15_000;

/**
 * One tile. Until its picture is painted whatever is at hand stands in for it, else an overview; one that fails or
 * isn't stored gives way to a coarser one: there is never a hole where anything is known.
 */
export const TileImage = memo(function TileImage(props: TileImageProps) {
  const { zoom, column, row, left, top, request, isHidden, tileKey, onPainted } = props;
  const tile = { zoom, column, row };
  const { firstLevel, run, isPainted, notePainted } = useStart(request, tile);
  const isCovered = useCovered(isPainted);
  const standIns = isCovered || isHidden ? [] : findStandIns(request.source, tile, request.offline);
  const [overview, endWait] = useOverview(
    !isHidden && !request.offline && standIns.length === 0 && zoom - overviewLevel >= minFallbackZoom,
  );
  const [retries, setRetries] = useState(0);
  const retrying = useTimer(retryMs);
  const picture = {
    tile,
    request,
    onPainted: notePainted,
    onFailure: () => retrying.start(() => setRetries((count) => count + 1)),
  };
  useEffect(() => {
    if (!isPainted) return undefined;
    onPainted(tileKey, true);
    return () => onPainted(tileKey, false);
  }, [isPainted, tileKey, onPainted]);
  return (
    <div className={styles.cell} style={{ left, top }}>
      {overview !== 'none' && !isCovered && (
        <TilePicture tile={tile} request={request} level={overviewLevel} onPainted={endWait} />
      )}
      {standIns.map((piece) => (
        <TilePiece key={`${piece.left} ${piece.top}`} {...piece} />
      ))}
      {overview !== 'awaited' && <TilePicture key={run} {...picture} level={firstLevel} />}
      {retries > 0 && (
        <TilePicture
          key={`again ${retries}`}
          {...picture}
          level={0}
          isRetry
          // Behind tiles of which nothing can be seen yet.
          request={{ ...request, priority: request.priority - 1 }}
        />
      )}
    </div>
  );
});

interface Start {
  offline: boolean;
  /** The level at which the picture begins. */
  firstLevel: number;
  /** Another number for each beginning. */
  run: number;
  /** The finest that was painted since. */
  paintedLevel?: number;
}

/** Where the tile's picture begins: anew when the network comes or goes, unless the sharp one is there already. */
function useStart({ source, offline }: TileRequest, tile: TilePlace) {
  const begin = (run: number): Start => ({
    offline,
    firstLevel: findFirstLevel(source, tile, offline),
    run,
  });
  const [start, setStart] = useState(() => begin(0));
  if (start.offline !== offline) {
    setStart(start.paintedLevel === 0 ? { ...start, offline } : begin(start.run + 1));
  }
  const notePainted = useCallback(
    (level: number) =>
      setStart((now) => {
        const isFiner = now.paintedLevel === undefined || level < now.paintedLevel;
        return isFiner ? { ...now, paintedLevel: level } : now;
      }),
    [],
  );
  return { ...start, isPainted: start.paintedLevel !== undefined, notePainted };
}

/** A painted picture fades in; what lies beneath stays until it covers it. */
const fadeMs = 160;

function useCovered(isPainted: boolean): boolean {
  const [isCovered, setCovered] = useState(isPainted);
  useEffect(() => {
    const timer = setTimeout(setCovered, isPainted ? fadeMs : 0, isPainted);
    return () => clearTimeout(timer);
  }, [isPainted]);
  return isCovered;
}

/** One picture so many levels above covers the whole view: where nothing is known it comes first. */
const overviewLevel = 3;
/** How long the sharp pictures leave the line to the overview. */
const overviewMs = 1500;

/** `passed`: it is painted or late, and the sharp picture is loaded as well. */
type Overview = 'none' | 'awaited' | 'passed';

function useOverview(isWanted: boolean): [overview: Overview, endWait: () => void] {
  const [overview, setOverview] = useState<Overview>(isWanted ? 'awaited' : 'none');
  const endWait = useCallback(() => setOverview('passed'), []);
  useEffect(() => {
    if (overview !== 'awaited') return undefined;
    const timer = setTimeout(endWait, overviewMs);
    return () => clearTimeout(timer);
  }, [overview, endWait]);
  return [overview, endWait];
}
