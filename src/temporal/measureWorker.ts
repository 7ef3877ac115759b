import { serveWorks } from '../platform/serveWorks';
import { analyzeProdes } from './deforestation/prodesAnalysis';
import { analyzeTemporalForReport } from './review/areaAnalysis';
import { crossOfficialBases } from './review/officialCrosscheck';

/** What measures thousands of polygons, by name. */
export const measurings = {
  deforestation: analyzeProdes,
  review: analyzeTemporalForReport,
  crosscheck: crossOfficialBases,
};

serveWorks(measurings);
