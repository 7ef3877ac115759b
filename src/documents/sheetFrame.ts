import { agreesWithSirgas, readCoordinateSystem } from '../core/coordinateSystem';
import { formatCoordinateSystemLabel, formatDecimal, formatTextOrDash, missingMark } from '../core/format';
import { computeSystemCentralMeridian } from '../core/utmGrid';
import { computeMetresPerPixel } from '../core/webMercator';
import {
  measureText,
  renderFieldValue,
  renderText,
  renderTextBlock,
  renderTextWithin,
} from '../print/sheetText';
import { type Graticule, renderGraticuleLabels } from './graticule';
import { pictureCredit } from './groundPicture';
import type { LabelBox } from './labelBoxes';
import { type PagePoint, planSheetPalette as palette, planSheetGeometry as sheet } from './planGeometry';
import { drawingFrame, northArrowTop, type SheetFit, scaleBarCorner } from './sheetFit';
import {
  renderBox,
  renderImage,
  renderLine,
  renderPath,
  renderSheetSvg,
  renderSlantedImage,
} from './sheetShapes';

/** What the upright plan sheets share: background, legend, north arrow, scale bar and title block. */

/** A satellite picture under the drawing. */
export interface PlanSheetImage {
  dataUrl: string;
  centerLat: number;
  centerLon: number;
  /** Web-map zoom, used when there is no `bbox`. */
  zoom: number;
  imgW: number;
  imgH: number;
  /** West, south, east, north in degrees. */
  bbox?: readonly [number, number, number, number];
}

/** The picture where it lies on the ground, dimmed so that the drawing stands out. */
function renderSheetBackground(fit: SheetFit, image: PlanSheetImage): string {
  return (
    renderGround(fit, image) +
    renderBox(drawingFrame.left, drawingFrame.top, sheet.drawingWidth, sheet.drawingHeight, {
      fill: '#000000',
      opacity: 0.16,
    })
  );
}

function renderGround(fit: SheetFit, { dataUrl, bbox, ...image }: PlanSheetImage): string {
  if (!bbox) {
    const metresPerPixel = computeMetresPerPixel(image.centerLat, image.zoom);
    const middle = fit.geoToSheet(image.centerLat, image.centerLon);
    const width = image.imgW * metresPerPixel * fit.scale;
    const height = image.imgH * metresPerPixel * fit.scale;
    const place = { x: middle.x - width / 2, y: middle.y - height / 2, width, height };
    return renderImage(dataUrl, place, 'stretch');
  }
  // Towards a zone's edge the grid is turned against the picture's north by up to a degree and a half.
  const [west, south, east, north] = bbox;
  const [middleLat, middleLon] = [(south + north) / 2, (west + east) / 2];
  const between = (from: PagePoint, to: PagePoint) => ({ x: to.x - from.x, y: to.y - from.y });
  return renderSlantedImage(
    dataUrl,
    fit.geoToSheet(middleLat, middleLon),
    between(fit.geoToSheet(middleLat, west), fit.geoToSheet(middleLat, east)),
    between(fit.geoToSheet(north, middleLon), fit.geoToSheet(south, middleLon)),
  );
}

/** The property's or tract's own line. */
export function renderSheetOutline(
  points: readonly PagePoint[],
  withBackground: boolean,
  inkWidth: number,
): string {
  if (!withBackground) {
    return renderPath(points, { stroke: palette.ink, strokeWidth: inkWidth, roundJoins: true });
  }
  return (
    renderPath(points, { stroke: palette.white, strokeWidth: 3.6, opacity: 0.9, roundJoins: true }) +
    renderPath(points, { stroke: '#ffd400', strokeWidth: 1.8, roundJoins: true })
  );
}

/** The outline's line as the legend shows it. */
export function renderLegendLine(
  x1: number,
  x2: number,
  y: number,
  withBackground: boolean,
  inkWidth: number,
): string {
  const ink = renderLine(x1, y, x2, y, {
    stroke: palette.ink,
    strokeWidth: withBackground ? 3.2 : inkWidth,
  });
  return withBackground ? ink + renderLine(x1, y, x2, y, { stroke: '#ffd400', strokeWidth: 1.8 }) : ink;
}

function renderSheetNorthArrow(): string {
  const { x, y } = northArrowTop;
  const half = (side: number) => [
    { x, y: y + 14 },
    { x: x + 6 * side, y: y + 36 },
    { x, y: y + 31 },
  ];
  return [
    // The plate keeps arrow and letter readable over a satellite picture.
    renderBox(x - 10, y, 20, 40, { fill: palette.white, opacity: 0.7, radius: 4 }),
    renderPath(half(-1), { fill: palette.ink }),
    renderPath(half(1), { fill: palette.white, stroke: palette.ink, strokeWidth: 0.6 }),
    renderText(x, y + 11, 'N', { size: 10, bold: true, anchor: 'middle', fill: palette.ink }),
  ].join('');
}

