/*
 * Keeps one value in a closure; a write replaces it before the listeners run, so they read the new
 * one.
 */
import { useSyncExternalStore } from 'react';

/** A value of the whole program that screens follow. */
export function createSharedValue<Value>(first: Value) {
  let value = first;
  const listeners = new Set<() => void>();
  const read = () => value;
  const follow = (listener: () => void) => {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  };
  return {
    read,
    write(next: Value) {
      value = next;
      // The copy keeps this round fixed when a listener joins or leaves during it.
      for (const listener of [...listeners]) listener();
    },
    use: () => useSyncExternalStore(follow, read),
  };
}
