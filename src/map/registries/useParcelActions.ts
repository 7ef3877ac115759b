/*
 * Connects the search for parcels and the card of a parcel with the rest of the map. A hit that is
 * picked is resolved to a feature, put among the imported ones and selected; from there it can
 * begin a project or become the drawn area. Embargoes take their own path, since they are shown
 * from the hit's attributes and point without resolving an outline. The hook itself holds just
 * which sheet is open; features, layers, notices and mode belong to the groups passed in.
 */
import { useState } from 'react';
import type { PublicFeature } from '../../core/publicFeature';
import type { ParsedData } from '../../core/records';
import { isFieldMode } from '../../platform/fieldMode';
import { askRegistries } from '../../registries/askRegistries';
import { buildImportFromFeature, outlineOfFeature } from '../../registries/featureImport';
import { describeDrawnOutline, findLeftOut, withoutMainPart } from '../../registries/leftOut';
import { buildSourceFeature } from '../../registries/pointLookup';
import { findPublicLayer } from '../../registries/publicLayers';
import { findPublicSource } from '../../registries/publicSources';
import type { PropertySearchHit, PropertySearchResult } from '../../registries/searchHits';
import type { SearchFilter } from '../../registries/searchIntent';
import { showBox } from '../../surface/frameGround';
import type { Surface } from '../../surface/surface';
import {
  type DeforestationReport,
  useDeforestationReport,
} from '../../temporal/deforestation/useDeforestationReport';
import { isSameGround } from '../../temporal/review/surveyAreas';
import type { DrawnArea } from '../drawing/useDrawnArea';
import { recordMapUsage } from '../usage';
import type { MapModeState } from '../useMapMode';
import type { MapNotices } from '../useMapNotices';
import { featuresBounds } from '../view/featureBounds';
import type { MapFeatures } from './useMapFeatures';
import type { RegistryFeatures } from './useRegistryFeatures';

/** The search for public parcels, the packages for offline use, and what can be done with a parcel. */
export interface ParcelActions {
  /**
   * Undefined while no sheet is open.
   */
  openSheet?: 'search' | 'packages';
  open: (sheet?: 'search' | 'packages') => void;
  search: (text: string, filter: SearchFilter) => Promise<PropertySearchResult>;
  /** Shows a hit of the search on the map. Returns a sentence that says why, if it can't. */
  pick: (hit: PropertySearchHit) => Promise<string | undefined>;
  /** Begins a project with the feature's outline. */
  use: (feature: PublicFeature) => void;
  /** Turns an imported feature into the drawn area, whose corners can be moved. */
  edit: (feature: PublicFeature) => void;
  deforestationReport: DeforestationReport;
}

interface Groups {
  surface: Surface;
  notices: MapNotices;
  mode: MapModeState;
  area: DrawnArea;
  features: MapFeatures;
  registries: RegistryFeatures;
  isOffline: boolean;
}

const embargoZoom = 14;
const longNoticeMs = 8000;

