import { computeMetresPerPixel, type LonLatBox } from '../../../core/webMercator';
import type { PagePoint } from '../planGeometry';
import { renderArea, renderImage, renderSlantedImage } from '../sheetShapes';
import { drawingArea, type SheetFit } from './sheetFit';

/** What an upright sheet's drawing lies on: it takes other colours on a picture of the ground. */
export type Backdrop = 'paper' | 'picture';

/** A satellite picture under the drawing. */
export interface PlanSheetImage {
  dataUrl: string;
  centerLat: number;
  centerLon: number;
  /** Web-map zoom, used when there is no `bbox`. */
  zoom: number;
  imgW: number;
  imgH: number;
  bbox?: Readonly<LonLatBox>;
}

/** The picture where it lies on the ground, dimmed so that the drawing stands out. */
export function renderSheetBackground(fit: SheetFit, image: PlanSheetImage): string {
  return renderPicture(fit, image) + renderArea(drawingArea, { fill: '#000000', opacity: 0.16 });
}

function renderPicture(fit: SheetFit, { dataUrl, bbox, ...image }: PlanSheetImage): string {
  if (!bbox) {
    const unitsPerPixel = computeMetresPerPixel(image.centerLat, image.zoom) * fit.scale;
    const middle = fit.geoToSheet(image.centerLat, image.centerLon);
    const [width, height] = [image.imgW * unitsPerPixel, image.imgH * unitsPerPixel];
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
