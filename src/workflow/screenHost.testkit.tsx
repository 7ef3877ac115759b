import { type ReactNode, useState } from 'react';

interface TestHostProps<Value> {
  initial: Value;
  children: (value: Value, setValue: (value: Value) => void) => ReactNode;
}

/** Holds what a screen under test edits, as the program does around it. */
export function TestHost<Value>({ initial, children }: TestHostProps<Value>) {
  const [value, setValue] = useState(initial);
  return children(value, setValue);
}
