import { boundary, municipality, neighbourMunicipalities, ways } from './municipality.ts';
import type { Box } from './outlines.ts';
import { Picture } from './paint.ts';
import type { Position } from './plane.ts';
import { encodePng } from './png.ts';
import {
  type AreaRecord,
  carRecords,
  clearingRecords,
  embargoRecords,
  indigenousLandRecords,
  parcelRecords,
  protectedAreaRecords,
} from './records.ts';
import { ringContains } from './rings.ts';
import { type Answer, type Ask, type Attributes, type Feature, readBox, type Service } from './service.ts';

/** The government's map servers: pictures and attributes of the same places that the published data has. */

const municipalityRecords = [{ ...boundary, ...municipality }, ...neighbourMunicipalities].map(
  ({ ring, box, name, code }) => ({
    ring,
    box,
    properties: { cd_mun: code, nm_mun: name, sigla_uf: municipality.uf },
  }),
);
const streamRecords = ways
  .filter(({ kind }) => kind === 'stream')
  .map(({ line, box, name }) => ({ line, box, properties: { noriocomp: name } }));

interface LineRecord {
  line: Position[];
  box: Box;
  properties: Attributes;
}

type Layer = [records: (AreaRecord | LineRecord)[], colour: [red: number, green: number, blue: number]];
type Layers = Record<string, Layer>;

const embargoMaps = serveMaps({
  '/server/services/SISCOM/embargos_a/MapServer/WMSServer': { 0: [embargoRecords, [220, 38, 38]] },
});

/** Each server with its layers by their path and name. */
export const mapServices = {
  car: serveMaps({ '/geoserver/wms': { 'SICAR:AREA_IMOVEL': [carRecords, [34, 197, 94]] } }),
  sigef: serveMaps({ '/geo/wms/': { 'sigef:parcela_certificada': [parcelRecords, [249, 115, 22]] } }),
  ibgeMaps: serveMaps({
    '/geoserver/wms': { 'CGEO:municipio_2022': [municipalityRecords, [139, 92, 246]] },
  }),
  ana: serveMaps({ '/geo/wms': { 'snirh:trecho_drenagem': [streamRecords, [14, 165, 233]] } }),
  inde: serveMaps({
    '/geoserver/ICMBio/wms': { 'ICMBio:limiteucsfederais_a': [protectedAreaRecords, [13, 148, 136]] },
  }),
  funai: serveMaps({
    '/geoserver/ows': { 'CMR-PUBLICO:lim_terra_indigena_a': [indigenousLandRecords, [180, 83, 9]] },
  }),
  ibama: (ask: Ask) =>
    ask.path === '/server/rest/services/SISCOM/embargos_a/FeatureServer/8/query'
      ? queryArcgis(embargoRecords, ask.query)
      : embargoMaps(ask),
  inpe: serveMaps({
    '/geoserver/prodes-brasil-nb/prodes_brasil/wms': { prodes_brasil: [clearingRecords, [220, 38, 38]] },
    '/geoserver/prodes-amazon-nb/ows': { yearly_deforestation_biome: [clearingRecords, [220, 38, 38]] },
    // The other biomes have no clearings here.
    ...Object.fromEntries(
      ['cerrado', 'caatinga', 'pampa', 'pantanal'].map((biome): [string, Layers] => [
        `/geoserver/prodes-${biome}-nb/ows`,
        { yearly_deforestation: [[], [220, 38, 38]] },
      ]),
    ),
  }),
};

/** A map server that has layers at some of its paths. */
function serveMaps(layersByPath: Record<string, Layers>): Service {
  return ({ path, query }) => {
    const layers = Object.hasOwn(layersByPath, path) ? layersByPath[path] : undefined;
    return layers && answerWms(layers, query);
  };
}

const referenceSystems = ['EPSG:4326', 'EPSG:4674', 'EPSG:3857'];
const worldHalfM = Math.PI * 6_378_137;

const exception = (code: string, text: string): Answer => ({
  type: 'application/vnd.ogc.se_xml',
  body: `<?xml version="1.0" encoding="UTF-8"?><ServiceExceptionReport version="1.1.1"><ServiceException code="${code}">${text}</ServiceException></ServiceExceptionReport>`,
});

