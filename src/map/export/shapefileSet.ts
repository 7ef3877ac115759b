import { areaDbfStyle, type DbfField, type DbfValue, writeDbfTable } from '../../core/files/dbfTable';
import { wgs84PrjWkt, writePolygonShp } from '../../core/files/shapefile';
import type { ZipEntry } from '../../core/files/zip';
import { closeRing, signedRingArea } from '../../core/geometry/ring';
import type { LonLat } from '../../core/records';

/** A column of the table with its value. */
type DbfColumn = DbfField & { value: DbfValue };

/**
 * The four files of a Shapefile with one record for all polygons. The first ring of each polygon is its outer one.
 * Undefined when no ring has three positions.
 */
export function buildShapefileSet(
  baseName: string,
  polygons: readonly (readonly (readonly LonLat[])[])[],
  columns: readonly DbfColumn[],
): ZipEntry[] | undefined {
  const rings = polygons.flatMap((polygon) =>
    polygon.flatMap((ring, index) => (ring.length < 3 ? [] : [orientRing(closeRing(ring), index === 0)])),
  );
  if (rings.length === 0) return undefined;
  const { shp, shx } = writePolygonShp(rings);
  return [
    { name: `${baseName}.shp`, content: shp },
    { name: `${baseName}.shx`, content: shx },
    {
      name: `${baseName}.dbf`,
      content: writeDbfTable(columns, [columns.map(({ value }) => value)], areaDbfStyle),
    },
    { name: `${baseName}.prj`, content: wgs84PrjWkt },
  ];
}

/** Shapefiles tell holes by their direction: outer rings run clockwise. */
function orientRing(ring: LonLat[], isOuter: boolean): LonLat[] {
  const isCounterClockwise = signedRingArea(ring.map(([x, y]) => ({ x, y }))) > 0;
  return isCounterClockwise === isOuter ? ring.reverse() : ring;
}
