/*
 * Has React read `isOnline` again at each online or offline event; `subscribe` stands outside the
 * hook, so that rendering again doesn't subscribe again.
 */
import { useSyncExternalStore } from 'react';
import { isOnline } from './connectivity';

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
