/*
 * Turns places, sizes and paints in sheet units into strings of SVG markup, which callers join
 * into a sheet. Coordinates pass through one number formatter and paints through one attribute
 * builder, so the same paint gives the same attributes on every kind of shape. Areas, page lines
 * and text plates are handed down to the plain box and line functions. Clipped groups and the root
 * element take parts that are finished markup already and put them in as they stand.
 */
import { measureText } from '../../print/measureText';
import { escapeSheetText, formatUnits, renderText, type SheetTextStyle } from '../../print/sheetText';
import type { PageLine } from '../labels/labelBoxes';
import { white } from './planColors';
import type { PagePoint, SheetArea } from './planGeometry';

/**
 * A field left out adds no attribute, except that the fill is then written as none and a stroke
 * gets the width 1. `opacity` fades fill and stroke together, `fillOpacity` the fill alone.
 */
export interface ShapePaint {
  fill?: string;
  stroke?: string;
  strokeWidth?: number;
  dashes?: string;
  roundJoins?: boolean;
  opacity?: number;
  fillOpacity?: number;
}

/**
 * Coordinates ask for 2 digits; the factors of a matrix ask for 6 further down, because they are
 * multiplied by the picture's size and a coarse factor would shift its far edge.
 */
const units = (value: number) => formatUnits(value, 2);

export function renderBox(
  x: number,
  y: number,
  width: number,
  height: number,
  paint: ShapePaint & { radius?: number },
): string {
  // A radius of 0 is left out like a missing one. SVG takes `rx` for both directions when `ry` is
  // absent, so the corners stay round.
  const radius = paint.radius ? ` rx="${paint.radius}"` : '';
  return `<rect x="${units(x)}" y="${units(y)}" width="${units(width)}" height="${units(height)}"${radius} ${paintAttributes(paint)}/>`;
}

function paintAttributes(paint: ShapePaint): string {
  // SVG fills a shape black when it has no fill attribute, so "none" has to be written out.
  const attributes = [`fill="${escapeSheetText(paint.fill ?? 'none')}"`];
  // The width goes in only together with a colour: a `strokeWidth` without `stroke` has no effect.
  if (paint.stroke) {
    attributes.push(`stroke="${escapeSheetText(paint.stroke)}" stroke-width="${paint.strokeWidth ?? 1}"`);
  }
  if (paint.dashes) attributes.push(`stroke-dasharray="${paint.dashes}"`);
  if (paint.roundJoins) attributes.push('stroke-linejoin="round"');
  // Compared with undefined, since 0 is a valid opacity; a plain truth test would drop it and draw
  // the shape fully opaque.
  if (paint.opacity !== undefined) attributes.push(`opacity="${paint.opacity}"`);
  if (paint.fillOpacity !== undefined) attributes.push(`fill-opacity="${paint.fillOpacity}"`);
  return attributes.join(' ');
}

export function renderArea(
  { x, y, width, height }: SheetArea,
  paint: ShapePaint & { radius?: number },
): string {
  return renderBox(x, y, width, height, paint);
}

export function renderLine(x1: number, y1: number, x2: number, y2: number, paint: ShapePaint): string {
  return `<line x1="${units(x1)}" y1="${units(y1)}" x2="${units(x2)}" y2="${units(y2)}" ${paintAttributes(paint)}/>`;
}

export function renderPageLine({ x1, y1, x2, y2 }: PageLine, paint: ShapePaint): string {
  return renderLine(x1, y1, x2, y2, paint);
}

export function renderCircle(cx: number, cy: number, radius: number, paint: ShapePaint): string {
  return `<circle cx="${units(cx)}" cy="${units(cy)}" r="${units(radius)}" ${paintAttributes(paint)}/>`;
}

/** Lines that divide an area into equal columns and rows. */
export function renderDivisions(
  { x, y, width, height }: SheetArea,
  columns: number,
  rows: number,
  paint: ShapePaint,
): string {
  // Gives the inner borders only, one fewer than the parts: from 10 over a length of 90 in 3 parts
  // they lie at 40 and 70. One part gives no line, and the area's own edges are left to the
  // caller.
  const divide = (from: number, length: number, parts: number) =>
    Array.from({ length: parts - 1 }, (_, i) => from + ((i + 1) * length) / parts);
  return [
    ...divide(x, width, columns).map((lineX) => renderLine(lineX, y, lineX, y + height, paint)),
    ...divide(y, height, rows).map((lineY) => renderLine(x, lineY, x + width, lineY, paint)),
  ].join('');
}

