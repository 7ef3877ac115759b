/*
 * Answers map requests from records in memory: WMS pictures and point queries for several servers,
 * and ArcGIS attribute queries for embargoed areas. The handlers in mapServices pick the layers by
 * path and hand them to answerWms, which checks layer, reference system and view before it draws a
 * PNG or looks up the record under a pixel. Records keep their rings, lines and boxes in degrees,
 * and readView supplies the conversion to and from pixels.
 */
import { boundary, municipality, neighbourMunicipalities, ways } from './municipality.mjs';
import { Picture } from './paint.mjs';
import { encodePng } from './png.mjs';
import {
  carRecords,
  clearingRecords,
  embargoRecords,
  indigenousLandRecords,
  parcelRecords,
  protectedAreaRecords,
} from './records.mjs';

/** The government's map servers: pictures and attributes of the same places that the published data has. */

const municipalityRecords = [{ ...boundary, ...municipality }, ...neighbourMunicipalities].map(
  ({ ring, box, name, code }) => ({
    ring,
    box,
    properties: { cd_mun: code, nm_mun: name, sigla_uf: municipality.uf },
  }),
);
/**
 * Streams have a line and no ring, so drawMap only outlines them and findRecordAt passes over
 * them.
 */
const streamRecords = ways
  .filter(({ kind }) => kind === 'stream')
  .map(({ line, box, name }) => ({ line, box, properties: { noriocomp: name } }));

/** By service and path: the layers of a server with their records and colour. */
const servers = {
  car: { '/geoserver/wms': { 'SICAR:AREA_IMOVEL': [carRecords, [34, 197, 94]] } },
  sigef: { '/geo/wms/': { 'sigef:parcela_certificada': [parcelRecords, [249, 115, 22]] } },
  ibgeMaps: { '/geoserver/wms': { 'CGEO:municipio_2022': [municipalityRecords, [139, 92, 246]] } },
  ana: { '/geo/wms': { 'snirh:trecho_drenagem': [streamRecords, [14, 165, 233]] } },
  inde: { '/geoserver/ICMBio/wms': { 'ICMBio:limiteucsfederais_a': [protectedAreaRecords, [13, 148, 136]] } },
  funai: { '/geoserver/ows': { 'CMR-PUBLICO:lim_terra_indigena_a': [indigenousLandRecords, [180, 83, 9]] } },
  ibama: { '/server/services/SISCOM/embargos_a/MapServer/WMSServer': { 0: [embargoRecords, [220, 38, 38]] } },
  inpe: {
    '/geoserver/prodes-brasil-nb/prodes_brasil/wms': { prodes_brasil: [clearingRecords, [220, 38, 38]] },
    '/geoserver/prodes-amazon-nb/ows': { yearly_deforestation_biome: [clearingRecords, [220, 38, 38]] },
    // The other biomes have no clearings here.
    ...Object.fromEntries(
      ['cerrado', 'caatinga', 'pampa', 'pantanal'].map((biome) => [
        `/geoserver/prodes-${biome}-nb/ows`,
        { yearly_deforestation: [[], [220, 38, 38]] },
      ]),
    ),
  },
};
/**
 * The first two are both handled as plain longitude and latitude; only EPSG:3857 is projected.
 */
const referenceSystems = ['EPSG:4326', 'EPSG:4674', 'EPSG:3857'];
/**
 * Half the length of the equator, about 20,037,508 m: Web Mercator's x and y run from minus this
 * to plus this.
 */
const worldHalfM = Math.PI * 6_378_137;

/**
 * The text goes into the XML as it is, so a caller must first strip "<" and "&" from whatever
 * comes out of the request.
 */
const exception = (code, text) => ({
  type: 'application/vnd.ogc.se_xml',
  body: `<?xml version="1.0" encoding="UTF-8"?><ServiceExceptionReport version="1.1.1"><ServiceException code="${code}">${text}</ServiceException></ServiceExceptionReport>`,
});

