import { formatDistance } from '../../core/format';
import { computeSideAzimuth, computeSideDistance, type PlaneVertex } from '../../core/ringGeometry';
import { contains, type Pixel, placeOnBoard } from '../../surface/view';
import { nameOfVertex } from '../drawnArea';
import { formatEdgeAzimuth } from '../edgeAzimuth';
import type { LayerProps } from '../layers';
import styles from './layers.module.css';

const shortestLabelledSidePx = 58;

/** The polygon that is being drawn, with its sides as a memorial would describe them. */
export function DrawnAreaLayer({ map, stage: { board, area: shown } }: LayerProps) {
  const { vertices, positions, selected } = map.area;
  const corners = vertices.map((vertex) => placeOnBoard(board, vertex));
  const isClosed = corners.length >= 3;
  const sides = corners.slice(isClosed ? 0 : 1).map((_, index) => {
    const to = (index + 1) % corners.length;
    return { from: index, to };
  });
  const isSeen = ({ x, y }: Pixel) => contains(shown, { left: x, right: x, top: y, bottom: y });
  const outline = corners.map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`).join(' ');
  const Outline = isClosed ? 'polygon' : 'polyline';
  return (
    <>
      <Outline className={`${styles.area} ${isClosed ? '' : styles.open}`} points={outline} />
      {corners.length === 2 && (
        <line
          className={styles.way}
          x1={corners[1]!.x}
          y1={corners[1]!.y}
          x2={corners[0]!.x}
          y2={corners[0]!.y}
        />
      )}
      {sides.map(({ from, to }) => (
        <SideLabel
          key={from}
          a={corners[from]!}
          b={corners[to]!}
          from={positions[from]!}
          to={positions[to]!}
        />
      ))}
      {corners.map(
        (corner, index) =>
          isSeen(corner) && (
            <VertexPin
              key={index}
              {...corner}
              label={nameOfVertex(vertices, index)}
              isSelected={index === selected}
            />
          ),
      )}
    </>
  );
}

function SideLabel({ a, b, from, to }: { a: Pixel; b: Pixel; from: PlaneVertex; to: PlaneVertex }) {
  const [dx, dy] = [b.x - a.x, b.y - a.y];
  if (Math.hypot(dx, dy) < shortestLabelledSidePx) return null;
  const angle = (Math.atan2(dy, dx) * 180) / Math.PI;
  // Never upside down.
  const turn = Math.abs(angle) > 90 ? angle + 180 : angle;
  const middle = `${((a.x + b.x) / 2).toFixed(1)} ${((a.y + b.y) / 2).toFixed(1)}`;
  return (
    <g className={styles.side} transform={`translate(${middle}) rotate(${turn.toFixed(2)})`}>
      <text y={-6}>{formatDistance(computeSideDistance(from, to))}</text>
      <text y={15} className={styles.azimuth}>
        {formatEdgeAzimuth(computeSideAzimuth(from, to))}
      </text>
    </g>
  );
}

function VertexPin({ x, y, label, isSelected }: Pixel & { label: string; isSelected: boolean }) {
  const width = Math.max(28, label.length * 7.6 + 12);
  return (
    <g transform={`translate(${x.toFixed(1)} ${y.toFixed(1)})`} className={isSelected ? styles.selected : ''}>
      <circle className={styles.halo} r={isSelected ? 24 : 15} />
      <circle className={styles.pin} r={isSelected ? 13 : 9} />
      <circle className={styles.dot} r={isSelected ? 4.5 : 3} />
      <g transform={`translate(0 ${isSelected ? -26 : -21})`}>
        <rect className={styles.pill} x={-width / 2} y={-9} width={width} height={18} rx={9} />
        <text className={styles.name} y={4.5}>
          {label}
        </text>
      </g>
    </g>
  );
}
