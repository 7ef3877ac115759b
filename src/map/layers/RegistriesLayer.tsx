import { useDeferredValue } from 'react';
import { prodesYearColor, readProdesYear } from '../../core/prodesYears';
import type { PublicFeature } from '../../core/publicFeature';
import { layersFromBottom } from '../../registries/publicLayers';
import type { LayerProps } from '../layers';
import { RegistryFeatures } from './RegistryFeatures';

const colorOfYear = ({ properties }: PublicFeature) => prodesYearColor(readProdesYear(properties));

/** The parcels and areas of every public layer that is on. */
export function RegistriesLayer({ map, stage }: LayerProps) {
  const { on } = map.registries;
  // Thousands of outlines are drawn in short steps; until they are there the former ones stay.
  const features = useDeferredValue(map.registries.features);
  return layersFromBottom.map(({ id }) => {
    const loaded = features.get(id);
    return (
      on.has(id) &&
      loaded && (
        <RegistryFeatures
          key={id}
          layerId={id}
          features={loaded}
          stage={stage}
          colorOf={id === 'prodes-desmatamento' ? colorOfYear : undefined}
        />
      )
    );
  });
}
