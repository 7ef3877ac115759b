import { memo } from 'react';
import { findLotLabels } from '../../cad/division/map/lotLabels';
import { containsPixel, placeOnBoard } from '../../surface/board';
import type { Pixel } from '../../surface/view';
import { shortVertexName } from '../../ui/drawing/shortLabel';
import { nameOfVertex } from '../drawing/drawnArea';
import type { LayerProps } from '../groups';
import { acrossPx, listPins, listSideLabels, nameAbovePx, type SideLabel } from './areaLabels';
import styles from './drawings.module.css';

/** The names of the drawn vertices, and the lengths and azimuths of the sides as a memorial would give them. */
export function AreaNamesLayer({ map, stage }: LayerProps) {
  const { vertices, size, selected } = map.area;
  const corners = vertices.map((vertex) => placeOnBoard(stage.board, vertex));
  const pins = listPins(corners, {
    selected,
    isSeen: (place) => containsPixel(stage.area, place),
    nameOf: (index) => shortVertexName(nameOfVertex(vertices, index)),
  });
  // Not in a review, where they would cover the clearing being traced, nor under the CAD editor, which has its own.
  const areSidesNamed = map.survey.feature === undefined && !map.cad.isOpen;
  const sideLabels = areSidesNamed
    ? listSideLabels({ corners, positions: size.positions }, stage.area, {
        pins,
        boxes: findLotLabels(map.division, stage),
      })
    : [];
  return (
    <>
      {sideLabels.map(({ index, x, y, angleDeg, length, azimuth }) => (
        <SideText key={index} x={x} y={y} angleDeg={angleDeg} length={length} azimuth={azimuth} />
      ))}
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

/** From the middle of a line down to the foot of its letters. */
const letterDropPx = 4.5;

const SideText = memo(function SideText({ x, y, angleDeg, length, azimuth }: Omit<SideLabel, 'index'>) {
  return (
    <g
      className={styles.side}
      transform={`translate(${x.toFixed(1)} ${y.toFixed(1)}) rotate(${angleDeg.toFixed(2)})`}
    >
      <text y={acrossPx.length + letterDropPx}>{length}</text>
      <text y={acrossPx.azimuth + letterDropPx} className={styles.azimuth}>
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
            <text className={styles.name} y={letterDropPx}>
              {name}
            </text>
          </g>
        </>
      )}
    </g>
  );
});
