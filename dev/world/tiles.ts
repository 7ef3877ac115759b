import { latLonToTile, type TilePlace, tileToLatLon } from '../../src/core/earth/webMercator.ts';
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

/** A place in shares of the Web-Mercator square, which is the one tile of zoom 0. */
export const shareOf = ([lon, lat]: Position) => latLonToTile(lat, lon, 0);
export const longitudeAt = (x: number) => tileToLatLon(x, 0, 0).lon;
export const latitudeAt = (y: number) => tileToLatLon(0, y, 0).lat;

/** The tile that an address names in its groups "zoom", "column" and "row", if the map has it and is that deep. */
export function readTile(address: RegExpExecArray | null, maxZoom: number): TilePlace | undefined {
  const { zoom, column, row } = address?.groups ?? {};
  const tile = { zoom: Number(zoom), column: Number(column), row: Number(row) };
  const count = 2 ** tile.zoom;
  return tile.zoom <= maxZoom && tile.column < count && tile.row < count ? tile : undefined;
}

export function extentOfTile({ zoom, column, row }: TilePlace): Extent {
  const count = 2 ** zoom;
  return {
    left: column / count,
    top: row / count,
    right: (column + 1) / count,
    bottom: (row + 1) / count,
  };
}
