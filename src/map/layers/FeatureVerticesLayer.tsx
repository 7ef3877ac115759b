import { getMainPolygonRings } from '../../core/earth/featureGeometry';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { openRing } from '../../core/geometry/ring';
import { containsPixel, placeOnBoard } from '../../surface/board';
import type { Stage } from '../../surface/surface';
import type { Pixel } from '../../surface/view';
import { shortVertexName } from '../../ui/drawing/shortLabel';
import type { LayerProps } from '../groups';
import styles from './drawings.module.css';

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

const mostMarkedVertices = 80;
/** The least extent of a feature whose vertices are marked, and of one whose vertices are named too. */
const leastMarkedPx = 44;
const leastNamedPx = 130;

/** The name of a vertex, on a ground of its own. */
export interface NamePlate {
  name: string;
  widthPx: number;
}

/** A vertex of an imported feature as the map shows it. */
interface MarkedVertex extends Pixel {
  index: number;
  /** None where there is no room for one. */
  plate?: NamePlate;
}

/** The vertices in view; none of a feature that is too small on the screen, or has too many. */
export function listMarkedVertices(feature: PublicFeature, { board, area }: Stage): MarkedVertex[] {
  const ring = openRing(getMainPolygonRings(feature.geometry)?.[0] ?? []);
  if (ring.length === 0 || ring.length > mostMarkedVertices) return [];
  const places = ring.map(([lon, lat]) => placeOnBoard(board, { lat, lon }));
  const extentPx = measureExtent(places);
  if (extentPx < leastMarkedPx) return [];
  const shown = places
    .map((place, index) => ({ ...place, index }))
    .filter((place) => containsPixel(area, place));
  return extentPx < leastNamedPx ? shown : addPlates(shown, feature);
}

/** The larger of width and height. */
function measureExtent(places: readonly Pixel[]): number {
  const xs = places.map(({ x }) => x);
  const ys = places.map(({ y }) => y);
  return Math.max(Math.max(...xs) - Math.min(...xs), Math.max(...ys) - Math.min(...ys));
}

const leastPlatePx = 24;
const letterPx = 7;
const platePaddingPx = 10;
export const plateHeightPx = 16;
const plateGapPx = 1;

/** Gives each vertex its name. One whose plate would cover another stays without. */
function addPlates(vertices: readonly MarkedVertex[], feature: PublicFeature): MarkedVertex[] {
  const placed: (Pixel & { widthPx: number })[] = [];
  return vertices.map((vertex) => {
    const { x, y, index } = vertex;
    const name = shortVertexName(readVertexName(feature, index));
    const widthPx = Math.max(leastPlatePx, name.length * letterPx + platePaddingPx);
    const hasRoom = placed.every(
      (other) =>
        Math.abs(other.x - x) > (other.widthPx + widthPx) / 2 ||
        Math.abs(other.y - y) > plateHeightPx + plateGapPx,
    );
    if (!hasRoom) return vertex;
    placed.push({ x, y, widthPx });
    return { ...vertex, plate: { name, widthPx } };
  });
}

/** The name that the feature's file gives the vertex, else its number. */
function readVertexName({ properties }: PublicFeature, index: number): string {
  const names: unknown = properties.vertices;
  const own = Array.isArray(names) && names[index] != null ? String(names[index]) : '';
  return own || `P${index + 1}`;
}
