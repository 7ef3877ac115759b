/*
 * Builds the net of meridians and parallels for an upright sheet, with crosses where they meet and
 * degree labels along the edges. The corners of the drawing area are taken back to degrees, a
 * round step is chosen for the span, and each line is projected onto the sheet through the same
 * fit as the drawing. Labels claim room one after another and give way to north arrow and scale
 * bar. They stay separate from the lines, so that those covered by something placed later can be
 * dropped at the end.
 */
import { boxOfPlaces } from '../../../core/earth/lonLatBox';
import { formatSheetDms } from '../../../core/format/formatAngle';
import { measureText } from '../../../print/measureText';
import { renderText } from '../../../print/sheetText';
import { areaOfBox, boxAround, isWithin, type LabelBox, overlapsAnyBox } from '../../labels/labelBoxes';
import { type Backdrop, planSheetPalette as palette } from '../planColors';
import { listGridTicks, type PagePoint } from '../planGeometry';
import { renderArea, renderLine } from '../sheetShapes';
import { drawingBox, listMarkBoxes, type SheetFit } from './sheetFit';

export interface Graticule {
  lines: string;
  /**
   * Each label keeps its box in sheet units, for lot names to avoid and for the last check against
   * covers.
   */
  labels: { svg: string; box: LabelBox }[];
}

const noGraticule: Graticule = { lines: '', labels: [] };

const lineColors: Record<Backdrop, { line: string; cross: string }> = {
  paper: { line: palette.grid, cross: palette.cross },
  picture: { line: 'rgba(255,255,255,0.45)', cross: 'rgba(255,255,255,0.65)' },
};

/** Meridians and parallels over the drawing area, named at its edges wherever a name has room; none for a local grid. */
export function buildGraticule(fit: SheetFit, backdrop: Backdrop): Graticule {
  // Without degrees there is nothing to convert, so this must come before any call of `toGeo`.
  if (!fit.isInZone) return noGraticule;
  const { x0: left, y0: top, x1: right, y1: bottom } = drawingBox;
  // All four corners are needed because the grid may be turned against north: the extreme
  // longitude can lie at a top or a bottom corner.
  const corners = [left, right].flatMap((x) => [top, bottom].map((y) => fit.toGeo({ x, y })));
  const [minLon, minLat, maxLon, maxLat] = boxOfPlaces(corners);
  // Each meridian is a straight line between its projected ends at the lowest and highest
  // latitude. As the box encloses a turned sheet, lines can start and end outside the drawing
  // area.
  const meridians = listGridLines(minLon, maxLon, (lon) => [
    fit.geoToSheet(minLat, lon),
    fit.geoToSheet(maxLat, lon),
  ]);
  const parallels = listGridLines(minLat, maxLat, (lat) => [
    fit.geoToSheet(lat, minLon),
    fit.geoToSheet(lat, maxLon),
  ]);
  // For the same reason some crossings fall outside the drawing or onto its edge; these get no
  // cross.
  const crossings = parallels
    .flatMap((parallel) => meridians.map((meridian) => fit.geoToSheet(parallel.degrees, meridian.degrees)))
    .filter((crossing) => isWithin(boxAround(crossing, 2, 2), drawingBox));
  const colors = lineColors[backdrop];
  return {
    lines: [
      ...[...meridians, ...parallels].map(({ from, to }) =>
        renderLine(from.x, from.y, to.x, to.y, { stroke: colors.line, strokeWidth: 0.4 }),
      ),
      ...crossings.map((crossing) => renderCross(crossing, colors.cross)),
    ].join(''),
    labels: placeGraticuleLabels(meridians, parallels, listMarkBoxes(fit), backdrop),
  };
}

/**
 * In seconds of arc and in rising order, which the search for the first sufficient step depends
 * on.
 */
const graticuleStepsArcSec = [1, 2, 5, 10, 15, 20, 30, 60, 120, 300, 600, 900, 1800, 3600, 7200];

/** Arc-seconds between graticule lines, for about five lines across the span. */
export function chooseGraticuleStep(spanDeg: number): number {
  // A span of 0.02° is 72 seconds, a fifth of it 14.4, and the first step not below that is 15.
  // Spans above 10° ask for more than 7200 and stay at that largest step, with more lines.
  const target = (spanDeg * 3600) / 5;
  return graticuleStepsArcSec.find((step) => step >= target) ?? Math.max(...graticuleStepsArcSec);
}

interface GridLine {
  degrees: number;
  from: PagePoint;
  to: PagePoint;
}

function listGridLines(
  fromDeg: number,
  toDeg: number,
  placeEnds: (degrees: number) => [from: PagePoint, to: PagePoint],
): GridLine[] {
  // The step is chosen in seconds but the ticks run in degrees, hence the division: 15 seconds
  // become about 0.00417°.
  return listGridTicks(fromDeg, toDeg, chooseGraticuleStep(toDeg - fromDeg) / 3600).map((degrees) => {
    const [from, to] = placeEnds(degrees);
    return { degrees, from, to };
  });
}

