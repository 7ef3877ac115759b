import type { LatLon } from '../../core/records';
import { nameUtmSystem } from '../../core/systems/systemText';
import { latLonToUtm, parseZoneLabel } from '../../core/systems/utmCoordinates';
import { southernNorthing, zoneOfMeridian } from '../../core/systems/utmZones';
import { findSurveyZone } from '../normalize';
import { middleOf, parseLocaleNumber } from '../rawPoints';
import type { ImportIssue, ImportOptions } from '../results';
import { findLetter, largestAngles, parseAngle } from '../writtenAngles';
import {
  findLabelValue,
  normalizeOdsLabel,
  type OdsCell,
  type OdsSheet,
  odsCellNumber,
  odsCellText,
} from './odsSheets';
import {
  findPointTable,
  type OdsLayout,
  type PointCells,
  type PointSheet,
  type PointTableRow,
  readPointTable,
  type SheetVertices,
  textOfCell,
} from './sheetVertices';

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

/** The perimeter of SIGEF's spreadsheet, which has metres or degrees in the same columns. */
export function readSigefPerimeterSheet(sheet: OdsSheet, options: ImportOptions): PointSheet | undefined {
  const rows = findPointTable(sheet, sigefLayout);
  if (!rows) return undefined;
  const isGeographic = isGeographicSheet(sheet, rows);
  const hemisphere = findHemisphere(sheet) ?? (isGeographic ? 'S' : guessHemisphere(rows));
  const zones = { given: readZoneOption(options), ofSheet: findSheetZone(sheet, hemisphere) };
  const { zone, vertices } = isGeographic
    ? readDegrees(sheet.name, giveSigns(rows, hemisphere), zones)
    : readMetres(sheet.name, rows, zones);
  return {
    layout: 'sigef',
    name: sheet.name,
    ...vertices,
    coordinateSystem: options.coordSystem ?? (zone ? nameUtmSystem('SIRGAS 2000', zone) : 'SIRGAS 2000'),
    needsCoordinateSystem: !isGeographic && !zone && options.coordSystem === undefined,
  };
}

export function isGeographicSheet(sheet: OdsSheet, rows: readonly PointTableRow[]): boolean {
  const declared = normalizeOdsLabel(findLabelValue(sheet, 'TIPO DE COORDENADA'));
  if (declared.includes('GEOGRAF')) return true;
  if (declared.includes('UTM')) return false;
  const first = rows.find(({ cells: { name, e, n } }) => [name, e, n].every(textOfCell))?.cells;
  if (!first) return false;
  const endsInHemisphere = [first.e, first.n].some((cell) => /[NSEWLO]$/i.test(textOfCell(cell)));
  return endsInHemisphere || (isAngle(first.e, 'lon') && isAngle(first.n, 'lat'));
}

/** Whether a cell holds an angle without a letter: "-48,5" or "-48 30 12,345". */
function isAngle(cell: OdsCell | undefined, kind: 'lat' | 'lon'): boolean {
  const number = odsCellNumber(cell);
  return Math.abs(Number.isFinite(number) ? number : readCellAngle(cell, kind)) <= largestAngles[kind];
}

/** The zones that the user and the sheet name. */
interface NamedZones {
  given?: string;
  ofSheet?: string;
}

interface ZonedVertices {
  zone?: string;
  vertices: SheetVertices;
}

function readMetres(
  sheetName: string,
  rows: readonly PointTableRow[],
  { given, ofSheet }: NamedZones,
): ZonedVertices {
  const locate = (cells: PointCells) => (isBlank(cells) ? undefined : locateMetres(cells));
  return {
    zone: given ?? ofSheet,
    vertices: readPointTable(rows, { sheetName, coordinateKind: 'UTM', locate }),
  };
}

/** Degrees all go into one zone: the user's, or that of the first vertex. */
function readDegrees(
  sheetName: string,
  rows: readonly PointTableRow[],
  { given, ofSheet }: NamedZones,
): ZonedVertices {
  const places = rows.flatMap(({ cells }) => readPlace(cells) ?? []);
  const [first] = places;
  const zone = given ?? (first && findSurveyZone(first, places));
  const locate = (cells: PointCells) => (isBlank(cells) ? undefined : locateDegrees(cells, zone));
  const vertices = readPointTable(rows, { sheetName, coordinateKind: 'geográficas', locate });
  const conversion = first && zone ? noticeConversion(zone, given ? undefined : ofSheet) : [];
  return { zone, vertices: { ...vertices, warnings: [...conversion, ...vertices.warnings] } };
}

const isBlank = ({ name, e, n }: PointCells) => ![name, e, n].some(textOfCell);

const readTexts = ({ name, h }: PointCells) => ({ name: textOfCell(name), h: textOfCell(h) });

