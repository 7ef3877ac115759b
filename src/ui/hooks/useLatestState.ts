import { useCallback, useRef, useState } from 'react';

export interface LatestState<Value> {
  /** The value of this drawing. */
  value: Value;
  /** The value right now: timers and answers from the network read it, whatever was drawn last. */
  latest: () => Value;
  update: (change: (value: Value) => Value) => void;
}

export function useLatestState<Value>(initial: () => Value): LatestState<Value> {
  const [value, setValue] = useState(initial);
  const ref = useRef(value);
  const latest = useCallback(() => ref.current, []);
  const update = useCallback((change: (value: Value) => Value) => {
    ref.current = change(ref.current);
    setValue(ref.current);
  }, []);
  return { value, latest, update };
}
