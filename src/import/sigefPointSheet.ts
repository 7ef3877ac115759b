/*
 * Reads the perimeter sheet of a SIGEF spreadsheet into a PointSheet of UTM points. It first
 * locates the vertex table, then decides once for the whole sheet whether the coordinates are
 * degrees or metres, and settles the zone before it reads the rows. Metres are taken as they are,
 * in the zone that the user or the sheet names; degrees are all converted into one zone, the
 * user's or that of the first readable vertex. Rows are handed to addRow together with the
 * PointSheet being filled.
 */
import type { LatLon } from '../core/records';
import { inferUtmZone, latLonToUtm, nameUtmSystem, zoneOfMeridian } from '../core/utmCoordinates';
import {
  findLabelValue,
  normalizeOdsLabel,
  type OdsCell,
  type OdsRow,
  type OdsSheet,
  odsCellNumber,
  odsCellText,
} from './odsSheets';
import { parseLocaleNumber } from './parseLocaleNumber';
import {
  addRow,
  cellOf,
  cellTextOf,
  findPointTable,
  type OdsColumns,
  type OdsField,
  type OdsLayout,
  type PointSheet,
} from './pointSheets';
import type { ImportIssue, ImportOptions } from './results';
import { largestAngles, parseAngle } from './writtenAngles';

/** The first coordinate is the easting or the longitude, the second the northing or the latitude. */
const sigefLayout: OdsLayout = {
  name: /^VERTICE$/,
  e: /^(E\/LONG|E|LONG)$/,
  n: /^(N\/LAT|N|LAT)$/,
  h: /^(H|ALTITUDE)$/,
  sigmaE: /^SIGMA (LONG|E)$/,
  sigmaN: /^SIGMA (LAT|N)$/,
  sigmaH: /^SIGMA [HZ]$/,
  positioningMethod: /METODO POSICIONAMENTO/,
  boundaryType: /TIPO LIMITE/,
  neighborCns: /^CNS$/,
  neighborMatricula: /^MATRICULA$/,
  confrontante: /^(DESCRITIVO|CONFRONTANTE)$/,
};

/** The sheet's header, as the official spreadsheet has it also when it was saved as another kind of file. */
export const isSigefHeader = (cells: readonly string[]) => {
  const labels = cells.map(normalizeOdsLabel);
  return ['VERTICE', 'E/LONG', 'N/LAT'].every((label) => labels.includes(label));
};

function odsCellAngle(cell: OdsCell | undefined, kind: 'lat' | 'lon'): number {
  const degrees = cell?.number ?? parseAngle(odsCellText(cell), kind);
  // NaN fails the comparison as well, so text that is no angle and degrees beyond the limit both
  // come out as NaN.
  return Math.abs(degrees) <= largestAngles[kind] ? degrees : Number.NaN;
}

export function isGeographicSheet(
  sheet: OdsSheet,
  dataRows: readonly OdsRow[],
  columns: OdsColumns,
): boolean {
  // What the sheet declares goes before any guess from its values.
  const declared = normalizeOdsLabel(findLabelValue(sheet, 'TIPO DE COORDENADA'));
  if (declared.includes('GEOGRAF')) return true;
  if (declared.includes('UTM')) return false;
  // Without a declaration the first named row decides for the whole sheet, so degrees and metres
  // can't be mixed in one.
  const first = dataRows.find((row) => cellTextOf(row, columns, 'name'));
  if (!first) return false;
  const endsInHemisphere = (field: OdsField) => /[NSEWLO]$/i.test(cellTextOf(first, columns, field));
  if (endsInHemisphere('e') || endsInHemisphere('n')) return true;
  // Metres don't pass for degrees: an easting of 512345 is far beyond 180. NaN fails too, which
  // leaves the sheet as UTM.
  return (
    Math.abs(odsCellNumber(cellOf(first, columns, 'e'))) <= 180 &&
    Math.abs(odsCellNumber(cellOf(first, columns, 'n'))) <= 90
  );
}

function normalizeZoneOption(zone: string | undefined): string | undefined {
  // "07 s" becomes "7S". "22" without a hemisphere doesn't match; its digits are then undefined,
  // Number makes them NaN, and the range test below turns that into undefined, as it does 0 and
  // 61.
  const [, digits, hemisphere = ''] = /^\s*(\d{1,2})\s*([NS])\s*$/i.exec(zone ?? '') ?? [];
  const number = Number(digits);
  return number >= 1 && number <= 60 ? `${number}${hemisphere.toUpperCase()}` : undefined;
}

/** The zone of the central meridian and hemisphere that the sheet names. */
function sigefSheetZone(sheet: OdsSheet, options: ImportOptions): string | undefined {
  const given = normalizeZoneOption(options.utmZone);
  if (given) return given;
  // Also "45" and "45° W": the spreadsheet knows only meridians of Brazil, all west of Greenwich.
  const written = findLabelValue(sheet, 'MERIDIANO CENTRAL').replace(/\s*(?:°|º|[wo]$).*$/i, '');
  // The sign is forced, so "51", "-51" and "51° W" all mean the central meridian of zone 22.
  const meridian = -Math.abs(parseLocaleNumber(written));
  const number = Math.round(zoneOfMeridian(meridian));
  // Put as a negation so that NaN, which fails both comparisons, ends here too.
  if (!(number >= 1 && number <= 60)) return undefined;
  // Southern unless the sheet says north, also where it names no hemisphere.
  return `${number}${normalizeOdsLabel(findLabelValue(sheet, 'HEMISFERIO')).startsWith('N') ? 'N' : 'S'}`;
}

