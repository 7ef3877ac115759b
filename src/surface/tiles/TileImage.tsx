import { memo, useCallback, useEffect, useState } from 'react';
import { type TilePlace, tileSize } from '../../core/earth/webMercator';
import { useTimer } from '../../ui/hooks/useTimer';
import styles from '../surface.module.css';
import { findFirstLevel, findStandIns, minFallbackZoom } from './knownTiles';
import type { TileRequest } from './loadTile';
import { TilePicture, type TilePictureProps, TilePiece } from './TilePicture';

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

/** One tile. It begins anew when the network comes or goes, unless its sharp picture is there already. */
export const TileImage = memo(function TileImage({ left, top, ...tile }: TileImageProps) {
  const { offline } = tile.request;
  const [begunOffline, setBegunOffline] = useState(offline);
  const [isSharp, setSharp] = useState(false);
  if (begunOffline !== offline && !isSharp) setBegunOffline(offline);
  const noteSharp = useCallback(() => setSharp(true), []);
  return (
    <div className={styles.cell} style={{ left, top, width: tileSize, height: tileSize }}>
      <CellPictures key={String(begunOffline)} {...tile} onSharp={noteSharp} />
    </div>
  );
});

/** One picture so many levels above covers the whole view: where nothing is known it comes first. */
const overviewLevel = 3;
/** How long the tile's own picture leaves the line to the overview. */
const overviewMs = 1500;
/** A painted picture fades in; what lies beneath stays until it covers it. */
const fadeMs = 160;

interface CellPicturesProps extends Omit<TileImageProps, 'left' | 'top'> {
  onSharp: () => void;
}

/** The tile's own picture, and until it is painted whatever is at hand, else an overview. */
function CellPictures(props: CellPicturesProps) {
  const { zoom, column, row, request, isHidden, tileKey, onPainted, onSharp } = props;
  const tile = { zoom, column, row };
  const [isPainted, setPainted] = useState(false);
  const isCovered = useElapsed(isPainted, fadeMs);
  const standIns = isCovered || isHidden ? [] : findStandIns(request.source, tile, request.offline);
  const [beginsWithOverview] = useState(
    !isHidden && !request.offline && standIns.length === 0 && zoom - overviewLevel >= minFallbackZoom,
  );
  const [isOverviewPainted, setOverviewPainted] = useState(false);
  const isOverviewLate = useElapsed(beginsWithOverview, overviewMs);

  const notePainted = useCallback(
    (level: number) => {
      setPainted(true);
      if (level === 0) onSharp();
    },
    [onSharp],
  );
  useEffect(() => {
    if (!isPainted) return undefined;
    onPainted(tileKey, true);
    return () => onPainted(tileKey, false);
  }, [isPainted, tileKey, onPainted]);

  return (
    <>
      {beginsWithOverview && !isCovered && (
        <TilePicture
          tile={tile}
          request={request}
          level={overviewLevel}
          onPainted={() => setOverviewPainted(true)}
        />
      )}
      {standIns.map((piece) => (
        <TilePiece key={`${piece.left} ${piece.top}`} {...piece} />
      ))}
      {(!beginsWithOverview || isOverviewPainted || isOverviewLate) && (
        <OwnPicture tile={tile} request={request} onPainted={notePainted} />
      )}
    </>
  );
}

/** A weak line comes and goes without the device noticing: what it kept away is asked for again. */
const retryMs = 15_000;

type OwnPictureProps = Pick<TilePictureProps, 'tile' | 'request' | 'onPainted'>;

/** The tile's picture, or a coarser one where it fails or isn't stored. What the line kept away later lies on top. */
function OwnPicture(props: OwnPictureProps) {
  const { tile, request } = props;
  const [firstLevel] = useState(() => findFirstLevel(request.source, tile, request.offline));
  const [retries, setRetries] = useState(0);
  const retrying = useTimer(retryMs);
  const retryLater = () => retrying.start(() => setRetries((count) => count + 1));
  return (
    <>
      <TilePicture {...props} level={firstLevel} onFailure={retryLater} />
      {retries > 0 && (
        <TilePicture
          key={retries}
          {...props}
          level={0}
          onFailure={retryLater}
          isRetry
          // Behind tiles of which nothing can be seen yet.
          request={{ ...request, priority: request.priority - 1 }}
        />
      )}
    </>
  );
}

/** Whether something has been so for that long. */
export function useElapsed(isSo: boolean, delayMs: number): boolean {
  const [hasElapsed, setElapsed] = useState(false);
  useEffect(() => {
    if (!isSo) return undefined;
    const timer = setTimeout(setElapsed, delayMs, true);
    return () => {
      clearTimeout(timer);
      setElapsed(false);
    };
  }, [isSo, delayMs]);
  return isSo && hasElapsed;
}