function renderSheetScaleBar({ scaleBar: { stepM, length } }: SheetFit): string {
  const { x, y } = scaleBarCorner;
  const outline = { stroke: palette.ink };
  const tick = { size: 6.5, anchor: 'middle', fill: palette.soft } as const;
  const stepText = `${formatDecimal(stepM, stepM < 1 ? 1 : 0)} m`;
  return [
    renderBox(x - 6, y - 4, length + 28, 19, { fill: palette.white, opacity: 0.7, radius: 3 }),
    renderBox(x, y, length / 2, 5, { fill: palette.ink }),
    renderBox(x + length / 2, y, length / 2, 5, { ...outline, fill: palette.white, strokeWidth: 0.6 }),
    renderBox(x, y, length, 5, { ...outline, strokeWidth: 0.8 }),
    renderText(x, y + 13, '0', tick),
    renderText(x + length, y + 13, stepText, tick),
  ].join('');
}

/** The black band across the top. */
function renderSheetHeader(title: string, note: string, system: string, sheetNumber: string): string {
  const light = '#cccccc';
  const systemStyle = { size: 9, anchor: 'end', fill: light } as const;
  const [left, right] = [drawingFrame.left + 12, drawingFrame.right - 12];
  const [firstLine, secondLine] = [sheet.margin + 17, sheet.margin + 31];
  const systemWidth = Math.min(measureText(system, systemStyle), 300);
  const titleWidth = right - left - systemWidth - 16;
  return [
    renderBox(sheet.margin, sheet.margin, sheet.drawingWidth, sheet.headerHeight, { fill: palette.band }),
    renderTextWithin(left, firstLine, title, titleWidth, {
      size: 13,
      bold: true,
      letterSpacing: 0.5,
      fill: palette.white,
    }),
    renderTextWithin(left, secondLine, note, 720, { size: 8, fill: light }),
    renderTextWithin(right, firstLine, system, systemWidth, systemStyle),
    renderText(right, secondLine, sheetNumber, { size: 8, anchor: 'end', fill: light }),
  ].join('');
}

export const legendText = { size: 7, fill: palette.ink } as const;

/** The strip below the drawing, with the sheet's own marks and the makers of its picture. */
export function renderSheetLegend(marks: readonly string[], withBackground: boolean): string {
  const credit = { size: 6, anchor: 'end', fill: palette.ink } as const;
  return [
    renderBox(sheet.margin, sheet.legendTop, sheet.drawingWidth, sheet.legendHeight, {
      fill: palette.fill,
      stroke: palette.line,
      strokeWidth: 0.4,
    }),
    ...marks,
    withBackground ? renderText(drawingFrame.right - 6, sheet.legendTop + 11, pictureCredit, credit) : '',
  ].join('');
}

/** A cross of the graticule, and the datum of its degrees. */
export function renderGraticuleMark(crossX: number, textX: number, { graticule }: SheetSystem): string {
  const y = sheet.legendTop + 8;
  const paint = { stroke: palette.cross, strokeWidth: 0.7 };
  return [
    renderLine(crossX - 3, y, crossX + 3, y, paint),
    renderLine(crossX, y - 3, crossX, y + 3, paint),
    renderText(textX, y + 3, `Grade lat/long (graus) — ${graticule}`, legendText),
  ].join('');
}

export interface SheetSystem {
  label: string;
  geodetic: string;
  /** The datum of the degrees that are drawn. */
  graticule: string;
  coordinates: string;
}

export function describeSheetSystem(coordinateSystem: string): SheetSystem {
  const label = formatCoordinateSystemLabel(coordinateSystem);
  const geodetic = /sirgas/i.test(coordinateSystem) ? 'SIRGAS 2000' : formatTextOrDash(label.split('/')[0]);
  return {
    label,
    geodetic,
    graticule: agreesWithSirgas(readCoordinateSystem(coordinateSystem).datum) ? geodetic : 'SIRGAS 2000',
    coordinates: label ? `${label} · MC ${computeSystemCentralMeridian(coordinateSystem)}°` : missingMark,
  };
}

type Field = [caption: string, value: string];

interface SheetTitleBlock {
  title: string;
  /** From the block's band to the baseline of the first captions. */
  fieldsBelowBand: number;
  left: Field[];
  right: Field[];
  strip: Field[];
}

