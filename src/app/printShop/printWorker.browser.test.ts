/*
 * Makes PDFs through the export functions of several rooms and checks what matters when a worker
 * makes them: the page keeps drawing, photo bytes arrive unchanged, damaged pictures are
 * tolerated, and an error comes back as a rejected promise.
 */
import { expect, test, vi } from 'vitest';
import { buildMemorialPdfWithFallback, renderMemorialPdf } from '../../documents/exportMemorials';
import { exportPlanPdf } from '../../documents/exportPlans';
import {
  buildTestModel,
  fullCompanyInfo,
  plainCompanyInfo,
  testPropertyInfo,
  testSatelliteDataUrl,
} from '../../documents/surveys.testkit';
import { buildPhotoReportPdf } from '../../photos/simplePhotoReport';
import { exportPhotoReportPdf, renderAnalyticTablePdf } from '../../reports/reportExports';
import { buildTestParsedData } from '../../reports/reports.testkit';

const polygon = buildTestModel(60);
const parsedData = buildTestParsedData(polygon);
const system = parsedData.info.coordinateSystem;
/**
 * Well-formed base64, but far too short to hold a picture.
 */
const damagedPicture = 'data:image/jpeg;base64,AAAA';

const beginningOf = (bytes: Uint8Array) => new TextDecoder().decode(bytes.slice(0, 5));
/**
 * A PDF holds JPEG pictures as DCTDecode streams, so these are counted; without a match the result
 * is undefined, not 0.
 */
const countPictures = (bytes: Uint8Array) =>
  new TextDecoder('latin1').decode(bytes).match(/\/Filter \/DCTDecode/g)?.length;

test('documents of all rooms are made in the worker while the page goes on drawing', async () => {
  const make = () =>
    Promise.all([
      renderMemorialPdf(polygon, testPropertyInfo, system, fullCompanyInfo, 'B'),
      renderAnalyticTablePdf(polygon, testPropertyInfo, parsedData, fullCompanyInfo),
      exportPhotoReportPdf(polygon.vertices, new Map(), testPropertyInfo, fullCompanyInfo, system),
    ]);
  // The first round loads the worker and its code, so the frames are counted for the second round
  // alone.
  await make();
  let frames = 0;
  let isWatching = true;
  const countFrame = () => {
    frames += 1;
    if (isWatching) requestAnimationFrame(countFrame);
  };
  requestAnimationFrame(countFrame);
  const files = await make();
  // Ends the loop, which would otherwise go on asking for frames during the next tests.
  isWatching = false;
  expect(files.map(beginningOf)).toEqual(['%PDF-', '%PDF-', '%PDF-']);
  // Frame callbacks run on the page's own thread, so they would stop if the PDFs were made there
  // in one go.
  expect(frames).toBeGreaterThan(6);
});

test('photos reach both photo reports as they are, and a damaged one does not stop them', async () => {
  // Point 1 gets a whole photo, point 2 a damaged one, and point 3 one that is not even base64,
  // since % is outside its alphabet.
  const photos = new Map(
    [testSatelliteDataUrl, damagedPicture, 'data:image/png;base64,%%'].map((dataUrl, i) => {
      const pointId = String(i + 1);
      return [pointId, { pointId, dataUrl, note: '' }];
    }),
  );
  const facts = [polygon.vertices, photos, testPropertyInfo, plainCompanyInfo] as const;
  const premium = await exportPhotoReportPdf(...facts, system);
  const photo = atob(testSatelliteDataUrl.split(',')[1]!);
  expect(new TextDecoder('latin1').decode(premium)).toContain(
    new TextDecoder('latin1').decode(Uint8Array.from(photo, (c) => c.charCodeAt(0))),
  );
  // Of the three photos just the whole one is embedded.
  expect(countPictures(await buildPhotoReportPdf(...facts))).toBe(1);
});

test('a damaged company picture counts as none in plan and memorial', async () => {
  // This watches the console of the page; a worker has its own.
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const company = { ...fullCompanyInfo, timbreA4DataUrl: damagedPicture, carimboDataUrl: damagedPicture };
  await buildMemorialPdfWithFallback(polygon, testPropertyInfo, system, company, '');
  await exportPlanPdf(polygon, testPropertyInfo, system, company);
  expect(console.error).not.toHaveBeenCalled();
});

test('an error in the worker reaches the caller', async () => {
  // A plain object can be copied to the worker, so the making itself fails there, not the sending.
  const company = { ...fullCompanyInfo, nomeEmpresa: { broken: true } as never };
  // The pattern names the expected error, so a worker that fails to start would not pass.
  await expect(renderMemorialPdf(polygon, testPropertyInfo, system, company, 'B')).rejects.toThrow(
    /^text\b.* is not /,
  );
});