function writeCapabilities(layers) {
  // The systems stand on the outer layer, from which the named layers inherit them.
  const systems = referenceSystems.map((system) => `<SRS>${system}</SRS>`).join('');
  const list = Object.keys(layers).map((name) => `<Layer queryable="1"><Name>${name}</Name></Layer>`);
  return {
    type: 'application/vnd.ogc.wms_xml',
    body: `<?xml version="1.0" encoding="UTF-8"?><WMT_MS_Capabilities version="1.1.1"><Service><Name>OGC:WMS</Name></Service><Capability><Layer>${systems}${list.join('')}</Layer></Capability></WMT_MS_Capabilities>`,
  };
}

/** Turns degrees into pixels of the asked picture, and a pixel back into degrees. */
function readView(ask) {
  const [west, south, east, north] = (ask('BBOX') ?? '').split(',').map(Number);
  const [width, height] = [Number(ask('WIDTH')), Number(ask('HEIGHT'))];
  // A missing or unreadable number ends up as undefined or NaN, which fails these comparisons. The
  // upper limit bounds the memory that a picture takes.
  const isWhole = east > west && north > south && width > 0 && height > 0 && width <= 4096 && height <= 4096;
  if (!isWhole) return undefined;
  const isMercator = ask('SRS') === 'EPSG:3857';
  // Longitude 180 becomes worldHalfM, and latitude 45 becomes asinh(1) / π of it, about 5,621,521
  // m. toLonLat must stay the exact inverse.
  const toMap = ([lon, lat]) =>
    isMercator
      ? [(lon / 180) * worldHalfM, (Math.asinh(Math.tan((lat * Math.PI) / 180)) / Math.PI) * worldHalfM]
      : [lon, lat];
  const toLonLat = ([x, y]) =>
    isMercator
      ? [(x / worldHalfM) * 180, (Math.atan(Math.sinh((y / worldHalfM) * Math.PI)) * 180) / Math.PI]
      : [x, y];
  const toPixel = (position) => {
    const [x, y] = toMap(position);
    // Rows count from the top, hence north minus y: in a box from 0,0 to 10,10 drawn 100 pixels
    // wide and high, the place [2.5, 7.5] falls on pixel [25, 25].
    return [((x - west) / (east - west)) * width, ((north - y) / (north - south)) * height];
  };
  const fromPixel = (x, y) =>
    toLonLat([west + (x / width) * (east - west), north - (y / height) * (north - south)]);
  // The box goes back to degrees because the records' boxes are compared with it.
  const [lowest, highest] = [toLonLat([west, south]), toLonLat([east, north])];
  return { width, height, toPixel, fromPixel, box: [...lowest, ...highest] };
}

/**
 * Boxes are west, south, east, north. Touching edges count as meeting, so a point can be passed as
 * a box without width.
 */
export const boxesMeet = (a, b) => a[0] <= b[2] && a[2] >= b[0] && a[1] <= b[3] && a[3] >= b[1];

function drawMap([records, colour], view) {
  const picture = new Picture(view.width, view.height);
  for (const { ring, line, box } of records) {
    if (!boxesMeet(box, view.box)) continue;
    // Later records are painted over earlier ones; the fill is translucent and the outline opaque.
    const path = (ring ?? line).map(view.toPixel);
    if (ring) picture.fill(path, [...colour, 70]);
    picture.draw(path, [...colour, 255]);
  }
  return { type: 'image/png', body: encodePng(picture.pixels, view.width, view.height) };
}

/**
 * Counts the sides that lie east of the point: an odd number means inside. The ring must repeat
 * its first vertex at the end, or its last side is left out.
 */
export function ringContains(ring, [lon, lat]) {
  let isIn = false;
  for (let i = 1; i < ring.length; i++) {
    const [[fromLon, fromLat], [toLon, toLat]] = [ring[i - 1], ring[i]];
    // Only sides with one end above the latitude and the other not above it count. So a vertex at
    // that very latitude isn't counted twice, and level sides, which would divide by zero below,
    // are skipped.
    if (
      fromLat > lat !== toLat > lat &&
      lon < ((toLon - fromLon) * (lat - fromLat)) / (toLat - fromLat) + fromLon
    ) {
      isIn = !isIn;
    }
  }
  return isIn;
}

/**
 * Where areas overlap, the first in the list wins. The box is compared first, which spares most
 * records the walk along the ring.
 */
