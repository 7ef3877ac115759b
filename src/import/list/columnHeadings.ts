import { removeAccents } from '../../core/texts';
import type { PointColumns, PointField } from '../rawPoints';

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

// --- What all rules share ---

/** A column's name with its words in lower case, without accents, joined by "_": "Coord. E (m)" is "coord_e_m". */
export function normalizeHeader(text: string): string {
  const signed = text
    .replace(/σ/gi, 'sigma ')
    .replace(/(\p{Ll})(\p{Lu})/gu, '$1 $2')
    .toLowerCase()
    // "Nº" and "N°" number the points; without the sign they would name the northing.
    .replace(/\bn\.?\s?[º°]/, 'no');
  return removeAccents(signed)
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '');
}

export type HeadingTest = (heading: string) => boolean;

/** Finds columns for more fields, given those that the rules before it found. */
export type ColumnRule = (headings: readonly string[], found: PointColumns) => PointColumns;

/** Whether the name has the words, one after the other: a part of a word is none of them. */
export const hasWords = (heading: string, words: string) => `_${heading}_`.includes(`_${words}_`);

/** Everything here counts in metres. */
export const inOtherUnit = /_(?:[cm]m|ft|usft|feet|pes)$/;

/** Words for how exact something is. */
export const accuracy =
  /(?:^|_)(?:sigma|prec|precis\w*|qualidade_(?:[12]d|[hv]\w*)|desv\w*|d_?p|sd|std|stdev|dev|erro|err|error|rmse?|emq|qlty|cq|accuracy|acur\w*|incert\w*|inc|95|[hv](?:rms|prec|sdv)|(?:rms|sigma)[ehnv])(?:_|$)/;

export const isOfBase: HeadingTest = (heading) => /(?:^|_)base(?:_|$)/.test(heading);

/** "Lado Norte (m)" and "Confrontante Leste" tell of a side of the land. */
const ofSide =
  /(?:^|_)(?:lado|face|divisa|limite|confront\w*|vizinh\w*|dist\w*|comprimento|rumo|azimute?)(?:_|$)/;

/** Neither how exact something is, nor in other units, nor of the base or a side. */
export const isOfPoint: HeadingTest = (heading) =>
  !accuracy.test(heading) && !inOtherUnit.test(heading) && !isOfBase(heading) && !ofSide.test(heading);

// --- Names ---

const wordsOfNames =
  /^(?:nome|name|nombre|ponto|point|punto|pto|pnt|vertice|vertex|marco|estacao|station|id|no|num|numero|number|codigo|cod|identificacao|d(?:[ao]|el?)|of|alvo|target|campo|feature|gps|gnss)$/;
const isNamePhrase: HeadingTest = (heading) => heading.split('_').every((word) => wordsOfNames.test(word));

/**
 * Headings over the names of the points, the likeliest first. Tables also number the vertices beside their names, and
 * total stations name the point that they stand on. "Nome do confrontante" and "Ponto de referência" name others.
 */
const nameHeadings: HeadingTest[] = [
  (heading) => /^(?:nome|name|nombre|ponto|point|punto|pt|pto|pnt)s?$/.test(heading),
  (heading) => /^(?:(?:codigo|cod|nome|id)_(?:d[oe]_)?)?(?:vertice|vertex|vert|marco)s?$/.test(heading),
  (heading) =>
    /ponto|point|punto|pto|pnt|nome|name|nombre|vertice|vertex|marco/.test(heading) && isNamePhrase(heading),
  (heading) => heading === 'estacao' || heading === 'station' || heading === 'descricao_ponto',
  (heading) => heading === 'id',
  (heading) => /^(?:no|num|numero)$/.test(heading),
];

/** Columns that may hold the points' names, the likeliest first. */
export const listNameColumns = (header: readonly string[]): number[] =>
  rankNameColumns(header.map(normalizeHeader));