/** A closed shape, or an open line. */
export function renderPath(points: readonly PagePoint[], paint: ShapePaint & { open?: boolean }): string {
  const list = points.map(({ x, y }) => `${units(x)},${units(y)}`).join(' ');
  // A polygon closes itself from the last point to the first, so the first needn't be repeated. An
  // open line with a fill would still be filled.
  return `<${paint.open ? 'polyline' : 'polygon'} points="${list}" ${paintAttributes(paint)}/>`;
}

/** What lies outside the area isn't shown. Each has an id of its own, since several sheets can stand in one page. */
export function renderClipped(
  id: string,
  area: SheetArea & { radius?: number },
  content: readonly string[],
): string {
  // Clipping goes by the geometry alone, so the paint "none" doesn't make the clip empty.
  const shape = renderArea(area, { fill: 'none', radius: area.radius });
  return `<clipPath id="${id}">${shape}</clipPath><g clip-path="url(#${id})">${content.join('')}</g>`;
}

/** `fit`: inside the area, over the whole area with its overhang cut off, or stretched to it. */
export function renderImage(
  dataUrl: string,
  { x, y, width, height }: SheetArea,
  fit: 'inside' | 'cover' | 'stretch',
): string {
  // A picture of 200 by 100 in an area of 100 by 100 becomes 100 by 50 for "inside", 200 by 100
  // with 50 cut off left and right for "cover", and 100 by 100 for "stretch".
  const aspect = { inside: 'xMidYMid meet', cover: 'xMidYMid slice', stretch: 'none' }[fit];
  return `<image href="${escapeSheetText(dataUrl)}" x="${units(x)}" y="${units(y)}" width="${units(width)}" height="${units(height)}" preserveAspectRatio="${aspect}"/>`;
}

/** A picture stretched over a parallelogram: `across` leads along its upper side, `down` along its left one. */
export function renderSlantedImage(
  dataUrl: string,
  middle: PagePoint,
  across: PagePoint,
  down: PagePoint,
): string {
  // A side without length counts as 1 to keep the divisions below from giving NaN; its factors are
  // then 0.
  const [width, height] = [Math.hypot(across.x, across.y) || 1, Math.hypot(down.x, down.y) || 1];
  // Directions of length 1, as the picture already has its size: across (30, 40) gives the width
  // 50 and the factors 0.6 and 0.8.
  const turn = [across.x / width, across.y / width, down.x / height, down.y / height].map((value) =>
    formatUnits(value, 6),
  );
  const transform = `matrix(${turn.join(' ')} ${units(middle.x)} ${units(middle.y)})`;
  // Centred on the origin, so that the matrix carries the picture's middle to `middle`.
  const image = renderImage(dataUrl, { x: -width / 2, y: -height / 2, width, height }, 'stretch');
  return `<g transform="${transform}">${image}</g>`;
}

/** The root element of a sheet. */
export function renderSheetSvg(width: number, height: number, parts: readonly string[]): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}" font-family="Arial">\n${parts.filter(Boolean).join('\n')}\n</svg>`;
}

export type TextAnchor = 'start' | 'middle' | 'end';

/** Of the plate, as a share of the font size. */
export const haloHeight = 1.32;
const sidePadding = 3;

/** What the plate under a text takes of its line. */
export function measureHalo(
  x: number,
  text: string,
  font: { size: number; bold?: boolean },
  anchor: TextAnchor,
): { left: number; width: number } {
  // For a text 20 wide the plate is 26 wide. At x = 100 it starts at 97, 87 or 77 for start,
  // middle and end, so it reaches 3 past the text on both sides.
  const width = measureText(text, font) + 2 * sidePadding;
  const left = { start: x - sidePadding, middle: x - width / 2, end: x - width + sidePadding }[anchor];
  return { left, width };
}

/** Text on a rounded white plate that keeps it readable over lines. */
export function haloText(
  x: number,
  y: number,
  size: number,
  fill: string,
  text: string,
  options: { anchor?: TextAnchor; bold?: boolean; op?: number; rot?: number } = {},
): string {
  const { anchor = 'start', bold, op = 0.82, rot } = options;
  const { left, width } = measureHalo(x, text, { size, bold }, anchor);
  const height = size * haloHeight;
  const style: SheetTextStyle = { size, bold, fill, central: true };
  if (anchor !== 'start') style.anchor = anchor;
  const pair =
    renderBox(left, y - height / 2, width, height, { fill: white, opacity: op, radius: 2.5 }) +
    renderText(x, y, text, style);
  // Plate and text turn together around the anchor point (x, y), in degrees. An angle of 0 needs
  // no group.
  return rot ? `<g transform="rotate(${rot.toFixed(2)} ${x.toFixed(2)} ${y.toFixed(2)})">${pair}</g>` : pair;
}
