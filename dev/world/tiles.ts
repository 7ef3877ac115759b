import type { Position } from './plane.ts';

/** How long the equator is on the world's map. */
export const worldM = 40_075_016.686;

/** A part of the earth, in shares of the Web-Mercator square. */
export interface Extent {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** A place in shares of the Web-Mercator square. */
export const shareOf = ([lon, lat]: Position) => ({
  x: (lon + 180) / 360,
  y: (1 - Math.asinh(Math.tan((lat * Math.PI) / 180)) / Math.PI) / 2,
});

export const longitudeAt = (x: number) => x * 360 - 180;
export const latitudeAt = (y: number) => Math.atan(Math.sinh(Math.PI * (1 - 2 * y))) * (180 / Math.PI);

/** A square of the world's map, which has 2 ** zoom columns and as many rows. */
export interface Tile {
  zoom: number;
  column: number;
  row: number;
}

/** The tile that an address names in its groups "zoom", "column" and "row", if the map has it and is that deep. */
export function readTile(address: RegExpExecArray | null, maxZoom: number): Tile | undefined {
  const { zoom, column, row } = address?.groups ?? {};
  const tile = { zoom: Number(zoom), column: Number(column), row: Number(row) };
  const count = 2 ** tile.zoom;
  return tile.zoom <= maxZoom && tile.column < count && tile.row < count ? tile : undefined;
}

export function extentOfTile({ zoom, column, row }: Tile): Extent {
  const count = 2 ** zoom;
  return {
    left: column / count,
    top: row / count,
    right: (column + 1) / count,
    bottom: (row + 1) / count,
  };
}
