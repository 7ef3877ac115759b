import { buildDocumentContext } from '../src/core/memorial/documentContext';
import { renderMemorialText } from '../src/core/memorial/memorialText';
import {
  buildMemorialPdfWithFallback,
  exportMemorialPdf,
  exportMemorialSigefPdf,
  exportMemorialSigefPdfWithFallback,
} from '../src/documents/exportMemorials';
import { exportPlanPdf, exportPlantaSigefPdf } from '../src/documents/exportPlans';
import {
  buildTestCapture,
  buildTestModel,
  fullCompanyInfo,
  testCoordinateSystem,
  testPropertyInfo,
} from '../src/documents/surveys.testkit';
import type { Measurement } from './index';
import { measureLongestFrame } from './measuring/longestFrame';
import { measureTime } from './measuring/measureTime';

/** Every PDF of this folder for a perimeter of so many vertices. */
function listDocuments(vertexCount: number): [string, () => Promise<Uint8Array>][] {
  const model = buildTestModel(vertexCount);
  const capture = buildTestCapture(model.vertices);
  const survey = [model, testPropertyInfo, testCoordinateSystem] as const;
  const text = renderMemorialText(...survey);
  const context = buildDocumentContext({
    polygon: model,
    info: testPropertyInfo,
    companyInfo: fullCompanyInfo,
    parsedData: {
      info: { name: 'Levantamento', coordinateSystem: testCoordinateSystem, distanceUnit: 'm' },
      points: model.vertices,
      format: 'LS7',
    },
  });
  return [
    ['memorial', () => buildMemorialPdfWithFallback(...survey, fullCompanyInfo, text, capture)],
    ['plan', () => exportPlanPdf(...survey, fullCompanyInfo, capture)],
    ['SIGEF memorial', () => exportMemorialSigefPdfWithFallback(context)],
    ['SIGEF plan', () => exportPlantaSigefPdf(...survey, fullCompanyInfo)],
    ['plain memorial', () => exportMemorialPdf(...survey, text, fullCompanyInfo)],
    ['plain SIGEF memorial', () => exportMemorialSigefPdf(context)],
  ];
}

export async function run(): Promise<Measurement[]> {
  const documents = listDocuments(60);
  const makeAll = () => Promise.all(documents.map(([, make]) => make()));
  const figures: Measurement[] = [
    {
      name: 'longest frame while the set of documents is made, engines included',
      value: await measureLongestFrame(makeAll),
      unit: 'ms',
      limit: 100,
    },
    { name: 'the set of documents, 60 vertices', value: (await measureTime(makeAll)).ms, unit: 'ms' },
  ];
  for (const [name, make] of documents) {
    figures.push({
      name: `${name}, 60 vertices`,
      value: (await measureTime(make)).ms,
      unit: 'ms',
      limit: 1500,
    });
  }
  for (const [name, make] of listDocuments(600)) {
    figures.push({ name: `${name}, 600 vertices`, value: (await measureTime(make)).ms, unit: 'ms' });
  }
  return figures;
}
