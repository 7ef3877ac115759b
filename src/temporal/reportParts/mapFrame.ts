import { boxOfRings } from '../../core/earth/lonLatBox';
import type { LonLatRing } from '../../core/earth/publicFeature';
import { computeMetresPerPixel, latLonToTile, tileSize, tileToLatLon } from '../../core/earth/webMercator';
import type { LonLatBox } from '../../core/records';

/** Which part of the ground a map figure shows, and where on the figure each place lies. */

/** On the Mercator plane, on which the whole world is 1 wide: from west to east, or from north to south. */
type Span = readonly [from: number, to: number];

const lengthOf = ([from, to]: Span) => to - from;
const widen = ([from, to]: Span, atEachEnd: number): Span => [from - atEachEnd, to + atEachEnd];

/** The box around the rings, widened by a share of its size and then to the figure's proportions. */
export function fitMercatorFrame(rings: readonly LonLatRing[], aspect: number, pad = 0.3): LonLatBox {
  const [west, south, east, north] = boxOfRings(rings);
  const padded = (span: Span) => widen(span, pad * lengthOf(span));
  const [from, to] = [latLonToTile(north, west, 0), latLonToTile(south, east, 0)];
  const across = padded([from.x, to.x]);
  const down = padded([from.y, to.y]);
  const [width, height] = [lengthOf(across), lengthOf(down)];
  const isTooNarrow = width < aspect * height;
  const [left, right] = isTooNarrow ? widen(across, (aspect * height - width) / 2) : across;
  const [top, bottom] = isTooNarrow ? down : widen(down, (width / aspect - height) / 2);
  const northWest = tileToLatLon(left, top, 0);
  const southEast = tileToLatLon(right, bottom, 0);
  return [northWest.lon, southEast.lat, southEast.lon, northWest.lat];
}

const mercatorY = (lat: number) => latLonToTile(lat, 0, 0).y;

/** The free room around the property, when a picture is cut as close as that. */
const leastMargin = 0.05;

/**
 * The part of a satellite picture that a figure shows: as much as fills the figure, and never less than the property.
 */
export function fitPictureFrame(picture: LonLatBox, rings: readonly LonLatRing[], aspect: number): LonLatBox {
  const widthOf = ([left, , right]: LonLatBox) => right - left;
  const heightOf = ([, low, , high]: LonLatBox) => mercatorY(low) - mercatorY(high);
  // In the figure's proportions the whole picture has empty strips beside it, or above and below.
  const whole = fitMercatorFrame([cornersOf(picture)], aspect, 0);
  const filled = Math.min(widthOf(picture) / widthOf(whole), heightOf(picture) / heightOf(whole));
  const needed = widthOf(fitMercatorFrame(rings, aspect, leastMargin)) / widthOf(whole);
  const shownShare = Math.min(1, Math.max(filled, needed));
  return fitMercatorFrame([cornersOf(whole)], aspect, (shownShare - 1) / 2);
}

/** A frame as a ring, to be fitted to other proportions. */
const cornersOf = ([west, south, east, north]: LonLatBox): LonLatRing => [
  [west, south],
  [east, north],
];

/** From degrees to points on a figure, from its top left corner. */
export interface FigureProjection {
  x: (lon: number) => number;
  y: (lat: number) => number;
}

/** In degrees or shares of the world: keeps a frame without an extent from dividing by zero. */
const leastSpan = 1e-9;

export function figureProjection(
  [west, south, east, north]: LonLatBox,
  width: number,
  height: number,
): FigureProjection {
  const top = mercatorY(north);
  const spanX = east - west || leastSpan;
  const spanY = mercatorY(south) - top || leastSpan;
  return {
    x: (lon) => ((lon - west) / spanX) * width,
    y: (lat) => ((mercatorY(lat) - top) / spanY) * height,
  };
}

/** The SVG path of a ring; empty for one with fewer than three corners. */
export function ringPath(ring: LonLatRing, { x, y }: FigureProjection): string {
  if (ring.length < 3) return '';
  const points = ring.map(([lon, lat]) => `${x(lon).toFixed(2)} ${y(lat).toFixed(2)}`);
  return `M ${points.join(' L ')} Z`;
}

export function ringsPath(rings: readonly LonLatRing[], projection: FigureProjection): string {
  return rings
    .map((ring) => ringPath(ring, projection))
    .filter(Boolean)
    .join(' ');
}

/** The scale bar takes at most this share of the figure's width. */
const longestScaleShare = 0.24;

/** The length of a figure's scale bar on the ground and on the figure. */
export function measureScale([west, south, east, north]: LonLatBox, width: number) {
  const frameM = ((east - west) / 360) * tileSize * computeMetresPerPixel((south + north) / 2, 0);
  const metres = figureScaleLength(longestScaleShare * frameM);
  return { metres, length: (metres / frameM) * width };
}

/** The largest of 1, 2 or 5 times a power of ten that is not above the value. */
export function figureScaleLength(metres: number): number {
  const unit = 10 ** Math.floor(Math.log10(Math.max(metres, 1)));
  const count = metres / unit;
  if (count >= 5) return 5 * unit;
  return count >= 2 ? 2 * unit : unit;
}

export function formatScaleLength(metres: number): string {
  return metres >= 1000 ? `${(metres / 1000).toLocaleString('pt-BR')} km` : `${Math.round(metres)} m`;
}
