import { readCoordinateSystem } from '../../../core/coordinateSystem';
import { agreesWithSirgas } from '../../../core/datums';
import { formatCoordinateSystemLabel, formatTextOrDash, missingMark } from '../../../core/formatText';
import { computeSystemCentralMeridian } from '../../../core/utmGrid';
import type { SheetFit } from './sheetFit';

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
