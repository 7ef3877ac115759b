import { type ComponentType, lazy } from 'react';

/** A screen that is loaded when it is first shown, named by its export. */
export function lazyScreen<Name extends string, Props>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
) {
  return lazy(async () => ({ default: (await load())[name] }));
}
