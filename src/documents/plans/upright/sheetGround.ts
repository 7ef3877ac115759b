import { computeMetresPerPixel } from '../../../core/earth/webMercator';
import { formatCoordinateSystemLabel, formatTextOrDash, missingMark } from '../../../core/format/formatText';
import type { LonLatBox } from '../../../core/records';
import { readCoordinateSystem } from '../../../core/systems/coordinateSystem';
import { agreesWithSirgas } from '../../../core/systems/systemText';
import { computeSystemCentralMeridian } from '../../../core/systems/utmGrid';
import type { Backdrop } from '../planColors';
import type { PagePoint } from '../planGeometry';
import { renderArea, renderImage, renderSlantedImage } from '../sheetShapes';
import { buildGraticule, type Graticule } from './graticule';
import { drawingArea, type SheetFit } from './sheetFit';

/** What the drawing of an upright sheet stands on. */
export interface SheetGround {
  fit: SheetFit;
  system: SheetSystem;
  graticule: Graticule;
  background?: PlanSheetImage;
  backdrop: Backdrop;
}

export function laySheetGround(
  fit: SheetFit,
  coordinateSystem: string,
  background: PlanSheetImage | undefined,
): SheetGround {
  const backdrop = background ? 'picture' : 'paper';
  return {
    fit,
    background,
    backdrop,
    system: describeSheetSystem(coordinateSystem, fit),
    graticule: buildGraticule(fit, backdrop),
  };
}

/** What an upright sheet says of a survey's coordinate system. */
export interface SheetSystem {
  label: string;
  geodetic: string;
  /** The datum of the degrees that are drawn. */
  graticule: string;
  coordinates: string;
}

/** The datum of a survey's metres; of a system that names none that is known, the first part of its name. */
export function nameDatum(coordinateSystem: string): string {
  if (/sirgas/i.test(coordinateSystem)) return 'SIRGAS 2000';
  const { datum } = readCoordinateSystem(coordinateSystem);
  return datum || formatTextOrDash(formatCoordinateSystemLabel(coordinateSystem).split('/')[0]);
}

export function describeSheetSystem(coordinateSystem: string, { isInZone }: SheetFit): SheetSystem {
  const label = formatCoordinateSystemLabel(coordinateSystem);
  const geodetic = nameDatum(coordinateSystem);
  const meridian = isInZone ? ` · MC ${computeSystemCentralMeridian(coordinateSystem)}°` : '';
  return {
    label,
    geodetic,
    graticule: agreesWithSirgas(readCoordinateSystem(coordinateSystem).datum) ? geodetic : 'SIRGAS 2000',
    coordinates: label ? label + meridian : missingMark,
  };
}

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
