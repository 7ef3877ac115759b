import { staticLayerCatalog } from '../layerCatalogue';
import type { LayerProps } from '../layers';
import { RegistryFeatures } from './RegistryFeatures';

/** The parcels and areas of every public layer that is on. */
export function RegistriesLayer({ map, stage }: LayerProps) {
  const { on, features } = map.registries;
  return staticLayerCatalog.map(({ id }) => {
    const loaded = features.get(id);
    return (
      on.has(id) &&
      loaded && (
        <RegistryFeatures
          key={id}
          layerId={id}
          features={loaded}
          selected={map.features.selected}
          stage={stage}
        />
      )
    );
  });
}
