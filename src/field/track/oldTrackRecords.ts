import { readJson, removeKey } from '../../platform/keyValueStore';
import { userKey } from '../../platform/userScope';

/** Where everything stood before it had a database of its own: what the device's first user recorded. */
const oldKeys = {
  points: 'velunor:track:v1',
  photos: 'velunor:track-photos:v1',
  marks: 'velunor:track-marks:v1',
} as const;

export function readOldRecords(name: keyof typeof oldKeys): unknown[] {
  const key = oldKeys[name];
  const old = userKey(key) === key ? readJson(key) : undefined;
  return Array.isArray(old) ? old : [];
}

export function removeOldRecords(name: keyof typeof oldKeys): void {
  removeKey(oldKeys[name]);
}
