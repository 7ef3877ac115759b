/*
 * Turns tables of layers into WMS services that draw a layer or tell what lies at a pixel.
 * serveMaps picks the layers by path, and answerWms checks layer, reference system and view in
 * that order before drawMap or describePlace does the work. Records are kept in degrees; the
 * MapView made by readView is the one place where they are translated to and from pixels.
 */
import { isInLonLatRing } from '../../src/core/earth/featureGeometry.ts';
import { bboxesOverlap } from '../../src/core/earth/lonLatBox.ts';
import type { LonLatBox } from '../../src/core/records';

import { Canvas } from './canvas.ts';
import type { Colour } from './paints.ts';
import type { Position } from './plane.ts';
import { encodePng } from './pngEncoder.ts';
import type { AreaRecord } from './records.ts';
import { type Answer, type Attributes, readBox, type Service, writeFeatures } from './service.ts';
import { latitudeAt, longitudeAt, shareOf, worldM } from './tiles.ts';

/** Map servers that speak WMS 1.1.1: pictures of a layer's places, and what is known of the one at a point. */

interface LineRecord {
  line: Position[];
  box: LonLatBox;
  properties: Attributes;
}

/**
 * The kind decides how records are drawn, and whether a point can find them.
 */
export type MapLayer =
  | { kind: 'areas'; records: AreaRecord[]; colour: Colour }
  | { kind: 'lines'; records: LineRecord[]; colour: Colour };
type LayersByName = Record<string, MapLayer>;

export const areas = (records: AreaRecord[], colour: Colour): MapLayer => ({
  kind: 'areas',
  records,
  colour,
});
export const lines = (records: LineRecord[], colour: Colour): MapLayer => ({
  kind: 'lines',
  records,
  colour,
});

/** A map server that has layers at some of its paths. */
export function serveMaps(layersByPath: Record<string, LayersByName>): Service {
  return ({ path, query }) => {
    // An own-property test, so that a path or name such as "constructor" does not find what
    // objects inherit.
    const layers = Object.hasOwn(layersByPath, path) ? layersByPath[path] : undefined;
    return layers && answerWms(layers, query);
  };
}

function answerWms(layers: LayersByName, query: URLSearchParams): Answer {
  // Clients write the names in small letters, too.
  const asked = new Map([...query].map(([name, value]) => [name.toUpperCase(), value]));
  const request = asked.get('REQUEST');
  // Answered before the layer check, since this request need not name a layer.
  if (request === 'GetCapabilities') return writeCapabilities(Object.keys(layers));
  const name = asked.get('LAYERS') ?? '';
  const layer = Object.hasOwn(layers, name) ? layers[name] : undefined;
  // Takes out < and &, which would break the XML that the name is put into.
  if (!layer) return refuse('LayerNotDefined', `Camada desconhecida: ${name.replace(/[<&]/g, '')}`);
  const system = referenceSystems.get(asked.get('SRS') ?? '');
  if (!system) return refuse('InvalidSRS', 'Sistema de referência desconhecido');
  const view = readView(asked, system);
  if (!view) return refuse('InvalidParameterValue', 'BBOX, WIDTH ou HEIGHT inválido');
  if (request === 'GetMap') return drawMap(layer, view);
  if (request === 'GetFeatureInfo') {
    return describePlace(layer, view.fromPixel(Number(asked.get('X')), Number(asked.get('Y'))));
  }
  return refuse('OperationNotSupported', 'Operação desconhecida');
}

/**
 * Sets no status, so a refusal goes out as 200 and clients must tell it by its type or body.
 */
const refuse = (code: string, text: string): Answer => ({
  type: 'application/vnd.ogc.se_xml',
  body: `<?xml version="1.0" encoding="UTF-8"?><ServiceExceptionReport version="1.1.1"><ServiceException code="${code}">${text}</ServiceException></ServiceExceptionReport>`,
});

function writeCapabilities(names: string[]): Answer {
  const systems = [...referenceSystems.keys()].map((system) => `<SRS>${system}</SRS>`).join('');
  const list = names.map((name) => `<Layer queryable="1"><Name>${name}</Name></Layer>`).join('');
  return {
    type: 'application/vnd.ogc.wms_xml',
    body: `<?xml version="1.0" encoding="UTF-8"?><WMT_MS_Capabilities version="1.1.1"><Service><Name>OGC:WMS</Name></Service><Capability><Layer>${systems}${list}</Layer></Capability></WMT_MS_Capabilities>`,
  };
}

