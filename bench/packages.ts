import { renderMemorialText } from '../src/core/memorial/memorialText';
import type { PhotoMap } from '../src/core/records';
import {
  buildTestModel,
  fullCompanyInfo,
  testCoordinateSystem,
  testPropertyInfo,
} from '../src/documents/surveys.testkit';
import type { ExportProject } from '../src/reports/exportProject';
import { buildPackageZip } from '../src/reports/packages/deliveryPackage';
import { completePackage } from '../src/reports/packages/deliveryPresets';
import type { Measurement } from './index';
import { measureLongestFrame } from './measuring/longestFrame';
import { measureTime } from './measuring/measureTime';

const sigef = { cns: '0024237', metodoPosicionamento: 'PG3', tipoLimite: 'LA1', sncr: '' };

const canvas = document.createElement('canvas');
[canvas.width, canvas.height] = [1024, 768];
const context = canvas.getContext('2d', { willReadFrequently: true })!;

/** As large as the photos that the program keeps, with the grain of a real one. */
function drawPhoto(seed: number): string {
  const image = context.createImageData(canvas.width, canvas.height);
  let noise = seed + 1;
  for (let i = 0; i < image.data.length; i += 4) {
    noise = (noise * 48271) % 2147483647;
    const light = 120 + 60 * Math.sin(i / 9000 + seed) + (noise % 40);
    image.data.set([light, light * 0.9, light * 0.6, 255], i);
  }
  context.putImageData(image, 0, 0);
  return canvas.toDataURL('image/jpeg', 0.82);
}

export function describeProject(vertexCount: number, photoCount: number): ExportProject {
  const polygon = buildTestModel(vertexCount);
  const photos: PhotoMap = new Map(
    polygon.vertices
      .slice(0, photoCount)
      .map(({ id }, i) => [id, { pointId: id, dataUrl: drawPhoto(i), note: 'Marco de concreto' }]),
  );
  return {
    polygon,
    info: testPropertyInfo,
    parsedData: {
      info: { name: '', coordinateSystem: testCoordinateSystem, distanceUnit: 'm' },
      points: polygon.vertices,
      format: 'LS7',
    },
    memorial: renderMemorialText(polygon, testPropertyInfo, testCoordinateSystem),
    companyInfo: fullCompanyInfo,
    photos,
  };
}

export const buildCompleteZip = (project: ExportProject) =>
  buildPackageZip({ ...project, pkg: completePackage, sigefProvided: sigef });

/** How long the work takes, and the longest time for which the screen stands still meanwhile. */
async function measure(work: () => Promise<unknown>): Promise<{ ms: number; longestFrameMs: number }> {
  const { ms, answer: longestFrameMs } = await measureTime(() => measureLongestFrame(work));
  return { ms, longestFrameMs };
}

/** Of several runs the one that the machine's other work disturbed least. */
const least = (values: number[]) => Math.min(...values);

export async function run(): Promise<Measurement[]> {
  const project = describeProject(60, 12);
  const zip = () => buildCompleteZip(project);
  // The first one also waits for the development server to prepare the engines.
  await zip();
  const runs = [await measure(zip), await measure(zip), await measure(zip)];
  return [
    {
      name: 'complete ZIP, 60 vertices and 12 photos',
      value: least(runs.map(({ ms }) => ms)),
      unit: 'ms',
      limit: 6000,
    },
    {
      name: 'longest frame meanwhile',
      value: least(runs.map(({ longestFrameMs }) => longestFrameMs)),
      unit: 'ms',
      limit: 100,
    },
  ];
}
