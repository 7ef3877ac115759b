/*
 * Builds a complete saved project whose perimeter differs from its points: four points are
 * surveyed, but only three form the ring, in an order of their own. Callers override top-level
 * fields or single parts of the snapshot.
 */
import { emptyPropertyInfo } from '../core/memorial/propertyInfo';
import { emptyCompanyInfo, type SurveyPoint } from '../core/records';
import type { ProjectSnapshot, SavedProject } from './savedProject';

/** A small surveyed project for tests. */
export function buildTestProject(
  id: string,
  fields: Partial<SavedProject> = {},
  snapshot: Partial<ProjectSnapshot> = {},
): SavedProject {
  // Indices 0 to 3 give the corners of a 100 by 100 square: index 2 adds 100 to n alone, index 3
  // to both e and n. Spreading false adds nothing, so only index 2 has a date.
  const pointAt = (index: number): SurveyPoint => ({
    id: `p_${index}`,
    name: `P${index + 1}`,
    e: 779_338.539 + 100 * (index % 2),
    n: 9_727_050.386 + 100 * (index >> 1),
    h: 120.25,
    solution: 'Fixo',
    pdop: 1.3,
    hrms: 0.008,
    vrms: 0.012,
    ...(index === 2 && { date: '2026-12-31' }),
  });
  const [first, second, third, last] = [pointAt(0), pointAt(1), pointAt(2), pointAt(3)];
  // The fields argument is spread last: a snapshot inside it replaces the whole one built here,
  // including what the snapshot argument changed.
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
        points: [first, second, third, last],
        format: 'LS7',
      },
      propertyInfo: { ...emptyPropertyInfo, nomeImovel: `Fazenda ${id}` },
      companyInfo: { ...emptyCompanyInfo, nomeEmpresa: 'Topografia Ção' },
      confrontantes: ['Rio "das" Antas', '', 'José'],
      selectedIds: ['p_0', 'p_1', 'p_3'],
      // The last vertex was renamed after it was chosen.
      orderedVertices: [second, { ...first }, { ...last, name: 'M-0001' }],
      step: 'confrontantes',
      ...snapshot,
    },
    ...fields,
  };
}
