import { useDeferredValue } from 'react';
import { layersFromBottom } from '../../registries/publicLayers';
import type { LayerProps } from '../layers';
import { RegistryFeatures } from './RegistryFeatures';

/** The parcels and areas of every public layer that is on. */
export function RegistriesLayer({ map, stage }: LayerProps) {
  const { on } = map.registries;
  // Thousands of outlines are drawn in short steps; until they are there the former ones stay.
  const loaded = useDeferredValue(map.registries.features);
  return layersFromBottom.map((layer) => {
    const features = on.has(layer.id) && loaded.get(layer.id);
    return features && <RegistryFeatures key={layer.id} layer={layer} features={features} stage={stage} />;
  });
}
