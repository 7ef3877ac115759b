/*
 * Two sample layers of properties, with three features each, for tests to spread and override.
 */
import type { LoadedLayer } from './loadNotice';

/** Layers that were read whole. */
export const car: LoadedLayer = {
  id: 'car',
  label: 'CAR',
  base: 'car',
  noun: ['imóvel', 'imóveis'],
  count: 3,
  state: 'complete',
  tooManyFeatures: false,
};

export const sigef: LoadedLayer = { ...car, id: 'sigef', label: 'SIGEF', base: 'sigef' };
