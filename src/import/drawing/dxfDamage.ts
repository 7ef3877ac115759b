import type { DxfRecord } from '../../core/dxfRecords';

/** Something shows that entities or vertices are lost: a damaged file must not pass for a smaller drawing. */
export class DamagedDxfError extends Error {}

/** Throws where an entity of a type that is read got lost: in the record before it, or as a type that doesn't exist. */
export function refuseLostEntity(record: DxfRecord, readTypes: readonly string[]): void {
  const { type } = record;
  if (hidesAnotherEntity(record, readTypes)) throw new DamagedDxfError(`entity lost in ${type}`);
  if (readTypes.some((known) => differInOneBit(known, type)))
    throw new DamagedDxfError(`entity type ${type}`);
}

/**
 * Whether the record holds a second entity whose first group is damaged. It then names two layers, and has the second
 * entity's type among its values.
 */
function hidesAnotherEntity({ codes }: DxfRecord, readTypes: readonly string[]): boolean {
  let layers = 0;
  for (const { code } of codes) if (code === 8) layers++;
  return layers > 1 && codes.some(({ val }) => readTypes.includes(val.trim()));
}

function differInOneBit(a: string, b: string): boolean {
  if (a.length !== b.length) return false;
  let difference = 0;
  for (let i = 0; i < a.length; i++) {
    const bits = a.charCodeAt(i) ^ b.charCodeAt(i);
    if (bits === 0) continue;
    if (difference !== 0 || (bits & (bits - 1)) !== 0) return false;
    difference = bits;
  }
  return difference !== 0;
}
