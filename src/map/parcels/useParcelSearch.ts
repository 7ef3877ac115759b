import { useMemo, useRef, useState } from 'react';
import { boxOfPlaces } from '../../core/earth/lonLatBox';
import type { PublicFeature } from '../../core/earth/publicFeature';
import type { LatLon } from '../../core/records';
import { limitTime } from '../../platform/network/limitTime';
import { askRegistries } from '../../registries/askRegistries';
import { titleOfFeature } from '../../registries/card/featureTexts';
import { queryActiveSources } from '../../registries/governmentMaps/pointLookup';
import { findPublicSource } from '../../registries/governmentMaps/publicSources';
import { buildSourceFeature } from '../../registries/governmentMaps/sourceFeature';
import { findPublicLayer } from '../../registries/publicLayers';
import {
  type EmbargoHit,
  isEmbargo,
  type PropertySearchHit,
  type PropertySearchResult,
} from '../../registries/search/searchHits';
import type { SearchFilter } from '../../registries/search/searchIntent';
import { isSameGround } from '../../temporal/review/record/surveyAreas';
import type { BaseGroups } from '../baseGroups';
import { selectUnlessDrawing } from '../drawing/meantArea';
import type { RegistryFeatures } from '../registries/useRegistryFeatures';
import { recordMapUsage } from '../usage';

type SearchPanel = 'search' | 'packages';

/** The search for public parcels, and the packages with which it works offline. */
export interface ParcelSearch {
  openPanel?: SearchPanel;
  /** Without a panel the open one closes. */
  open: (panel?: SearchPanel) => void;
  search: (text: string, filter: SearchFilter) => Promise<PropertySearchResult>;
  /** Shows a hit of the search on the map. Returns a sentence that says why, if it can't. */
  pick: (hit: PropertySearchHit) => Promise<string | undefined>;
}

interface Groups extends Pick<BaseGroups, 'surface' | 'notices' | 'mode' | 'area' | 'features'> {
  registries: RegistryFeatures;
}

export function useParcelSearch(groups: Groups, isOffline: boolean): ParcelSearch {
  const [openPanel, open] = useState<SearchPanel>();
  return {
    openPanel,
    open,
    search(text, filter) {
      recordMapUsage('fundiary_lookup_search', 'search', 'Buscar imovel', {
        filter,
        offline: isOffline,
        queryLength: text.trim().length,
      });
      return askRegistries('search', text, filter, { offline: isOffline });
    },
    async pick(hit) {
      recordMapUsage('fundiary_lookup_pick', 'select', 'Selecionar imovel buscado', { source: hit.source });
      if (isEmbargo(hit)) showEmbargo(groups, hit, await findEmbargo(hit));
      else {
        const feature = await askRegistries('resolveHit', hit, { offline: isOffline }).catch(() => undefined);
        if (!feature) return 'Não foi possível carregar a geometria deste imóvel.';
        showParcel(groups, feature);
        groups.registries.turnOn(hit.source);
      }
      selectUnlessDrawing(groups, groups.surface.latest());
      open(undefined);
      return undefined;
    },
  };
}

function showParcel({ features }: Groups, feature: PublicFeature): void {
  // The same farm found in another registry before is removed, so that it isn't on the map twice.
  for (const { id, sourceId, geometry } of features.latest().imported) {
    if (findPublicLayer(sourceId) && isSameGround(geometry, feature.geometry)) features.remove(id);
  }
  features.add([feature]);
  features.select(feature);
}

const embargoZoom = 14;
const embargoSource = findPublicSource('ibama-embargo')!;
/** On a slow line the attributes are shown without the outline. */
const outlineWaitMs = 5000;

/** An embargo's place is often published without an outline, and sometimes not at all. */
function showEmbargo(
  { surface, notices, features, registries }: Groups,
  { center }: EmbargoHit,
  embargo: PublicFeature,
): void {
  features.select(embargo);
  if (center) {
    surface.show(center, Math.max(embargoZoom, surface.latest().zoom));
    registries.turnOn(embargoSource.id);
  } else {
    notices.tell('selection', 'Este embargo não tem geometria publicada — exibindo apenas os atributos.');
  }
}

/** As the map's layer has it, whose outline leads on to the property there; else its attributes alone. */
async function findEmbargo({ attributes, key, center }: EmbargoHit): Promise<PublicFeature> {
  const bare = buildSourceFeature({ properties: attributes }, embargoSource, new Date().toISOString());
  if (!key || !center) return bare;
  const { base, id } = findPublicLayer(embargoSource.id)!;
  const options = { signal: limitTime(outlineWaitMs) };
  const around = await askRegistries('featuresInBox', base, id, boxOfPlaces([center]), options).catch(
    () => undefined,
  );
  return around?.features.find((feature) => titleOfFeature(feature) === titleOfFeature(bare)) ?? bare;
}

/** The question to the public services what lies at a place that was tapped. */
export interface PointLookup {
  /** Opens the card of what the services have there, or says that there is nothing. */
  ask: (sourceIds: readonly string[], place: LatLon & { zoom: number }) => Promise<void>;
  cancel: () => void;
}

export function usePointLookup({
  features: { select },
  notices: { tell, clear },
}: Pick<BaseGroups, 'features' | 'notices'>): PointLookup {
  const running = useRef<AbortController>(undefined);
  return useMemo(
    () => ({
      async ask(sourceIds, place) {
        const { signal } = (running.current = new AbortController());
        tell('lookup', 'Consultando imóvel…');
        const answer = await queryActiveSources(sourceIds, place, signal);
        if (signal.aborted) return;
        clear('lookup');
        if ('feature' in answer) select(answer.feature);
        else tell('selection', answer.message);
      },
      cancel() {
        running.current?.abort();
        clear('lookup');
      },
    }),
    [select, tell, clear],
  );
}
