import { chance } from './chance.ts';
import type { Piece } from './division.ts';
import { firstClearingYear, lastYear, type Rectangle } from './layout.ts';
import type { Position } from './plane.ts';

/** A strip of open land, with the year in which it was cleared: 0 for what was open long ago. */
export interface Strip extends Rectangle {
  year: number;
}

export interface LandUse {
  /** The corner that belongs to somebody else. */
  corner?: Rectangle;
  strips: Strip[];
}

/** What has become of each piece of land: who else owns a corner of it, and which parts were cleared in which year. */
export function describeLandUse(land: Piece): LandUse {
  if (land.kind === 'protected' || land.kind === 'indigenous') return { strips: listIntrusions(land) };
  if (land.kind !== 'land') return { strips: [] };
  const corner = chooseCorner(land);
  return { corner, strips: corner ? [] : listStrips(land) };
}

/** A corner that belongs to somebody else, so that the rest is L-shaped. */
function chooseCorner({ u0, v0, u1, v1, settlement }: Piece): Rectangle | undefined {
  if (settlement || (u1 - u0) * (v1 - v0) < 400_000 || chance(u0, v0, 41) > 0.08) return undefined;
  const width = Math.round((u1 - u0) * (0.35 + 0.2 * chance(u0, v0, 42)));
  const height = Math.round((v1 - v0) * (0.35 + 0.2 * chance(u0, v0, 43)));
  const isWest = chance(u0, v0, 44) < 0.5;
  const isSouth = chance(u0, v0, 45) < 0.5;
  return {
    u0: isWest ? u0 : u1 - width,
    u1: isWest ? u0 + width : u1,
    v0: isSouth ? v0 : v1 - height,
    v1: isSouth ? v0 + height : v1,
  };
}

/** A part of a property that was opened at once, as a share of the property's length. */
interface Opening {
  share: number;
  year: number;
}

/** The strips begin a little inside the property. */
const firstEdge = 0.02;
const marginM = 14;
/** Once so much of a property is open the rest stays forest. */
const mostOpen = 0.8;
const mostClearings = 3;

/** First what was open long ago (year 0), then what was cleared later. */
function listOpenings(place: number[]): Opening[] {
  const old: Opening = { share: 0.1 + 0.65 * chance(...place, 52), year: 0 };
  const openings = [old];
  if (chance(...place, 53) >= 0.35) return openings;
  let edge = firstEdge + old.share;
  let year = firstClearingYear + Math.floor(chance(...place, 54) * 12);
  for (let i = 0; i < mostClearings && edge < mostOpen; i++) {
    const share = 0.04 + 0.14 * chance(...place, 55, i);
    openings.push({ share, year });
    edge += share;
    year += 1 + Math.floor(chance(...place, 56, i) * 7);
  }
  return openings;
}

/** Strips of open land across a property, one beside the other along its longer side; the rest is forest. */
function listStrips({ u0, v0, u1, v1 }: Piece): Strip[] {
  const place = [u0, v0, u1, v1];
  const isAlongU = u1 - u0 > v1 - v0;
  const [from, to] = isAlongU ? [u0, u1] : [v0, v1];
  const isBackwards = chance(...place, 51) < 0.5;
  const placeAt = (share: number) => Math.round(from + (to - from) * (isBackwards ? 1 - share : share));
  let edge = firstEdge;
  return listOpenings(place).flatMap(({ share, year }): Strip[] => {
    const near = placeAt(edge);
    edge += share;
    const far = placeAt(edge);
    if (year > lastYear) return [];
    const [low, high] = isBackwards ? [far, near] : [near, far];
    return isAlongU
      ? [{ u0: low, u1: high, v0: v0 + marginM, v1: v1 - marginM, year }]
      : [{ v0: low, v1: high, u0: u0 + marginM, u1: u1 - marginM, year }];
  });
}

/**
 * Clearings inside a reserve, where none may be: one in each of as many bands, so that they lie apart. Some belong to
 * years that are still to come.
 */
function listIntrusions({ u0, v0, u1, v1 }: Piece) {
  const bandCount = 14;
  const strips: Strip[] = [];
  for (let i = 0; i < bandCount; i++) {
    const year = 2009 + Math.floor(chance(u0, v0, 61, i) * 24);
    const width = 150 + Math.round(500 * chance(u0, v0, 62, i));
    const height = 150 + Math.round(400 * chance(u0, v0, 63, i));
    const west = Math.round(u0 + 200 + (u1 - u0 - 1200) * chance(u0, v0, 64, i));
    const south = Math.round(v0 + 100 + ((v1 - v0 - 300) * i) / bandCount);
    const strip = { u0: west, v0: south, u1: west + width, v1: south + height, year };
    if (year <= lastYear) strips.push(strip);
  }
  return strips;
}

/** Fields of the example farm that were forest: what the picture of the farm shows there is younger than the year. */
// biome-ignore format: one vertex a line takes too much room
export const farmClearings: { year: number; corners: Position[] }[] = [
  { year: 2013, corners: [[482, -832], [813, -996], [724, -1336], [317, -1109]] },
  { year: 2016, corners: [[228, -453], [578, -642], [482, -832], [317, -1109], [-38, -895]] },
  { year: 2019, corners: [[722, -403], [912, -440], [899, -693], [811, -983], [507, -819], [583, -592]] },
  { year: 2022, corners: [[-51, 793], [254, 629], [241, 428], [51, 151], [-317, 340]] },
];