export function findRecordAt(records, [lon, lat]) {
  return records.find(
    ({ ring, box }) => ring && boxesMeet(box, [lon, lat, lon, lat]) && ringContains(ring, [lon, lat]),
  );
}

function describePoint([records], position) {
  const found = findRecordAt(records, position);
  const features = found
    ? [
        {
          type: 'Feature',
          geometry: { type: 'Polygon', coordinates: [found.ring] },
          properties: found.properties,
        },
      ]
    : [];
  return { body: JSON.stringify({ type: 'FeatureCollection', features }) };
}

function answerWms(layers, query) {
  // WMS parameter names may come in any case, so they are looked up in capitals.
  const upperCased = new Map([...query].map(([name, value]) => [name.toUpperCase(), value]));
  const ask = (name) => upperCased.get(name);
  const request = ask('REQUEST');
  // Must come before the other checks, because this request names no layer or reference system.
  if (request === 'GetCapabilities') return writeCapabilities(layers);
  // Looks at own keys only, so that a name such as "constructor" finds no layer. Several layers
  // joined by commas count as one unknown name.
  const layer = Object.hasOwn(layers, ask('LAYERS')) ? layers[ask('LAYERS')] : undefined;
  if (!layer)
    return exception('LayerNotDefined', `Camada desconhecida: ${ask('LAYERS')?.replace(/[<&]/g, '')}`);
  if (!referenceSystems.includes(ask('SRS')))
    return exception('InvalidSRS', 'Sistema de referência desconhecido');
  const view = readView(ask);
  if (!view) return exception('InvalidParameterValue', 'BBOX, WIDTH ou HEIGHT inválido');
  if (request === 'GetMap') return drawMap(layer, view);
  if (request === 'GetFeatureInfo') {
    // Without X or Y the position is NaN, which meets no box, and the answer is an empty
    // collection.
    return describePoint(layer, view.fromPixel(Number(ask('X')), Number(ask('Y'))));
  }
  return exception('OperationNotSupported', 'Operação desconhecida');
}

// -- The ArcGIS service of embargoed areas ---------------------------------------------------------------------------

const conditionTokens = /\s*(?:(\()|(\))|(AND|OR|LIKE)\b|(=)|'((?:[^']|'')*)'|(\w+))/iy;

function splitCondition(where) {
  const tokens = [];
  // The sticky expression is shared and keeps its position at the end of the last condition it
  // read, so it has to start over here.
  conditionTokens.lastIndex = 0;
  // Blanks at the end are left out of the length, as no token would match them.
  while (conditionTokens.lastIndex < where.trimEnd().length) {
    const match = conditionTokens.exec(where);
    if (!match) throw new Error('not a condition');
    const [, open, close, word, equal, text, name] = match;
    // An empty text '' is still a text, hence the comparison with undefined. UPPER(a) LIKE '%B%'
    // becomes the name UPPER, the sign (, the name a, the signs ) and LIKE, and the text %B%.
    tokens.push(
      text === undefined ? { sign: (open ?? close ?? word ?? equal)?.toUpperCase(), name } : { text },
    );
  }
  return tokens;
}

/**
 * Special characters are escaped before the wildcards are replaced, or the inserted dots would be
 * escaped too: %P_RTO% becomes ^.*P.RTO.*$.
 */
const likePattern = (text) =>
  new RegExp(
    `^${text
      .replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
      .replaceAll('%', '.*')
      .replaceAll('_', '.')}$`,
    's',
  );

