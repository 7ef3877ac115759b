import type { DxfGroup } from '../../core/drawing/dxfWriter';
import { foldToAscii } from '../../core/files/dbfTable';
import { openRing } from '../../core/geometry/ring';
import type { LonLat } from '../../core/records';
import { latLonToUtm } from '../../core/systems/utmCoordinates';

/**
 * Rings in UTM metres as a DXF drawing. Drawings with names, curves and layers of their own are `core/drawing/dxfWriter.ts`'s.
 */

const verticesLayer = 'VELUNOR_VERTICES';
const blue = 5;
const green = 3;
const labelHeightM = 5;

interface UtmDxf {
  comments: readonly string[];
  /** Layer of the outlines; the vertices have their own. */
  layer: string;
  zone: string;
  rings: readonly (readonly LonLat[])[];
  withVertices?: boolean;
  label?: { position: LonLat; text: string };
}

export const dxfMimeType = 'application/dxf;charset=utf-8';

export function buildUtmDxf({ comments, layer, zone, rings, withVertices = true, label }: UtmDxf): string {
  const place = ([lon, lat]: LonLat): DxfGroup[] => {
    const { e, n } = latLonToUtm(lat, lon, zone);
    return [
      [10, e.toFixed(3)],
      [20, n.toFixed(3)],
    ];
  };
  const defineLayer = (name: string, colour: number): DxfGroup[] => [
    [0, 'LAYER'],
    [2, name],
    [70, 0],
    [62, colour],
    [6, 'CONTINUOUS'],
  ];
  const text: DxfGroup[] = label
    ? [[0, 'TEXT'], [8, layer], ...place(label.position), [40, labelHeightM], [1, foldToAscii(label.text)]]
    : [];
  const groups: DxfGroup[] = [
    // A line break inside a text would begin a group of its own.
    ...comments.map((comment): DxfGroup => [999, foldToAscii(comment)]),
    [0, 'SECTION'],
    [2, 'TABLES'],
    [0, 'TABLE'],
    [2, 'LAYER'],
    [70, 2],
    ...defineLayer(layer, blue),
    ...defineLayer(verticesLayer, green),
    [0, 'ENDTAB'],
    [0, 'ENDSEC'],
    [0, 'SECTION'],
    [2, 'ENTITIES'],
    ...rings.map(openRing).flatMap((ring): DxfGroup[] => [
      [0, 'LWPOLYLINE'],
      // Strict programs refuse the whole file without these two names of its parts.
      [100, 'AcDbEntity'],
      [8, layer],
      [100, 'AcDbPolyline'],
      [90, ring.length],
      [70, 1],
      ...ring.flatMap(place),
      ...(withVertices
        ? ring.flatMap((position): DxfGroup[] => [[0, 'POINT'], [8, verticesLayer], ...place(position)])
        : []),
    ]),
    ...text,
    [0, 'ENDSEC'],
    [0, 'EOF'],
  ];
  return groups.map(([code, value]) => `${code}\n${value}`).join('\n');
}
