/*
 * Turns the analysed clearings, embargoes and DETER alerts into styled polygons, one list for each
 * map. Clearings are sorted once by year and then painted for the large map and for the two small
 * ones, which divide them at the cutoff year.
 */
import { isPostCutoffYear } from '../../core/prodesYears';
import { type MapOverlayFeature, paintYear } from '../reportParts/propertyMapPdf';
import { type DeterSummary, deterCategoryColors } from './deterAlerts';
import type { ProdesAnalysis } from './prodesAnalysis';

/** What the maps of the deforestation report show, in their colours; the last polygon of each lies on top. */
export type ProdesLayers = Record<'main' | 'before' | 'after' | 'embargoes' | 'deter', MapOverlayFeature[]>;

const embargoRed = '#FF3B3B';

/**
 * The sort makes a copy, so the order in the shared analysis stays as it was. Without a DETER
 * summary that layer is an empty list, not a missing one.
 */
export function paintLayers(analysis: ProdesAnalysis, deter: DeterSummary | null): ProdesLayers {
  // Later years are drawn over earlier ones.
  const clearings = analysis.mapFeatures.toSorted((a, b) => a.year - b.year);
  const onMainMap = { fillOpacity: 0.74, strokeWidth: 0.7 };
  const onSmallMap = { fillOpacity: 0.78, strokeWidth: 0.6 };
  const embargoes = analysis.mapEmbargoFeatures.map(
    ({ rings }): MapOverlayFeature => ({
      rings,
      fill: embargoRed,
      fillOpacity: 0.15,
      stroke: embargoRed,
      strokeWidth: 1.8,
      dashed: true,
    }),
  );
  // Embargoes come after the clearings in the main list, so their dashed outlines and faint fill
  // lie on top.
  return {
    main: [...clearings.map((clearing) => paintYear(clearing, onMainMap)), ...embargoes],
    before: clearings
      .filter(({ year }) => !isPostCutoffYear(year))
      .map((clearing) => paintYear(clearing, onSmallMap)),
    after: clearings
      .filter(({ year }) => isPostCutoffYear(year))
      .map((clearing) => paintYear(clearing, onSmallMap)),
    embargoes,
    deter: (deter?.mapFeatures ?? []).map(({ category, rings }) => {
      const color = deterCategoryColors[category];
      return { rings, fill: color, fillOpacity: 0.6, stroke: color, strokeWidth: 0.8 };
    }),
  };
}
