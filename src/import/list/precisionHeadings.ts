import type { PointColumns, PointField } from '../rawPoints';
import { accuracy, type ColumnRule, hasWords, inOtherUnit, isOfBase, normalizeHeader } from './headingWords';

/** Which columns tell how exact the points are. */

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