export function readSigefPerimeterSheet(sheet: OdsSheet, options: ImportOptions): PointSheet | undefined {
  const table = findPointTable(sheet, sigefLayout);
  if (!table) return undefined;
  const { columns, dataRows } = table;
  const isGeographic = isGeographicSheet(sheet, dataRows, columns);
  const sheetZone = sigefSheetZone(sheet, options);
  // For degrees the sheet's own zone doesn't steer the conversion; it is only compared with the
  // result in the notice.
  const converted = isGeographic ? findConversionZone(dataRows, columns, options) : undefined;
  const zone = isGeographic ? converted?.zone : sheetZone;
  const read: PointSheet = {
    layout: 'sigef',
    name: sheet.name,
    rows: [],
    warnings: converted?.isUsed ? noticeConversion(converted, sheetZone) : [],
    errors: [],
    skipped: [],
    coordinateSystem: options.coordSystem ?? (zone ? nameUtmSystem('SIRGAS 2000', zone) : 'SIRGAS 2000'),
    needsCoordinateSystem: !isGeographic && !zone && options.coordSystem === undefined,
  };
  for (const row of dataRows) {
    const [name, first, second, h] = (['name', 'e', 'n', 'h'] as const).map((field) =>
      cellTextOf(row, columns, field),
    );
    // A row with neither name nor coordinates is dropped without a trace, even if it has an
    // altitude. One that has only some of them still goes to addRow.
    if (!name && !first && !second) continue;
    if (isGeographic) {
      const place = readPlace(row, columns);
      // The same zone is passed for each row, so a perimeter that crosses a zone boundary stays in
      // one grid. Unreadable angles become NaN, and addRow gets them along with the texts as
      // written. A readable place implies a zone, since findConversionZone looks for one with the
      // same readPlace.
      const position = place ? latLonToUtm(place.lat, place.lon, zone) : { e: Number.NaN, n: Number.NaN };
      addRow(read, row, columns, position, { name, lon: first, lat: second, h }, 'geográficas');
    } else {
      const e = odsCellNumber(cellOf(row, columns, 'e'));
      const n = odsCellNumber(cellOf(row, columns, 'n'));
      addRow(read, row, columns, { e, n }, { name, e: first, n: second, h }, 'UTM');
    }
  }
  return read;
}

/** Where a named row lies; nothing where its angles can't be read. */
function readPlace(row: OdsRow, columns: OdsColumns): LatLon | undefined {
  const lon = odsCellAngle(cellOf(row, columns, 'e'), 'lon');
  const lat = odsCellAngle(cellOf(row, columns, 'n'), 'lat');
  const isReadable = cellTextOf(row, columns, 'name') && Number.isFinite(lon) && Number.isFinite(lat);
  return isReadable ? { lat, lon } : undefined;
}

/**
 * The zone is absent only where the user gave none and no row has a readable place.
 */
interface ConversionZone {
  zone?: string;
  isGiven: boolean;
  /** Whether any row can be converted into it. */
  isUsed: boolean;
}

/** The zone into which degrees are converted: the user's, or that of the first vertex. */
function findConversionZone(
  rows: readonly OdsRow[],
  columns: OdsColumns,
  options: ImportOptions,
): ConversionZone {
  const given = normalizeZoneOption(options.utmZone);
  // Rows without a name or with unreadable angles are passed over, so a broken first row doesn't
  // keep the zone from being found.
  const firstRow = rows.find((row) => readPlace(row, columns));
  const first = firstRow && readPlace(firstRow, columns);
  return {
    zone: given ?? (first && inferUtmZone(first.lon, first.lat)),
    isGiven: given !== undefined,
    isUsed: first !== undefined,
  };
}

function noticeConversion({ zone, isGiven }: ConversionZone, sheetZone: string | undefined): ImportIssue[] {
  const notice: ImportIssue = {
    code: 'LAT_LON_CONVERTED',
    message: `Coordenadas geográficas convertidas para UTM (zona ${zone}).`,
  };
  // A second notice is due only when the zone came from the vertices and the sheet names another:
  // with a central meridian of 45° W (23S) and a first vertex at 50.9° W in the south (22S), the
  // points are in 22S and the user is told so.
  if (isGiven || !sheetZone || sheetZone === zone) return [notice];
  return [
    notice,
    {
      code: 'ZONE_METADATA_IGNORED',
      message: `A planilha indica fuso ${sheetZone}, mas as coordenadas geográficas correspondem ao fuso ${zone}. Usando ${zone} (derivado das coordenadas).`,
    },
  ];
}
