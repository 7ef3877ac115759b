import { type DxfRecord, dxfGroupText, polylineFlags, readDxfNumber } from './dxfRecords';

/** Their numbers belong to a plane of their own, which the extrusion (groups 210 to 230) places in the drawing. */
const planarTypes = ['LWPOLYLINE', 'POLYLINE', 'CIRCLE', 'ARC', 'TEXT', 'INSERT'];

/** Hands on the records of a drawing in their order, mirrored ones where the drawing shows them. */
export function placeMirrored(visit: (record: DxfRecord) => void): (record: DxfRecord) => void {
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
