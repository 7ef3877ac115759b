import type { FeatureGeometry } from '../../core/earth/publicFeature';
import { isPostCutoffYear } from '../../core/prodesYears';
import { compareTexts } from '../isoDays';
import { orderByArea, type YearAreaRow } from '../reportParts/areaRows';
import { type MapOverlayFeature, paintYear, type SatelliteBackdrop } from '../reportParts/propertyMapPdf';
import { dateCodeOf, numberReport } from '../reportParts/reportDate';
import { nameReportProperty } from '../reportParts/reportProperty';
import { type DeterSummary, deterCategoryColors } from './deterAlerts';
import type { ProdesAnalysis } from './prodesAnalysis';
import { classifyReport, estimatePrad, type PradEstimate, type ProdesClassification } from './prodesVerdict';
import { type ProdesReportContext, wasReadWhole } from './reportSources';

/** What the deforestation report derives from its input before it is laid out. */

/** What the report is made of; the print worker gets it with the number, the day and the address to print. */
export interface ProdesReportPdfInput {
  context: ProdesReportContext;
  propertyGeometry: FeatureGeometry;
  satellite?: SatelliteBackdrop | null;
  coverSatellite?: SatelliteBackdrop | null;
  /** Who made the satellite pictures. */
  basemapSource: string;
}

export interface ProdesReportInput extends ProdesReportPdfInput {
  reportNumber: string;
  /** The day of issue as the report prints it. */
  issuedOn: string;
  /** The program's own web address. */
  appAddress: string;
}

export interface ProdesReportDocument extends ProdesReportContext, Omit<ProdesReportInput, 'context'> {
  /** Whether the embargoes were read completely: only then may the report say that there is none. */
  wereEmbargoesRead: boolean;
  classification: ProdesClassification;
  prad: PradEstimate;
  title: string;
  /** The years that have a map of their own, in their order. */
  highlights: YearAreaRow[];
  layers: ProdesLayers;
}

const mostHighlights = 9;

export function describeProdesReport({ context, ...input }: ProdesReportInput): ProdesReportDocument {
  const { analysis, deter, property, collection } = context;
  return {
    ...input,
    ...context,
    wereEmbargoesRead: wasReadWhole(collection.embargoChunks),
    classification: classifyReport(context),
    prad: estimatePrad(analysis),
    title: nameReportProperty(property),
    highlights: orderByArea(analysis.years)
      .slice(0, mostHighlights)
      .sort((a, b) => a.year - b.year),
    layers: paintLayers(analysis, deter),
  };
}

/** The same content has the same number on the same day; any other content or day has another. */
export function reportNumberFor(
  { analysis, deter, property, collection }: ProdesReportContext,
  today = new Date(),
): string {
  const { clippedByYear, clippedUndated, clippedEmbargo, ...figures } = analysis;
  // By their names, so that the order in which they are worked out doesn't count.
  const sorted = Object.entries(figures).sort(([a], [b]) => compareTexts(a, b));
  const content = JSON.stringify([property, collection, sorted, deter && { ...deter, clipped: [] }]);
  return numberReport(dateCodeOf(today), content);
}

/** What the maps of the deforestation report show, in their colours; the last polygon of each lies on top. */
export type ProdesLayers = Record<'main' | 'before' | 'after' | 'embargoes' | 'deter', MapOverlayFeature[]>;

const embargoRed = '#FF3B3B';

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
