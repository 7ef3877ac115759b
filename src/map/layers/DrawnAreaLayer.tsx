import { memo } from 'react';
import { findLotLabels } from '../../cad/division/lotLabels';
import { formatDistance } from '../../core/format';
import { sidesOf, valueAround } from '../../core/geometry/ring';
import { computeSideAzimuth, computeSideDistance, type PlaneVertex } from '../../core/ringGeometry';
import { contains, type Pixel, placeOnBoard } from '../../surface/view';
import { nameOfVertex } from '../drawing/drawnArea';
import { formatEdgeAzimuth } from '../drawing/edgeAzimuth';
import type { LayerProps } from '../layers';
import { type PlacedPin, placeSideLabels } from './areaSideLabels';
import styles from './drawings.module.css';
import { shortVertexName } from './shortLabel';

/** Along a river names and pins would cover the line: those nearer than this to the one before are left out. */
const leastNameGapPx = 34;
const leastPinGapPx = 12;

/** The polygon that is being drawn. */
export function DrawnAreaLayer({ map, stage }: LayerProps) {
  const corners = map.area.vertices.map((vertex) => placeOnBoard(stage.board, vertex));
  const [first, second, third] = corners;
  const isClosed = third !== undefined;
  const outline = corners.map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`).join(' ');
  const Outline = isClosed ? 'polygon' : 'polyline';
  return (
    <>
      <Outline className={styles.edge} points={outline} />
      <Outline className={`${styles.area} ${isClosed ? '' : styles.open}`} points={outline} />
      {first && second && !third && (
        <line className={styles.way} x1={second.x} y1={second.y} x2={first.x} y2={first.y} />
      )}
    </>
  );
}

/** The names of the drawn vertices, and the lengths and azimuths of the sides as a memorial would give them. */
export function AreaNamesLayer({ map, stage }: LayerProps) {
  const { board, area: shown } = stage;
  const { vertices, positions, selected } = map.area;
  // Not in a review, where they would cover the clearing being traced, nor under the CAD editor, which has its own.
  const areSidesNamed = map.survey.feature === undefined && !map.cad.isOpen;
  const corners = vertices.map((vertex) => placeOnBoard(board, vertex));
  const isClosed = corners.length >= 3;
  const isSeen = ({ x, y }: Pixel) => contains(shown, { left: x, right: x, top: y, bottom: y });
  const pins = listPins(corners, selected, isSeen, (index) => shortVertexName(nameOfVertex(vertices, index)));
  const sides = sidesOf(corners).flatMap(([from, to], index) => {
    const isDrawn = isClosed || index + 1 < corners.length;
    return areSidesNamed && isDrawn && isSeen(middleOf(from, to)) ? [{ index, from, to }] : [];
  });
  const labels = placeSideLabels(sides, pins, findLotLabels(map.division, stage));
  return (
    <>
      {sides.map(({ index, from, to }) => {
        const place = labels.get(index);
        if (!place) return null;
        const angleDeg = (Math.atan2(to.y - from.y, to.x - from.x) * 180) / Math.PI;
        const texts = describeSide(valueAround(positions, index), valueAround(positions, index + 1));
        return <SideLabel key={index} {...place} {...texts} angleDeg={angleDeg} />;
      })}
      {pins.map(({ index, x, y, name }) => (
        <VertexPin key={index} x={x} y={y} label={name} isSelected={index === selected} />
      ))}
    </>
  );
}

interface Pin extends PlacedPin {
  index: number;
  name: string;
}

function listPins(
  corners: readonly Pixel[],
  selected: number | undefined,
  isSeen: (corner: Pixel) => boolean,
  nameOf: (index: number) => string,
): Pin[] {
  const pins: Pin[] = [];
  let named: Pixel | undefined;
  for (const [index, corner] of corners.entries()) {
    const isSelected = index === selected;
    const last = pins.at(-1);
    const isCrowded = !isSelected && last !== undefined && distanceOf(last, corner) < leastPinGapPx;
    if (isCrowded || !isSeen(corner)) continue;
    const isNamed = isSelected || !named || distanceOf(named, corner) >= leastNameGapPx;
    if (isNamed) named = corner;
    const name = isNamed ? nameOf(index) : '';
    pins.push({ ...corner, index, name, nameWidthPx: nameWidth(name) });
  }
  return pins;
}

const middleOf = (from: Pixel, to: Pixel): Pixel => ({ x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 });

function distanceOf(a: Pixel, b: Pixel): number {
  return Math.hypot(a.x - b.x, a.y - b.y);
}

function describeSide(from: PlaneVertex, to: PlaneVertex) {
  return {
    length: formatDistance(computeSideDistance(from, to)),
    azimuth: formatEdgeAzimuth(computeSideAzimuth(from, to)),
  };
}

const SideLabel = memo(function SideLabel({
  x,
  y,
  angleDeg,
  length,
  azimuth,
}: Pixel & { angleDeg: number; length: string; azimuth: string }) {
  // Never upside down.
  const turnDeg = Math.abs(angleDeg) > 90 ? angleDeg + 180 : angleDeg;
  return (
    <g
      className={styles.side}
      transform={`translate(${x.toFixed(1)} ${y.toFixed(1)}) rotate(${turnDeg.toFixed(2)})`}
    >
      <text y={-6}>{length}</text>
      <text y={15} className={styles.azimuth}>
        {azimuth}
      </text>
    </g>
  );
});

const leastPillPx = 28;
const letterPx = 7.6;
const pillPaddingPx = 12;

const nameWidth = (name: string) =>
  name ? Math.max(leastPillPx, name.length * letterPx + pillPaddingPx) : 0;

const VertexPin = memo(function VertexPin({
  x,
  y,
  label,
  isSelected,
}: Pixel & { label: string; isSelected: boolean }) {
  const width = nameWidth(label);
  return (
    <g transform={`translate(${x.toFixed(1)} ${y.toFixed(1)})`} className={isSelected ? styles.selected : ''}>
      {label && <circle className={styles.halo} r={isSelected ? 24 : 15} />}
      <circle className={styles.pin} r={isSelected ? 13 : label ? 9 : 5} />
      {label && <circle className={styles.dot} r={isSelected ? 4.5 : 3} />}
      {label && (
        <g transform={`translate(0 ${isSelected ? -26 : -21})`}>
          <rect className={styles.pill} x={-width / 2} y={-9} width={width} height={18} rx={9} />
          <text className={styles.name} y={4.5}>
            {label}
          </text>
        </g>
      )}
    </g>
  );
});
