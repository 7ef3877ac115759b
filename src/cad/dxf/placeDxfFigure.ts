import type { CadEntity, CadVertex } from '../../core/drawing';
import { type DrawingUnit, findUnitOfPlace } from '../../core/drawingUnits';
import type { PlaneVertex } from '../../core/ringGeometry';
import { utmToLatLon } from '../../core/utmCoordinates';
import { newId } from '../drawing/cadModel';
import type { DxfFigure } from './dxfFigures';

/** The unit that a figure's coordinates tell; else that of the whole drawing, as for a frame at its origin. */
export function findUnitOfFigure({ places }: DxfFigure, drawingUnit: DrawingUnit): DrawingUnit {
  for (const { e, n } of places) {
    const unit = findUnitOfPlace({ x: e, y: n });
    if (unit) return unit;
  }
  return drawingUnit;
}

/** A figure of a DXF file on the earth; none when one of its coordinates is no number. */
export function placeDxfFigure(
  figure: DxfFigure,
  zone: string,
  { metres }: DrawingUnit,
): Omit<CadEntity, 'id' | 'layerId'> | undefined {
  const vertices = figure.places.map(({ e, n }) => locate({ e: e * metres, n: n * metres }, zone));
  if (vertices.length === 0 || !vertices.every(isReadable)) return undefined;
  switch (figure.type) {
    case 'outline':
      return describeOutline(vertices, figure.isClosed);
    case 'point':
      return { type: 'point', vertices: vertices.map((vertex) => nameVertex(vertex, figure.name)) };
    case 'circle':
      return { type: 'circle', vertices, radiusM: figure.radius * metres };
    case 'text': {
      const { text, height } = figure;
      return {
        type: 'text',
        vertices,
        text,
        textHeightM: height === undefined ? usualTextHeightM : height * metres,
      };
    }
    default:
      return { type: figure.type, vertices };
  }
}

const usualTextHeightM = 2;

function locate({ e, n }: PlaneVertex, zone: string): CadVertex {
  const { lat, lon } = utmToLatLon(e, n, zone);
  return { lat, lon, zone, source: 'file', id: newId('v') };
}

const isReadable = ({ lat, lon }: CadVertex) => Number.isFinite(lat) && Number.isFinite(lon);

const nameVertex = (vertex: CadVertex, name: string): CadVertex => (name ? { ...vertex, name } : vertex);

/** Many programs close an outline by repeating its first vertex, without the mark. */
function describeOutline(vertices: readonly CadVertex[], isMarkedClosed: boolean) {
  const returns = vertices.length > 3 && isSamePlace(vertices[0]!, vertices.at(-1)!);
  const closed = isMarkedClosed || returns;
  return {
    type: closed ? 'polygon' : 'polyline',
    vertices: returns ? vertices.slice(0, -1) : vertices,
    closed,
  } as const;
}

const sameDeg = 1e-8;
const isSamePlace = (a: CadVertex, b: CadVertex) =>
  Math.abs(a.lat - b.lat) < sameDeg && Math.abs(a.lon - b.lon) < sameDeg;