function writeCapabilities(layers: Layers): Answer {
  const systems = referenceSystems.map((system) => `<SRS>${system}</SRS>`).join('');
  const list = Object.keys(layers).map((name) => `<Layer queryable="1"><Name>${name}</Name></Layer>`);
  return {
    type: 'application/vnd.ogc.wms_xml',
    body: `<?xml version="1.0" encoding="UTF-8"?><WMT_MS_Capabilities version="1.1.1"><Service><Name>OGC:WMS</Name></Service><Capability><Layer>${systems}${list.join('')}</Layer></Capability></WMT_MS_Capabilities>`,
  };
}

type ReadValue = (name: string) => string | undefined;

/** Turns degrees into pixels of the asked picture, and a pixel back into degrees. */
function readView(ask: ReadValue) {
  const [west, south, east, north] = readBox(ask('BBOX'));
  const [width, height] = [Number(ask('WIDTH')), Number(ask('HEIGHT'))];
  const isWhole = east > west && north > south && width > 0 && height > 0 && width <= 4096 && height <= 4096;
  if (!isWhole) return undefined;
  const isMercator = ask('SRS') === 'EPSG:3857';
  const toMap = ([lon, lat]: Position): Position =>
    isMercator
      ? [(lon / 180) * worldHalfM, (Math.asinh(Math.tan((lat * Math.PI) / 180)) / Math.PI) * worldHalfM]
      : [lon, lat];
  const toLonLat = ([x, y]: Position): Position =>
    isMercator
      ? [(x / worldHalfM) * 180, (Math.atan(Math.sinh((y / worldHalfM) * Math.PI)) * 180) / Math.PI]
      : [x, y];
  const toPixel = (position: Position): Position => {
    const [x, y] = toMap(position);
    return [((x - west) / (east - west)) * width, ((north - y) / (north - south)) * height];
  };
  const fromPixel = (x: number, y: number) =>
    toLonLat([west + (x / width) * (east - west), north - (y / height) * (north - south)]);
  const [lowest, highest] = [toLonLat([west, south]), toLonLat([east, north])];
  const box: Box = [...lowest, ...highest];
  return { width, height, toPixel, fromPixel, box };
}

export const boxesMeet = (a: Box, b: Box) => a[0] <= b[2] && a[2] >= b[0] && a[1] <= b[3] && a[3] >= b[1];

type MapView = NonNullable<ReturnType<typeof readView>>;

function drawMap([records, colour]: Layer, view: MapView): Answer {
  const picture = new Picture(view.width, view.height);
  for (const record of records) {
    if (!boxesMeet(record.box, view.box)) continue;
    const isArea = 'ring' in record;
    const path = (isArea ? record.ring : record.line).map(view.toPixel);
    if (isArea) picture.fill(path, [...colour, 70]);
    picture.draw(path, [...colour, 255]);
  }
  return { type: 'image/png', body: encodePng(picture.pixels, view.width, view.height) };
}

function describePoint([records]: Layer, position: Position): Answer {
  const found = records.find(
    (record): record is AreaRecord =>
      'ring' in record &&
      boxesMeet(record.box, [...position, ...position]) &&
      ringContains(record.ring, position),
  );
  const features: Feature[] = found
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

function answerWms(layers: Layers, query: URLSearchParams) {
  const upperCased = new Map([...query].map(([name, value]) => [name.toUpperCase(), value]));
  const ask: ReadValue = (name) => upperCased.get(name);
  const request = ask('REQUEST');
  if (request === 'GetCapabilities') return writeCapabilities(layers);
  const name = ask('LAYERS');
  const layer = name !== undefined && Object.hasOwn(layers, name) ? layers[name] : undefined;
  if (!layer) return exception('LayerNotDefined', `Camada desconhecida: ${name?.replace(/[<&]/g, '')}`);
  if (!referenceSystems.includes(ask('SRS') ?? ''))
    return exception('InvalidSRS', 'Sistema de referência desconhecido');
  const view = readView(ask);
  if (!view) return exception('InvalidParameterValue', 'BBOX, WIDTH ou HEIGHT inválido');
  if (request === 'GetMap') return drawMap(layer, view);
  if (request === 'GetFeatureInfo') {
    return describePoint(layer, view.fromPixel(Number(ask('X')), Number(ask('Y'))));
  }
  return exception('OperationNotSupported', 'Operação desconhecida');
}

// -- The ArcGIS service of embargoed areas ---------------------------------------------------------------------------

/** A name stands alone, a text between quotes; the rest are signs. */
interface Token {
  sign?: string;
  name?: string;
  text?: string;
}
type Condition = (attributes: Attributes) => boolean;

const conditionTokens = /\s*(?:(\()|(\))|(AND|OR|LIKE)\b|(=)|'((?:[^']|'')*)'|(\w+))/iy;

