/*
 * Checks in a real browser that `makeDocumentPdf` leaves the page responsive, passes errors on and
 * still delivers when workers fail. Each test imports the module afresh after the reset, so
 * nothing it holds carries over from the test before.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { buildTestModel, fullCompanyInfo, testCoordinateSystem, testPropertyInfo } from './testSurveys';

const facts = [buildTestModel(60), testPropertyInfo, testCoordinateSystem, fullCompanyInfo, 'B'] as const;

beforeEach(() => {
  vi.resetModules();
  vi.unstubAllGlobals();
});

test('a document is made in a worker while the page goes on drawing', async () => {
  const { makeDocumentPdf } = await import('./makeDocumentPdf');
  // A first run, so that start-up work is not part of the frames counted below.
  await makeDocumentPdf('memorial', ...facts);
  let frames = 0;
  let watching = true;
  const countFrame = () => {
    frames += 1;
    if (watching) requestAnimationFrame(countFrame);
  };
  requestAnimationFrame(countFrame);
  const bytes = await makeDocumentPdf('memorial', ...facts);
  watching = false;
  expect(new TextDecoder().decode(bytes.slice(0, 5))).toBe('%PDF-');
  // Frames can only be counted while the page's own thread is free.
  expect(frames).toBeGreaterThan(3);
});

test('an error in the worker reaches the caller', async () => {
  const { makeDocumentPdf } = await import('./makeDocumentPdf');
  // Four base64 characters hold three bytes, too few for a PNG signature.
  const company = { ...fullCompanyInfo, timbreA4DataUrl: 'data:image/png;base64,AAAA' };
  const failing = makeDocumentPdf('memorial', facts[0], facts[1], facts[2], company, 'B');
  await expect(failing).rejects.toThrow(/image/i);
});

test.each(['cannot start', 'cannot load'])(
  'where a worker %s the page makes the document itself',
  async (fault) => {
    class BrokenWorker {
      onerror?: (event: Event) => void;
      constructor() {
        if (fault === 'cannot start') throw new Error('refused');
      }
      postMessage() {
        // Deferred, so the error arrives after `postMessage` has returned, as a real worker's
        // would.
        setTimeout(() => this.onerror?.(new Event('error')));
      }
      terminate() {}
    }
    // Must come before the import, so the module finds the broken class from the start.
    vi.stubGlobal('Worker', BrokenWorker);
    const { makeDocumentPdf } = await import('./makeDocumentPdf');
    const bytes = await makeDocumentPdf('memorial', ...facts);
    expect(new TextDecoder().decode(bytes.slice(0, 5))).toBe('%PDF-');
  },
);
