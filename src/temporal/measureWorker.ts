import { serveWorks } from '../platform/serveWorks';
import { summarizeDeter } from './deforestation/deterAlerts';
import { analyzeProdes } from './deforestation/prodesAnalysis';
import { measureReviewForReport } from './review/areaAnalysis';
import { crossOfficialBases } from './review/officialCrosscheck';

/** The functions that measure thousands of polygons, by the names under which the page calls them. */
export const measurings = {
  deforestation: analyzeProdes,
  alerts: summarizeDeter,
  review: measureReviewForReport,
  crosscheck: crossOfficialBases,
};

serveWorks(measurings);