function locateMetres(cells: PointCells) {
  const { e, n } = cells;
  return {
    e: odsCellNumber(e),
    n: odsCellNumber(n),
    raw: { ...readTexts(cells), e: textOfCell(e), n: textOfCell(n) },
  };
}

function locateDegrees(cells: PointCells, zone: string | undefined) {
  const place = readPlace(cells);
  const { e, n } = place ? latLonToUtm(place.lat, place.lon, zone) : { e: Number.NaN, n: Number.NaN };
  return { e, n, raw: { ...readTexts(cells), lon: textOfCell(cells.e), lat: textOfCell(cells.n) } };
}

/** Degrees. Brazil reaches no farther north. */
const northernmostLat = 5.3;

/**
 * Degrees with their signs, where no letter tells the hemisphere: all of Brazil lies west of Greenwich, and latitudes
 * belong to the sheet's hemisphere. Where the sheet writes signs, those without one are northern if Brazil has them.
 */
function giveSigns(rows: readonly PointTableRow[], hemisphere: Hemisphere): readonly PointTableRow[] {
  const hasSign = (cell: OdsCell | undefined, kind: 'lat' | 'lon') =>
    readCellAngle(cell, kind) < 0 && !findLetter(textOfCell(cell));
  const areSigned = rows.some(({ cells }) => hasSign(cells.e, 'lon') || hasSign(cells.n, 'lat'));
  const negate = (cell: OdsCell | undefined, kind: 'lat' | 'lon', above = 0) => {
    const degrees = readCellAngle(cell, kind);
    return degrees > above && !findLetter(textOfCell(cell))
      ? { text: `-${textOfCell(cell)}`, number: -degrees }
      : cell;
  };
  return rows.map(({ number, cells }) => {
    const n = hemisphere === 'S' ? negate(cells.n, 'lat', areSigned ? northernmostLat : 0) : cells.n;
    return { number, cells: { ...cells, e: negate(cells.e, 'lon'), n } };
  });
}

/** Where a named row lies; nothing where its angles can't be read. */
function readPlace({ name, e, n }: PointCells): LatLon | undefined {
  const [lon, lat] = [readCellAngle(e, 'lon'), readCellAngle(n, 'lat')];
  const isReadable = textOfCell(name) && Number.isFinite(lon) && Number.isFinite(lat);
  return isReadable ? { lat, lon } : undefined;
}

function readCellAngle(cell: OdsCell | undefined, kind: 'lat' | 'lon'): number {
  const degrees = cell?.number ?? parseAngle(odsCellText(cell), kind);
  return Math.abs(degrees) <= largestAngles[kind] ? degrees : Number.NaN;
}

// --- Zones ---

const readZoneOption = ({ utmZone }: ImportOptions) => parseZoneLabel((utmZone ?? '').replace(/\s/g, ''));

type Hemisphere = 'N' | 'S';

function findHemisphere(sheet: OdsSheet): Hemisphere | undefined {
  const named = normalizeOdsLabel(findLabelValue(sheet, 'HEMISFERIO'))[0];
  return named === 'N' || named === 'S' ? named : undefined;
}

/** Where the sheet leaves it blank, the northings tell. */
const guessHemisphere = (rows: readonly PointTableRow[]): Hemisphere =>
  middleOf(rows.map(({ cells }) => odsCellNumber(cells.n)).filter(Number.isFinite)) < southernNorthing
    ? 'N'
    : 'S';

/** The zone of the central meridian that the sheet names. */
function findSheetZone(sheet: OdsSheet, hemisphere: Hemisphere): string | undefined {
  // Also "45" and "45° W": the spreadsheet knows only meridians of Brazil, all west of Greenwich.
  const written = findLabelValue(sheet, 'MERIDIANO CENTRAL').replace(/\s*(?:°|º|[wo]$).*$/i, '');
  const meridian = -Math.abs(parseLocaleNumber(written));
  const number = Math.round(zoneOfMeridian(meridian));
  if (!(number >= 1 && number <= 60)) return undefined;
  return `${number}${hemisphere}`;
}

function noticeConversion(zone: string, sheetZone: string | undefined): ImportIssue[] {
  const notice: ImportIssue = {
    code: 'LAT_LON_CONVERTED',
    message: `Coordenadas geográficas convertidas para UTM (zona ${zone}).`,
  };
  if (!sheetZone || sheetZone === zone) return [notice];
  return [
    notice,
    {
      code: 'ZONE_METADATA_IGNORED',
      message: `A planilha indica fuso ${sheetZone}, mas as coordenadas geográficas correspondem ao fuso ${zone}. Usando ${zone} (derivado das coordenadas).`,
    },
  ];
}
