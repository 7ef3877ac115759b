import { emptyPropertyInfo } from '../core/propertyInfo';
import { emptyCompanyInfo, type SurveyPoint } from '../core/records';
import type { ProjectSnapshot, SavedProject } from './savedProject';

/** A small surveyed project for tests. */
export function buildTestProject(
  id: string,
  fields: Partial<SavedProject> = {},
  snapshot: Partial<ProjectSnapshot> = {},
): SavedProject {
  const points: SurveyPoint[] = ['P1', 'P2', 'P3', 'P4'].map((name, index) => ({
    id: `p_${index}`,
    name,
    e: 779_338.539 + 100 * (index % 2),
    n: 9_727_050.386 + 100 * (index >> 1),
    h: 120.25,
    solution: 'Fixo',
    pdop: 1.3,
    hrms: 0.008,
    vrms: 0.012,
    ...(index === 2 && { date: '2026-12-31' }),
  }));
  return {
    id,
    name: `Fazenda ${id}`,
    autoName: true,
    origin: 'import',
    createdAt: 1000,
    updatedAt: 2000,
    pointCount: 3,
    snapshot: {
      parsedData: {
        info: { name: 'Levantamento', coordinateSystem: 'SIRGAS 2000 / UTM 22S', distanceUnit: 'Metro' },
        points,
        format: 'LS7',
      },
      propertyInfo: { ...emptyPropertyInfo, nomeImovel: `Fazenda ${id}` },
      companyInfo: { ...emptyCompanyInfo, nomeEmpresa: 'Topografia Ção' },
      confrontantes: ['Rio "das" Antas', '', 'José'],
      selectedIds: ['p_0', 'p_1', 'p_3'],
      // The last vertex was renamed after it was chosen.
      orderedVertices: [points[1], { ...points[0] }, { ...points[3], name: 'M-0001' }],
      step: 'confrontantes',
      ...snapshot,
    },
    ...fields,
  };
}
