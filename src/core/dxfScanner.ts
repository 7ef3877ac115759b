export interface DxfGroup {
  code: number;
  /** As the line stands, untrimmed. */
  val: string;
}

/** A group 0 with the groups that follow it. */
export interface DxfRecord {
  /** The trimmed value of group 0, for example "LINE". */
  type: string;
  codes: DxfGroup[];
}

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

/** Their numbers belong to a plane of their own, which the extrusion (groups 210 to 230) places in the drawing. */
const planarTypes = ['LWPOLYLINE', 'POLYLINE', 'CIRCLE', 'ARC', 'TEXT', 'INSERT'];

/** Bits of group 70. Meshes are surfaces, whose vertices are no outline. */
export const polylineFlags = { closed: 1, spatial: 8, mesh: 16 | 64 };

/** The same group of a vertex: it only steers a curve, and is not on the line. */
export const splineFrameFlag = 16;

/** Mirroring leaves many entities to be seen from below: their x runs westwards. */
function isSeenFromBelow(record: DxfRecord): boolean {
  if (!planarTypes.includes(record.type) || !(Number(dxfGroupText(record, 230, '1')) < 0)) return false;
  return record.type !== 'POLYLINE' || (Number(dxfGroupText(record, 70, '0')) & polylineFlags.spatial) === 0;
}

/** An entity that is seen from below, as the drawing shows it. */
function turnOver({ type, codes }: DxfRecord): DxfRecord {
  const hasBulges = type === 'LWPOLYLINE' || type === 'VERTEX';
  const turned = codes.map((group) => {
    const { code, val } = group;
    const number = readDxfNumber(val);
    if (type === 'ARC' && code === 50) return { code: 51, val: String(180 - number) };
    if (type === 'ARC' && code === 51) return { code: 50, val: String(180 - number) };
    const isTurned = code === 10 || code === 11 || code === 30 || code === 38 || (hasBulges && code === 42);
    // What is no number stays as it is: the reader will find the fault.
    return isTurned && number ? { code, val: String(-number) } : group;
  });
  return { type, codes: turned };
}

/**
 * Hands over the records of the ENTITIES section of an ASCII DXF text, in file order, with mirrored ones where the
 * drawing shows them. One pass that never fails, whatever the text: how sound the file is stands in the answer.
 */
export function scanDxfEntities(text: string, visitPlaced: (record: DxfRecord) => void): DxfScan {
  let isPolylineTurned = false;
  const visit = (record: DxfRecord) => {
    const isVertex = record.type === 'VERTEX';
    const isTurned = isVertex ? isPolylineTurned : isSeenFromBelow(record);
    if (!isVertex) isPolylineTurned = isTurned && record.type === 'POLYLINE';
    visitPlaced(isTurned ? turnOver(record) : record);
  };
  let position = 0;
  let unreadableGroups = 0;
  let complete = false;
  let awaitsSectionName = false;
  let inEntities = false;
  let record: DxfRecord | undefined;

  while (position < text.length) {
    const codeEnd = findLineEnd(text, position);
    const code = readGroupCode(text, position, codeEnd);
    const valueStart = skipLineBreak(text, codeEnd);
    if (valueStart >= text.length) break;
    const valueEnd = findLineEnd(text, valueStart);
    position = skipLineBreak(text, valueEnd);
    if (code < 0) {
      unreadableGroups++;
      continue;
    }

    if (inEntities && code !== 0) {
      record?.codes.push({ code, val: text.slice(valueStart, valueEnd) });
    } else if (inEntities) {
      if (record) visit(record);
      record = { type: text.slice(valueStart, valueEnd).trim(), codes: [] };
      if (record.type === 'ENDSEC' || record.type === 'EOF') return { complete: true, unreadableGroups };
    } else if (awaitsSectionName) {
      inEntities = code === 2 && text.slice(valueStart, valueEnd).trim() === 'ENTITIES';
      awaitsSectionName = false;
    } else if (code === 0) {
      const type = text.slice(valueStart, valueEnd).trim();
      awaitsSectionName = type === 'SECTION';
      complete = type === 'EOF';
    }
  }
  if (record) visit(record);
  return { complete, unreadableGroups };
}

/** The first value of a group, trimmed. */
export function dxfGroupText(record: DxfRecord, code: number, fallback = ''): string {
  return record.codes.find((group) => group.code === code)?.val.trim() ?? fallback;
}

/** NaN for anything but a plain number; an empty line is no 0. Macros of Brazilian spreadsheets write a decimal comma. */
export function readDxfNumber(val: string): number {
  const number = Number(val.includes(',') ? val.replace(',', '.') : val);
  return number === 0 && val.trim() === '' ? Number.NaN : number;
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

/** -1 when the line is no group code. */
function readGroupCode(text: string, start: number, end: number): number {
  let first = start;
  let last = end;
  while (first < last && isBlank(text.charCodeAt(first))) first++;
  while (last > first && isBlank(text.charCodeAt(last - 1))) last--;
  if (first === last) return -1;
  let code = 0;
  for (let i = first; i < last; i++) {
    const digit = text.charCodeAt(i) - 48;
    if (digit < 0 || digit > 9) return -1;
    code = code * 10 + digit;
    if (code > largestGroupCode) return -1;
  }
  return code;
}
