/*
 * Runs the report exports in a browser and checks the bytes they give: drawing must go on
 * meanwhile, photos must be embedded unchanged, and a failing worker must not prevent a report.
 * Each test imports `reportExports` itself, after `beforeEach` has reset the modules, so state
 * kept in a module does not pass from one test to the next.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import {
  buildTestModel,
  fullCompanyInfo,
  plainCompanyInfo,
  testPropertyInfo,
  testSatelliteDataUrl,
} from '../documents/testSurveys';
import { buildTestParsedData } from './testReports';

const polygon = buildTestModel(60);
const facts = [polygon, testPropertyInfo, buildTestParsedData(polygon), fullCompanyInfo] as const;

beforeEach(() => {
  vi.resetModules();
  vi.unstubAllGlobals();
});

const beginningOf = (bytes: Uint8Array) => new TextDecoder().decode(bytes.slice(0, 5));

test('a report is made while the page goes on drawing', async () => {
  // This first report is not measured. Loading and one-time setup fall into it, so the frames are
  // counted during the second alone.
  const { renderAnalyticTablePdf } = await import('./reportExports');
  await renderAnalyticTablePdf(...facts);
  let frames = 0;
  let isWatching = true;
  const countFrame = () => {
    frames += 1;
    if (isWatching) requestAnimationFrame(countFrame);
  };
  requestAnimationFrame(countFrame);
  const bytes = await renderAnalyticTablePdf(...facts);
  isWatching = false;
  expect(beginningOf(bytes)).toBe('%PDF-');
  expect(frames).toBeGreaterThan(3);
});

test('photos reach the report as they are, and a damaged one does not stop it', async () => {
  const { exportPhotoReportPdf } = await import('./reportExports');
  const photos = new Map(
    [testSatelliteDataUrl, 'data:image/jpeg;base64,AAAA', 'data:image/png;base64,%%'].map((dataUrl, i) => {
      const pointId = String(i + 1);
      return [pointId, { pointId, dataUrl, note: '' }];
    }),
  );
  const [, info, parsedData] = facts;
  const system = parsedData.info.coordinateSystem;
  const bytes = await exportPhotoReportPdf(polygon.vertices, photos, info, plainCompanyInfo, system);
  const file = new TextDecoder('latin1').decode(bytes);
  // DCTDecode is the PDF filter for JPEG data, so a single match means that only the intact photo
  // was embedded.
  expect(file.match(/\/Filter \/DCTDecode/g)).toHaveLength(1);
  const photo = atob(testSatelliteDataUrl.split(',')[1]!);
  expect(file).toContain(new TextDecoder('latin1').decode(Uint8Array.from(photo, (c) => c.charCodeAt(0))));
});

test.each(['cannot start', 'cannot load'])(
  'where a worker %s the page makes the report itself',
  async (fault) => {
    class BrokenWorker {
      onerror?: (event: Event) => void;
      constructor() {
        if (fault === 'cannot start') throw new Error('refused');
      }
      /**
       * Fails later, not at the call, as a script that cannot be loaded does.
       */
      postMessage() {
        setTimeout(() => this.onerror?.(new Event('error')));
      }
      terminate() {}
    }
    vi.stubGlobal('Worker', BrokenWorker);
    const { renderAnalyticTablePdf } = await import('./reportExports');
    // The second turn uses the same module, so it covers a request made after the worker has
    // already failed.
    for (let turn = 0; turn < 2; turn += 1) {
      expect(beginningOf(await renderAnalyticTablePdf(...facts))).toBe('%PDF-');
    }
  },
);
