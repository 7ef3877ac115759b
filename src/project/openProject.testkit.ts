/*
 * Builds the survey and the open project that the tests share: a square of 100 by 100 with a fifth
 * point on its western side.
 */
import type { ParsedData } from '../core/records';
import { testPoint } from '../core/survey/surveyPoint.testkit';
import { beginProject, type OpenProject } from './openProject';
import { changePerimeterSelection } from './surveyChanges';

/**
 * The id follows from the name, so equal names give equal ids.
 */
export const point = (name: string, e: number, n: number) =>
  testPoint(e, n, { id: `man_${name}`, name, solution: 'Manual', source: 'typed' });

export const a = point('A', 0, 0);
export const b = point('B', 100, 0);
export const c = point('C', 100, 100);
export const d = point('D', 0, 100);
/**
 * Lies on the side between D and A, but `ringProject` doesn't select it.
 */
export const e = point('E', 0, 50);
export const survey: ParsedData = {
  info: { name: 'Gleba', coordinateSystem: 'SIRGAS 2000 / UTM zone 22S', distanceUnit: 'm' },
  points: [a, b, c, d, e],
  format: 'LS7',
};
export const company = {
  nomeEmpresa: 'Topo',
  logoDataUrl: '',
  usarLogoNosDocumentos: false,
  mostrarNomeComLogo: false,
};

export function ringProject(): OpenProject {
  const selected = changePerimeterSelection(
    beginProject(survey, 'manual'),
    new Set([a, b, c, d].map(({ id }) => id)),
  );
  // One text for each of the four sides: with fewer texts than vertices, reopening would complete
  // the list.
  return { ...selected, confrontantes: ['ab', 'bc', 'cd', 'da'] };
}
