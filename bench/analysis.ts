import { buildMemorialModel } from '../src/core/memorial/memorialModel';
import { emptyPropertyInfo } from '../src/core/memorial/propertyInfo';
import { emptyCompanyInfo, type SurveyPoint } from '../src/core/records';
import { diagnoseProject } from '../src/quality/diagnosis/diagnosis';
import { validatePerimeter } from '../src/quality/perimeterValidation';
import type { Measurement } from './index';
import { measureTime } from './measuring/measureTime';

const vertexCount = 2000;
const limitMs = 200;

/** The checks that compare the vertices and sides of a large perimeter, such as one along a river. */
export async function run(): Promise<Measurement[]> {
  const vertices = buildRiverside();
  const polygon = buildMemorialModel(vertices, []);
  const validation = await measureTime(() => validatePerimeter(polygon).checks.length);
  const diagnosis = await measureTime(
    () =>
      diagnoseProject({
        vertices,
        polygon,
        propertyInfo: emptyPropertyInfo,
        companyInfo: emptyCompanyInfo,
        confrontantes: [],
        coordSystem: 'SIRGAS 2000 / UTM 22S',
        isZoneGuessed: undefined,
      }).score,
  );
  return [
    { name: `validation of ${vertexCount} vertices`, value: validation.ms, unit: 'ms', limit: limitMs },
    { name: `diagnosis of ${vertexCount} vertices`, value: diagnosis.ms, unit: 'ms', limit: limitMs },
  ];
}

/** Up one bank of a winding river and back along a road, running north so that most sides share their eastings. */
function buildRiverside(): SurveyPoint[] {
  const half = vertexCount / 2;
  return Array.from({ length: vertexCount }, (_, i) => {
    const row = i < half ? i : vertexCount - 1 - i;
    const e = i < half ? 500_000 + 40 * Math.sin(row / 9) : 500_900;
    const n = 8_000_000 + row * 7;
    return { id: `${i}`, name: `P${i}`, e, n, h: 700, solution: 'Fixo', pdop: 1.5, hrms: 0.01, vrms: 0.02 };
  });
}