/** Understands UPPER(field) LIKE '%T_XT%' and field = 'text', joined by AND, OR and parentheses; none otherwise. */
function parseCondition(where) {
  // Running out of tokens throws as well, so an incomplete condition also ends in undefined.
  try {
    const tokens = splitCondition(where);
    const isNext = (sign) => tokens[0]?.sign === sign;
    const take = (sign) => {
      if (!isNext(sign)) throw new Error(`${sign} expected`);
      tokens.shift();
    };
    // Reads at least one part, then one more after each sign, and returns a test of a record's
    // attributes; combine names the array method that joins the parts' results.
    const join = (sign, readPart, combine) => {
      const parts = [readPart()];
      while (isNext(sign)) {
        tokens.shift();
        parts.push(readPart());
      }
      return (attributes) => parts[combine]((part) => part(attributes));
    };
    // Each level reads its parts from the next, so AND binds more tightly than OR: a = 1 OR b = 2
    // AND c = 3 holds wherever a is 1. A parenthesis starts again at OR.
    const readAny = () => join('OR', readAll, 'some');
    const readAll = () => join('AND', readTest, 'every');
    const readTest = () => {
      if (isNext('(')) {
        take('(');
        const test = readAny();
        take(')');
        return test;
      }
      const { name } = tokens.shift();
      if (!name) throw new Error('field expected');
      const isUpper = name.toUpperCase() === 'UPPER';
      if (isUpper) take('(');
      const field = isUpper ? tokens.shift().name : name;
      if (isUpper) take(')');
      const isLike = isNext('LIKE');
      take(isLike ? 'LIKE' : '=');
      const { text, name: number } = tokens.shift();
      // A doubled quote stands for one, and a bare word or number is accepted in place of a text.
      // Both sides are compared in capitals, so case doesn't matter even without UPPER.
      const wanted = (text?.replaceAll("''", "'") ?? number).toUpperCase();
      // Lets 1=1 stand for all records and 1=0 for none, instead of looking for a field named 1.
      if (field === '1') return () => wanted === '1';
      const read = (attributes) => String(attributes[field] ?? '').toUpperCase();
      if (!isLike) return (attributes) => read(attributes) === wanted;
      const pattern = likePattern(wanted);
      return (attributes) => pattern.test(read(attributes));
    };
    const test = readAny();
    // Tokens left over mean that only the beginning was understood, so the whole condition is
    // refused.
    return tokens.length === 0 ? test : undefined;
  } catch {
    return undefined;
  }
}

/** A query of an ArcGIS layer: by condition, and by a point or box that the areas must meet. */
export function queryArcgis(records, query) {
  const refuse = (message) => ({ body: JSON.stringify({ error: { code: 400, message, details: [] } }) });
  // A missing or empty condition selects all records.
  const isWanted = parseCondition(query.get('where') || '1=1');
  if (!isWanted) return refuse("'where' clause is invalid");
  // Two numbers are a point and four a box, in degrees; without a geometry the place doesn't
  // matter.
  const place = query.get('geometry')?.split(',').map(Number);
  if (place?.some((number) => !Number.isFinite(number))) return refuse('Invalid geometry');
  const isThere = ({ ring, box }) =>
    !place || (place.length === 4 ? boxesMeet(box, place) : ringContains(ring, place));
  // An asked field that a record lacks is returned as null.
  const fields = query.get('outFields') ?? '*';
  const pick = (attributes) =>
    fields === '*'
      ? attributes
      : Object.fromEntries(fields.split(',').map((field) => [field, attributes[field] ?? null]));
  // The limit counts only records that passed both tests, 1000 unless asked otherwise.
  const found = records
    .filter((record) => isThere(record) && isWanted(record.properties))
    .slice(0, Number(query.get('resultRecordCount') ?? 1000));
  // The geometry is there unless refused, the centroid only when asked for. It is the middle of
  // the box, so it may lie outside an irregular ring.
  const features = found.map(({ ring, box: [west, south, east, north], properties }) => ({
    attributes: pick(properties),
    ...(query.get('returnGeometry') !== 'false' && { geometry: { rings: [ring] } }),
    ...(query.get('returnCentroid') === 'true' && {
      centroid: { x: (west + east) / 2, y: (south + north) / 2 },
    }),
  }));
  return { body: JSON.stringify({ features }) };
}

export const mapServices = Object.fromEntries(
  Object.entries(servers).map(([name, paths]) => [
    name,
    ({ path, query }) => {
      // This path speaks ArcGIS instead of WMS and isn't among the server's paths, so it is caught
      // before they are looked up.
      if (name === 'ibama' && path === '/server/rest/services/SISCOM/embargos_a/FeatureServer/8/query') {
        return queryArcgis(embargoRecords, query);
      }
      return Object.hasOwn(paths, path) ? answerWms(paths[path], query) : undefined;
    },
  ]),
);
