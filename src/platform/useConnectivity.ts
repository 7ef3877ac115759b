/*
 * Joins the browser's network state and the field mode into one value, and renders the calling
 * component again when either changes.
 */
import { useSyncExternalStore } from 'react';
import { isOnline } from './connectivity';
import { isFieldMode, subscribeFieldMode } from './fieldMode';

export interface ConnectivityState {
  online: boolean;
  fieldMode: boolean;
  /** Field mode is on or there is no network: everything comes from the device. */
  effectiveOffline: boolean;
}

/**
 * Declared outside the hook so that it stays the same function: React subscribes anew whenever it
 * gets a different one.
 */
function subscribeNetwork(onChange: () => void): () => void {
  window.addEventListener('online', onChange);
  window.addEventListener('offline', onChange);
  return () => {
    window.removeEventListener('online', onChange);
    window.removeEventListener('offline', onChange);
  };
}

export function useConnectivity(): ConnectivityState {
  const online = useSyncExternalStore(subscribeNetwork, isOnline);
  const fieldMode = useSyncExternalStore(subscribeFieldMode, isFieldMode);
  return { online, fieldMode, effectiveOffline: fieldMode || !online };
}
