/*
 * Draws a framed picture of the ground with the property's outline on it, as one SVG string. The
 * caller sets top and bottom; the left side and the width come from the side panel.
 * fitGroundPicture returns the picture's place and the outline's points together, and both have to
 * come from the same call to lie correctly over each other. Frame and title band are painted
 * first, then the clipped ground, then the north arrow on top.
 */
import type { LonLatBox } from '../../../core/webMercator';
import { renderOutlinedText, renderText } from '../../../print/sheetText';
import { computeMarkerScale } from '../../labels/vertexSpacing';
import { fitGroundPicture, renderPictureCredit } from '../groundPicture';
import { white } from '../planColors';
import { premiumPlanAreas } from '../planLayout';
import type { PlanSheetContext } from '../planSheetContext';
import { insetArea, rightOf } from '../sheetArea';
import { renderArea, renderBox, renderCircle, renderClipped, renderImage, renderPath } from '../sheetShapes';

const groundColor = '#16324f';
const titleHeight = 15;
/** More dots than this would only make the outline on the small picture thicker. */
const mostDots = 200;

/** The satellite picture with the perimeter where it lies on the ground, in the side panel. */
export function renderLocationInset(
  imageDataUrl: string,
  extent: LonLatBox,
  { polygon, t: theme, coordSystem }: PlanSheetContext,
  top: number,
  bottom: number,
): string {
  const { x: left, width } = premiumPlanAreas.sidePanel;
  const frame = { x: left, y: top, width, height: bottom - top };
  // A frame from 600 to 700 is 100 high; the title takes 15, which leaves 85 from 615 on.
  const belowTitle = { ...frame, y: top + titleHeight, height: frame.height - titleHeight };
  // The clip lies 1 inside the room below the title, while the picture is fitted 4 inside it, so
  // the ground colour can show at the edges.
  const groundArea = { ...insetArea(belowTitle, 1), radius: 3 };
  const { picture, points } = fitGroundPicture(extent, polygon, coordSystem, insetArea(belowTitle, 4));
  const dotRadius = 1.5 * computeMarkerScale(points, 4);
  return [
    renderArea(frame, { fill: white, stroke: theme.primary, strokeWidth: 0.8, radius: 5 }),
    // The title's band is round above and straight below.
    renderBox(left, top, width, titleHeight, { fill: theme.primary, radius: 5 }),
    renderBox(left, top + titleHeight - 7, width, 7, { fill: theme.primary }),
    renderText(left + width / 2, top + 10.5, 'QUADRO DE LOCALIZAÇÃO', {
      size: 7.5,
      bold: true,
      letterSpacing: 0.8,
      anchor: 'middle',
      fill: white,
    }),
    renderClipped('locationGround', groundArea, [
      renderArea(groundArea, { fill: groundColor }),
      renderImage(imageDataUrl, picture, 'stretch'),
      renderPath(points, { fill: theme.accent, fillOpacity: 0.18 }),
      renderPath(points, { stroke: '#ffe08a', strokeWidth: 1.4, roundJoins: true }),
      ...(points.length > mostDots ? [] : points).map(({ x, y }) =>
        renderCircle(x, y, dotRadius, { fill: theme.accent, stroke: white, strokeWidth: 0.5 }),
      ),
      renderPictureCredit(rightOf(frame) - 2, bottom - 1),
    ]),
    renderSmallNorthArrow(rightOf(frame) - 13, top + 34, theme.primary),
  ].join('');
}

/**
 * Drawn round its own centre: the group's translate moves it to x and y, and negative y points up.
 * The N stands above the disc, directly on the picture, so it is white with a dark outline to stay
 * legible.
 */
function renderSmallNorthArrow(x: number, y: number, color: string): string {
  const arrowhead = [
    { x: 0, y: -4.5 },
    { x: -2, y: 2.5 },
    { x: 0, y: 1 },
    { x: 2, y: 2.5 },
  ];
  return [
    `<g transform="translate(${x} ${y})">`,
    renderCircle(0, 0, 6.5, { fill: white, stroke: color, strokeWidth: 0.5, opacity: 0.88 }),
    renderPath(arrowhead, { fill: color }),
    renderOutlinedText(
      0,
      -8.2,
      'N',
      { size: 7, bold: true, anchor: 'middle', fill: white },
      { color: groundColor, width: 1.2 },
    ),
    '</g>',
  ].join('');
}