/** How a system counts places: in degrees, or in metres from the middle of the world's map. */
interface ReferenceSystem {
  fromLonLat: (position: Position) => Position;
  toLonLat: (position: Position) => Position;
}

/**
 * Positions are already kept in degrees, so nothing is converted.
 */
const degrees: ReferenceSystem = { fromLonLat: (position) => position, toLonLat: (position) => position };
const mercator: ReferenceSystem = {
  fromLonLat(position) {
    const { x, y } = shareOf(position);
    // Shares grow southwards from the north-west corner but metres grow northwards from the
    // middle, hence the turned sign of y. Longitude 180 on the equator has shares 1 and 0.5 and
    // becomes 20,037,508.343 and 0.
    return [(x - 0.5) * worldM, (0.5 - y) * worldM];
  },
  toLonLat: ([x, y]) => [longitudeAt(0.5 + x / worldM), latitudeAt(0.5 - y / worldM)],
};
/**
 * The keys are also what GetCapabilities lists, so a system added here is announced as well. Both
 * degree systems are treated as the same.
 */
const referenceSystems = new Map([
  ['EPSG:4326', degrees],
  ['EPSG:4674', degrees],
  ['EPSG:3857', mercator],
]);

const longestSide = 4096;

/** The asked picture, between whose pixels and places on the earth it translates. */
interface MapView {
  width: number;
  height: number;
  /** In degrees. */
  box: LonLatBox;
  toPixel: (position: Position) => Position;
  fromPixel: (x: number, y: number) => Position;
}

function readView(asked: Map<string, string>, system: ReferenceSystem): MapView | undefined {
  // In the units of the asked system, either degrees or metres; only the view's box is turned into
  // degrees, to be compared with the records' boxes.
  const [west, south, east, north] = readBox(asked.get('BBOX'));
  const [width, height] = [Number(asked.get('WIDTH')), Number(asked.get('HEIGHT'))];
  const isSide = (side: number) => side > 0 && side <= longestSide;
  // Put as a negation so that NaN from a missing or unreadable value is refused too; asking for
  // west >= east would let it through.
  if (!(east > west && north > south && isSide(width) && isSide(height))) return undefined;
  return {
    width,
    height,
    box: [...system.toLonLat([west, south]), ...system.toLonLat([east, north])],
    toPixel(position) {
      const [x, y] = system.fromLonLat(position);
      // Pixel rows count down from the north edge. In a box from 0 to 10 degrees both ways on 100
      // by 100 pixels, longitude 2 and latitude 7 fall on pixel 20, 30.
      return [((x - west) / (east - west)) * width, ((north - y) / (north - south)) * height];
    },
    // The inverse of toPixel; both must change together, or a click would find another place than
    // the one drawn there.
    fromPixel: (x, y) =>
      system.toLonLat([west + (x / width) * (east - west), north - (y / height) * (north - south)]),
  };
}

const areaOpacity = 70;
const lineOpacity = 255;

function drawMap(layer: MapLayer, { width, height, box, toPixel }: MapView): Answer {
  const canvas = new Canvas(width, height);
  const outline = (line: Position[]) => canvas.draw(line, [...layer.colour, lineOpacity]);
  if (layer.kind === 'lines') {
    // Leaves out records whose box does not touch the view before their points are translated.
    for (const { line } of layer.records.filter((record) => bboxesOverlap(record.box, box))) {
      outline(line.map(toPixel));
    }
  } else {
    for (const { ring } of layer.records.filter((record) => bboxesOverlap(record.box, box))) {
      const path = ring.map(toPixel);
      // The fill is faint, so what lies beneath the map shows through; the outline follows at full
      // opacity, over the fill's edge.
      canvas.fill(path, [...layer.colour, areaOpacity]);
      outline(path);
    }
  }
  return { type: 'image/png', body: encodePng(canvas.pixels, width, height) };
}

/** Only areas are known by a point in them. */
function describePlace(layer: MapLayer, position: Position): Answer {
  const records = layer.kind === 'areas' ? layer.records : [];
  // The point is passed as a box without size, so the box test rules out far records before the
  // ring is walked. Where areas overlap, the first record wins.
  const found = records.find(
    ({ box, ring }) => bboxesOverlap(box, [...position, ...position]) && isInLonLatRing(...position, ring),
  );
  // Nothing at the point is still a proper answer: a collection without features, not a refusal.
  if (!found) return writeFeatures([]);
  const { ring, properties } = found;
  return writeFeatures([{ type: 'Feature', geometry: { type: 'Polygon', coordinates: [ring] }, properties }]);
}