const rankNameColumns = (headings: readonly string[]) =>
  headings
    .map((heading, column) => ({ column, rank: nameHeadings.findIndex((isOfName) => isOfName(heading)) }))
    .filter(({ rank }) => rank >= 0)
    .sort((a, b) => a.rank - b.rank)
    .map(({ column }) => column);

export const findName: ColumnRule = (headings) => {
  const [name] = rankNameColumns(headings);
  return name === undefined ? {} : { name };
};

// --- Heights, and above what ---

const heightWord =
  /(?:^|_)(?:alt|altit|altitude?|elevacao|elevation|elevacion|elev|cota|quota|altura|height|hgt|ele)(?:_|$)|(?:^|_)[hz](?:_(?:m|local|(?:ort|eli|ell|geo)\w*))?$|^nivel(?:_m)?$/;
/** Words for heights that are measured from the ground, too: "Altura", "Alt. Inst." */
const mayBeOverGround = /altura|height|hgt|(?:^|_)(?:alt|h)(?:_|$)/;

/** Heights of the instrument over the ground and of the geoid, which no point has for its own. */
const foreign =
  /anten|(?:^|_)ant(?:_|$)|bast(?:ao|on)|jalon|baliza|sinal|prisma|instrument|fator|ondulac|undulation|altura_geoid|geoid_(?:height|sep)|delta|desnivel/;
/** These also stand in names of points and coordinates: "Ponto Alvo", "Measured Elevation". */
const perhapsForeign =
  /(?:^|_)inst|alvo|haste|refletor|reflector|target|(?:^|_)(?:rod|pole|apc)(?:_|$)|medid|measured/;

/** What a height counts from. A plain "Altura" is the rod's where "Cota" or "Altitude" stands beside it. */
type HeightKind = 'foreign' | 'ellipsoid' | 'sea' | 'ground' | 'plain';

/** From the likeliest height of a point on. */
const ownKinds: readonly HeightKind[] = ['sea', 'plain', 'ground'];

const geographicHeading = /^(?:b|l|lat|lon|latitude?|longitude?)$/;

/** `h` is the height above sea level, if the list has one; the one above the ellipsoid is kept beside it. */
export const findHeights: ColumnRule = (headings, { name }) => {
  const heights = headings.map((heading, column) => {
    // Receivers write "N, E, Z, B, L, H": the last one belongs to the degrees.
    const isOfDegrees = heading === 'h' && geographicHeading.test(headings[column - 1] ?? '');
    const kind = column === name ? undefined : findHeightKind(heading);
    return { column, kind: isOfDegrees ? 'ellipsoid' : kind, isOneWord: !heading.includes('_') };
  });
  const ellipsoidal = heights.find(({ kind }) => kind === 'ellipsoid');
  const [own = ellipsoidal] = ownKinds.flatMap((wanted) => {
    const ofKind = heights.filter(({ kind }) => kind === wanted);
    return ofKind.find(({ isOneWord }) => isOneWord) ?? ofKind[0] ?? [];
  });
  return {
    ...(own && { h: own.column }),
    ...(ellipsoidal && ellipsoidal !== own && { ellipsoidalH: ellipsoidal.column }),
  };
};

/** The first that fits counts. */
const heightKinds: readonly [HeightKind, HeadingTest][] = [
  ['foreign', (heading) => foreign.test(heading)],
  ['foreign', (heading) => perhapsForeign.test(heading) && mayBeOverGround.test(heading)],
  // "Altitude geométrica" is what geodesists call it.
  ['ellipsoid', (heading) => /elips|ellips|(?:^|_)(?:ell?ip|ell|geometrica|geom|geo)(?:_|$)/.test(heading)],
  // "Altitude normal" is IBGE's present word.
  ['sea', (heading) => /(?:^|_)(?:ort\w*|normal|geoidal|msl|nmm)(?:_|$)/.test(heading)],
  ['ground', (heading) => /altura|height|hgt/.test(heading)],
  ['plain', () => true],
];

