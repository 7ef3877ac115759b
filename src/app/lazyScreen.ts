import { type ComponentType, type LazyExoticComponent, lazy } from 'react';

// biome-ignore lint/suspicious/noExplicitAny: whatever the screen takes is checked where it is shown
type Screen = ComponentType<any>;

/** A screen that is loaded when it is first shown, named by its export. */
export function lazyScreen<Name extends string, Module extends Record<Name, Screen>>(
  load: () => Promise<Module>,
  name: Name,
): LazyExoticComponent<Module[Name]> {
  return lazy(async () => ({ default: (await load())[name] }));
}
