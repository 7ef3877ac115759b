import { readText, writeText } from './keyValueStore';

/**
 * Each record in the store of large ones has a mark in the store of small ones. When the small store is full to the
 * last character, the mark takes its room from this reserve: the large store may still have some.
 */
const reserveKey = 'velunor:reserve:v1';
const reserveLength = 2000;

/** Called at each start: fills up what was used of the reserve once there is room. */
export function layReserve(): void {
  if (readText(reserveKey)?.length !== reserveLength) writeText(reserveKey, ' '.repeat(reserveLength));
}

/** False when the reserve is used up as well. */
export function writeMark(key: string, mark: string): boolean {
  if (writeText(key, mark)) return true;
  const reserve = readText(reserveKey) ?? '';
  const needed = key.length + mark.length;
  return reserve.length >= needed && writeText(reserveKey, reserve.slice(needed)) && writeText(key, mark);
}
