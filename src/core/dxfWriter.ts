/*
 * Turns a drawing into the text of a DXF file and, as a separate step, that text into bytes.
 * `writeDxf` settles one UTM zone, then pushes pairs of lines, a group code and its value, into
 * one shared array: header, layer table, entities, end marks. The order of the calls is the order
 * in the file, so nothing may be emitted out of turn. Layer names are cleaned once into a map that
 * both the table and the entities read, so the two agree.
 */
import type { CadEditorDrawing, CadEntity, CadLayer, CadVertex } from './drawing';
import { arcThroughPoints } from './drawingGeometry';
import type { LatLon } from './records';
import type { PlaneVertex } from './ringGeometry';
import { zoneOfRing } from './surveyFromRing';
import { latLonToUtm } from './utmCoordinates';
import { encodeWindows1252, replaceBeyondWindows1252 } from './windows1252';

export interface DxfExport {
  /** The whole file, for `encodeDxf`. */
  dxf: string;
  /** Of every coordinate; empty for a drawing without vertices. */
  zone: string;
}

type Emit = (code: number, value: string | number) => void;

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

const nameHeightM = 1.5;
const defaultTextHeightM = 2;

/** The drawing as ASCII DXF of AutoCAD Release 12, in the UTM zone of its survey or else its first vertex. */
export function writeDxf({ layers, entities }: CadEditorDrawing): DxfExport {
  // The zone stays empty only where nothing gets projected: an entity without vertices returns
  // before it calls `project`.
  const zone = zoneOfRing(entities.flatMap(({ vertices }) => vertices)) ?? '';
  const project = ({ lat, lon }: LatLon): PlaneVertex => latLonToUtm(lat, lon, zone);

  const lines: string[] = [];
  const emit: Emit = (code, value) => {
    lines.push(String(code), String(value));
  };
  const emitAll = (...groups: [code: number, value: string | number][]) => {
    for (const [code, value] of groups) emit(code, value);
  };

  const layerNames = new Map(layers.map(({ id, name }) => [id, sanitizeDxfLayerName(name)]));
  // Two layers may be called alike, but a file has one of each name, whatever its case.
  const namedLayers = new Map<string, CadLayer>();
  for (const layer of layers) {
    // "Lote" and "LOTE" share the key "lote": the table gets one record, with the spelling, colour
    // and lock of the first. Entities of the second keep their own spelling.
    const key = layerNames.get(layer.id)!.toLowerCase();
    if (!namedLayers.has(key)) namedLayers.set(key, layer);
  }
  // The count in the last group is that of the merged names, so it equals the number of LAYER
  // records the loop below writes. Units are metres (6), as UTM coordinates are.
  emitAll(
    [0, 'SECTION'],
    [2, 'HEADER'],
    [9, '$ACADVER'],
    [1, 'AC1009'],
    [9, '$DWGCODEPAGE'],
    [3, 'ANSI_1252'],
    [9, '$INSUNITS'],
    [70, 6],
    [0, 'ENDSEC'],
    [0, 'SECTION'],
    [2, 'TABLES'],
    [0, 'TABLE'],
    [2, 'LAYER'],
    [70, namedLayers.size],
  );
  for (const { id, color, locked } of namedLayers.values()) {
    emitAll(
      [0, 'LAYER'],
      [2, layerNames.get(id)!],
      [70, locked ? 4 : 0],
      [62, nearestAciColor(color)],
      [6, 'CONTINUOUS'],
    );
  }
  emitAll([0, 'ENDTAB'], [0, 'ENDSEC'], [0, 'SECTION'], [2, 'ENTITIES']);
  for (const entity of entities) {
    // An entity whose layer is not in the list goes to layer "0", which DXF readers know without a
    // table entry.
    writeDxfEntity(emit, entity, layerNames.get(entity.layerId) ?? '0', project);
  }
  emitAll([0, 'ENDSEC'], [0, 'EOF']);
  return { dxf: `${lines.join('\r\n')}\r\n`, zone };
}

/** The file's bytes: Release 12 knows no Unicode, and programs show UTF-8 accents as two odd characters each. */
export function encodeDxf(dxf: string): Uint8Array<ArrayBuffer> {
  return encodeWindows1252(dxf);
}

