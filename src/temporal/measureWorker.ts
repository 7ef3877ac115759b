import { serveWorks } from '../platform/workers/serveWorks';
import { summarizeDeter } from './deforestation/deterAlerts';
import { analyzeProdes } from './deforestation/prodesAnalysis';
import { measureReviewForReport } from './review/areas/areaAnalysis';
import { crossOfficialBases } from './review/areas/officialCrosscheck';

/** The functions that measure thousands of polygons, by the names under which the page calls them. */
export const measurings = {
  deforestation: analyzeProdes,
  alerts: summarizeDeter,
  review: measureReviewForReport,
  crosscheck: crossOfficialBases,
};

serveWorks(measurings);
