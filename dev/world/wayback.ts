import type { TilePlace } from '../../src/core/earth/webMercator.ts';
import { chance } from './chance.ts';
import type { View } from './ground.ts';
import { lastYear } from './layout.ts';
import { drawTile } from './pictures.ts';
import type { Ask } from './service.ts';
import { readTile, shareOf } from './tiles.ts';

/**
 * Old pictures of the ground, which come in releases. `waybackCatalogue` lists them at
 * /config.maptiles.arcgis.com/waybackconfig.json: an object of release number → { itemID, itemTitle: "World Imagery
 * (Wayback 2014-06-18)", itemURL, metadataLayerUrl, layerIdentifier }. Below the item's address, up to "/tile/", lie
 * the tiles and
 *   tilemap/<release>/<level>/<row>/<column> → { valid, data: [1], select: [release], size: [bytes] }
 * where `select` names the older release that the picture belongs to, if it is not a new one. The scene at a point is
 * read from "<metadataLayerUrl>/<layer>/query?geometry=<lon>,<lat>&…" as ArcGIS attributes.
 */

const maxZoom = 19;
const servicePath = '/arcgis/rest/services/World_Imagery/WMTS/1.0.0/default028mm/MapServer';
const tilePath =
  /\/MapServer\/(?<kind>tile|tilemap)\/(?<release>\d+)\/(?<zoom>\d+)\/(?<row>\d+)\/(?<column>\d+)$/;

/**
 * One release each June and December. The picture of June was taken the August before; December shows it again. East
 * of a column of tiles another scene begins, three weeks younger.
 */
interface Release {
  number: number;
  date: string;
  taken: { year: number; month: number; day: number };
  /** The release that shows the same picture. */
  sameAs?: number;
}

const firstYear = 2014;
const releases: Release[] = [];
for (let year = firstYear; year <= lastYear; year++) {
  const taken = { year: year - 1, month: 7, day: 3 + ((year * 7) % 20) };
  const june = { number: 100 + (year - firstYear) * 20, date: `${year}-06-${10 + ((year * 5) % 18)}`, taken };
  releases.push(june, {
    number: june.number + 9,
    date: `${year}-12-${10 + (year % 9)}`,
    taken,
    sameAs: june.number,
  });
}
const byNumber = new Map(releases.map((release) => [release.number, release]));

/** Where the eastern scene begins: at column 1497 of zoom 12, as a share of the world's width. */
const eastFrom = 1497 / 2 ** 12;

function lightOf(seed: number, isEastern: boolean): View['light'] {
  const scene = isEastern ? 1 : 0;
  const all = 0.88 + 0.2 * chance(seed, scene, 3);
  const brightness = (colour: number) => all * (0.96 + 0.08 * chance(seed, scene, colour));
  return [brightness(0), brightness(1), brightness(2)];
}

export function waybackCatalogue({ path, world }: Ask) {
  if (path !== '/config.maptiles.arcgis.com/waybackconfig.json') return undefined;
  const entries = releases.map(({ number, date }) => [
    number,
    {
      itemID: `wayback${number}`,
      itemTitle: `World Imagery (Wayback ${date})`,
      itemURL: `${world}/wayback${servicePath}/tile/${number}/{level}/{row}/{col}`,
      metadataLayerUrl: `${world}/wayback/metadata/${number}/MapServer`,
      metadataLayerItemID: `metadata${number}`,
      layerIdentifier: `WB_${date.slice(0, 4)}_R${String(number).padStart(3, '0')}`,
    },
  ]);
  return { body: JSON.stringify(Object.fromEntries(entries)) };
}

export function wayback({ path, query }: Ask) {
  const metadataOf = /^\/metadata\/(\d+)\/MapServer\/\d+\/query$/.exec(path);
  if (metadataOf) return describeScene(byNumber.get(Number(metadataOf[1])), query);
  const address = tilePath.exec(path);
  const release = byNumber.get(Number(address?.groups?.release));
  const tile = readTile(address, maxZoom);
  if (!path.startsWith(servicePath) || !release || !tile) return undefined;
  return address?.groups?.kind === 'tilemap' ? describeTile(release, tile) : drawRelease(release, tile);
}

const pictureOf = ({ sameAs, number }: Release) => sameAs ?? number;

function describeTile(release: Release, { zoom, column, row }: TilePlace) {
  return {
    body: JSON.stringify({
      valid: true,
      location: { left: column, top: row, width: 1, height: 1 },
      select: release.sameAs ? [release.sameAs] : [],
      data: [1],
      size: [9000 + Math.floor(chance(pictureOf(release), zoom, row, column) * 20_000)],
    }),
  };
}

function drawRelease(release: Release, tile: TilePlace) {
  const { zoom, column, row } = tile;
  const shown = pictureOf(release);
  const view = { year: release.taken.year, light: lightOf(shown, column / 2 ** zoom >= eastFrom) };
  return drawTile(`${shown}/${zoom}/${row}/${column}`, tile, view);
}

function describeScene(release: Release | undefined, query: URLSearchParams) {
  const geometry = query.get('geometry') ?? '';
  const lon = geometry.startsWith('{') ? Number(JSON.parse(geometry).x) : Number(geometry.split(',')[0]);
  if (!release || !Number.isFinite(lon))
    return { body: JSON.stringify({ error: { code: 400, message: 'Invalid query' } }) };
  const isEastern = shareOf([lon, 0]).x >= eastFrom;
  const { year, month, day } = release.taken;
  const attributes = {
    SRC_DATE2: Date.UTC(year, month, day + (isEastern ? 21 : 0), 13, 40),
    NICE_DESC: isEastern ? 'Acervo Leste' : 'Acervo Sereno',
    SRC_DESC: year < 2018 ? 'WV02' : 'WV03',
    SAMP_RES: year < 2018 ? 0.5 : 0.31,
    SRC_ACC: 5,
  };
  return { body: JSON.stringify({ features: [{ attributes }] }) };
}

export function arcgisItems({ path }: Ask) {
  const [, id] = /^\/sharing\/rest\/content\/items\/(wayback\d+)$/.exec(path) ?? [];
  if (!id) return undefined;
  const accessInformation = '<b>Acervo Sereno</b>,&nbsp;Acervo Leste &amp; outros &copy; 2026';
  return { body: JSON.stringify({ id, accessInformation }) };
}