function writeDxfEntity(
  emit: Emit,
  entity: CadEntity,
  layerName: string,
  project: (position: LatLon) => PlaneVertex,
): void {
  const { type, vertices, closed, radiusM = 1, text = '', textHeightM = defaultTextHeightM } = entity;
  const [first, second, third] = vertices;
  // Leaves before anything is emitted, so no record is begun without its position.
  if (!first) return;

  const begin = (record: string) => {
    emit(0, record);
    emit(8, layerName);
  };
  // Y and Z codes follow from the X code: 10 gives 10, 20, 30, and 11 gives 11, 21, 31 for the far
  // end of a line. Z is written as zero throughout.
  const emitPosition = (position: LatLon, xCode = 10) => {
    const { e, n } = project(position);
    emit(xCode, formatDxfNumber(e));
    emit(xCode + 10, formatDxfNumber(n));
    emit(xCode + 20, '0.0');
  };
  const emitText = (position: LatLon, content: string, heightM: number) => {
    begin('TEXT');
    emitPosition(position);
    emit(40, formatDxfNumber(heightM));
    emit(1, escapeDxfText(content));
  };
  const emitNames = (named: readonly CadVertex[]) => {
    for (const vertex of named) if (vertex.name) emitText(vertex, vertex.name, nameHeightM);
  };
  // Group 66 announces that VERTEX records follow, and SEQEND ends them. The zeros on the POLYLINE
  // itself are no corner. A closed outline is marked by bit 1 of group 70, so its first point need
  // not be repeated.
  const emitPolyline = (points: readonly LatLon[], isClosed: boolean) => {
    begin('POLYLINE');
    emit(66, 1);
    emit(70, isClosed ? 1 : 0);
    for (const code of [10, 20, 30]) emit(code, '0.0');
    for (const point of points) {
      begin('VERTEX');
      emitPosition(point);
    }
    begin('SEQEND');
  };

  if (type === 'point') {
    begin('POINT');
    emitPosition(first);
    emitNames([first]);
  } else if (type === 'text') {
    emitText(first, text, textHeightM);
  } else if (type === 'circle') {
    begin('CIRCLE');
    emitPosition(first);
    emit(40, formatDxfNumber(radiusM));
  } else if (!second) {
    // The types handled above need one vertex; those below need at least two.
    return;
  } else if (type === 'line') {
    begin('LINE');
    emitPosition(first);
    emitPosition(second, 11);
  } else if (type === 'arc') {
    // Written as an open polyline along the curve. With two points there is no arc to compute, and
    // nothing is emitted.
    if (third) emitPolyline(arcThroughPoints(first, second, third), false);
  } else {
    emitPolyline(vertices, closed === true);
    // Names come after SEQEND, because a TEXT between the vertices would break up the polyline.
    emitNames(vertices);
  }
}

export function formatDxfNumber(value: number): string {
  const text = value.toFixed(3);
  // A value such as -0.0004 rounds to "-0.000"; the sign is dropped.
  return text === '-0.000' ? '0.000' : text;
}

/** On one line, and in characters that the file's encoding has. */
function escapeDxfText(text: string): string {
  // Line breaks go first: one inside a value would shift every later pair of code and value. "ł"
  // becomes `\U+0142`, while "ã" stays, since the encoding has it. A character beyond 16 bits is
  // written as two such escapes, one for each half.
  return replaceBeyondWindows1252(
    text.replace(/[\r\n]+/g, ' '),
    (character) => `\\U+${character.charCodeAt(0).toString(16).toUpperCase().padStart(4, '0')}`,
  );
}

export function sanitizeDxfLayerName(name: string): string {
  // Backslashes are replaced before the escaping, which adds its own and needs them kept. "Gleba
  // 1/2" becomes "Gleba_1_2".
  const clean = (name || '0')
    .replace(/[<>/\\":;?*|=`,]/g, '_')
    .replace(/\s+/g, '_')
    .slice(0, 255);
  return escapeDxfText(clean) || '0';
}

/** The AutoCAD colour index nearest to a colour such as "#ef4444". */
export function nearestAciColor(color: string): number {
  const digits = color.replace('#', '');
  // Missing or unreadable digits count as 0, so an empty colour is taken as black.
  const channelAt = (start: number) => Number.parseInt(digits.slice(start, start + 2), 16) || 0;
  const [red, green, blue] = [channelAt(0), channelAt(2), channelAt(4)];
  const distance = ([, r, g, b]: (typeof aciColorTable)[number]) =>
    (r - red) ** 2 + (g - green) ** 2 + (b - blue) ** 2;
  // Compares squared distances. "#ef4444" is 239, 68, 68: 9504 from index 1 but 8480 from index
  // 30, so 30 is the answer.
  return aciColorTable.reduce((best, entry) => (distance(entry) < distance(best) ? entry : best))[0];
}
