import { isOnline } from './connectivity';
import { readText, writeText } from './keyValueStore';

/**
 * Field mode: the user tells the program to work from what the device holds, network or not.
 * Components take `useConnectivity`.
 */
const fieldModeKey = 'velunor:fieldMode:v1';

let isOn = readText(fieldModeKey) === '1';
const listeners = new Set<() => void>();

export function isFieldMode(): boolean {
  return isOn;
}

export function setFieldMode(flag: boolean): void {
  if (flag === isOn) return;
  isOn = flag;
  writeText(fieldModeKey, flag ? '1' : '0');
  for (const listener of listeners) listener();
}

export function toggleFieldMode(): void {
  setFieldMode(!isOn);
}

export function subscribeFieldMode(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** True when outside services are not to be asked: there is no network, or field mode is on. */
export function isEffectivelyOffline(): boolean {
  return isOn || !isOnline();
}
