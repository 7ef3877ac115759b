/*
 * Holds the table of measurements and, when loaded as a worker, answers each message with the
 * result or the error's text.
 */
import { analyzeProdes } from '../deforestation/prodesAnalysis';
import { analyzeTemporalForReport } from './areaAnalysis';
import { crossOfficialBases } from './officialCrosscheck';

/** What measures thousands of polygons, by name. */
export const measurings = {
  deforestation: analyzeProdes,
  review: analyzeTemporalForReport,
  crosscheck: crossOfficialBases,
};

export type MeasuringName = keyof typeof measurings;

export interface MeasureRequest {
  name: MeasuringName;
  facts: unknown[];
}

export type MeasureReply = { answer: unknown } | { error: string };

// `measureAside` also imports this module into the page as its fallback; there `self` is no worker
// scope, and the page's `onmessage` stays as it is.
if (typeof WorkerGlobalScope !== 'undefined' && self instanceof WorkerGlobalScope) {
  self.onmessage = ({ data: { name, facts } }: MessageEvent<MeasureRequest>) => {
    const measure = measurings[name] as (...facts: unknown[]) => unknown;
    let reply: MeasureReply;
    try {
      reply = { answer: measure(...facts) };
    } catch (error) {
      reply = { error: String(error) };
    }
    self.postMessage(reply);
  };
}
