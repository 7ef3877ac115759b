import { memo } from 'react';
import { findLotLabels } from '../../cad/division/lotLabels';
import { formatDistance } from '../../core/format';
import { sidesOf, valueAround } from '../../core/geometry/ring';
import { computeSideAzimuth, computeSideDistance } from '../../core/ringGeometry';
import { containsPixel, type Pixel, placeOnBoard } from '../../surface/view';
import { nameOfVertex } from '../drawing/drawnArea';
import { formatEdgeAzimuth } from '../drawing/edgeAzimuth';
import type { LayerProps } from '../layers';
import { listPins, nameAbovePx } from './areaPins';
import { type PlacedSide, placeSideLabels } from './areaSideLabels';
import styles from './drawings.module.css';
import { shortVertexName } from './shortLabel';

/** The names of the drawn vertices, and the lengths and azimuths of the sides as a memorial would give them. */
export function AreaNamesLayer({ map, stage }: LayerProps) {
  const { vertices, positions, selected } = map.area;
  const corners = vertices.map((vertex) => placeOnBoard(stage.board, vertex));
  const isSeen = (place: Pixel) => containsPixel(stage.area, place);
  const pins = listPins(corners, {
    selected,
    isSeen,
    nameOf: (index) => shortVertexName(nameOfVertex(vertices, index)),
  });
  // Not in a review, where they would cover the clearing being traced, nor under the CAD editor, which has its own.
  const areSidesNamed = map.survey.feature === undefined && !map.cad.isOpen;
  const sides = areSidesNamed ? listDrawnSides(corners).filter((side) => isSeen(middleOf(side))) : [];
  const labels = placeSideLabels(sides, { pins, boxes: findLotLabels(map.division, stage) });
  return (
    <>
      {sides.map((side) => {
        const middle = labels.get(side.index);
        if (!middle) return null;
        const [from, to] = [valueAround(positions, side.index), valueAround(positions, side.index + 1)];
        return (
          <SideLabel
            key={side.index}
            {...middle}
            angleDeg={angleOf(side)}
            length={formatDistance(computeSideDistance(from, to))}
            azimuth={formatEdgeAzimuth(computeSideAzimuth(from, to))}
          />
        );
      })}
      {pins.map(({ index, x, y, name, nameWidthPx }) => (
        <VertexPin
          key={index}
          x={x}
          y={y}
          name={name}
          nameWidthPx={nameWidthPx}
          isSelected={index === selected}
        />
      ))}
    </>
  );
}

/** The side back to the first corner is drawn from three corners on. */
function listDrawnSides(corners: readonly Pixel[]): PlacedSide[] {
  const sides = sidesOf(corners).map(([from, to], index) => ({ index, from, to }));
  return corners.length >= 3 ? sides : sides.slice(0, -1);
}

const middleOf = ({ from, to }: PlacedSide): Pixel => ({ x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 });

/** The direction of a text along the side, never upside down. */
function angleOf({ from, to }: PlacedSide): number {
  const angleDeg = (Math.atan2(to.y - from.y, to.x - from.x) * 180) / Math.PI;
  return Math.abs(angleDeg) > 90 ? angleDeg + 180 : angleDeg;
}

interface SideLabelProps extends Pixel {
  angleDeg: number;
  length: string;
  azimuth: string;
}

const SideLabel = memo(function SideLabel({ x, y, angleDeg, length, azimuth }: SideLabelProps) {
  return (
    <g
      className={styles.side}
      transform={`translate(${x.toFixed(1)} ${y.toFixed(1)}) rotate(${angleDeg.toFixed(2)})`}
    >
      <text y={-6}>{length}</text>
      <text y={15} className={styles.azimuth}>
        {azimuth}
      </text>
    </g>
  );
});

/** Radii, and how far the middle of the name's plate is above the pin. */
const pinSizes = {
  bare: { pin: 5, halo: 0, dot: 0, nameAbove: 0 },
  named: { pin: 9, halo: 15, dot: 3, nameAbove: nameAbovePx },
  selected: { pin: 13, halo: 24, dot: 4.5, nameAbove: 26 },
};
const plateHeight = 18;
/** From the middle of the plate down to the foot of its letters. */
const letterDrop = 4.5;

interface VertexPinProps extends Pixel {
  name: string;
  nameWidthPx: number;
  isSelected: boolean;
}

const VertexPin = memo(function VertexPin({ x, y, name, nameWidthPx, isSelected }: VertexPinProps) {
  const size = pinSizes[isSelected ? 'selected' : name ? 'named' : 'bare'];
  return (
    <g transform={`translate(${x.toFixed(1)} ${y.toFixed(1)})`} className={isSelected ? styles.selected : ''}>
      {name && <circle className={styles.halo} r={size.halo} />}
      <circle className={styles.pin} r={size.pin} />
      {name && (
        <>
          <circle className={styles.dot} r={size.dot} />
          <g transform={`translate(0 ${-size.nameAbove})`}>
            <rect
              className={styles.pill}
              x={-nameWidthPx / 2}
              y={-plateHeight / 2}
              width={nameWidthPx}
              height={plateHeight}
              rx={plateHeight / 2}
            />
            <text className={styles.name} y={letterDrop}>
              {name}
            </text>
          </g>
        </>
      )}
    </g>
  );
});
