import { featureBox } from '../../core/earth/featureGeometry';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { buildClipIndex, clipToIndex } from '../../core/geometry/pieces';
import type { ParsedData } from '../../core/records';
import { isFarmAlert } from '../../farm/farmFeatures';
import { isFieldMode } from '../../platform/network/fieldMode';
import { askRegistries } from '../../registries/askRegistries';
import { buildImportFromFeature } from '../../registries/card/featureImport';
import {
  describeDrawnOutline,
  findLeftOut,
  outlineOfFeature,
  withoutMainPart,
} from '../../registries/card/featureOutline';
import { findPublicLayer, prodesLayerId, staticLayerCatalog } from '../../registries/publicLayers';
import { showPlaces } from '../../surface/frameGround';
import {
  type DeforestationReport,
  useDeforestationReport,
} from '../../temporal/deforestation/useDeforestationReport';
import type { BaseGroups } from '../baseGroups';
import { recordMapUsage } from '../usage';
import { longNoticeMs } from '../useMapNotices';
import { listFramedPlaces } from '../view/featuresBounds';

/** What can be done with a parcel. */
export interface ParcelActions {
  /** Begins a project with the feature's outline. */
  use: (feature: PublicFeature) => void;
  /** Turns an imported feature into the drawn area, whose corners can be moved; `goOn` does more with it. */
  edit: (feature: PublicFeature, goOn?: () => void) => void;
  deforestationReport: DeforestationReport;
  /** Does something with a property: for a clearing or an embargo with the one on which it lies, whose card opens. */
  withProperty: (feature: PublicFeature, act: (property: PublicFeature) => void) => Promise<void>;
}

type Groups = Pick<BaseGroups, 'surface' | 'notices' | 'mode' | 'area' | 'features'>;

const noOutline = 'Esta área não tem um contorno que possa ser usado.';

export function useParcelActions(
  groups: Groups,
  onImported: (survey: ParsedData, feature: PublicFeature) => void,
): ParcelActions {
  const { notices, features } = groups;
  const { isBusy, start } = useDeforestationReport((text) =>
    text === undefined ? notices.clear('export') : notices.tell('export', text),
  );
  return {
    deforestationReport: {
      isBusy,
      async start(feature) {
        if (!isFieldMode()) return start(feature);
        notices.tell('export', 'O relatório precisa da internet: desative o modo campo para gerá-lo.', {
          lastsMs: longNoticeMs,
        });
      },
    },
    async withProperty(feature, act) {
      if (!liesOnProperty(feature)) return act(feature);
      const { tapped } = features.latest();
      notices.tell('selection', 'Procurando o imóvel em que esta área fica…');
      const found = await findPropertyUnder(feature, tapped);
      if (features.latest().selected !== feature) return;
      if (typeof found === 'string') return notices.tell('selection', found, { lastsMs: longNoticeMs });
      notices.clear('selection');
      features.select(found, [found, ...tapped.filter((other) => other !== found)]);
      act(found);
    },
    use(feature) {
      recordMapUsage('use_public_geometry', 'use', 'Usar geometria publica', { source: feature.sourceId });
      let survey: ParsedData;
      try {
        survey = buildImportFromFeature(feature);
      } catch {
        notices.tell('selection', noOutline);
        return;
      }
      features.select(undefined);
      onImported(survey, feature);
    },
    edit(feature, goOn) {
      recordMapUsage('edit_public_geometry', 'edit', 'Editar geometria publica', {
        source: feature.sourceId,
      });
      editOutline(groups, feature, goOn);
    },
  };
}

function editOutline(groups: Groups, feature: PublicFeature, goOn?: () => void): void {
  const { surface, notices, mode, area, features } = groups;
  const ring = outlineOfFeature(feature);
  const corners = listFramedPlaces([feature]);
  if (ring.length < 3 || corners.length === 0) {
    notices.tell('selection', noOutline);
    return;
  }
  area.makeRoom(() => {
    area.replace(ring, feature);
    features.remove(feature.id, withoutMainPart(feature));
    const leftOut = describeDrawnOutline(findLeftOut(feature));
    if (leftOut) notices.tell('place', leftOut);
    features.select(undefined);
    mode.set('edit');
    // What comes next frames the ground itself.
    if (goOn) return goOn();
    // One frame later, when the buttons for the corners are there, which may lie over one.
    requestAnimationFrame(() => showPlaces(surface, corners));
  });
}

/** Clearings and embargoes lie on properties, and are none: 1.7 ha of a farm are not "100 % of the property". */
export const liesOnProperty = ({ sourceId }: PublicFeature) =>
  sourceId === prodesLayerId || sourceId === 'ibama-embargo';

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

function isProperty(feature: PublicFeature): boolean {
  const layer = findPublicLayer(feature.sourceId);
  return layer ? layer.isProperty === true : !isFarmAlert(feature);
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