export function useParcelActions(
  groups: Groups,
  onImported: (survey: ParsedData, feature: PublicFeature) => void,
): ParcelActions {
  const { surface, notices, mode, area, features, registries, isOffline } = groups;
  const [openSheet, setOpenSheet] = useState<ParcelActions['openSheet']>();
  // The report passes undefined when its text is to go away, which clears the notice in the same
  // slot that the field mode message uses.
  const deforestationReport = useDeforestationReport((text) =>
    text === undefined ? notices.clear('export') : notices.tell('export', text),
  );

  // The card and the place don't depend on each other: a hit without coordinates can still open
  // its card, and then a notice says why the map doesn't move.
  function showEmbargo({ attributes, lat, lon }: PropertySearchHit) {
    const source = findPublicSource('ibama-embargo');
    if (source && attributes) {
      const hit = { hasGeometry: false, properties: attributes };
      features.select(buildSourceFeature(hit, source, new Date().toISOString()));
    }
    if (lat !== undefined && lon !== undefined) {
      // Zooms in to 14 at least, but never out: from 11 the map goes to 14, from 16 it stays at
      // 16.
      surface.show({ lat, lon }, Math.max(embargoZoom, surface.latest().zoom));
      registries.turnOn('ibama-embargo');
    } else {
      notices.tell('selection', 'Este embargo não tem geometria publicada — exibindo apenas os atributos.');
    }
    setOpenSheet(undefined);
  }

  return {
    deforestationReport: {
      isBusy: deforestationReport.isBusy,
      async start(feature) {
        // Asked at each start, so a change of the field mode counts without a new render.
        if (!isFieldMode()) return deforestationReport.start(feature);
        notices.tell('export', 'O relatório precisa da internet: desative o modo campo para gerá-lo.', {
          lastsMs: longNoticeMs,
        });
      },
    },
    openSheet,
    open: setOpenSheet,
    search(text, filter) {
      // Records the length of the query, not its text.
      recordMapUsage('fundiary_lookup_search', 'search', 'Buscar imovel', {
        filter,
        offline: isOffline,
        queryLength: text.trim().length,
      });
      return askRegistries('search', text, filter, { offline: isOffline });
    },
    async pick(hit) {
      recordMapUsage('fundiary_lookup_pick', 'select', 'Selecionar imovel buscado', { source: hit.source });
      if (hit.source === 'ibama-embargo') {
        showEmbargo(hit);
        return undefined;
      }
      // A rejection and an empty answer end alike: the sentence is returned, the sheet stays open
      // and the map is left as it was.
      const feature = await askRegistries('resolveHit', hit, { offline: isOffline }).catch(() => undefined);
      if (!feature) return 'Não foi possível carregar a geometria deste imóvel.';
      // The same farm found in another registry before is removed, so that it isn't on the map twice.
      for (const { id, sourceId, geometry } of features.latest().imported) {
        // Only features from a public layer give way; an outline from the user's own file stays,
        // even on the same ground. This has to run before `add`: afterwards a removal by id could
        // also take the new feature, if both have the same id.
        if (findPublicLayer(sourceId) && isSameGround(geometry, feature.geometry)) features.remove(id);
      }
      features.add([feature]);
      registries.turnOn(hit.source);
      const box = featuresBounds([feature]);
      if (box) showBox(surface, box);
      features.select(feature);
      setOpenSheet(undefined);
      return undefined;
    },
    use(feature) {
      recordMapUsage('use_public_geometry', 'use', 'Usar geometria publica', { source: feature.sourceId });
      let survey: ParsedData;
      try {
        // If no survey can be built, the card stays open and `onImported` isn't called.
        survey = buildImportFromFeature(feature);
      } catch {
        return;
      }
      features.select(undefined);
      onImported(survey, feature);
    },
    edit(feature) {
      recordMapUsage('edit_public_geometry', 'edit', 'Editar geometria publica', {
        source: feature.sourceId,
      });
      const ring = outlineOfFeature(feature);
      const box = featuresBounds([feature]);
      // Fewer than three corners make no area. This is checked before `makeRoom`, so that nothing
      // is cleared for an outline that can't be drawn.
      if (ring.length < 3 || !box) return;
      // All changes wait in this callback, so the feature stays among the imported ones until
      // `makeRoom` runs it.
      area.makeRoom(() => {
        area.replace(ring, feature);
        // The main part is now the drawn area. What is left of the feature takes its place under
        // the imported ones; without a rest it is removed altogether.
        features.remove(feature.id, withoutMainPart(feature));
        const leftOut = describeDrawnOutline(findLeftOut(feature));
        if (leftOut) notices.tell('place', leftOut);
        features.select(undefined);
        mode.set('edit');
        // Centres on the middle of the box and passes no zoom: latitudes -16 and -14 give -15.
        surface.show({ lat: (box[1] + box[3]) / 2, lon: (box[0] + box[2]) / 2 });
      });
    },
  };
}
