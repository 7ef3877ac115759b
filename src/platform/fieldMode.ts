import { useSyncExternalStore } from 'react';
import { isOnline } from './connectivity';
import { readText, writeText } from './keyValueStore';

/** With field mode on, the user has the program work from what is on the device. */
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
  for (const listener of [...listeners]) listener();
}

export function toggleFieldMode(): void {
  setFieldMode(!isOn);
}

export function subscribeFieldMode(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function subscribeNetwork(onChange: () => void): () => void {
  window.addEventListener('online', onChange);
  window.addEventListener('offline', onChange);
  return () => {
    window.removeEventListener('online', onChange);
    window.removeEventListener('offline', onChange);
  };
}

export interface Connectivity {
  online: boolean;
  fieldMode: boolean;
  /** Nothing may be asked of the network: there is none, or field mode is on. */
  effectiveOffline: boolean;
}

/** The one reading of the network and of field mode for every screen. */
export function useConnectivity(): Connectivity {
  const online = useSyncExternalStore(subscribeNetwork, isOnline);
  const fieldMode = useSyncExternalStore(subscribeFieldMode, isFieldMode);
  return { online, fieldMode, effectiveOffline: fieldMode || !online };
}