const findHeightKind = (heading: string): HeightKind | undefined =>
  heightWord.test(heading) && isOfPoint(heading)
    ? heightKinds.find(([, isMeant]) => isMeant(heading))?.[0]
    : undefined;

export const areHeightsAboveSea = (header: readonly string[], columns: PointColumns) =>
  findOnlyKind(header, columns) === 'sea';

/** What the only heights of a list count from by their heading. */
const findOnlyKind = (header: readonly string[], { h, ellipsoidalH }: PointColumns) =>
  h === undefined || ellipsoidalH !== undefined
    ? undefined
    : findHeightKind(normalizeHeader(header[h] ?? ''));

export const areHeightsEllipsoidal = (header: readonly string[], columns: PointColumns) =>
  findOnlyKind(header, columns) === 'ellipsoid';

// --- How exact the points are ---

/** Words for the value that a precision belongs to. */
const precisionFields: [PointField, RegExp][] = [
  [
    'sigmaE',
    // "RMSE" stands beside "RMSN"; with another word it is the English name of the error.
    /(?:^|_)(?:e|este|leste|east|easting|x|lon|long|longitude?|sigmae)(?:_|$)|^rmse(?:_m|_95)*$/,
  ],
  ['sigmaN', /(?:^|_)(?:n|norte|north|northing|y|lat|latitude?|rmsn|sigman)(?:_|$)/],
  ['hrms', /(?:^|_)(?:hor|horz|horiz|horizontal|lateral|hz|posn|pos|2d|planim\w*|hrms|hprec|hsdv)(?:_|$)/],
  [
    'vrms',
    /(?:^|_)(?:v|vert|vertical|z|u|up|elev|elevation|elevacao|elevacion|alt|altitude?|altura|height|hgt|cota|1d|altim\w*|vrms|vprec|vsdv|rmsv|sigmav)(?:_|$)/,
  ],
];
/** The horizontal one, or the height's. */
const ofH = /(?:^|_)(?:h|rmsh|sigmah)(?:_|$)/;

export const findPrecisions: ColumnRule = (headings, coordinates) => {
  const precisions = headings.flatMap((heading, column) => {
    if (!accuracy.test(heading) || inOtherUnit.test(heading) || isOfBase(heading)) return [];
    // "Este 95% Norte 95%": each belongs to the coordinate before it.
    const isRepeated = headings.indexOf(heading) !== headings.lastIndexOf(heading);
    const subject = isRepeated ? (findFieldAt(coordinates, column - 1) ?? '') : heading;
    const fields = precisionFields.flatMap(([field, words]) => (words.test(subject) ? field : []));
    return { column, subject, fields };
  });
  const found: PointColumns = {};
  for (const { fields, column } of precisions) {
    const [field, ...others] = fields;
    // "Desvio E N" is none of either.
    if (field && others.length === 0) found[field] ??= column;
  }
  const withH = precisions.find(({ subject, fields }) => fields.length === 0 && ofH.test(subject));
  return withH ? { [tellH(found)]: withH.column, ...found } : found;
};

/** What "H" means beside these: the height in "σE σN σH" and "HRMS σH", the place in "Erro H Erro V". */
function tellH({ hrms, vrms, sigmaE }: PointColumns): 'hrms' | 'vrms' {
  if (hrms !== undefined) return 'vrms';
  return sigmaE !== undefined && vrms === undefined ? 'vrms' : 'hrms';
}

const findFieldAt = (columns: PointColumns, wanted: number) =>
  Object.entries(columns).findLast(([, column]) => column === wanted)?.[0];

/** Whether the precisions hold for 95 of 100 measurements, and not for one standard deviation as elsewhere. */
export const arePrecisionsAt95 = (header: readonly string[], mapping: PointColumns) =>
  precisionFields.some(([field]) => {
    const column = mapping[field];
    return column !== undefined && hasWords(normalizeHeader(header[column] ?? ''), '95');
  });

// --- All other fields ---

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
