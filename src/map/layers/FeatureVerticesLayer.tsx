import { getMainPolygonRings } from '../../core/featureGeometry';
import type { PublicFeature } from '../../core/publicFeature';
import { dropClosingPosition } from '../../registries/featureImport';
import { containsPixel, type Pixel, placeOnBoard } from '../../surface/view';
import type { LayerProps } from '../layers';
import styles from './drawings.module.css';
import { shortVertexName } from './shortLabel';

const mostMarkedFeatures = 2;
const mostMarkedVertices = 80;
/** The least extent of a feature whose vertices are marked, and of one whose vertices are named too. */
const leastMarkedPx = 44;
const leastNamedPx = 130;

/** The vertices of one or two imported features, with the names that their file gives them. */
export function FeatureVerticesLayer({ map, stage }: LayerProps) {
  const { imported } = map.features;
  if (imported.length > mostMarkedFeatures) return null;
  return imported.map((feature) => <FeatureVertices key={feature.id} feature={feature} stage={stage} />);
}

function FeatureVertices({
  feature,
  stage: { board, area },
}: Pick<LayerProps, 'stage'> & { feature: PublicFeature }) {
  const ring = dropClosingPosition(getMainPolygonRings(feature.geometry)?.[0] ?? []);
  if (ring.length === 0 || ring.length > mostMarkedVertices) return null;
  const places = ring.map(([lon, lat]) => placeOnBoard(board, { lat, lon }));
  const extentPx = measureExtent(places);
  if (extentPx < leastMarkedPx) return null;
  const names = readVertexNames(feature);
  const shown = places.flatMap((place, index) =>
    containsPixel(area, place) ? [{ ...place, index, name: shortVertexName(names(index)) }] : [],
  );
  const plates = extentPx < leastNamedPx ? new Map<number, number>() : placePlates(shown);
  return shown.map(({ x, y, index, name }) => (
    <g key={index} className={styles.vertex} transform={`translate(${x.toFixed(1)} ${y.toFixed(1)})`}>
      <circle r={4} />
      <NamePlate name={name} widthPx={plates.get(index)} />
    </g>
  ));
}

/** The larger of width and height. */
function measureExtent(places: readonly Pixel[]): number {
  const xs = places.map(({ x }) => x);
  const ys = places.map(({ y }) => y);
  return Math.max(Math.max(...xs) - Math.min(...xs), Math.max(...ys) - Math.min(...ys));
}

function readVertexNames({ properties }: PublicFeature): (index: number) => string {
  const names: unknown = properties.vertices;
  return (index) => {
    const own = Array.isArray(names) && names[index] != null ? String(names[index]) : '';
    return own || `P${index + 1}`;
  };
}

const leastPlatePx = 24;
const letterPx = 7;
const platePaddingPx = 10;
const plateHeightPx = 16;
const plateGapPx = 1;
/** How far the top of a plate and the foot of its letters are above the vertex. */
const plateTopPx = 24;
const baselinePx = 12;

interface NamedVertex extends Pixel {
  index: number;
  name: string;
}

/** The widths of the names' plates by the index of the vertex. One that would cover another is left out. */
function placePlates(vertices: readonly NamedVertex[]): Map<number, number> {
  const placed: (Pixel & { index: number; width: number })[] = [];
  for (const { x, y, index, name } of vertices) {
    const width = Math.max(leastPlatePx, name.length * letterPx + platePaddingPx);
    const hasRoom = placed.every(
      (other) =>
        Math.abs(other.x - x) > (other.width + width) / 2 ||
        Math.abs(other.y - y) > plateHeightPx + plateGapPx,
    );
    if (hasRoom) placed.push({ x, y, index, width });
  }
  return new Map(placed.map(({ index, width }) => [index, width]));
}

function NamePlate({ name, widthPx }: { name: string; widthPx?: number }) {
  if (widthPx === undefined) return null;
  return (
    <>
      <rect x={-widthPx / 2} y={-plateTopPx} width={widthPx} height={plateHeightPx} rx={3} />
      <text y={-baselinePx}>{name}</text>
    </>
  );
}