function splitCondition(where: string) {
  const tokens: Token[] = [];
  conditionTokens.lastIndex = 0;
  while (conditionTokens.lastIndex < where.trimEnd().length) {
    const match = conditionTokens.exec(where);
    if (!match) throw new Error('not a condition');
    const [, open, close, word, equal, text, name] = match;
    tokens.push(
      text === undefined ? { sign: (open ?? close ?? word ?? equal)?.toUpperCase(), name } : { text },
    );
  }
  return tokens;
}

const likePattern = (text: string) =>
  new RegExp(
    `^${text
      .replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
      .replaceAll('%', '.*')
      .replaceAll('_', '.')}$`,
    's',
  );

/** Understands UPPER(field) LIKE '%T_XT%' and field = 'text', joined by AND, OR and parentheses; none otherwise. */
function parseCondition(where: string): Condition | undefined {
  try {
    const tokens = splitCondition(where);
    const isNext = (sign: string) => tokens[0]?.sign === sign;
    const take = (sign: string) => {
      if (!isNext(sign)) throw new Error(`${sign} expected`);
      tokens.shift();
    };
    const takeOperand = () => {
      const operand = tokens.shift();
      if (!operand) throw new Error('more expected');
      return operand;
    };
    const readParts = (sign: string, readPart: () => Condition) => {
      const parts = [readPart()];
      while (isNext(sign)) {
        tokens.shift();
        parts.push(readPart());
      }
      return parts;
    };
    const readAny = (): Condition => {
      const parts = readParts('OR', readAll);
      return (attributes) => parts.some((part) => part(attributes));
    };
    const readAll = (): Condition => {
      const parts = readParts('AND', readTest);
      return (attributes) => parts.every((part) => part(attributes));
    };
    const readTest = (): Condition => {
      if (isNext('(')) {
        take('(');
        const test = readAny();
        take(')');
        return test;
      }
      const { name } = takeOperand();
      if (!name) throw new Error('field expected');
      const isUpper = name.toUpperCase() === 'UPPER';
      if (isUpper) take('(');
      const field = isUpper ? (takeOperand().name ?? '') : name;
      if (isUpper) take(')');
      const isLike = isNext('LIKE');
      take(isLike ? 'LIKE' : '=');
      const { text, name: number } = takeOperand();
      const wanted = (text?.replaceAll("''", "'") ?? number)?.toUpperCase();
      if (wanted === undefined) throw new Error('value expected');
      if (field === '1') return () => wanted === '1';
      const read = (attributes: Attributes) => String(attributes[field] ?? '').toUpperCase();
      if (!isLike) return (attributes) => read(attributes) === wanted;
      const pattern = likePattern(wanted);
      return (attributes) => pattern.test(read(attributes));
    };
    const test = readAny();
    return tokens.length === 0 ? test : undefined;
  } catch {
    return undefined;
  }
}

/** A query of an ArcGIS layer: by condition, and by a point or box that the areas must meet. */
export function queryArcgis(records: AreaRecord[], query: URLSearchParams) {
  const refuse = (message: string) => ({
    body: JSON.stringify({ error: { code: 400, message, details: [] } }),
  });
  const isWanted = parseCondition(query.get('where') || '1=1');
  if (!isWanted) return refuse("'where' clause is invalid");
  const place = query.get('geometry')?.split(',').map(Number);
  if (place?.some((number) => !Number.isFinite(number))) return refuse('Invalid geometry');
  const asked = readBox(query.get('geometry'));
  const [lon, lat] = asked;
  const isThere = ({ ring, box }: AreaRecord) =>
    !place || (place.length === 4 ? boxesMeet(box, asked) : ringContains(ring, [lon, lat]));
  const fields = query.get('outFields') ?? '*';
  const pick = (attributes: Attributes) =>
    fields === '*'
      ? attributes
      : Object.fromEntries(fields.split(',').map((field) => [field, attributes[field] ?? null]));
  const found = records
    .filter((record) => isThere(record) && isWanted(record.properties))
    .slice(0, Number(query.get('resultRecordCount') ?? 1000));
  const features = found.map(({ ring, box: [west, south, east, north], properties }) => ({
    attributes: pick(properties),
    ...(query.get('returnGeometry') !== 'false' && { geometry: { rings: [ring] } }),
    ...(query.get('returnCentroid') === 'true' && {
      centroid: { x: (west + east) / 2, y: (south + north) / 2 },
    }),
  }));
  return { body: JSON.stringify({ features }) };
}
