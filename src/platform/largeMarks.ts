import { readText, writeText } from './keyValueStore';

/**
 * A record that stands in the store of large ones has a mark among the small ones. On a device that is full to the last
 * character the mark takes its room from a reserve: the large store may well have some.
 */
const reserveKey = 'velunor:reserve:v1';
const reserveLength = 2000;

/** At each start: what was used up comes back once there is room. */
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
