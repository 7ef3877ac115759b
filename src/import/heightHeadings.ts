import { type ColumnRule, type HeadingTest, isOfPoint, normalizeHeader } from './headingWords';
import type { PointColumns } from './rawPoints';

/** Which columns hold heights, and above what. */

const heightWord =
  /(?:^|_)(?:alt|altit|altitude?|elevacao|elevation|elevacion|elev|cota|altura|height|hgt|ele)(?:_|$)|(?:^|_)[hz](?:_(?:m|local|(?:ort|eli|ell|geo)\w*))?$/;
/** Heights of the instrument over the ground and of the geoid, which no point has for its own. */
const foreignHeight =
  /anten|(?:^|_)ant(?:_|$)|bast(?:ao|on)|jalon|baliza|sinal|prisma|instrument|fator|ondulac|undulation|altura_geoid|geoid_(?:height|sep)|delta|desnivel/;
/**
 * Words for heights above the ground. Some also stand in names of points and coordinates: "Ponto Alvo", "Measured
 * Northing".
 */
const overGround =
  /(?:^|_)inst|alvo|haste|refletor|reflector|target|(?:^|_)(?:rod|pole|apc)(?:_|$)|medid|measured/;
const isHeight: HeadingTest = (heading) =>
  heightWord.test(heading) &&
  !foreignHeight.test(heading) &&
  !(overGround.test(heading) && /altura|height|(?:^|_)(?:alt|h)(?:_|$)/.test(heading));

/** "Altitude geométrica" is what geodesists call the one above the ellipsoid. */
const aboveEllipsoid = /elips|ellips|elip(?:_|$)|ellip(?:_|$)|(?:^|_)(?:ell|geometrica|geom|geo)(?:_|$)/;
/** "Altitude normal" is what IBGE calls the one above the sea. */
const aboveSea = /(?:^|_)(?:ort\w*|normal|geoidal|msl|nmm)(?:_|$)/;
/** Without another word these are heights over the ground where "Cota" or "Altitude" stands beside them. */
const mayBeOverGround = /altura|height|hgt/;
const isOneWord: HeadingTest = (heading) => !heading.includes('_');

/** Which of several heights is the point's: the likeliest first. */
const heightRanks: readonly HeadingTest[] = [
  (heading) => aboveSea.test(heading),
  (heading) => isOneWord(heading) && !mayBeOverGround.test(heading),
  (heading) => !mayBeOverGround.test(heading),
  isOneWord,
  () => true,
];

const geographicHeading = /^(?:b|l|lat|lon|latitude?|longitude?)$/;

/** `h` is the height above sea level, if the list has one; the one above the ellipsoid is kept beside it. */
export const findHeights: ColumnRule = (headings, { name }) => {
  const heights = headings
    .map((heading, column) => ({ heading, column }))
    .filter(({ heading, column }) => column !== name && isOfPoint(heading) && isHeight(heading));
  // Receivers write "N, E, Z, B, L, H": the last one belongs to the degrees.
  const isEllipsoidal = ({ heading, column }: { heading: string; column: number }) =>
    aboveEllipsoid.test(heading) || (heading === 'h' && geographicHeading.test(headings[column - 1] ?? ''));
  const ellipsoidal = heights.find(isEllipsoidal);
  const others = heights.filter((height) => !isEllipsoidal(height));
  const [own = ellipsoidal] = heightRanks.flatMap(
    (isMeant) => others.find(({ heading }) => isMeant(heading)) ?? [],
  );
  return {
    ...(own && { h: own.column }),
    ...(ellipsoidal && ellipsoidal !== own && { ellipsoidalH: ellipsoidal.column }),
  };
};

/** Whether the only heights of a list are above the sea by their heading. */
export const areHeightsAboveSea = (header: readonly string[], { h, ellipsoidalH }: PointColumns) =>
  h !== undefined && ellipsoidalH === undefined && aboveSea.test(normalizeHeader(header[h] ?? ''));