/** Marks where two lines meet. */
export function renderCross({ x, y }: PagePoint, stroke: string): string {
  const paint = { stroke, strokeWidth: 0.6 };
  return renderLine(x - 3, y, x + 3, y, paint) + renderLine(x, y - 3, x, y + 3, paint);
}

/** Meridians are named above and below, parallels left and right, upright there. */
function placeGraticuleLabels(
  meridians: readonly GridLine[],
  parallels: readonly GridLine[],
  furniture: readonly LabelBox[],
  backdrop: Backdrop,
): Graticule['labels'] {
  // The distances from the edges match the label boxes: at 8 below the top, a box reaches from 2.5
  // to 9.5 under the edge, so the letters stay inside the drawing.
  const { x0: left, y0: top, x1: right, y1: bottom } = drawingBox;
  const places = [
    ...meridians.flatMap(({ degrees, from, to }) => [
      { degrees, x: interpolateXAtY(from, to, top), y: top + 8, isUpright: false },
      { degrees, x: interpolateXAtY(from, to, bottom), y: bottom - 3, isUpright: false },
    ]),
    ...parallels.flatMap(({ degrees, from, to }) => [
      { degrees, x: left + 8, y: interpolateYAtX(from, to, left), isUpright: true },
      { degrees, x: right - 8, y: interpolateYAtX(from, to, right), isUpright: true },
    ]),
  ];
  const labels: Graticule['labels'] = [];
  // A copy, because the list grows with each label placed and the caller's boxes must stay as they
  // were.
  const occupied = [...furniture];
  for (const { degrees, x, y, isUpright } of places) {
    const label = { text: formatSheetDms(degrees), x, y, isUpright };
    const box = measureLabel(label);
    // First come, first served: meridians go before parallels, so a parallel's label loses in a
    // crowded corner. Only the label is left out; its line remains.
    if (!isWithin(box, drawingBox) || overlapsAnyBox(box, occupied)) continue;
    occupied.push(box);
    labels.push({ box, svg: renderLabel(label, box, backdrop) });
  }
  return labels;
}

/** Where the line through two points has a given height, or a given width. */
export function interpolateXAtY(p: PagePoint, q: PagePoint, y: number): number {
  // A level line has no single place at a given height, and dividing by its rise would give
  // infinity or NaN, so its first point answers.
  if (Math.abs(q.y - p.y) < 1e-6) return p.x;
  // Between (0, 0) and (10, 100), height 50 gives x = 5. Heights beyond the two points are
  // extended along the line.
  return p.x + ((y - p.y) / (q.y - p.y)) * (q.x - p.x);
}

export function interpolateYAtX(p: PagePoint, q: PagePoint, x: number): number {
  if (Math.abs(q.x - p.x) < 1e-6) return p.y;
  return p.y + ((x - p.x) / (q.x - p.x)) * (q.y - p.y);
}

interface GridLabel extends PagePoint {
  text: string;
  isUpright: boolean;
}

const fontSize = 6;

/** The letters stand above the label's place, or left of it when they run upwards. */
function measureLabel({ text, x, y, isUpright }: GridLabel): LabelBox {
  // Half the width of the text and 2 units of room at either end, so neighbouring labels never
  // touch.
  const halfLength = measureText(text, { size: fontSize }) / 2 + 2;
  // Letters rise up to 5.5 from the baseline and hang 1.5 below it. Turned by −90 degrees, above
  // becomes left, so the same two numbers move to x.
  return isUpright
    ? { x0: x - 5.5, y0: y - halfLength, x1: x + 1.5, y1: y + halfLength }
    : { x0: x - halfLength, y0: y - 5.5, x1: x + halfLength, y1: y + 1.5 };
}

function renderLabel({ text, x, y, isUpright }: GridLabel, box: LabelBox, backdrop: Backdrop): string {
  const style = { size: fontSize, anchor: 'middle', rotate: isUpright ? -90 : undefined } as const;
  if (backdrop === 'paper') return renderText(x, y, text, { ...style, fill: palette.soft });
  // White letters vanish where the picture is bright or ends inside the drawing.
  const plate = { fill: palette.ink, opacity: 0.45, radius: 1.5 };
  // The plate fills exactly the box that was reserved, and comes first so that the letters lie on
  // it.
  return renderArea(areaOfBox(box), plate) + renderText(x, y, text, { ...style, fill: palette.white });
}

/** The labels that nothing placed later covers. */
export function renderGraticuleLabels({ labels }: Graticule, covers: readonly LabelBox[]): string {
  // Dropped labels become empty texts; the lines beneath are not affected.
  return labels.map(({ svg, box }) => (overlapsAnyBox(box, covers) ? '' : svg)).join('');
}
