import { useEffect, useState } from 'react';

const settledAfterMs = 400;

/** The value once it has stood for a moment: what reads with it reads once a word, and not at each key. */
export function useSettled<Value>(value: Value): Value {
  const [settled, setSettled] = useState(value);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(value), settledAfterMs);
    return () => clearTimeout(timer);
  }, [value]);
  return settled;
}
