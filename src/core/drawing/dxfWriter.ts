import { zoneOfRing } from '../geometry/ringMeasures';
import { hexToRgb } from '../hexColor';
import type { LatLon } from '../records';
import { latLonToUtm } from '../systems/utmCoordinates';
import type { CadEditorDrawing, CadEntity, CadLayer, CadVertex } from './drawing';
import { arcThroughPoints } from './drawingConstructions';

export interface DxfExport {
  /** The whole file, for `encodeDxf`. */
  dxf: string;
  /** Of every coordinate; empty for a drawing without vertices. */
  zone: string;
}

/**
 * A file is a list of groups, and the code says what the value is: 0 begins a part, 2 names it, 8 is the layer, 10 to
 * 30 are a position, 1 is a text, 40 a size, 62 a colour, 70 a flag or a count, 999 a comment.
 */
export type DxfGroup = readonly [code: number, value: string | number];

/** What $INSUNITS has for metres. */
const metresUnit = 6;

/** The drawing as ASCII DXF of AutoCAD Release 12, in the UTM zone of its survey or else its first vertex. */
export function writeDxf({ layers, entities }: CadEditorDrawing): DxfExport {
  const zone = zoneOfRing(entities.flatMap(({ vertices }) => vertices)) ?? '';
  const named = layers.map((layer) => ({ ...layer, name: sanitizeDxfLayerName(layer.name) }));
  const layerNames = new Map(named.map(({ id, name }) => [id, name]));
  const fileLayers = dropSameNames(named);
  const groups: DxfGroup[] = [
    [0, 'SECTION'],
    [2, 'HEADER'],
    [9, '$ACADVER'],
    [1, 'AC1009'],
    [9, '$DWGCODEPAGE'],
    [3, 'ANSI_1252'],
    [9, '$INSUNITS'],
    [70, metresUnit],
    [0, 'ENDSEC'],
    [0, 'SECTION'],
    [2, 'TABLES'],
    [0, 'TABLE'],
    [2, 'LAYER'],
    [70, fileLayers.length],
    ...fileLayers.flatMap(writeLayer),
    [0, 'ENDTAB'],
    [0, 'ENDSEC'],
    [0, 'SECTION'],
    [2, 'ENTITIES'],
    ...entities.flatMap((entity) =>
      writeEntity(entity, { layer: layerNames.get(entity.layerId) ?? '0', zone }),
    ),
    [0, 'ENDSEC'],
    [0, 'EOF'],
  ];
  return { dxf: groups.map(([code, value]) => `${code}\r\n${value}\r\n`).join(''), zone };
}

/** Two layers may be called alike, but a file has one of each name, whatever its case. */
function dropSameNames(layers: readonly CadLayer[]): CadLayer[] {
  const keys = layers.map(({ name }) => name.toLowerCase());
  return layers.filter((_, i) => keys.indexOf(keys[i]!) === i);
}

