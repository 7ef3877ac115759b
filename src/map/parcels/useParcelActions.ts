import type { PublicFeature } from '../../core/publicFeature';
import type { ParsedData } from '../../core/records';
import { isFieldMode } from '../../platform/fieldMode';
import { buildImportFromFeature } from '../../registries/card/featureImport';
import {
  describeDrawnOutline,
  findLeftOut,
  outlineOfFeature,
  withoutMainPart,
} from '../../registries/card/featureOutline';
import { showPlaces } from '../../surface/frameGround';
import {
  type DeforestationReport,
  useDeforestationReport,
} from '../../temporal/deforestation/useDeforestationReport';
import type { MapGroups } from '../groups';
import { recordMapUsage } from '../usage';
import { longNoticeMs } from '../useMapNotices';
import { listFramedPlaces } from '../view/featuresBounds';
import { findPropertyUnder, liesOnProperty } from './propertyUnder';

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

type Groups = Pick<MapGroups, 'surface' | 'notices' | 'mode' | 'area' | 'features'>;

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
