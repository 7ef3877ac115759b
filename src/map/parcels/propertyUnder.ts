import { featureBox } from '../../core/featureGeometry';
import { buildClipIndex, clipToIndex } from '../../core/geometry/pieces';
import type { PublicFeature } from '../../core/publicFeature';
import { isFarmAlert } from '../../farm/farmFeatures';
import { isFieldMode } from '../../platform/fieldMode';
import { askRegistries } from '../../registries/askRegistries';
import { findPublicLayer, prodesLayerId, staticLayerCatalog } from '../../registries/publicLayers';

/** Clearings and embargoes lie on properties, and are none: 1.7 ha of a farm are not "100 % of the property". */
export const liesOnProperty = ({ sourceId }: PublicFeature) =>
  sourceId === prodesLayerId || sourceId === 'ibama-embargo';

function isProperty(feature: PublicFeature): boolean {
  const layer = findPublicLayer(feature.sourceId);
  return layer ? layer.isProperty === true : !isFarmAlert(feature);
}

/**
 * The property on which a clearing or an embargo lies: the user's own before a registry's of those that were tapped with
 * it, else what the registries have there. Or a sentence that says why there is none.
 */
export async function findPropertyUnder(
  feature: PublicFeature,
  tapped: readonly PublicFeature[],
): Promise<PublicFeature | string> {
  const known = tapped.filter(isProperty);
  const own = known.find(({ sourceId }) => !findPublicLayer(sourceId));
  return own ?? known[0] ?? askForProperty(feature);
}

async function askForProperty({ geometry }: PublicFeature): Promise<PublicFeature | string> {
  const ground = buildClipIndex(geometry);
  let isUnread = false;
  for (const { id, base } of staticLayerCatalog.filter((layer) => layer.isProperty)) {
    const options = { offline: isFieldMode() };
    const answer = await askRegistries('featuresInBox', base, id, featureBox(geometry), options).catch(
      () => undefined,
    );
    const [largest] = (answer?.features ?? [])
      .map((property) => ({ property, areaM2: ground ? clipToIndex(property.geometry, ground).areaM2 : 0 }))
      .filter(({ areaM2 }) => areaM2 > 0)
      .sort((a, b) => b.areaM2 - a.areaM2);
    if (largest) return largest.property;
    isUnread ||= answer?.state !== 'complete';
  }
  return isUnread
    ? 'Não foi possível procurar o imóvel em que esta área fica. Tente de novo com internet.'
    : 'O CAR e o SIGEF não têm imóvel nesta área, e este documento é sobre um imóvel.';
}
