import type { PackedFacts } from './packImages';
import { type ReportRequest, renderReport } from './renderReport';

export type ReportAnswer = { bytes: Uint8Array<ArrayBuffer> } | { error: string };

/** Each request brings the port that its answer goes to. */
self.onmessage = async ({ data, ports: [port] }: MessageEvent<PackedFacts<ReportRequest>>) => {
  try {
    const bytes = await renderReport(data);
    port!.postMessage({ bytes } satisfies ReportAnswer, [bytes.buffer]);
  } catch (error) {
    port!.postMessage({ error: String(error) } satisfies ReportAnswer);
  }
};
