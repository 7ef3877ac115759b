/*
 * Answers a GraphQL endpoint for alerts of deforestation and draws the pictures that the alerts
 * link to. A sign-in hands out the token that other questions must bring along. The asked place
 * becomes a box, the clearings that meet it become alerts, and these are then filtered by date and
 * cut to the limit. Each picture's address carries the box and the year, which drawAlert reads
 * back from the query.
 */
import { bboxesOverlap } from '../../src/core/earth/lonLatBox.ts';
import type { LonLatBox } from '../../src/core/records';

import { middleOf } from './areas.ts';
import { recentClearings } from './clearings.ts';
import { dateText, today } from './days.ts';
import { lastYear, type Reserve } from './layout.ts';
import { drawPicture } from './pictures.ts';
import { properties } from './properties.ts';
import { type Answer, type Ask, readBox } from './service.ts';
import { shareOf } from './tiles.ts';

/** Alerts of deforestation with pictures from before and after; the second edition has one on every farm. */

interface AlertQuestion {
  /**
   * Is only searched for "signIn"; the fields that it selects don't matter, as alerts are returned
   * whole.
   */
  query?: string;
  /** The date counts from the alerts' publication on. */
  variables?: Login & AskedPlace & { startDate?: string; limit?: number };
}
interface Login {
  email?: string;
  password?: string;
}
/** Properties by their code, or a box: south, west, north and east. */
interface AskedPlace {
  /**
   * Only the first property whose code is listed counts, and a box goes before codes.
   */
  codes?: string[];
  bb?: [number, number, number, number];
}

interface AlertedLand {
  index: number;
  box: LonLatBox;
  areaHa: number;
  reserve?: Reserve;
}

const token = 'token-of-the-local-run';

/**
 * For any path but these two the result is undefined.
 */
export function mapbiomas({ path, query, body, headers, edition, world }: Ask) {
  if (path === '/picture.jpg') return drawAlert(query);
  if (path !== '/api/v2/graphql') return undefined;
  const { query: text = '', variables = {} }: AlertQuestion = JSON.parse(body || '{}');
  // Comes before the check of the token, since whoever signs in has none yet.
  if (text.includes('signIn')) return signIn(variables);
  if (headers.authorization !== `Bearer ${token}`) return refuse('Not authorized');
  // Dates are compared as text, so startDate must be written as dateText writes dates; left out,
  // it lets all alerts through.
  const { startDate = '', limit = 50 } = variables;
  const collection = findAlertedLands(variables, edition)
    .map((land) => describeAlert(land, world))
    .filter(({ publishedAt }) => publishedAt >= startDate)
    .slice(0, limit);
  return { body: JSON.stringify({ data: { alerts: { collection } } }) };
}

const refuse = (message: string) => ({ body: JSON.stringify({ errors: [{ message }] }) });

/** Any account signs in but one whose password is "errada". */
function signIn({ email, password }: Login) {
  return email && password && password !== 'errada'
    ? { body: JSON.stringify({ data: { signIn: { token } } }) }
    : refuse('E-mail ou senha inválidos');
}

/**
 * From the second edition on, one more alert covers the whole asked box, so a place that is found
 * has at least one. Without a box there are none in any edition.
 */
function findAlertedLands(asked: AskedPlace, edition: number): AlertedLand[] {
  const box = findAlertBox(asked);
  if (!box) return [];
  const known = recentClearings.filter((clearing) => bboxesOverlap(clearing.box, box));
  return edition > 1 ? [...known, { index: 9000, box, areaHa: 7.42 }] : known;
}

function findAlertBox({ codes, bb }: AskedPlace): LonLatBox | undefined {
  // Turns south, west, north, east into west, south, east, north: [-3, -52, -2, -51] becomes [-52,
  // -3, -51, -2].
  if (bb) return [bb[1], bb[0], bb[3], bb[2]];
  return properties.find(({ carCode }) => codes?.includes(carCode))?.box;
}

function describeAlert({ index, box, areaHa, reserve }: AlertedLand, world: string) {
  // The index spreads publication over 300 days and keeps it the same distance from today: index
  // 9000 leaves no remainder, so it was published 20 days ago and detected 50 days ago.
  const day = today() - 20 - (index % 300);
  const picture = (year: number) => {
    const url = `${world}/mapbiomas/picture.jpg?box=${box.join(',')}&year=${year}`;
    return { url, urlMedium: url, acquiredAt: dateText(day - (year === lastYear ? 5 : 90)) };
  };
  return {
    alertCode: 1_500_000 + index,
    areaHa,
    detectedAt: dateText(day - 30),
    publishedAt: dateText(day),
    isInEmbargoedArea: Boolean(reserve),
    crossedIndigenousLands: reserve?.kind === 'indigenous' ? [{ name: reserve.name }] : [],
    crossedConservationUnits: reserve?.kind === 'protected' ? [{ name: reserve.name }] : [],
    publishedImages: [picture(lastYear - 2), picture(lastYear)],
  };
}

const picturePixels = 480;
const pictureQuality = 85;
/** How much wider a picture is than the land that it is about. */
const pictureReach = 1.8;

async function drawAlert(query: URLSearchParams): Promise<Answer | undefined> {
  const box = readBox(query.get('box'));
  const [west, south, east, north] = box;
  // Written as a negation so that an edge that is NaN is refused too.
  if (!(east > west && north > south)) return undefined;
  // Half the picture's width as a share of the world's: a box 0.02 degrees wide gives 0.02 / 360 *
  // 0.9 = 0.00005. The same half is used up and down, which makes the picture square.
  const half = ((east - west) / 360) * (pictureReach / 2);
  const { x, y } = shareOf(middleOf(box));
  const extent = { left: x - half, right: x + half, top: y - half, bottom: y + half };
  const view = { year: Number(query.get('year')) };
  const picture = {
    extent,
    width: picturePixels,
    height: picturePixels,
    view,
    quality: pictureQuality,
  };
  return { type: 'image/jpeg', body: await drawPicture(`alert ${query}`, picture) };
}
