import { useSyncExternalStore } from 'react';
import { readText, writeText } from '../store/keyValueStore';
import { createSharedValue } from '../store/sharedValue';
import { isOnline } from './connectivity';

/** With field mode on, the user has the program work from what is on the device. */
const fieldModeKey = 'velunor:fieldMode:v1';

const mode = createSharedValue(readText(fieldModeKey) === '1');

export const isFieldMode = mode.read;

export function setFieldMode(flag: boolean): void {
  if (flag === isFieldMode()) return;
  writeText(fieldModeKey, flag ? '1' : '0');
  mode.write(flag);
}

export function toggleFieldMode(): void {
  setFieldMode(!isFieldMode());
}

/** Whether anything may be asked of the network now. Screens follow it with `useConnectivity`. */
export const mayUseNetwork = () => isOnline() && !isFieldMode();

export interface Connectivity {
  online: boolean;
  fieldMode: boolean;
  /** Nothing may be asked of the network: there is none, or field mode is on. */
  effectiveOffline: boolean;
}

/** The one reading of the network and of field mode for every screen. */
export function useConnectivity(): Connectivity {
  const online = useOnline();
  const fieldMode = mode.use();
  return { online, fieldMode, effectiveOffline: fieldMode || !online };
}

function subscribe(onChange: () => void): () => void {
  window.addEventListener('online', onChange);
  window.addEventListener('offline', onChange);
  return () => {
    window.removeEventListener('online', onChange);
    window.removeEventListener('offline', onChange);
  };
}

export function useOnline(): boolean {
  return useSyncExternalStore(subscribe, isOnline);
}
