import type { LayerProps } from '../layers';
import styles from './drawings.module.css';
import { listMarkedVertices, type NamePlate, plateHeightPx } from './featureVertices';

const mostMarkedFeatures = 2;

/** The vertices of one or two imported features, with the names that their file gives them. */
export function FeatureVerticesLayer({ map, stage }: LayerProps) {
  const { imported } = map.features;
  if (imported.length > mostMarkedFeatures) return null;
  return imported.flatMap((feature) =>
    listMarkedVertices(feature, stage).map(({ x, y, index, plate }) => (
      <g
        key={`${feature.id} ${index}`}
        className={styles.vertex}
        transform={`translate(${x.toFixed(1)} ${y.toFixed(1)})`}
      >
        <circle r={4} />
        {plate && <Plate {...plate} />}
      </g>
    )),
  );
}

/** How far a plate is above the vertex, and its letters above the plate's lower edge. */
const plateAbovePx = 8;
const lettersAbovePx = 4;

function Plate({ name, widthPx }: NamePlate) {
  return (
    <>
      <rect
        x={-widthPx / 2}
        y={-plateAbovePx - plateHeightPx}
        width={widthPx}
        height={plateHeightPx}
        rx={3}
      />
      <text y={-plateAbovePx - lettersAbovePx}>{name}</text>
    </>
  );
}