export function sanitizeDxfLayerName(name: string): string {
  const clean = (name || '0')
    .replace(/[<>/\\":;?*|=`,]/g, '_')
    .replace(/\s+/g, '_')
    .slice(0, 255);
  return escapeDxfText(clean) || '0';
}

const writeLayer = ({ name, color, locked }: CadLayer): DxfGroup[] => [
  [0, 'LAYER'],
  [2, name],
  [70, locked ? 4 : 0],
  [62, nearestAciColor(color)],
  [6, 'CONTINUOUS'],
];

/** The first of equally near colours wins. There is no black: 7 is white. */
const aciColorTable: readonly [index: number, red: number, green: number, blue: number][] = [
  [1, 255, 0, 0],
  [2, 255, 255, 0],
  [3, 0, 255, 0],
  [4, 0, 255, 255],
  [5, 0, 0, 255],
  [6, 255, 0, 255],
  [7, 255, 255, 255],
  [8, 128, 128, 128],
  [30, 255, 128, 0],
  [40, 128, 64, 0],
  [150, 0, 128, 255],
];

/** The AutoCAD colour index nearest to a colour such as "#ef4444". */
export function nearestAciColor(color: string): number {
  // What can't be read counts as dark.
  const wanted = hexToRgb(color).map((channel) => channel || 0);
  const distance = ([, ...channels]: (typeof aciColorTable)[number]) =>
    channels.reduce((sum, channel, i) => sum + (channel - wanted[i]!) ** 2, 0);
  return aciColorTable.reduce((best, entry) => (distance(entry) < distance(best) ? entry : best))[0];
}

/** What all groups of an entity share. */
interface EntityFrame {
  layer: string;
  zone: string;
}

const defaultTextHeightM = 2;

/** Nothing for an entity that lacks vertices. */
function writeEntity(entity: CadEntity, frame: EntityFrame): DxfGroup[] {
  const { type, vertices, closed = false, radiusM = 1, text = '', textHeightM = defaultTextHeightM } = entity;
  const [first, second, third] = vertices;
  if (!first) return [];
  switch (type) {
    case 'point':
      return [[0, 'POINT'], [8, frame.layer], ...writePosition(first, frame), ...writeNames([first], frame)];
    case 'text':
      return writeText(first, { text, heightM: textHeightM }, frame);
    case 'circle':
      return [
        [0, 'CIRCLE'],
        [8, frame.layer],
        ...writePosition(first, frame),
        [40, formatDxfNumber(radiusM)],
      ];
    case 'line':
      if (!second) return [];
      return [
        [0, 'LINE'],
        [8, frame.layer],
        ...writePosition(first, frame),
        ...writePosition(second, frame, 11),
      ];
    case 'arc':
      return second && third ? writePolyline(arcThroughPoints(first, second, third), false, frame) : [];
    case 'polyline':
    case 'polygon':
      return second ? [...writePolyline(vertices, closed, frame), ...writeNames(vertices, frame)] : [];
  }
}

function writePolyline(points: readonly LatLon[], isClosed: boolean, frame: EntityFrame): DxfGroup[] {
  return [
    [0, 'POLYLINE'],
    [8, frame.layer],
    [66, 1],
    [70, isClosed ? 1 : 0],
    [10, '0.0'],
    [20, '0.0'],
    [30, '0.0'],
    ...points.flatMap((point): DxfGroup[] => [
      [0, 'VERTEX'],
      [8, frame.layer],
      ...writePosition(point, frame),
    ]),
    [0, 'SEQEND'],
    [8, frame.layer],
  ];
}

const nameHeightM = 1.5;

const writeNames = (vertices: readonly CadVertex[], frame: EntityFrame): DxfGroup[] =>
  vertices.flatMap((vertex) =>
    vertex.name ? writeText(vertex, { text: vertex.name, heightM: nameHeightM }, frame) : [],
  );

function writeText(
  position: LatLon,
  { text, heightM }: { text: string; heightM: number },
  frame: EntityFrame,
): DxfGroup[] {
  return [
    [0, 'TEXT'],
    [8, frame.layer],
    ...writePosition(position, frame),
    [40, formatDxfNumber(heightM)],
    [1, escapeDxfText(text)],
  ];
}

function writePosition({ lat, lon }: LatLon, { zone }: EntityFrame, xCode = 10): DxfGroup[] {
  const { e, n } = latLonToUtm(lat, lon, zone);
  return [
    [xCode, formatDxfNumber(e)],
    [xCode + 10, formatDxfNumber(n)],
    [xCode + 20, '0.0'],
  ];
}

export function formatDxfNumber(value: number): string {
  const text = value.toFixed(3);
  return text === '-0.000' ? '0.000' : text;
}

/** On one line, and in characters that the file's encoding has. */
function escapeDxfText(text: string): string {
  return replaceBeyondWindows1252(
    text.replace(/[\r\n]+/g, ' '),
    (character) => `\\U+${character.charCodeAt(0).toString(16).toUpperCase().padStart(4, '0')}`,
  );
}

/** The file's bytes: Release 12 knows no Unicode, and programs show UTF-8 accents as two odd characters each. */
export function encodeDxf(dxf: string): Uint8Array<ArrayBuffer> {
  return encodeWindows1252(dxf);
}

/** One byte a character, as older office, CAD and GIS programs read texts; "?" for what it cannot write. */
export function encodeWindows1252(text: string): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(text.length);
  for (let i = 0; i < text.length; i++) bytes[i] = toWindows1252Byte(text.charAt(i)) ?? 0x3f;
  return bytes;
}

/** What the bytes from 0x80 to 0x9F stand for; a blank where it is nothing. */
const specialCharacters = '€ ‚ƒ„…†‡ˆ‰Š‹Œ Ž  ‘’“”•–—˜™š›œ žŸ';

function toWindows1252Byte(character: string): number | undefined {
  const code = character.charCodeAt(0);
  if (code < 0x80 || (code >= 0xa0 && code <= 0xff)) return code;
  const place = specialCharacters.indexOf(character);
  return place < 0 ? undefined : 0x80 + place;
}

/** The text with every character that Windows-1252 lacks written in another way. */
export function replaceBeyondWindows1252(text: string, write: (character: string) => string): string {
  return text.replace(/[^\u0000-\u007f]/g, (character) =>
    toWindows1252Byte(character) === undefined ? write(character) : character,
  );
}
