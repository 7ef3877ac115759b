import type { PointColumns } from '../rawPoints';
import { type ColumnRule, type HeadingTest, isOfPoint, normalizeHeader } from './headingWords';

/** Which columns hold heights, and above what. */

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

/** Whether the only heights of a list are above the sea by their heading. */
export const areHeightsAboveSea = (header: readonly string[], { h, ellipsoidalH }: PointColumns) =>
  h !== undefined && ellipsoidalH === undefined && findHeightKind(normalizeHeader(header[h] ?? '')) === 'sea';
