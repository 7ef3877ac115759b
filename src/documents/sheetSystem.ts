/*
 * Turns a survey's coordinate system string into the wordings a sheet prints, using the sheet's
 * fit to decide whether a central meridian belongs there.
 */
import { readCoordinateSystem } from '../core/coordinateSystem';
import { agreesWithSirgas } from '../core/datums';
import { formatCoordinateSystemLabel, formatTextOrDash, missingMark } from '../core/formatText';
import { computeSystemCentralMeridian } from '../core/utmGrid';
import type { SheetFit } from './sheetFit';

/** What an upright sheet says of a survey's coordinate system. */
export interface SheetSystem {
  label: string;
  geodetic: string;
  /** The datum of the degrees that are drawn. */
  graticule: string;
  coordinates: string;
}

export function describeSheetSystem(coordinateSystem: string, { isInZone }: SheetFit): SheetSystem {
  const label = formatCoordinateSystemLabel(coordinateSystem);
  const geodetic = /sirgas/i.test(coordinateSystem) ? 'SIRGAS 2000' : formatTextOrDash(label.split('/')[0]);
  // A local grid has no meridian to name, so its label stands alone.
  const meridian = isInZone ? ` · MC ${computeSystemCentralMeridian(coordinateSystem)}°` : '';
  // When the survey's datum does not agree with SIRGAS, geodetic and graticule differ.
  return {
    label,
    geodetic,
    graticule: agreesWithSirgas(readCoordinateSystem(coordinateSystem).datum) ? geodetic : 'SIRGAS 2000',
    coordinates: label ? label + meridian : missingMark,
  };
}
