import { type DxfRecord, dxfGroupText, polylineFlags, readDxfNumber } from './dxfRecords';

interface DxfScan {
  /** Whether the section of entities was seen to its end, or the file ended as it should without one. */
  complete: boolean;
  /** Pairs of lines passed over because the first is no group code. */
  unreadableGroups: number;
}

const lineFeed = 10;
const carriageReturn = 13;
const largestGroupCode = 9999;

const isBlank = (char: number) => char === 32 || char === 9;

/**
 * Hands over the records of the ENTITIES section of an ASCII DXF text, in file order, with mirrored ones where the
 * drawing shows them, and whether the drawing hides them. One pass that never fails, whatever the text: how sound the
 * file is stands in the answer.
 */
export function scanDxfEntities(
  text: string,
  visitPlaced: (record: DxfRecord, isHidden: boolean) => void,
): DxfScan {
  const hiddenLayers = new Set<string>();
  const visitTable = (record: DxfRecord) => {
    if (record.type === 'LAYER' && isLayerHidden(record)) hiddenLayers.add(readLayer(record, 2));
  };
  const visit = placeMirrored((record) =>
    visitPlaced(
      record,
      (hiddenLayers.size > 0 && hiddenLayers.has(readLayer(record, 8))) || isInvisible(record),
    ),
  );
  let unreadableGroups = 0;
  let complete = false;
  let awaitsSectionName = false;
  /** What becomes of the open section's records. */
  let take: ((record: DxfRecord) => void) | undefined;
  let record: DxfRecord | undefined;

  for (const { code, start, end } of listGroups(text)) {
    if (code === undefined) {
      unreadableGroups++;
    } else if (awaitsSectionName) {
      const section = code === 2 ? text.slice(start, end).trim() : '';
      take = section === 'ENTITIES' ? visit : section === 'TABLES' ? visitTable : undefined;
      awaitsSectionName = false;
    } else if (code !== 0) {
      record?.codes.push({ code, val: text.slice(start, end) });
    } else {
      const type = text.slice(start, end).trim();
      if (record) take?.(record);
      const isEnd = type === 'ENDSEC' || type === 'EOF';
      if (isEnd && take === visit) return { complete: true, unreadableGroups };
      if (isEnd || (type === 'SECTION' && take !== visit)) take = undefined;
      record = take && { type, codes: [] };
      awaitsSectionName = type === 'SECTION' && !take;
      complete = type === 'EOF';
    }
  }
  if (record) take?.(record);
  return { complete, unreadableGroups };
}

const readLayer = (record: DxfRecord, code: number) => dxfGroupText(record, code).toLowerCase();

const frozenFlag = 1;

/** Frozen, or off: that is told by a colour below 0. */
const isLayerHidden = (layer: DxfRecord) =>
  (Number(dxfGroupText(layer, 70)) & frozenFlag) !== 0 || Number(dxfGroupText(layer, 62)) < 0;

/** Hidden by itself, on a layer that is shown. */
const isInvisible = (record: DxfRecord) => dxfGroupText(record, 60) === '1';

interface PlacedGroup {
  /** None where the first line holds no group code. */
  code: number | undefined;
  /** Where the value stands in the text: most of a file's values are never cut out. */
  start: number;
  end: number;
}

/** The pairs of lines that a file consists of. */
function* listGroups(text: string): Generator<PlacedGroup> {
  let position = 0;
  while (position < text.length) {
    const codeEnd = findLineEnd(text, position);
    const start = skipLineBreak(text, codeEnd);
    if (start >= text.length) return;
    const end = findLineEnd(text, start);
    yield { code: readGroupCode(text, position, codeEnd), start, end };
    position = skipLineBreak(text, end);
  }
}

function findLineEnd(text: string, from: number): number {
  let end = from;
  while (end < text.length) {
    const char = text.charCodeAt(end);
    if (char === lineFeed || char === carriageReturn) break;
    end++;
  }
  return end;
}

function skipLineBreak(text: string, lineEnd: number): number {
  const isPair = text.charCodeAt(lineEnd) === carriageReturn && text.charCodeAt(lineEnd + 1) === lineFeed;
  return lineEnd + (isPair ? 2 : 1);
}

function readGroupCode(text: string, start: number, end: number): number | undefined {
  let first = start;
  let last = end;
  while (first < last && isBlank(text.charCodeAt(first))) first++;
  while (last > first && isBlank(text.charCodeAt(last - 1))) last--;
  if (first === last) return undefined;
  let code = 0;
  for (let i = first; i < last; i++) {
    const digit = text.charCodeAt(i) - 48;
    if (digit < 0 || digit > 9) return undefined;
    code = code * 10 + digit;
    if (code > largestGroupCode) return undefined;
  }
  return code;
}

/** Their numbers belong to a plane of their own, which the extrusion (groups 210 to 230) places in the drawing. */
const planarTypes = ['LWPOLYLINE', 'POLYLINE', 'CIRCLE', 'ARC', 'TEXT', 'INSERT'];

/** Hands on the records of a drawing in their order, mirrored ones where the drawing shows them. */
function placeMirrored(visit: (record: DxfRecord) => void): (record: DxfRecord) => void {
  let isPolylineTurned = false;
  return (record) => {
    const isVertex = record.type === 'VERTEX';
    const isTurned = isVertex ? isPolylineTurned : isSeenFromBelow(record);
    if (!isVertex) isPolylineTurned = isTurned && record.type === 'POLYLINE';
    visit(isTurned ? turnOver(record) : record);
  };
}

/** Mirroring leaves many entities to be seen from below: their x runs westwards. */
function isSeenFromBelow(record: DxfRecord): boolean {
  if (!planarTypes.includes(record.type) || !(Number(dxfGroupText(record, 230, '1')) < 0)) return false;
  return record.type !== 'POLYLINE' || (Number(dxfGroupText(record, 70, '0')) & polylineFlags.spatial) === 0;
}

/** The x of both places that an entity may have, its z, and the elevation of a flat outline. */
const turnedCodes = [10, 11, 30, 38];
const bulgeCode = 42;

/** An entity that is seen from below, as the drawing shows it. */
function turnOver({ type, codes }: DxfRecord): DxfRecord {
  const hasBulges = type === 'LWPOLYLINE' || type === 'VERTEX';
  // A text without a rotation runs along its own x.
  const lacksRotation = type === 'TEXT' && !codes.some(({ code }) => code === 50);
  const groups = lacksRotation ? [{ code: 50, val: '0' }, ...codes] : codes;
  const turned = groups.map((group) => {
    const { code, val } = group;
    const number = readDxfNumber(val);
    if (type === 'TEXT' && code === 50) return { code, val: String(180 - number) };
    if (type === 'ARC' && code === 50) return { code: 51, val: String(180 - number) };
    if (type === 'ARC' && code === 51) return { code: 50, val: String(180 - number) };
    const isTurned = turnedCodes.includes(code) || (hasBulges && code === bulgeCode);
    // What is no number stays as it is: the reader will find the fault.
    return isTurned && number ? { code, val: String(-number) } : group;
  });
  return { type, codes: turned };
}
