import type { PointColumns, PointField } from '../rawPoints';
import { type ColumnRule, type HeadingTest, hasWords, isOfPoint, normalizeHeader } from './headingWords';
import { findHeights } from './heightHeadings';
import { findName } from './nameHeadings';
import { findPrecisions } from './precisionHeadings';

/** What the columns hold by their headings alone. */
export function mapHeaderColumns(header: readonly string[]): {
  mapping: PointColumns;
  matchedFields: number;
  hasCoordinates: boolean;
} {
  const headings = header.map(normalizeHeader);
  let mapping: PointColumns = {};
  for (const findMore of columnRules) mapping = { ...mapping, ...findMore(headings, mapping) };
  const matchedFields = new Set(Object.values(mapping)).size;
  return { mapping, matchedFields, hasCoordinates: hasCoordinates(mapping) };
}

export const hasCoordinates = (mapping: PointColumns) =>
  (mapping.e !== undefined && mapping.n !== undefined) ||
  (mapping.lat !== undefined && mapping.lon !== undefined);

/** Gives a field that has none yet the first free column with such a heading. */
const claimColumn =
  (field: PointField, isMeant: HeadingTest): ColumnRule =>
  (headings, found) => {
    if (found[field] !== undefined) return {};
    const taken = Object.values(found);
    const column = headings.findIndex((heading, at) => !taken.includes(at) && isMeant(heading));
    return column < 0 ? {} : { [field]: column };
  };

type NameTest = (heading: string, name: string) => boolean;

const isSame: NameTest = (heading, name) => heading === name;

/** Words that only say that a coordinate is one on the map: "Este UTM" goes before "Este Local". */
const ofMap = /^(?:|coord|coordenadas?|m|utm|fuso|grid|sirgas\d*|wgs\d*|\d+[a-z]?)$/;
const isOnMap: NameTest = (heading, name) => {
  const others = `_${heading}_`.replace(`_${name}_`, '_').split('_');
  return hasWords(heading, name) && others.every((word) => ofMap.test(word));
};

/** From sure to likely: the name itself, then as a part of the heading, then a letter at its end. */
const waysToName: NameTest[] = [
  isSame,
  isOnMap,
  (heading, name) => name.length >= 3 && hasWords(heading, name),
  (heading, name) => name.length === 1 && heading.endsWith(`_${name}`),
];

const isAnyOf =
  (names: readonly string[], isNamed: NameTest): HeadingTest =>
  (heading) =>
    names.some((name) => isNamed(heading, name));

/** Parts the names at their blanks. */
const listNames = (fields: readonly [PointField, string][]) =>
  fields.map(([field, names]) => [field, names.split(' ')] as const);

/** Fields in the order in which they claim a column. */
const namesOfFields = listNames([
  ['e', 'e este easting leste east x coord_e coordenada_e utm_e em e_m x_m x_coord x_utm e_utm abscissa'],
  ['n', 'n norte northing north y coord_n coordenada_n utm_n nm n_m y_m y_coord y_utm n_utm ordenada'],
  ['lat', 'lat latitude latitud lat_dec latitude_dec'],
  ['lon', 'lon lng long longitude longitud lon_dec longitude_dec'],
  ['code', 'cod codigo code feature descricao descripcion desc'],
  ['description', 'obs observacao comentario note notes remark'],
  ['solution', 'solucao solution solucion sol tipo status estado fix quality qualidade'],
  ['pdop', 'pdop'],
  ['date', 'data date fecha averaging_start'],
  ['time', 'hora time tempo'],
  ['positioningMethod', 'metodo_posicionamento metodo_de_posicionamento met_pos metodo'],
]);

/** "GPS Quality" and "Fix Quality" are what receivers' own messages (NMEA) call the solution. */
export const areSolutionsNmea = (header: readonly string[], { solution }: PointColumns) =>
  solution !== undefined &&
  /^(?:gps|gnss|fix|nmea|gga)_qual|^qual\w*_(?:gps|gnss|fix|nmea|gga)/.test(
    normalizeHeader(header[solution] ?? ''),
  );

/** The columns about the base station that are read; a list may have many others about it. */
const namesOfBase = listNames([
  ['base', 'base base_nome nome_base nome_da_base base_name base_id estacao_base mount_point'],
  ['baseE', 'base_easting base_e base_este base_leste'],
  ['baseN', 'base_northing base_n base_norte'],
]);

/** Receivers call latitude and longitude B and L. */
const findReceiverDegrees: ColumnRule = (headings, found) => {
  const lat = headings.findIndex((heading) => /^b(?:_\D+)?$/.test(heading));
  const lon = headings.findIndex((heading) => /^l(?:_\D+)?$/.test(heading));
  const areFound = lat >= 0 && lon >= 0 && found.lat === undefined && found.lon === undefined;
  return areFound ? { lat, lon } : {};
};

/** In the order in which they take columns. */
const columnRules: readonly ColumnRule[] = [
  findName,
  findHeights,
  // A heading that is a field's name goes before one that only has it among its words.
  ...waysToName.flatMap((isNamed) =>
    namesOfFields.map(([field, names]) => {
      const isMeant = isAnyOf(names, isNamed);
      return claimColumn(field, (heading) => isOfPoint(heading) && isMeant(heading));
    }),
  ),
  findReceiverDegrees,
  ...namesOfBase.map(([field, names]) => claimColumn(field, isAnyOf(names, isSame))),
  findPrecisions,
];