const fieldPitch = 30;
/** The title block from top to bottom: a black band with its title, two columns of fields, a strip of figures. */
const bandHeight = 18;
const bandBottom = sheet.titleBlockTop + bandHeight;
const stripHeight = 30;
const stripTop = sheet.titleBlockTop + sheet.titleBlockHeight - stripHeight;

export function renderSheetTitleBlock({
  title,
  fieldsBelowBand,
  left,
  right,
  strip,
}: SheetTitleBlock): string {
  const middleX = sheet.width / 2;
  const caption = { size: 6.5, bold: true, letterSpacing: 0.2, fill: palette.soft };
  const columnWidth = sheet.drawingWidth / 2 - 16;
  const renderFields = (x: number, fields: Field[]) =>
    fields.map(([name, value], row) => {
      const y = bandBottom + fieldsBelowBand + fieldPitch * row;
      return (
        renderText(x, y, name, caption) +
        renderFieldValue(x, y + 11, formatTextOrDash(value), columnWidth, { size: 8.5, fill: palette.ink })
      );
    });
  const cellWidth = sheet.drawingWidth / strip.length;
  const dividerPaint = { stroke: palette.line, strokeWidth: 0.4 };
  return [
    renderBox(sheet.margin, sheet.titleBlockTop, sheet.drawingWidth, sheet.titleBlockHeight, {
      fill: palette.white,
      stroke: palette.line,
    }),
    renderBox(sheet.margin, sheet.titleBlockTop, sheet.drawingWidth, bandHeight, { fill: palette.band }),
    renderTextBlock(middleX, sheet.titleBlockTop + bandHeight / 2, title, sheet.drawingWidth - 20, 1, {
      size: 8,
      bold: true,
      letterSpacing: 2,
      anchor: 'middle',
      fill: palette.white,
    }),
    renderLine(middleX, bandBottom, middleX, stripTop, dividerPaint),
    ...renderFields(sheet.margin + 8, left),
    ...renderFields(middleX + 8, right),
    renderBox(sheet.margin, stripTop, sheet.drawingWidth, stripHeight, {
      fill: palette.fill,
      stroke: palette.line,
      strokeWidth: 0.5,
    }),
    ...strip.map(([name, value], cell) => {
      const x = sheet.margin + cellWidth * cell;
      return [
        cell > 0 ? renderLine(x, stripTop, x, stripTop + stripHeight, dividerPaint) : '',
        renderText(x + 8, stripTop + 12, name, caption),
        renderTextWithin(x + 8, stripTop + 24, formatTextOrDash(value), cellWidth - 16, {
          size: 9,
          bold: true,
          fill: palette.ink,
        }),
      ].join('');
    }),
  ].join('');
}

interface SheetParts {
  /** Id of the drawing's clip path; each sheet has its own, since several can stand in one page. */
  clipId: string;
  header: Parameters<typeof renderSheetHeader>;
  fit: SheetFit;
  background?: PlanSheetImage;
  graticule: Graticule;
  /** Inside the frame, in the order of painting. */
  drawing: readonly string[];
  /** Names and tables over the drawing. */
  over: readonly string[];
  /** The tables over the drawing: the graticule's labels under them are left out. */
  tableBoxes: readonly LabelBox[];
  legend: string;
  titleBlock: string;
}

/** An upright plan sheet: the parts of its own between those that all have. */
export function renderUprightSheet(parts: SheetParts): string {
  const { left, top } = drawingFrame;
  const { drawingWidth: width, drawingHeight: height } = sheet;
  const { clipId, fit, background, graticule } = parts;
  return renderSheetSvg(sheet.width, sheet.height, [
    renderBox(0, 0, sheet.width, sheet.height, { fill: palette.white }),
    renderBox(4, 4, sheet.width - 8, sheet.height - 8, { stroke: palette.line, strokeWidth: 1.5 }),
    renderSheetHeader(...parts.header),
    renderBox(left, top, width, height, { fill: palette.white }),
    `<clipPath id="${clipId}"><rect x="${left}" y="${top}" width="${width}" height="${height}"/></clipPath>`,
    `<g clip-path="url(#${clipId})">`,
    background ? renderSheetBackground(fit, background) : '',
    graticule.lines,
    ...parts.drawing,
    '</g>',
    renderBox(left, top, width, height, { stroke: palette.line, strokeWidth: 0.8 }),
    renderGraticuleLabels(graticule, parts.tableBoxes),
    ...parts.over,
    renderSheetNorthArrow(),
    renderSheetScaleBar(fit),
    parts.legend,
    parts.titleBlock,
  ]);
}
